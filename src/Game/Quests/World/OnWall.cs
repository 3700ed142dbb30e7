using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

/// <summary>Something flat that belongs on the wall behind it, wherever exactly that is.</summary>
public sealed class OnWall : Component
{
    private const float Ahead = 1.2f, Behind = 3f;

    /// <summary>Whatever has its place on the ground looks for its wall above the paving.</summary>
    private const float OverGround = 0.4f;

    /// <summary>A table or a cart before the wall is none.</summary>
    private const int Wall = Layers.Cover & ~(1 << Layers.Furniture);

    /// <summary>How far before the wall it hangs.</summary>
    public float gap = 0.02f;

    protected override void OnStart()
    {
        Vector3 way = Transform.Forward;
        if (Host.Physics.Ray(Transform.Position + way * Ahead + Vector3.UnitY * OverGround, -way, Ahead + Behind, Wall, out Hit wall))
        {
            Transform.Position = wall.Point - Vector3.UnitY * OverGround + way * gap;
        }
    }
}
