using System.Numerics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Desktop.Drawing;

/// <summary>Remembers how high the ground lies, so that light on it lies there and not across somebody's legs.</summary>
public sealed class GroundHeights(PhysicsWorld physics)
{
    /// <summary>A street that climbs rises less than a kerb from one look to the next.</summary>
    private const float Cell = 0.5f, Within = 2f, Kerb = 0.1f;

    private const int Steps = 8, Most = 30_000;

    private readonly Dictionary<(int, int, int), float> _known = [];

    /// <summary>Lays something long onto the ground, and ends it before the next kerb on either side.</summary>
    /// <returns>What is left of its length.</returns>
    public float Lay(ref Vector3 middle, ref Vector3 toEnd)
    {
        middle.Y = At(middle);
        float before = middle.Y, behind = middle.Y;
        int free = 0;
        while (free < Steps)
        {
            Vector3 next = toEnd * ((free + 1f) / Steps);
            float nextBefore = At(middle - next), nextBehind = At(middle + next);
            if (MathF.Abs(nextBefore - before) > Kerb || MathF.Abs(nextBehind - behind) > Kerb)
            {
                break;
            }

            (before, behind) = (nextBefore, nextBehind);
            free++;
        }

        float left = free / (float)Steps;
        toEnd = toEnd * left + Vector3.UnitY * ((behind - before) * 0.5f);
        return left;
    }

    /// <summary>The ground a little above or below a place; where there is none, the place's own height.</summary>
    private float At(Vector3 place)
    {
        (int, int, int) cell = ((int)MathF.Floor(place.X / Cell), (int)MathF.Floor(place.Y / Cell), (int)MathF.Floor(place.Z / Cell));
        if (!_known.TryGetValue(cell, out float height))
        {
            if (!physics.Ray(place + Vector3.UnitY * Within, -Vector3.UnitY, 2f * Within, Layers.Ground, out Hit hit))
            {
                return place.Y;
            }

            if (_known.Count == Most)
            {
                _known.Clear();
            }

            _known.Add(cell, height = hit.Point.Y);
        }

        return height;
    }
}
