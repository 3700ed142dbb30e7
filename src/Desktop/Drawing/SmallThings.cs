using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>A bin, a post box, a sign: what is small leaves the picture as a whole while it stands between the lens and the player. Parts of it would hang in the air.</summary>
internal sealed class SmallThings
{
    /// <summary>What is wider opens grain by grain, as houses do.</summary>
    private const float Widest = 1.7f;

    /// <summary>In a fight a hole for the player isn't enough: there a whole stall goes, or one wouldn't see whom he fights.</summary>
    private const float WidestInFight = 4f;

    /// <summary>What begins within so many metres of him belongs to him.</summary>
    private const float Touched = 0.6f;

    /// <summary>The same for a board that is wider than he is and reaches over his head: right behind it nothing of him is seen.</summary>
    private const float TouchedBoard = 0.15f, Broad = 1.1f;

    /// <summary>In a fight whatever lies so near the line to the legs of the two goes, also what is low, unless it lies within so many metres before them.</summary>
    private const float BesideFight = 0.7f, BeforeFight = 0.5f, ToKnees = 0.5f;

    /// <summary>A board on posts that stands right before the lens goes up to this width: a hole in it for him would leave a picture of posters.</summary>
    private const float WidestBoard = 3f, ThickestBoard = 0.8f;

    /// <summary>What is so wide is a table, and what stands on it would be left in the air.</summary>
    private const float Bears = 1f;

    /// <summary>What has gone comes back only so much farther off, or it would flicker.</summary>
    private const float Slack = 0.25f;

    /// <summary>Whoever has his hips so far above the foot of something, no farther above its top and no farther beside it lies on it, also under its parasol.</summary>
    private const float LiesOffGround = 0.4f, LiesAbove = 0.7f, LiesBeside = 0.3f;

    private const float ToHead = 0.6f, Hips = 0.1f, OverHead = 0.9f, Around = 0.1f, VanishingTime = 0.16f, ReturnTime = 0.3f;

    /// <summary>What has gone stays away for so many seconds, and in a fight, where the two never stand still, for longer: it would come and go with every step. What stands between the two stays for as long.</summary>
    private const float Away = 1.2f, AwayInFight = 4f;

    private readonly List<(Renderer Thing, float Gone, float Away, bool IsAsked)> _leaving = [];
    private readonly List<Vector3> _lying = [];
    private float _seconds;

    /// <summary>What bears somebody stays, or he would lie in the air.</summary>
    /// <param name="hips">Of whoever lies somewhere now.</param>
    public void Bear(Vector3 hips) => _lying.Add(hips);

    /// <summary>Forgets what is no longer there.</summary>
    public void Begin(float seconds)
    {
        _lying.Clear();
        _seconds = seconds;
        for (int i = _leaving.Count - 1; i >= 0; i--)
        {
            if (!_leaving[i].IsAsked || (_leaving[i].Gone <= 0f && _leaving[i].Away == 0f))
            {
                _leaving.RemoveAt(i);
            }
            else
            {
                _leaving[i] = _leaving[i] with { IsAsked = false };
            }
        }
    }

    /// <returns>How much of it has gone; <see cref="PropLook.Opens"/> or <see cref="PropLook.OpensBesideHim"/> for what is too wide for that.</returns>
    /// <param name="person">The middle of whom nothing may hide, if anybody.</param>
    /// <param name="towardsOpponent">In a fight, how far nothing may stand before the other either.</param>
    /// <param name="isVehicle">Of a car or a van nothing stays, however long it is: with a hole in it its wheels would be left.</param>
    public float GoneOf(Renderer thing, in Box box, Vector3 eye, Vector3? person, Vector3? towardsOpponent, bool isVehicle = false)
    {
        if (person is not { } middle || BearsSomebody(box))
        {
            return 0f;
        }

        float wide = MathF.Max(box.Size.X, box.Size.Z);
        int leaving = IndexOf(thing);
        bool isInFront = towardsOpponent == null && (FillsPicture(box, eye, middle, leaving < 0 ? 0f : Slack) || (wide < Bears && HidesLegs(box, eye, middle, leaving < 0 ? 0f : Slack)));
        if (!isVehicle && !isInFront && wide > (towardsOpponent == null ? leaving < 0 ? Widest : WidestBoard : WidestInFight))
        {
            return wide > WidestInFight && !IsSeat(box, middle) ? PropLook.OpensBesideHim : PropLook.Opens;
        }

        bool hides = !IsSeat(box, middle) && (isInFront || (box.Max.Y > middle.Y - Hips && (IsBoard(box, middle) || !IsWorn(box, middle)) && (Hides(box, eye, middle) || (towardsOpponent is { } other && Hides(box, eye, other))))
            || (wide < Bears && towardsOpponent is { } both && IsInForeground(box, eye, (middle + both) * 0.5f, leaving < 0 ? 0f : Slack)));
        bool parts = towardsOpponent is { } over && PartsThem(box, middle, over);
        if (!hides && leaving < 0)
        {
            return 0f;
        }

        // When a fight is over what had made way for it is back as soon as anything else.
        float left = leaving < 0 ? 0f : towardsOpponent == null ? MathF.Min(_leaving[leaving].Away, Away) : _leaving[leaving].Away;
        float away = parts ? -AwayInFight : hides && left >= 0f ? towardsOpponent == null ? Away : AwayInFight : Maths.MoveToward(left, 0f, _seconds);
        float gone = Maths.Clamp01((leaving < 0 ? 0f : _leaving[leaving].Gone) + _seconds * (away > 0f ? 1f / VanishingTime : -1f / ReturnTime));
        if (leaving < 0)
        {
            _leaving.Add((thing, gone, away, true));
        }
        else
        {
            _leaving[leaving] = (thing, gone, away, true);
        }

        return gone;
    }

    /// <summary>A bench over which two fight isn't in the way of the picture: without it nobody would see why his blows fall short.</summary>
    private static bool PartsThem(in Box box, Vector3 one, Vector3 other)
    {
        const float Breast = 0.3f, Knees = 0.5f;
        return box.Max.Y < one.Y + Breast && box.Max.Y > one.Y - Knees && IsBetween(box, one with { Y = box.Max.Y - 0.01f }, other with { Y = box.Max.Y - 0.01f }, 0f);
    }

    private bool BearsSomebody(in Box box)
    {
        foreach (Vector3 hips in _lying)
        {
            if (hips.Y > box.Min.Y + LiesOffGround && hips.Y < box.Max.Y + LiesAbove && IsWithin(box.Grown(LiesBeside), hips with { Y = box.Max.Y }))
            {
                return true;
            }
        }

        return false;
    }

    private int IndexOf(Renderer thing)
    {
        for (int i = 0; i < _leaving.Count; i++)
        {
            if (_leaving[i].Thing == thing)
            {
                return i;
            }
        }

        return -1;
    }

    /// <summary>Whether a talk is filmed from within it, or from behind it: whoever has parked there didn't know where people would stand.</summary>
    public static bool HidesTalk(in Box box, Vector3 eye, Vector3? person)
    {
        const float Lens = 0.4f, Beside = 1.2f;
        return IsWithin(box.Grown(Lens), eye) || (person is { } middle && !IsWithin(box.Grown(Beside), middle) && IsBetween(box, eye, middle, Touched));
    }

    private static bool IsWithin(in Box box, Vector3 place) => Vector3.Clamp(place, box.Min, box.Max) == place;

    /// <summary>How much has gone of what something belongs to: nothing written on a board stays behind in the air.</summary>
    public float GoneWith(Renderer whole)
    {
        foreach ((Renderer thing, float gone, float _, bool _) in _leaving)
        {
            if (thing == whole)
            {
                return gone;
            }
        }

        return PropLook.Opens;
    }

    private static bool Hides(in Box box, Vector3 eye, Vector3 middle) =>
        (IsBoard(box, middle) ? TouchedBoard : Touched) is var touched
        && (IsBetween(box.Grown(Around), eye, middle, touched) || IsBetween(box.Grown(Around), eye, middle + Vector3.UnitY * ToHead, touched));

    /// <summary>A pile of tyres at the lower edge is nearer to the lens than the two who fight, and larger in the picture. What stands on a table stays with it, and what lies on the ground hides nothing.</summary>
    private static bool IsInForeground(in Box box, Vector3 eye, Vector3 middle, float slack) =>
        box.Min.Y < middle.Y - ToKnees && box.Max.Y > middle.Y - ToKnees && IsBetween(box.Grown(BesideFight + slack), eye, middle - Vector3.UnitY * ToKnees, BesideFight + BeforeFight);

    /// <summary>Whether a board takes more than a tenth of the picture between the lens and him, on whichever side of him.</summary>
    private static bool FillsPicture(in Box box, Vector3 eye, Vector3 middle, float slack)
    {
        const float Halfway = 0.75f, Wide = 0.87f, High = 0.49f, Much = 0.1f, Least = 0.5f;
        if (!(IsBoard(box, middle) || IsPlacard(box)) || MathF.Max(box.Size.X, box.Size.Z) > WidestBoard || MathF.Min(box.Size.X, box.Size.Z) > ThickestBoard)
        {
            return false;
        }

        Vector3 sight = Maths.Level(middle - eye), ahead = Maths.Normalize(sight), right = new(ahead.Z, 0f, -ahead.X), half = box.Size * 0.5f, off = box.Center - eye;
        float depth = Vector3.Dot(off, ahead), reach = MathF.Abs(ahead.X) * half.X + MathF.Abs(ahead.Z) * half.Z;
        if (depth + reach < Least || depth - reach > sight.Length() * Halfway + slack)
        {
            return false;
        }

        float at = MathF.Max(Least, depth), aside = Vector3.Dot(off, right), across = MathF.Abs(right.X) * half.X + MathF.Abs(right.Z) * half.Z + slack;
        float width = MathF.Min(Wide, (aside + across) / at) - MathF.Max(-Wide, (aside - across) / at);
        float height = MathF.Min(High, (off.Y + half.Y) / at) - MathF.Max(-High, (off.Y - half.Y) / at);
        return width > 0f && height > 0f && width * height > 4f * Wide * High * Much;
    }

    /// <summary>Whether tyres or a crate on the ground hide his legs. What lies on them goes with them, and what stands on a table stays.</summary>
    private static bool HidesLegs(in Box box, Vector3 eye, Vector3 middle, float slack)
    {
        const float Shins = 0.75f, OffGround = 0.35f, Ground = 1.2f, Before = 0.5f;
        return box.Min.Y < middle.Y - OffGround && box.Max.Y > middle.Y - Shins
            && IsBetween(new Box(box.Min with { Y = middle.Y - Ground }, box.Max).Grown(0.05f + slack), eye, middle - Vector3.UnitY * Shins, Before);
    }

    private static bool IsBoard(in Box box, Vector3 middle) => MathF.Max(box.Size.X, box.Size.Z) > Broad && box.Min.Y < middle.Y && box.Max.Y > middle.Y + ToHead;

    /// <summary>Whether it is as thin as a poster on legs: it is no wall, and nothing stands on it.</summary>
    private static bool IsPlacard(in Box box)
    {
        const float Thin = 0.4f, High = 0.7f;
        return MathF.Min(box.Size.X, box.Size.Z) < Thin && box.Size.Y > High;
    }

    /// <summary>Whether he sits on it: a motorcycle begins behind his back.</summary>
    private static bool IsSeat(in Box box, Vector3 person) => person.X > box.Min.X && person.X < box.Max.X && person.Z > box.Min.Z && person.Z < box.Max.Z;

    /// <summary>A helmet is on his head, however far above him the lens stands.</summary>
    private static bool IsWorn(in Box box, Vector3 person) => box.Min.Y < person.Y + OverHead && Maths.Level(box.Center - person).Length() < Touched;

    /// <summary>Whether the way from the eye to a place, but for its last steps, leads through a box.</summary>
    private static bool IsBetween(in Box box, Vector3 eye, Vector3 place, float touched)
    {
        Vector3 way = place - eye;
        float from = 0f, to = 1f - touched / MathF.Max(MathF.Max(touched, 1e-4f), way.Length());
        for (int axis = 0; axis < 3; axis++)
        {
            float step = MathF.Abs(way[axis]) < 1e-5f ? 1e-5f : way[axis], a = (box.Min[axis] - eye[axis]) / step, b = (box.Max[axis] - eye[axis]) / step;
            (from, to) = (MathF.Max(from, MathF.Min(a, b)), MathF.Min(to, MathF.Max(a, b)));
        }

        return from < to;
    }
}
