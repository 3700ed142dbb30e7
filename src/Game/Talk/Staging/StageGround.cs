using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Staging;

/// <summary>
/// Finds ground for a talk: room for everybody side by side, and one free side from which all pictures are taken, so that
/// nobody seems to change places.
/// </summary>
internal sealed class StageGround(Host host)
{
    public const float Apart = 1.15f;

    private const int Directions = 16;
    private const float BodyRadius = 0.26f;
    private const float KneeHeight = 0.55f, CounterHeight = 1.15f, BreastHeight = 1.35f, EyeHeight = 1.5f;
    /// <summary>Within half a step of the directions that are tried.</summary>
    private const float AlmostSame = 0.96f;

    private const float MostStep = 0.35f, FreeSide = 5f, Background = 25f;
    private const float Impossible = 1000f, Good = 14f;

    /// <summary>From this height on nobody stands on furniture.</summary>
    private const float LeastStool = 0.12f;

    /// <summary>A wall between two who talk is worse than any crowd, and so is one in which somebody would sit.</summary>
    private const float WallBetween = 12f, SitsInWall = 12f;

    /// <summary>Over a counter, or a low wall, only those talk who have to.</summary>
    private const float CounterBetween = 5f;

    /// <summary>A wall or a door right behind those who talk fills their pictures: so many metres should be free behind all, and behind the face of each as his own pictures show it, and what every metre costs that isn't.</summary>
    private const float Behind = 6f, BehindFace = 8f, BehindCost = 0.9f, BehindFaceCost = 0.45f;

    /// <summary>The lens looks past a face so far away from the free side.</summary>
    private const float PastFace = 0.62f;

    /// <summary>Whoever talks stands in a half circle; in a small room many stand closer, and in a rounder one: how long their line is, and how deep for its length.</summary>
    private static readonly (float Length, float Depth)[] s_lines = [(0.9f, 0.95f), (0.78f, 1f), (0.62f, 1.1f)];

    /// <summary>The same for customers, who stay before the counter of whoever they speak to, and from how far they come to it.</summary>
    private static readonly (float Length, float Depth)[] s_linesAcross = [(1.3f, 0.7f), (1.5f, 0.7f), (1.75f, 0.7f), (2f, 0.7f)];
    private const float ComesFrom = 4f;

    /// <summary>Nobody stands exactly on that line: so far before or behind it.</summary>
    private const float Uneven = 0.2f;

    private static readonly Vector2[] s_shifts = MakeShifts();

    private readonly List<Vector3> _marks = [];
    private readonly List<PersonFigure> _others = [];
    private (float Length, float Depth) _line;
    private bool _isAcross;

    /// <summary>The place for each of those who take part, in order, and the way to the free side; nothing where there is no room at all.</summary>
    /// <param name="line">How far along the line each stands, from left to right as the camera sees it.</param>
    /// <param name="sits">Who of them sits: he needs room behind his feet.</param>
    /// <param name="isChosen">Whether the free side has to be the preferred one.</param>
    /// <param name="taking">Who takes part and is there already.</param>
    /// <param name="comesFrom">Where the player is until then.</param>
    /// <param name="fixedPlace">Who stays where he is, by his number, or -1.</param>
    public bool Find(Vector3 around, IReadOnlyList<float> line, IReadOnlyList<bool> sits, int fixedPlace, Vector3 preferred, bool isChosen, List<Transform> taking, Vector3 comesFrom, List<Vector3> marks, out Vector3 freeSide)
    {
        // Whoever only walks past can be asked to wait; all others stay where they are.
        _others.Clear();
        host.World.FindAll(_others);
        _others.RemoveAll(somebody => Vector3.DistanceSquared(somebody.Transform.Position, around) > Background * Background
            || somebody.GetAbove<AmbientNPC>() is { IsPinned: false } || taking.Exists(one => somebody.Transform == one || somebody.Transform.Parent == one));
        freeSide = Vector3.UnitZ;
        float best = Impossible;
        _isAcross = fixedPlace >= 0 && !isChosen && Vector3.Distance(around, comesFrom) < ComesFrom && IsCounterBetween(around, comesFrom);
        for (int i = 0; _isAcross && i < s_linesAcross.Length && best >= Impossible; i++)
        {
            _line = s_linesAcross[i];
            FindForLine(around, line, sits, fixedPlace, preferred, isChosen, marks, ref freeSide, ref best);
        }

        _isAcross = false;
        if (best < Impossible)
        {
            return true;
        }

        int lines = line.Count > 3 ? s_lines.Length : 1;
        for (int i = 0; i < lines && best > Good; i++)
        {
            _line = line.Count > 2 ? s_lines[i] : (1f, 0f);
            FindForLine(around, line, sits, fixedPlace, preferred, isChosen, marks, ref freeSide, ref best);
        }

        return best < Impossible;
    }

    private void FindForLine(Vector3 around, IReadOnlyList<float> line, IReadOnlyList<bool> sits, int fixedPlace, Vector3 preferred, bool isChosen, List<Vector3> marks, ref Vector3 freeSide, ref float best)
    {
        int shifts = fixedPlace < 0 ? s_shifts.Length : 1;
        for (int shift = 0; shift < shifts; shift++)
        {
            Vector3 middle = around + new Vector3(s_shifts[shift].X, 0f, s_shifts[shift].Y);
            for (int direction = 0; direction < Directions; direction++)
            {
                Vector3 side = Vector3.Transform(Vector3.UnitZ, Maths.Turn(direction * 360f / Directions));
                float cost = s_shifts[shift].Length() * 0.5f + (1f - Vector3.Dot(side, preferred)) * 0.35f;
                if (cost >= best || (isChosen && Vector3.Dot(side, preferred) < AlmostSame) || !Place(middle, side, line, sits, isChosen, fixedPlace, ref cost) || cost >= best)
                {
                    continue;
                }

                cost += Surroundings(_marks, side);
                if (cost < best && AreInReach(around))
                {
                    best = cost;
                    freeSide = side;
                    marks.Clear();
                    marks.AddRange(_marks);
                }
            }
        }
    }

    /// <summary>Behind a wall there may be room too, but whoever is put there doesn't come out again.</summary>
    private bool AreInReach(Vector3 around)
    {
        const float Near = 1.5f;
        return !host.Navigation.Nearest(around, Near, out Vector3 start)
            || _marks.TrueForAll(mark => host.Navigation.Nearest(mark, Near, out Vector3 ground) && host.Navigation.CanReach(start, ground) && !IsWallBetween(mark, ground));
    }

    private bool IsCounterBetween(Vector3 one, Vector3 other) =>
        Maths.Level(other - one) is var way && way.Length() > 0.1f && host.Physics.Ray(one + Vector3.UnitY * KneeHeight, way, way.Length(), Layers.Closed, out _);

    private bool IsWallBetween(Vector3 one, Vector3 other) =>
        Maths.Level(other - one) is var way && way.Length() > 0.1f && host.Physics.Ray(one + Vector3.UnitY, Vector3.Normalize(way), way.Length(), Layers.Closed, out _);

    /// <summary>Puts everybody on the line, those in the middle a little farther back.</summary>
    private bool Place(Vector3 middle, Vector3 side, IReadOnlyList<float> line, IReadOnlyList<bool> sits, bool isChosen, int fixedPlace, ref float cost)
    {
        // The camera looks against the free side, so its right is there.
        Vector3 right = Vector3.Cross(Vector3.UnitY, -side);
        float half = MathF.Max(0.1f, (line[^1] - line[0]) * 0.5f), center = line[0] + half;
        Vector3 origin = fixedPlace < 0 ? middle : middle - MarkAt(line[fixedPlace]);
        _marks.Clear();
        for (int i = 0; i < line.Count; i++)
        {
            Vector3 mark = origin + MarkAt(line[i]);
            if (i == fixedPlace)
            {
                _marks.Add(middle);
                continue;
            }

            if (!host.Physics.Ray(mark + Vector3.UnitY, -Vector3.UnitY, 2f, Layers.Ground, out Hit floor) || MathF.Abs(floor.Point.Y - middle.Y) > MostStep || floor.Normal.Y < 0.85f || (floor.Object.Layer != Layers.Default && floor.Point.Y - middle.Y > LeastStool)
                || host.Physics.TouchesSphere(floor.Point + Vector3.UnitY * KneeHeight, BodyRadius, Layers.Closed | (1 << Layers.Prop))
                || host.Physics.TouchesSphere(floor.Point + Vector3.UnitY * BreastHeight, BodyRadius, Layers.Closed | (1 << Layers.Prop))
                || (_isAcross && !IsCounterBetween(middle, floor.Point)))
            {
                return false;
            }

            // He faces the others, and his back is where he sits.
            Vector3 back = i == 0 ? -right : i == line.Count - 1 ? right : -side;
            if (sits[i] && host.Physics.TouchesSphere(floor.Point + Vector3.UnitY * BreastHeight - back * StageActor.SeatBehind, BodyRadius, Layers.Closed))
            {
                if (isChosen)
                {
                    return false;
                }

                cost += SitsInWall;
            }

            cost += floor.Ground == GroundKind.Asphalt ? 0.6f : 0f;
            foreach (PersonFigure somebody in _others)
            {
                cost += Vector3.DistanceSquared(somebody.Transform.Position, floor.Point) < 1f ? 7f : 0f;
            }

            _marks.Add(floor.Point);
        }

        for (int i = 1; i < _marks.Count; i++)
        {
            cost += Between(_marks[i - 1], _marks[i], fixedPlace < 0);
        }

        return true;

        Vector3 MarkAt(float along)
        {
            float aside = (along - center) / half;
            return (right * (along - center) - side * (line.Count > 2 ? (1f - aside * aside) * half * _line.Depth + Uneven * MathF.Sin(along * 4f) : 0f)) * _line.Length;
        }
    }

    /// <summary>Posts, and others who sit there, between two who talk.</summary>
    /// <param name="areFree">Whether both may stand elsewhere: whoever stays where he is may have his counter before him.</param>
    private float Between(Vector3 one, Vector3 other, bool areFree)
    {
        Vector3 way = other - one;
        float length = way.Length(), cost = 0f;
        way /= MathF.Max(0.01f, length);
        Vector3 aside = Vector3.Cross(Vector3.UnitY, way) * 0.2f;
        for (int i = -1; i <= 1; i++)
        {
            cost += host.Physics.Ray(one + aside * i + Vector3.UnitY * EyeHeight, way, length, Layers.Closed, out _) ? 1.5f : 0f;
        }

        cost += host.Physics.Ray(one + Vector3.UnitY * CounterHeight, way, length, Layers.Walls, out _) ? WallBetween
            : areFree && host.Physics.Ray(one + Vector3.UnitY * KneeHeight, way, length, Layers.Closed, out _) ? CounterBetween : 0f;
        foreach (PersonFigure somebody in _others)
        {
            Vector3 to = Maths.Level(somebody.Transform.Position - one);
            float along = Math.Clamp(Vector3.Dot(to, way), 0f, length);
            cost += Vector3.DistanceSquared(to, Maths.Level(way) * along) < 0.5f ? 4f : 0f;
        }

        return cost;
    }

    /// <summary>Room for the camera in front, and depth behind.</summary>
    private float Surroundings(List<Vector3> marks, Vector3 side)
    {
        Vector3 middle = Vector3.Zero;
        foreach (Vector3 mark in marks)
        {
            middle += mark / marks.Count;
        }

        middle.Y += EyeHeight;
        float cost = 0f, wanted = MathF.Max(FreeSide, 1.5f * Vector3.Distance(marks[0], marks[^1]) + 2f);
        for (int i = -1; i <= 1; i++)
        {
            Vector3 way = Vector3.Transform(side, Maths.Turn(i * 28f));
            float free = host.Physics.Ray(middle, way, wanted, Layers.Cover, out Hit wall) ? wall.Distance : wanted;
            cost += (wanted - free) * (i == 0 ? 1.2f : 0.6f);
        }

        float depth = host.Physics.Ray(middle, -side, Background, Layers.Walls, out Hit behind) ? behind.Distance : Background;
        cost += (Background - depth) * 0.05f + MathF.Max(0f, Behind - depth) * BehindCost;
        Vector3 right = Vector3.Cross(Vector3.UnitY, -side);
        foreach ((Vector3 mark, Vector3 back) in (ReadOnlySpan<(Vector3, Vector3)>)[(marks[0], -right), (marks[^1], right)])
        {
            foreach (Vector3 way in (ReadOnlySpan<Vector3>)[back, Vector3.Normalize(back - PastFace * side)])
            {
                cost += host.Physics.Ray(mark + Vector3.UnitY * EyeHeight, way, BehindFace, Layers.Walls, out Hit near) ? (BehindFace - near.Distance) * BehindFaceCost : 0f;
            }
        }

        return cost;
    }

    private static Vector2[] MakeShifts()
    {
        var shifts = new List<Vector2> { Vector2.Zero };
        foreach (float far in (float[])[1.2f, 2.6f, 4.5f, 7f])
        {
            for (int i = 0; i < 8; i++)
            {
                (float x, float y) = MathF.SinCos((i + far) * MathF.Tau / 8f);
                shifts.Add(new Vector2(x, y) * far);
            }
        }

        return [.. shifts];
    }
}
