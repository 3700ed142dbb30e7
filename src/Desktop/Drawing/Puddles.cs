using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Desktop.Drawing;

/// <summary>Finds where water stays on the streets near the eye. It always lies in the same places, and never under a roof.</summary>
public sealed class Puddles(PhysicsWorld physics)
{
    private const float Cell = 3.4f, Reach = 30f, ShareOfCells = 0.6f, Smallest = 0.7f, Largest = 1.7f;

    /// <summary>A puddle needs ground as level as this, and this much sky above it.</summary>
    private const float Level = 0.012f, SkyAbove = 14f, BelowEye = 12f;

    private const float Lift = 0.012f;

    /// <summary>Looking at a place takes five rays, so each picture looks at a few.</summary>
    private const int LooksInPicture = 6;

    private const int Side = (int)(2f * Reach / Cell) + 1;

    private readonly Spot[] _spots = new Spot[Side * Side];
    private float _wetness;
    private int _next;

    /// <summary>A cell of the grid and what lies in it; half of 0 for nothing.</summary>
    private record struct Spot(int X, int Z, bool IsKnown, Vector3 Middle, Vector2 Half);

    public void Update(Vector3 eye, float wetness)
    {
        _wetness = wetness;
        if (wetness <= 0f)
        {
            return;
        }

        int atX = (int)MathF.Floor(eye.X / Cell), atZ = (int)MathF.Floor(eye.Z / Cell);
        for (int looked = 0, i = 0; i < _spots.Length && looked < LooksInPicture; i++)
        {
            _next = (_next + 1) % _spots.Length;
            int x = Nearest(atX, _next % Side), z = Nearest(atZ, _next / Side);
            ref Spot spot = ref _spots[_next];
            if (!spot.IsKnown || spot.X != x || spot.Z != z)
            {
                spot = Find(x, z, eye.Y);
                looked++;
            }
        }
    }

    internal void AddTo(SpotBatch batch, Vector3 eye, in SkyLight light)
    {
        if (_wetness <= 0f)
        {
            return;
        }

        // From above one sees the dark ground through the water, from the side the sky and the houses in it.
        Vector3 below = Tone(light.AmbientTop * 0.05f * light.Exposure), mirrored = Tone(Vector3.Lerp(light.Horizon, light.Middle, 0.3f) * 0.9f);
        foreach (ref readonly Spot spot in _spots.AsSpan())
        {
            Vector3 toEye = eye - spot.Middle;
            float away = toEye.Length();
            if (spot.Half == Vector2.Zero || away > Reach)
            {
                continue;
            }

            float grazing = 1f - Maths.Clamp01(toEye.Y / away), mirror = 0.15f + 0.85f * grazing * grazing;
            float strength = (0.5f + 0.45f * mirror) * _wetness * Maths.Clamp01(4f - 4f * away / Reach);
            batch.AddSpot(SpotKind.Puddle, spot.Middle, Vector3.UnitX * spot.Half.X, Vector3.UnitZ * spot.Half.Y, new Vector4(Vector3.Lerp(below, mirrored, mirror), strength));
        }
    }

    /// <summary>Of all cells that share a place in the array, the one nearest to the eye.</summary>
    private static int Nearest(int at, int slot) => at + ((slot - at) % Side + Side + Side / 2) % Side - Side / 2;

    private Spot Find(int x, int z, float eyeHeight)
    {
        var nothing = new Spot(x, z, true, default, default);
        if (Luck(x, z, 0) > ShareOfCells)
        {
            return nothing;
        }

        var half = new Vector2(Maths.Lerp(Smallest, Largest, Luck(x, z, 1)), Maths.Lerp(Smallest, Largest, Luck(x, z, 2)));
        var place = new Vector3((x + 0.25f + 0.5f * Luck(x, z, 3)) * Cell, eyeHeight + SkyAbove, (z + 0.25f + 0.5f * Luck(x, z, 4)) * Cell);
        if (GroundAt(place) is not { } ground)
        {
            return nothing;
        }

        for (int corner = 0; corner < 4; corner++)
        {
            var aside = new Vector3(half.X * ((corner & 1) == 0 ? 0.75f : -0.75f), 0f, half.Y * ((corner & 2) == 0 ? 0.75f : -0.75f));
            if (GroundAt(place + aside) is not { } other || MathF.Abs(other - ground) > Level)
            {
                return nothing;
            }
        }

        return new Spot(x, z, true, place with { Y = ground + Lift }, half);
    }

    private float? GroundAt(Vector3 above) => physics.Ray(above, -Vector3.UnitY, SkyAbove + BelowEye, Layers.Ground, out Hit hit)
        && hit.Ground is (GroundKind.Asphalt or GroundKind.Paving or GroundKind.Tiles) && hit.Point.Y < above.Y - SkyAbove ? hit.Point.Y : null;

    private static float Luck(int x, int z, int which)
    {
        uint n = (uint)(x * 73856093) ^ (uint)(z * 19349663) ^ (uint)(which * 83492791);
        n = (n ^ (n >> 13)) * 1274126177u;
        return ((n ^ (n >> 16)) & 0xFFFF) / 65536f;
    }

    /// <summary>The curve through which the world's shaders send their light.</summary>
    private static Vector3 Tone(Vector3 light) => light / (light + new Vector3(0.155f)) * 1.019f;
}
