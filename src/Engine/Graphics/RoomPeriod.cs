using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>How daylight falls into a room in one of the four periods. Every room is turned so that the sun finds its windows.</summary>
/// <param name="SunYaw">Clockwise from north, for a room with windows on all sides.</param>
/// <param name="Sky">How much stronger the sky counts than outside: windows are small.</param>
/// <param name="SunSeen">The strength of the bright patch itself.</param>
/// <param name="SunBounce">How much of it brightens what surrounds the patch.</param>
/// <param name="Mean">The brightness that the whole room is brought to.</param>
/// <param name="Shafts">How well the light shows in the air.</param>
/// <param name="Shade">Colours what lies in the dark.</param>
/// <param name="Lamps">The share of its light that a burning lamp adds.</param>
public readonly record struct RoomPeriod(float SunYaw, float SunHeight, Vector3 Sun, Vector3 SkyColor, Vector3 LandColor, float Sky, float SunSeen, float SunBounce, float Mean, float Shafts, Vector3 Shade, float Lamps)
{
    /// <summary>In the order of the baked layers.</summary>
    public static readonly IReadOnlyList<RoomPeriod> All =
    [
        new(74f, 25f, new(1.75f, 1.45f, 1.02f), new(0.52f, 0.66f, 0.92f), new(0.42f, 0.38f, 0.30f), 18f, 0.86f, 2.7f, 0.24f, 0.5f, new(0.88f, 0.98f, 1.18f), 1f),
        new(258f, 35f, new(2.10f, 1.89f, 1.47f), new(0.42f, 0.49f, 0.58f), new(0.48f, 0.44f, 0.36f), 25f, 0.85f, 2.6f, 0.31f, 0.30f, new(0.95f, 0.99f, 1.10f), 1f),
        new(275f, 15f, new(2.90f, 1.33f, 0.46f), new(0.46f, 0.44f, 0.80f), new(0.40f, 0.26f, 0.22f), 8f, 0.68f, 1.3f, 0.205f, 0.38f, new(0.97f, 0.90f, 1.22f), 0.9f),
        new(110f, 40f, new(0.09f, 0.14f, 0.30f), new(0.06f, 0.09f, 0.22f), new(0.02f, 0.03f, 0.07f), 9f, 2.1f, 4.8f, 0.078f, 0.16f, new(0.80f, 0.92f, 1.35f), 1f),
    ];

    /// <summary>
    /// Points to the sun, or at night to the moon: it falls slantwise through the windows on that side which lets in most of it,
    /// so that every room has its patch of light, and in the afternoon another one than in the morning.
    /// </summary>
    public Vector3 ToSun(IReadOnlyList<RoomWindow> windows)
    {
        const float Aslant = 32f, FromThere = 0.4f, Least = 0.3f;
        float all = 0f, most = 0f, best = SunYaw;
        foreach (RoomWindow window in windows)
        {
            all += window.Size.X * window.Size.Y;
        }

        foreach (RoomWindow window in windows)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                float yaw = Maths.Yaw(window.Outward) + Aslant * side, open = FromThere * all * MathF.Cos(Maths.DeltaAngle(yaw, SunYaw) * Maths.DegreesToRadians);
                Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
                foreach (RoomWindow other in windows)
                {
                    float facing = Vector3.Dot(way, other.Outward);
                    open += facing > Least ? facing * other.Size.X * other.Size.Y : 0f;
                }

                (most, best) = open > most ? (open, yaw) : (most, best);
            }
        }

        return Vector3.Transform(Vector3.UnitZ, Maths.Turn(best, -SunHeight));
    }
}
