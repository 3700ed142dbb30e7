using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>Light that wanders over a body.</summary>
/// <param name="Light">Linear light, and in W how much of it shows.</param>
/// <param name="Fade">Turns a place on the resting body into its share between both ends.</param>
/// <param name="Flow">The same for the way along which the light wanders.</param>
public readonly record struct OverlayLook(Vector4 Light, Vector4 Fade, Vector4 Flow)
{
    /// <summary>Ends of a body that says nothing about its size.</summary>
    private static readonly Vector3 s_feet = new(-0.5f, 0f, -0.3f), s_head = new(0.5f, 1.8f, 0.3f);

    public static OverlayLook Of(Material? material)
    {
        if (material == null)
        {
            return default;
        }

        MaterialValues values = material.Values;
        Vector4 low = values.GetVector(Material.BoundsMinimum), high = values.GetVector(Material.BoundsMaximum);
        Vector3 from = low == high ? s_feet : new Vector3(low.X, low.Y, low.Z), to = low == high ? s_head : new Vector3(high.X, high.Y, high.Z);
        return new OverlayLook(values.GetVector(Material.BaseColor), Along(Material.GradientAxes, values, from, to), Along(Material.FlowDirections, values, from, to));
    }

    private static Vector4 Along(IReadOnlyList<string> switches, MaterialValues values, Vector3 from, Vector3 to)
    {
        int axis = 1;
        for (int i = 0; i < switches.Count; i++)
        {
            axis = values.IsOn(switches[i]) ? i : axis;
        }

        float length = MathF.Max(0.01f, to[axis] - from[axis]);
        Vector4 way = Vector4.Zero;
        way[axis] = 1f / length;
        way.W = -from[axis] / length;
        return way;
    }
}
