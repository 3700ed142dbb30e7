using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Hazards;

/// <summary>What broke on somebody's chest ends on the ground before his feet.</summary>
internal static class Landing
{
    private const float Above = 0.2f, Deepest = 4f;

    public static void Settle(Component thing)
    {
        Vector3 place = thing.Transform.Position;
        if (thing.Host.Physics.Ray(place + Vector3.UnitY * Above, -Vector3.UnitY, Deepest, Layers.Ground, out Hit floor))
        {
            thing.Transform.Position = floor.Point;
        }
    }
}
