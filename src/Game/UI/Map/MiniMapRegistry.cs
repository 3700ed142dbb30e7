/*
 * Forwards map calls to the current Service and gives null, zero or false while there is none, so
 * callers need no check of their own. Commands that come then are dropped here, not kept for
 * later.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using System.Numerics;

namespace Corvane.Game.UI.Map;

/// <summary>Stands before the map; without one, nothing lies anywhere.</summary>
public sealed class MiniMapRegistry : Registry<IMiniMapService>, IMiniMapService
{
    public Rectangle? SmallMapIconContainer => Service?.SmallMapIconContainer;

    public Rectangle? LargeMapIconContainer => Service?.LargeMapIconContainer;

    public Vector2 SmallMapMaskSize => Service?.SmallMapMaskSize ?? Vector2.Zero;

    public void Initialize() => Service?.Initialize();

    public void RegisterPlayer(SceneObject? player) => Service?.RegisterPlayer(player);

    public void ToggleMinimap() => Service?.ToggleMinimap();

    public Vector2 WorldToUIPosition(Vector3 worldPosition) => Service?.WorldToUIPosition(worldPosition) ?? Vector2.Zero;

    public bool IsOnMap(Vector3 worldPosition) => Service?.IsOnMap(worldPosition) ?? false;

    /// <summary>
    /// Zero is also the true answer for a place in the container's middle, so it doesn't tell
    /// whether a map exists.
    /// </summary>
    public Vector2 GetIconPosition(Vector3 worldPosition, Rectangle? container) => Service?.GetIconPosition(worldPosition, container) ?? Vector2.Zero;
}
