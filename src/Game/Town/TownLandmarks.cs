using Corvane.Engine;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Town;

/// <summary>Puts every door of the town that is open onto the map, also where its part of the town isn't loaded.</summary>
public sealed class TownLandmarks : Component
{
    public List<Landmark> landmarks = [];
    public float iconSize = 40f;

    [Inject] private TownScenes _town = null!;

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
                SceneObject spot = World.Create(door.scene, Transform);
                spot.Transform.Position = door.place;
                MiniMapObject icon = spot.Add<MiniMapObject>();
                (icon.Icon, icon.IconColor, icon.IconSize, icon.Title) = (landmark.icon, landmark.color, iconSize, door.scene);
            }
        }
    }
}
