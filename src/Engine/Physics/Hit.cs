using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>What a ray or a sweep met.</summary>
/// <param name="Distance">How far the centre travelled.</param>
/// <param name="Normal">Points back at what came.</param>
public readonly record struct Hit(float Distance, Vector3 Point, Vector3 Normal, GroundKind Ground, Collider Collider)
{
    public SceneObject Object => Collider.Object;

    public Body? Body => Collider.Body;

    /// <summary>The topmost object, which tells a body and all it carries from others.</summary>
    public SceneObject Root => Collider.Object.Root;
}
