using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>Finds the lamps around a place.</summary>
public sealed class LampField
{
    private const float CellSize = 12f;

    /// <summary>Nothing is tested for standing in the way, so every lamp gives a little less.</summary>
    private const float Unblocked = 0.6f;

    private readonly Dictionary<(int, int), List<NightLamp>> _cells = [];

    public void Add(in NightLamp lamp)
    {
        (int, int) cell = CellOf(lamp.Position);
        if (!_cells.TryGetValue(cell, out List<NightLamp>? lamps))
        {
            _cells[cell] = lamps = [];
        }

        lamps.Add(lamp);
    }

    /// <summary>Lamps burn around here: x, z, and how far.</summary>
    public Vector3 LitCircle { get; set; } = new(0f, 0f, float.MaxValue);

    public bool Burns(in NightLamp lamp) =>
        Vector2.DistanceSquared(new Vector2(lamp.Position.X, lamp.Position.Z), new Vector2(LitCircle.X, LitCircle.Y)) <= LitCircle.Z * LitCircle.Z;

    /// <summary>The light at a place, and the way most of it comes from.</summary>
    public Vector3 LightAt(Vector3 place, out Vector3 toLamps)
    {
        Vector3 sum = toLamps = Vector3.Zero;
        (int x, int z) = CellOf(place);
        for (int dz = -1; dz <= 1; dz++)
        {
            for (int dx = -1; dx <= 1; dx++)
            {
                if (!_cells.TryGetValue((x + dx, z + dz), out List<NightLamp>? lamps))
                {
                    continue;
                }

                foreach (NightLamp lamp in lamps)
                {
                    Vector3 way = lamp.Position - place;
                    float squared = way.LengthSquared(), reach = lamp.Reach * lamp.Reach;
                    if (squared < reach && Burns(lamp))
                    {
                        float fade = 1f - squared / reach;
                        Vector3 light = lamp.Light * (fade * fade / (0.6f + 0.22f * squared));
                        sum += light;
                        toLamps += way / MathF.Max(0.1f, MathF.Sqrt(squared)) * (light.X + light.Y + light.Z);
                    }
                }
            }
        }

        toLamps = Maths.Normalize(toLamps);
        return sum * Unblocked;
    }

    /// <summary>All lamps whose cells lie within so many metres.</summary>
    public void FindNear(Vector3 place, float reach, List<NightLamp> found)
    {
        int cells = (int)MathF.Ceiling(reach / CellSize);
        (int x, int z) = CellOf(place);
        for (int dz = -cells; dz <= cells; dz++)
        {
            for (int dx = -cells; dx <= cells; dx++)
            {
                if (_cells.TryGetValue((x + dx, z + dz), out List<NightLamp>? lamps))
                {
                    found.AddRange(lamps);
                }
            }
        }
    }

    private static (int X, int Z) CellOf(Vector3 place) => ((int)MathF.Floor(place.X / CellSize), (int)MathF.Floor(place.Z / CellSize));
}
