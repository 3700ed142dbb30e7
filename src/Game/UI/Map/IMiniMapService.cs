using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Map;

/// <summary>The map of the place that one is in, small in a corner or large over everything.</summary>
public interface IMiniMapService
{
    void Initialize();

    void RegisterPlayer(SceneObject? player);

    void ToggleMinimap();

    Vector2 WorldToUIPosition(Vector3 worldPosition);

    Rectangle? SmallMapIconContainer { get; }

    Rectangle? LargeMapIconContainer { get; }

    /// <summary>The visible window of the small map, in interface units.</summary>
    Vector2 SmallMapMaskSize { get; }

    /// <summary>Whether a place belongs to the map that is shown: from a room one sees nothing of the town.</summary>
    bool IsOnMap(Vector3 worldPosition);

    /// <summary>Where a place lies, from the middle of a container for icons.</summary>
    Vector2 GetIconPosition(Vector3 worldPosition, Rectangle? container);
}
