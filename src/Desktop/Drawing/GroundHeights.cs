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

    /// <summary>A ray through the town takes its time. Only after a cut, from so many metres on, everything has to be known at once.</summary>
    private const int LooksInPicture = 100;
    private const float Cut = 1f;

    private readonly Dictionary<(int, int, int), float> _known = [];
    private readonly Dictionary<(int, int, int), Vector2> _leans = [];
    private readonly HashSet<(int, int, int)> _trodden = [];
    private Vector3 _eye = new(float.MaxValue);
    private int _looks;

    /// <summary>Begins a picture.</summary>
    public void Begin(Vector3 eye)
    {
        _looks = Vector3.Distance(eye, _eye) > Cut ? int.MaxValue : LooksInPicture;
        _eye = eye;
    }

    /// <summary>Lays something long onto the ground, and ends it before the next kerb on either side, or where the ground isn't known yet.</summary>
    /// <returns>What is left of its length.</returns>
    public float Lay(ref Vector3 middle, ref Vector3 toEnd)
    {
        if (At(middle) is not { } height)
        {
            return 0f;
        }

        middle.Y = height;
        float before = height, behind = height;
        int free = 0;
        while (free < Steps)
        {
            Vector3 next = toEnd * ((free + 1f) / Steps);
            if (At(middle - next) is not { } nextBefore || At(middle + next) is not { } nextBehind
                || MathF.Abs(nextBefore - before) > Kerb || MathF.Abs(nextBehind - behind) > Kerb)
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

    /// <summary>How much the ground rises for each metre to the east and to the north; not at all beside a kerb, on stairs, or where this picture has looked often enough.</summary>
    public Vector2 LeanAt(Vector3 feet)
    {
        const float Half = Cell / 2f;
        (int, int, int) cell = CellOf(feet);
        if (_leans.TryGetValue(cell, out Vector2 lean) || _looks <= 0)
        {
            return lean;
        }

        if (_leans.Count == Most)
        {
            _leans.Clear();
        }

        _looks -= 4;
        lean = new Vector2(Rise(feet, Vector3.UnitX * Half), Rise(feet, Vector3.UnitZ * Half)) / Cell;
        _leans.Add(cell, lean);
        return lean;
    }

    private float Rise(Vector3 feet, Vector3 aside)
    {
        float rise = physics.OnGround(feet + aside, Within, Layers.Ground).Y - physics.OnGround(feet - aside, Within, Layers.Ground).Y;
        return MathF.Abs(rise) < Kerb ? rise : 0f;
    }

    /// <summary>Whether anything is right below somebody's feet: whoever climbs or hangs darkens no air.</summary>
    public bool IsUnder(Vector3 feet)
    {
        const float Knees = 0.4f, Below = 0.7f;
        (int, int, int) cell = CellOf(feet);
        if (_trodden.Contains(cell))
        {
            return true;
        }

        if (!physics.Ray(feet + Vector3.UnitY * Knees, -Vector3.UnitY, Knees + Below, Layers.Walkable, out _))
        {
            return false;
        }

        if (_trodden.Count == Most)
        {
            _trodden.Clear();
        }

        _trodden.Add(cell);
        return true;
    }

    private static (int X, int Y, int Z) CellOf(Vector3 place) => ((int)MathF.Floor(place.X / Cell), (int)MathF.Floor(place.Y / Cell), (int)MathF.Floor(place.Z / Cell));

    /// <summary>The ground a little above or below a place; where there is none, the place's own height; nothing if this picture has looked often enough.</summary>
    private float? At(Vector3 place)
    {
        (int, int, int) cell = CellOf(place);
        if (_known.TryGetValue(cell, out float height))
        {
            return height;
        }

        if (_looks-- <= 0)
        {
            return null;
        }

        if (_known.Count == Most)
        {
            _known.Clear();
        }

        height = physics.OnGround(place, Within, Layers.Ground).Y;
        _known.Add(cell, height);
        return height;
    }
}
