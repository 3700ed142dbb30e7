using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Kit;
using Corvane.Game.Quests;

namespace Corvane.Game.Town;

/// <summary>
/// Puts every door of the town that is open onto the map, and what else one has to find there, also where its part of the town
/// isn't loaded. What the story opens is shown from then on.
/// </summary>
public sealed class TownLandmarks : Component
{
    private const double SecondsBetweenChecks = 1.0;

    private readonly List<Sign> _signs = [];
    private double _nextCheck;

    public List<Landmark> landmarks = [];
    public float iconSize = 40f;

    [Inject] private TownScenes _town = null!;
    [Inject] private QuestManager _quests = null!;

    public sealed class Landmark
    {
        /// <summary>Where the door leads; for anything else, what the map calls it.</summary>
        public string scene = "";

        /// <summary>What stands there, if it is no door, and the quest after which it is of any use.</summary>
        public Template? thing;
        public string quest = "";

        public string icon = "";
        public Color color = Color.White;
    }

    private sealed record Sign(Landmark Landmark, Vector3 Place, string Quest)
    {
        public SceneObject? Spot { get; set; }
    }

    protected override void OnStart()
    {
        foreach (TownPlaces.Door door in _town.Places.doors ?? [])
        {
            if (_town.TargetOf(door) != null && landmarks.Find(landmark => landmark.thing == null && landmark.scene == door.scene) is { } landmark)
            {
                _signs.Add(new Sign(landmark, door.place, door.quest));
            }
        }

        foreach (Landmark landmark in landmarks)
        {
            if (landmark.thing != null && _town.FindGuest(landmark.thing) is { } place)
            {
                _signs.Add(new Sign(landmark, place, landmark.quest));
            }
        }
    }

    protected override void OnFrame()
    {
        if (Time.Now < _nextCheck)
        {
            return;
        }

        _nextCheck = Time.Now + SecondsBetweenChecks;
        foreach (Sign sign in _signs)
        {
            bool isKnown = sign.Quest.Length == 0 || _quests.IsQuestCompleted(sign.Quest);
            if (isKnown != (sign.Spot != null))
            {
                // Another game may have come less far.
                sign.Spot?.Destroy();
                sign.Spot = isKnown ? Mark(sign) : null;
            }
        }
    }

    private SceneObject Mark(Sign sign)
    {
        SceneObject spot = World.Create(sign.Landmark.scene, Transform);
        spot.Transform.Position = sign.Place;
        MiniMapObject icon = spot.Add<MiniMapObject>();
        (icon.Icon, icon.IconColor, icon.IconSize, icon.Title) = (sign.Landmark.icon, sign.Landmark.color, iconSize, sign.Landmark.scene);
        return spot;
    }
}
