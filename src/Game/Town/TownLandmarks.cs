using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Town;

/// <summary>
/// Puts every door of the town that is open onto the map, also where its part of the town isn't loaded. What the story
/// opens is shown from then on.
/// </summary>
public sealed class TownLandmarks : Component
{
    private const double SecondsBetweenChecks = 1.0;

    private readonly List<(TownPlaces.Door Door, Landmark Landmark, SceneObject? Spot)> _doors = [];
    private double _nextCheck;

    public List<Landmark> landmarks = [];
    public float iconSize = 40f;

    [Inject] private TownScenes _town = null!;
    [Inject] private QuestManager _quests = null!;

    public sealed class Landmark
    {
        public string scene = "", icon = "";
        public Color color = Color.White;
    }

    protected override void OnStart()
    {
        foreach (TownPlaces.Door door in _town.Places.doors ?? [])
        {
            if (_town.TargetOf(door) != null && landmarks.Find(landmark => landmark.scene == door.scene) is { } landmark)
            {
                _doors.Add((door, landmark, null));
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
        for (int i = 0; i < _doors.Count; i++)
        {
            (TownPlaces.Door door, Landmark landmark, SceneObject? spot) = _doors[i];
            bool isKnown = door.quest.Length == 0 || _quests.IsQuestCompleted(door.quest);
            if (isKnown == (spot != null))
            {
                continue;
            }

            // Another game may have come less far.
            spot?.Destroy();
            _doors[i] = (door, landmark, isKnown ? Mark(door, landmark) : null);
        }
    }

    private SceneObject Mark(TownPlaces.Door door, Landmark landmark)
    {
        SceneObject spot = World.Create(door.scene, Transform);
        spot.Transform.Position = door.place;
        MiniMapObject icon = spot.Add<MiniMapObject>();
        (icon.Icon, icon.IconColor, icon.IconSize, icon.Title) = (landmark.icon, landmark.color, iconSize, door.scene);
        return spot;
    }
}
