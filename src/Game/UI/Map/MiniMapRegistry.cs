using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Map;

/// <summary>Stands before the map; without one, nothing lies anywhere.</summary>
public sealed class MiniMapRegistry : IMiniMapService
{
    private IMiniMapService? _implementation;

    public Rectangle? SmallMapIconContainer => _implementation?.SmallMapIconContainer;

    public Rectangle? LargeMapIconContainer => _implementation?.LargeMapIconContainer;

    public Vector2 SmallMapMaskSize => _implementation?.SmallMapMaskSize ?? Vector2.Zero;

    public void RegisterImplementation(IMiniMapService service) => _implementation = service;

    public void Initialize() => _implementation?.Initialize();

    public void RegisterPlayer(SceneObject? player) => _implementation?.RegisterPlayer(player);

    public void ToggleMinimap() => _implementation?.ToggleMinimap();

    public Vector2 WorldToUIPosition(Vector3 worldPosition) => _implementation?.WorldToUIPosition(worldPosition) ?? Vector2.Zero;

    public bool IsOnMap(Vector3 worldPosition) => _implementation?.IsOnMap(worldPosition) ?? false;

    public Vector2 GetIconPosition(Vector3 worldPosition, Rectangle? container) => _implementation?.GetIconPosition(worldPosition, container) ?? Vector2.Zero;
}
