using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>Finds the lamps around a place.</summary>
public sealed class LampField
{
    private const float CellSize = 12f;

    /// <summary>Nothing is tested for standing in the way, so every lamp gives a little less.</summary>
    private const float Unblocked = 0.6f;

    /// <summary>What people hang up where a shop's or a stall's bulb was.</summary>
    private static readonly Vector3 s_oil = new(0.44f, 0.21f, 0.06f);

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

    /// <summary>How many of the small lamps outside it have an oil lamp in their place.</summary>
    public float Candles { get; set; }

    /// <summary>What a lamp gives now: its own light, that of the oil lamp in its place, or none.</summary>
    public Vector3 LightOf(in NightLamp lamp) => Burns(lamp) ? lamp.Light : lamp.IsStreetLamp || !HasOil(lamp.Position) ? Vector3.Zero : s_oil * Candles;

    /// <summary>Some streets have run out of it; the scenery's shader knows the same ones.</summary>
    private static bool HasOil(Vector3 place) => MathF.Sin(place.X * 0.31f + 0.7f) + MathF.Sin(place.Z * 0.27f + 2.1f) > -0.3f;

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
                    if (squared < reach && LightOf(lamp) is var own && own != Vector3.Zero)
                    {
                        float fade = 1f - squared / reach;
                        Vector3 light = own * (fade * fade / (0.6f + 0.22f * squared));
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
