using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>How somebody gets away from a fight who only stands there: straight back, else along whatever is behind him.</summary>
public static class SteppingBack
{
    /// <summary>So far ahead he feels for walls and benches, at breast and at knees.</summary>
    private const float Feels = 0.2f, Chest = 0.9f, Knees = 0.45f, Wide = 0.25f, Narrow = 0.2f;

    /// <param name="away">From the fight, of length 1.</param>
    /// <param name="step">How far in this frame.</param>
    /// <returns>Whether there is any way.</returns>
    public static bool From(Host host, Vector3 place, Vector3 away, float step, out Vector3 ground)
    {
        foreach (float turn in (ReadOnlySpan<float>)[0f, 40f, -40f, 80f, -80f])
        {
            Vector3 way = Vector3.Transform(away, Maths.Turn(turn));
            if (IsFree(host, place + way * Feels, out _) && host.Navigation.Nearest(place + way * step, 0.3f, out ground))
            {
                return true;
            }
        }

        ground = place;
        return false;
    }

    /// <summary>Neither in a wall nor in a bench.</summary>
    public static bool IsFree(Host host, Vector3 place, out Vector3 ground) => host.Navigation.Nearest(place, 0.3f, out ground)
        && !host.Physics.TouchesSphere(ground + Vector3.UnitY * Chest, Wide, Layers.Closed) && !host.Physics.TouchesSphere(ground + Vector3.UnitY * Knees, Narrow, Layers.Closed);
}
