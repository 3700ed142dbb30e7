using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Awnings, carts, trees and whatever else may come between the eye and the person it follows. Whatever does is left out as
/// a whole: half an awning would be in the way of everything but him.
/// </summary>
public sealed class Veils
{
    /// <summary>So many tell the shaders of one thing.</summary>
    public const int Values = 4;

    /// <summary>Told instead of how much has gone: nothing of it does, whatever vanishes around it.</summary>
    private const float Stays = -1f;

    private const int Most = 16, Steps = 12;

    /// <summary>While more than this make way, what is no longer in the way comes back at once.</summary>
    private const int MostWaiting = 10;

    /// <summary>How far off the line from the eye to the person things are in the way, at the eye and at him. Whatever only stands beside it stays: without it its shade, its seller and its smoke would be left.</summary>
    private const float AtEye = 0.2f, AtEyeIndoors = 0.35f, AtPerson = 0.2f;

    /// <summary>The corners of cars and stalls are rounder than their boxes, and whoever stands half behind one is seen.</summary>
    private const float WideHalf = 0.5f, Rounded = 0.3f;

    /// <summary>Half of what a parasol is wide at least, on all sides. A lamp's arm or a flag is narrow.</summary>
    private const float Parasol = 0.9f;

    /// <summary>What reaches so near a place right before the lens goes as a whole, before the picture opens it grain by grain. Over a car's roof one looks away.</summary>
    private const float AtLens = 0.45f, BeforeLens = 0.5f, OverRoof = 1.5f;

    /// <summary>Of a post, a motorcycle or a piece of hedge nothing is left: it goes where only a strip, a handlebar or leaves would stand at the picture's edge. In a fight everything does.</summary>
    private const float AtEyeSmall = 1.1f, SmallGround = 0.7f;

    /// <summary>In a fight whatever is no higher than this goes also where it only fills the picture's edge: the lens looks down over it.</summary>
    private const float LowHalf = 0.7f, LowAtEyeFighting = 1.6f;

    /// <summary>A post that stands halfway between the eye and him cuts the street in two, even when he walks beside it: so much farther off the line it goes, if it is no wider than a post.</summary>
    private const float BesideLine = 0.9f, PostWidth = 0.3f;

    /// <summary>What hangs above him hides less than what stands beside him.</summary>
    private const float Above = 2f;

    /// <summary>What has gone comes back only when it lies so much farther off, or it would flicker.</summary>
    private const float Slack = 0.12f;

    /// <summary>What begins within so many metres of him is touched by him, and stays.</summary>
    private const float Touched = 0.5f;

    /// <summary>The same for a wall from the ground to over his head: right behind it nothing of him is seen.</summary>
    private const float TouchedWall = 0.15f;

    private const float ToHead = 0.65f;

    /// <summary>What covers so much ground, by the product of its half sides, is a car or a stall: no wall that has to stay bears it.</summary>
    private const float StandsFree = 1.2f;

    /// <summary>The same for a motorcycle, which is no wall if its narrow side is so wide: no arc of a tyre stays behind on the road.</summary>
    private const float Parked = 0.3f;

    /// <summary>What is wider is no trunk. Below a crown only what is so near its trunk belongs to it: the wall that it stands behind stays whole.</summary>
    private const float TrunkWidth = 0.7f, Bark = 0.08f;

    /// <summary>Roofs are looked for by squares of so many metres.</summary>
    private const float RoofSquare = 8f;

    private const float VanishingTime = 0.16f, ReturnTime = 0.3f;

    /// <summary>What has gone stays away for so many seconds, and in a fight for longer: it would come and go with every step. What stands between the two who fight stays for as long.</summary>
    private const float Away = 1f, AwayInFight = 3f;

    /// <summary>An eye that moves farther at once was put somewhere else.</summary>
    private const float Jump = 2f;

    private readonly List<(CollisionBox Whole, CollisionBox Hiding)> _all = [];

    /// <summary>Of each, where its post stands as seen from the middle, how high that reaches before anything hangs on it, and how far from it nothing else belongs to it.</summary>
    private readonly List<Vector4> _posts = [];
    private readonly Dictionary<(int X, int Z), List<CollisionBox>> _roofs = [];

    /// <summary>A ball round each part that hides: most lie far off, and need no closer look.</summary>
    private readonly List<Vector4> _balls = [];
    private readonly List<(int Veil, float Gone, float Away)> _vanishing = [];
    private readonly Vector4[] _boxes = new Vector4[Most * Values];
    private Vector3 _eye;
    private float _middle;
    private bool _isFight;

    public int Count { get; private set; }

    /// <summary>In a room all of a thing goes, down to the floor; but what stands beside the eye stays, since everything does there.</summary>
    public bool IsIndoors { get; set; }

    /// <summary>A rider is looked at from higher up than a walker, and what he passes stays until he is past it: he could still turn into it.</summary>
    public bool IsRiding { get; set; }

    /// <summary>Where those stand who fight: in a room small things make way for their feet.</summary>
    public List<Vector3> Fighters { get; } = [];

    /// <summary>For each thing that is leaving: its middle and how much of it has gone, its turned axes, its height, where the ground begins and how far from the middle anything but leaves belongs to it, and its post.</summary>
    public ReadOnlySpan<Vector4> Boxes => _boxes;

    /// <summary>Takes boxes in pairs: all of a thing, and a part of it that hides.</summary>
    public void Add(CollisionData veils)
    {
        for (int i = 1; i < veils.Boxes.Count; i += 2)
        {
            _all.Add((veils.Boxes[i - 1], veils.Boxes[i]));
            _balls.Add(new Vector4(veils.Boxes[i].Center, veils.Boxes[i].HalfSize.Length()));
            AddRoof(veils.Boxes[i - 1]);
        }

        for (int i = _posts.Count; i < _all.Count; i++)
        {
            if (i > 0 && HasTrunk(i) && _all[i].Whole is { Ground: not GroundKind.Grass } whole && MathF.Min(whole.HalfSize.X, whole.HalfSize.Z) > Parasol)
            {
                // One sees past it, and under its cloth: both are marked like what grows, and are neither a post nor a wall.
                _all[i] = (_all[i].Whole, _all[i].Hiding with { Ground = GroundKind.Grass });
                _all[i - 1] = (_all[i].Whole, _all[i - 1].Hiding with { Ground = GroundKind.Grass });
            }

            // A crown comes first, and then the trunk under it. A wall that goes with the roof over it has no trunk.
            _posts.Add(i + 1 < _all.Count && HasTrunk(i + 1) ? PostOf(_all[i + 1])
                : i > 0 && HasTrunk(i) ? _posts[i - 1]
                : new Vector4(0f, 0f, float.MinValue, _all[i].Whole.Ground != GroundKind.Grass && StandsOnItsOwn(_all[i].Whole.HalfSize) ? -1f : 1f));
        }
    }

    private static bool IsSmall(Vector3 half) => half.Y < LowHalf && half.X * half.Z < SmallGround;

    private static bool StandsOnItsOwn(Vector3 half) => half.X * half.Z is var ground && (ground > StandsFree || (ground > Parked && MathF.Min(half.X, half.Z) > Parked));

    private bool HasTrunk(int veil) => _all[veil].Whole == _all[veil - 1].Whole && MathF.Max(_all[veil].Hiding.HalfSize.X, _all[veil].Hiding.HalfSize.Z) < TrunkWidth;

    private static Vector4 PostOf(in (CollisionBox Whole, CollisionBox Hiding) thing)
    {
        Vector3 foot = thing.Hiding.Center - thing.Whole.Center;
        return new Vector4(foot.X, foot.Z, foot.Y + thing.Hiding.HalfSize.Y, MathF.Min(TrunkWidth, MathF.Max(thing.Hiding.HalfSize.X, thing.Hiding.HalfSize.Z) + Bark));
    }

    /// <param name="towardsOpponent">In a fight, how far nothing may stand before the other either.</param>
    /// <param name="isOpened">Whether everything before him has vanished, because the eye stands in it: of nothing that begins there the rest hangs in the air.</param>
    public void Update(Vector3 eye, Vector3? followed, float seconds, Vector3? towardsOpponent = null, bool isOpened = false)
    {
        isOpened &= !IsIndoors;
        _isFight = towardsOpponent != null;
        bool hasJumped = Vector3.Distance(eye, _eye) > Jump;
        _eye = eye;
        for (int i = _vanishing.Count - 1; i >= 0; i--)
        {
            (int veil, float gone, float away) = _vanishing[i];
            bool isInTheWay = IsStoodIn(_all[veil].Whole, Slack) || IsAroundEye(_all[veil], eye, Slack) || followed is { } person && ((isOpened && IsCut(_all[veil].Whole, eye, person)) || Hides(_all[veil].Hiding, eye, person, Slack) || (towardsOpponent is { } other && Hides(_all[veil].Hiding, eye, other, Slack)));
            away = PartsThem(veil, followed, towardsOpponent) ? -AwayInFight
                : isInTheWay && away >= 0f ? _isFight ? AwayInFight : Away
                : hasJumped || _vanishing.Count > MostWaiting ? 0f : Maths.MoveToward(away, 0f, seconds);
            gone = hasJumped ? away > 0f ? 1f : 0f : Maths.Clamp01(gone + seconds * (away > 0f ? 1f / VanishingTime : -1f / ReturnTime));
            _vanishing[i] = (veil, gone, away);
            if (gone <= 0f && away == 0f)
            {
                _vanishing.RemoveAt(i);
            }
        }

        if (followed is { } middle)
        {
            _middle = middle.Y;
            for (int i = 0; i < _all.Count && _vanishing.Count < Most; i++)
            {
                if ((IsStoodIn(_all[i].Whole, 0f) || IsAroundEye(_all[i], eye, 0f) || (IsNear(i, eye, middle) && (Hides(_all[i].Hiding, eye, middle, 0f) || (isOpened && IsCut(_all[i].Whole, eye, middle)))) || (towardsOpponent is { } other && IsNear(i, eye, other) && Hides(_all[i].Hiding, eye, other, 0f))) && !IsVanishing(i))
                {
                    bool parts = PartsThem(i, followed, towardsOpponent);
                    _vanishing.Add((i, parts ? 0f : hasJumped ? 1f : Maths.Clamp01(seconds / VanishingTime), parts ? -AwayInFight : _isFight ? AwayInFight : Away));
                }
            }
        }

        Count = 0;
        foreach ((int veil, float gone, float _) in _vanishing)
        {
            Tell(veil, gone);
        }

        for (int i = 0; isOpened && followed is { } himself && i < _all.Count && Count < Most; i++)
        {
            // Sacks and jars at his feet stay: the border would leave half of each.
            if (IsNear(i, eye, himself) && IsAcrossBorder(_all[i].Whole, eye, himself) && !IsVanishing(i))
            {
                Tell(i, Stays);
            }
        }

        void Tell(int veil, float gone)
        {
            const float Rim = 0.03f, Kerb = 0.25f, Road = 0.08f, Boughs = 0.7f, Slender = 1.4f, Trunk = 0.3f;
            int i = Count++;
            CollisionBox box = _all[veil].Whole;
            Vector3 half = box.HalfSize + new Vector3(Rim);
            (float sin, float cos) = MathF.SinCos(box.Yaw * Maths.DegreesToRadians);

            // A roof has no ground within it that would have to stay. A car is parked with two wheels on the pavement.
            float ground = IsIndoors || box.Center.Y - box.HalfSize.Y > _middle ? float.MinValue : (box.Ground == GroundKind.Grass || (_posts[veil].W < 0f && box.HalfSize.X * box.HalfSize.Z < StandsFree) ? Road : Kerb) - box.HalfSize.Y;

            // Boughs end well within the crown. A narrow tree has none, and stands near walls; a hedge is nothing but leaves, and its gate's posts stay.
            float narrow = MathF.Min(half.X, half.Z);
            float wood = box.Ground != GroundKind.Grass ? half.X + half.Z : half.Y < LowHalf ? 0f : narrow < Slender ? Trunk : narrow * Boughs;
            _boxes[i * Values] = new Vector4(box.Center, gone);
            _boxes[i * Values + 1] = new Vector4(cos / half.X, -sin / half.X, sin / half.Z, cos / half.Z);
            _boxes[i * Values + 2] = new Vector4(1f / half.Y, ground, wood, 0f);
            _boxes[i * Values + 3] = _posts[veil];
        }
    }

    /// <summary>A bench over which two fight isn't in the way of the picture: without it nobody would see why his blows fall short.</summary>
    private bool PartsThem(int veil, Vector3? one, Vector3? other)
    {
        const float Breast = 0.3f;
        CollisionBox box = _all[veil].Whole;
        if (one is not { } from || other is not { } to || box.Center.Y + box.HalfSize.Y > from.Y + Breast || box.Center.Y + box.HalfSize.Y < from.Y - ToHead)
        {
            return false;
        }

        Vector3 start = Turned(box, from), way = Turned(box, to) - start;
        float enters = 0f, leaves = 1f;
        for (int axis = 0; axis < 3; axis += 2)
        {
            float step = MathF.Abs(way[axis]) < 1e-5f ? 1e-5f : way[axis], a = (-box.HalfSize[axis] - start[axis]) / step, b = (box.HalfSize[axis] - start[axis]) / step;
            (enters, leaves) = (MathF.Max(enters, MathF.Min(a, b)), MathF.Min(leaves, MathF.Max(a, b)));
        }

        return enters < leaves;
    }

    /// <summary>How much of the thing has gone that somebody sits or leans on: he goes with it.</summary>
    public float GoneAround(Vector3 feet)
    {
        const float Seat = 0.35f, Hips = 0.6f;
        float most = 0f;
        foreach ((int veil, float gone, float _) in _vanishing)
        {
            CollisionBox box = _all[veil].Whole;
            Vector3 inside = Vector3.Abs(Turned(box, feet + Vector3.UnitY * Hips)) - box.HalfSize;
            most = MathF.Max(inside.X, MathF.Max(inside.Y, inside.Z)) < Seat ? MathF.Max(most, gone) : most;
        }

        return most;
    }

    /// <summary>How high the highest cloth or roof is that keeps rain off a place; far below everything where there is none.</summary>
    public float RoofAt(Vector3 place)
    {
        float highest = float.MinValue;
        if (_roofs.TryGetValue(SquareOf(place.X, place.Z), out List<CollisionBox>? roofs))
        {
            foreach (ref readonly CollisionBox box in CollectionsMarshal.AsSpan(roofs))
            {
                Vector3 inside = Vector3.Abs(Turned(box, place));
                highest = inside.X < box.HalfSize.X && inside.Z < box.HalfSize.Z ? MathF.Max(highest, box.Center.Y + box.HalfSize.Y) : highest;
            }
        }

        return highest;
    }

    private static (int X, int Z) SquareOf(float x, float z) => ((int)MathF.Floor(x / RoofSquare), (int)MathF.Floor(z / RoofSquare));

    /// <summary>Trees let it through.</summary>
    private void AddRoof(in CollisionBox box)
    {
        if (box.Ground == GroundKind.Grass)
        {
            return;
        }

        float reach = Maths.Level(box.HalfSize).Length();
        (int left, int near) = SquareOf(box.Center.X - reach, box.Center.Z - reach);
        (int right, int far) = SquareOf(box.Center.X + reach, box.Center.Z + reach);
        for (int x = left; x <= right; x++)
        {
            for (int z = near; z <= far; z++)
            {
                (CollectionsMarshal.GetValueRefOrAddDefault(_roofs, (x, z), out _) ??= []).Add(box);
            }
        }
    }

    /// <summary>How much of a post has gone on which a sheet or a sign hangs.</summary>
    public float GoneBehind(in Box hung)
    {
        const float Nails = 0.06f, Thin = 0.12f, OffGround = 0.3f;
        float most = 0f;
        if (MathF.Min(hung.Size.X, hung.Size.Z) > Thin)
        {
            return most;
        }

        foreach ((int veil, float gone, float _) in _vanishing)
        {
            CollisionBox post = _all[veil].Whole;
            Vector3 beside = Vector3.Abs(hung.Center - post.Center) - hung.Size * 0.5f - new Vector3(MathF.Min(post.HalfSize.X, post.HalfSize.Z) + Nails);
            bool isPost = MathF.Max(post.HalfSize.X, post.HalfSize.Z) < PostWidth && hung.Min.Y > post.Center.Y - post.HalfSize.Y + OffGround;
            most = isPost && beside is { X: < 0f, Z: < 0f } && hung.Center.Y < post.Center.Y + post.HalfSize.Y ? MathF.Max(most, gone) : most;
        }

        return most;
    }

    /// <summary>How much of what holds a place has gone, or bears what stands there.</summary>
    public float GoneAt(Vector3 place)
    {
        const float Rim = 0.1f, Stands = 0.45f;
        float most = 0f;
        foreach ((int veil, float gone, float _) in _vanishing)
        {
            CollisionBox box = _all[veil].Whole;
            Vector3 inside = Vector3.Abs(Turned(box, place)) - box.HalfSize;
            most = MathF.Max(inside.X, inside.Z) < Rim && inside.Y < (place.Y > box.Center.Y ? Stands : Rim) ? MathF.Max(most, gone) : most;
        }

        return most;
    }

    private bool IsNear(int veil, Vector3 eye, Vector3 person)
    {
        Vector4 ball = _balls[veil];
        float reach = Vector3.Distance(eye, person) / 2f + ToHead + AtEyeSmall + BesideLine + ball.W;
        return Vector3.DistanceSquared(new Vector3(ball.X, ball.Y, ball.Z), (eye + person) / 2f) < reach * reach;
    }

    private bool IsVanishing(int veil)
    {
        foreach ((int other, float _, float _) in _vanishing)
        {
            if (other == veil)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whether the eye is in a crown: leaves right before it make way, and the rest of the tree would hang in the air.</summary>
    private bool IsAroundEye(in (CollisionBox Whole, CollisionBox Hiding) tree, Vector3 eye, float slack)
    {
        const float Leaves = 2f;
        CollisionBox crown = tree.Hiding;
        return !IsIndoors && tree.Whole.Ground == GroundKind.Grass && crown.HalfSize.Y > LowHalf && MathF.Min(crown.HalfSize.X, crown.HalfSize.Z) > PostWidth
            && Vector3.DistanceSquared(crown.Center, eye) < (crown.HalfSize + new Vector3(Leaves + slack)).LengthSquared()
            && Vector3.Max(Vector3.Abs(Turned(crown, eye)) - crown.HalfSize, Vector3.Zero).Length() < Leaves + slack;
    }

    /// <summary>Whether a fighter's legs are in a pot, a chair or a crate: his body stops at them, his feet don't.</summary>
    private bool IsStoodIn(in CollisionBox box, float slack)
    {
        const float Widest = 0.7f, Highest = 0.75f, Legs = 0.32f, Floor = 0.05f;
        if (!IsIndoors || MathF.Max(box.HalfSize.X, box.HalfSize.Z) > Widest || box.HalfSize.Y > Highest)
        {
            return false;
        }

        foreach (Vector3 feet in Fighters)
        {
            Vector3 beside = Vector3.Abs(Turned(box, feet)) - box.HalfSize;
            if (MathF.Max(beside.X, beside.Z) < Legs + slack && beside.Y < Floor)
            {
                return !Bears(box);
            }
        }

        return false;
    }

    /// <summary>Whether something stands on it, which would hang in the air.</summary>
    private bool Bears(in CollisionBox box)
    {
        const float Gap = 0.1f;
        float top = box.Center.Y + box.HalfSize.Y;
        foreach ((CollisionBox other, CollisionBox _) in _all)
        {
            Vector3 beside = Vector3.Abs(Turned(box, other.Center)) - box.HalfSize;
            if (beside.X < 0f && beside.Z < 0f && MathF.Abs(other.Center.Y - other.HalfSize.Y - top) < Gap)
            {
                return true;
            }
        }

        return false;
    }

    private bool IsCut(in CollisionBox box, Vector3 eye, Vector3 person) => IsAcrossBorder(box, eye, person) && !IsSeat(box, person) && !IsBeforeHim(box, eye, person, 0f);

    /// <summary>Whether it begins before the border up to which everything has vanished, and ends behind it, where one sees it.</summary>
    private static bool IsAcrossBorder(in CollisionBox box, Vector3 eye, Vector3 person)
    {
        const float Border = 0.86f, Seen = 3.2f;
        Vector3 sight = person - eye, along = Turned(box, box.Center + sight), at = Vector3.Abs(Turned(box, eye + sight * Border));
        float middle = Vector3.Dot(box.Center - eye, sight), half = Vector3.Dot(Vector3.Abs(along), box.HalfSize), border = Border * sight.LengthSquared();
        return middle - half < border && middle + half > border && Vector3.Max(at - box.HalfSize, Vector3.Zero).Length() < Seen;
    }

    private bool Hides(in CollisionBox box, Vector3 eye, Vector3 person, float slack) =>
        !IsStage(box, eye) && (IsInTheWay(box, eye, person, slack) || IsInTheWay(box, eye, person + Vector3.UnitY * ToHead, slack) || FillsPicture(box, eye, person, slack)) && !IsSeat(box, person) && !IsBeforeHim(box, eye, person, slack);

    /// <summary>Over a stage in a room the eye looks down, and under it no light has ever fallen.</summary>
    private bool IsStage(in CollisionBox box, Vector3 eye)
    {
        const float Ground = 4f, Over = 0.2f;
        return IsIndoors && box.HalfSize.X * box.HalfSize.Z > Ground && box.Center.Y + box.HalfSize.Y < eye.Y - Over;
    }

    /// <summary>Whether something right before the lens takes so much of the picture that little is left of the street, wherever he stands in it. Between a room's shelves only what is small goes for that.</summary>
    private bool FillsPicture(in CollisionBox box, Vector3 eye, Vector3 person, float slack)
    {
        const float Halfway = 0.62f, Least = 0.6f, High = 0.49f, Wide = 0.87f, Much = 0.34f, MuchOfRoof = 0.2f, MuchUnderParasol = 0.6f, MuchInFight = 0.1f, MuchIndoors = 0.09f, Small = 0.45f, Kept = 0.3f;
        Vector3 sight = Maths.Level(person - eye);
        float distance = sight.Length();
        if (distance < Least || (IsIndoors && MathF.Max(box.HalfSize.X, box.HalfSize.Z) > Small))
        {
            return false;
        }

        // Seen along the way to him: how far away its middle is, how far aside, and half its sides.
        Vector3 ahead = sight / distance, right = new(ahead.Z, 0f, -ahead.X), off = box.Center - eye;
        float depth = Vector3.Dot(off, ahead), aside = Vector3.Dot(off, right);
        Vector3 along = Vector3.Abs(Turned(box, box.Center + ahead)), across = Vector3.Abs(Turned(box, box.Center + right));
        float halfDepth = Vector3.Dot(along, box.HalfSize with { Y = 0f }), halfWidth = Vector3.Dot(across, box.HalfSize with { Y = 0f });
        if (depth - halfDepth > distance * Halfway || depth + halfDepth < Least || depth > distance)
        {
            return false;
        }

        float much = IsIndoors ? MuchIndoors : _isFight ? MuchInFight : box.Ground == GroundKind.Grass ? MuchUnderParasol : Much;
        float at = MathF.Max(Least, depth), top = MathF.Min(High, (off.Y + box.HalfSize.Y) / at), foot = MathF.Max(-High, (off.Y - box.HalfSize.Y) / at);
        if (!IsIndoors && off.Y - box.HalfSize.Y is > 0f and var above)
        {
            // Of a roof over the lens one sees the underside, from the picture's upper edge to its far end.
            float end = depth + halfDepth, begins = MathF.Max(above / High, depth - halfDepth);
            (at, top, foot) = (MathF.Max(Least, 2f * begins * end / (begins + end)), High, above / end);
            much = MathF.Min(much, MuchOfRoof);
        }

        float width = MathF.Min(Wide, (aside + halfWidth) / at) - MathF.Max(-Wide, (aside - halfWidth) / at), height = top - foot;
        return width > 0f && height > 0f && width * height > 4f * Wide * High * much * (slack > 0f ? 1f - Kept : 1f);
    }

    /// <summary>Whether he has come up to it from the eye's side, between its stools and under its parasol: without it he would run against nothing. From high up the parasol hides him.</summary>
    private bool IsBeforeHim(in CollisionBox box, Vector3 eye, Vector3 person, float slack)
    {
        const float High = 1.3f, HighRiding = 2.6f, Farther = 0.2f, FartherRiding = -0.5f;
        Vector3 inside = Vector3.Abs(Turned(box, person)), way = Maths.Level(person - eye);
        return inside.X < box.HalfSize.X && inside.Z < box.HalfSize.Z && eye.Y < person.Y + (IsRiding ? HighRiding : High) - slack
            && Vector3.Dot(Maths.Level(box.Center - person), way) > ((IsRiding ? FartherRiding : Farther) + slack) * way.Length();
    }

    /// <summary>Whether he may sit on it: something low right beside him hides no more than his legs, and in a room he is within nothing but a chair with its back and arms.</summary>
    private bool IsSeat(in CollisionBox box, Vector3 person)
    {
        const float Edge = 0.4f;
        Vector3 inside = Vector3.Abs(Turned(box, person)) - box.HalfSize;
        return (inside.X < Edge && inside.Z < Edge && box.Center.Y + box.HalfSize.Y < person.Y)
            || (IsIndoors && inside.X < 0f && inside.Z < 0f && box.Center.Y - box.HalfSize.Y < person.Y);
    }

    /// <summary>Where a place lies, seen from the middle of a box.</summary>
    private static Vector3 Turned(in CollisionBox box, Vector3 place)
    {
        (float sin, float cos) = MathF.SinCos(box.Yaw * Maths.DegreesToRadians);
        Vector3 at = place - box.Center;
        return new Vector3(at.X * cos - at.Z * sin, at.Y, at.X * sin + at.Z * cos);
    }

    private bool IsInTheWay(in CollisionBox box, Vector3 eye, Vector3 person, float slack)
    {
        bool isWall = !IsIndoors && box.Center.Y - box.HalfSize.Y < person.Y - ToHead && box.Center.Y + box.HalfSize.Y > person.Y + ToHead;
        float touched = isWall ? TouchedWall : Touched;
        Vector3 way = person - eye, sight = way * MathF.Max(0f, 1f - touched / MathF.Max(touched, way.Length())), off = eye + sight * 0.5f - box.Center;
        if (off.Length() > sight.Length() * 0.5f + box.HalfSize.Length() + BesideLine + AtPerson + slack)
        {
            return false;
        }

        bool isPost = !IsIndoors && box.Ground != GroundKind.Grass && MathF.Max(box.HalfSize.X, box.HalfSize.Z) < MathF.Min(PostWidth, box.HalfSize.Y) && box.Center.Y + box.HalfSize.Y > person.Y;
        bool isLow = _isFight && !IsIndoors && box.HalfSize.Y < LowHalf;
        (float atEye, float above) = IsIndoors ? (AtEyeIndoors, Above) : isLow ? (LowAtEyeFighting, 1f) : (_isFight || isPost || IsSmall(box.HalfSize) ? AtEyeSmall : AtEye, Above);
        Vector3 from = Turned(box, eye), along = Turned(box, eye + sight) - from;
        Vector3 beforeLens = Vector3.Abs(from + along * (BeforeLens / MathF.Max(BeforeLens, along.Length())));
        if (!IsIndoors && (Vector3.Max(beforeLens - box.HalfSize, Vector3.Zero) * new Vector3(1f, OverRoof, 1f)).Length() < AtLens + slack)
        {
            return true;
        }

        Vector3 half = IsIndoors || _isFight || MathF.Min(box.HalfSize.X, box.HalfSize.Z) < WideHalf ? box.HalfSize : box.HalfSize - new Vector3(Rounded, 0f, Rounded);
        for (int i = 0; i <= Steps; i++)
        {
            float share = i / (float)Steps;
            Vector3 local = Vector3.Abs(from + along * share);
            if ((Vector3.Max(local - half, Vector3.Zero) * new Vector3(1f, above, 1f)).Length() < Maths.Lerp(atEye, AtPerson, share) + (isPost ? 4f * share * (1f - share) * BesideLine : 0f) + slack)
            {
                return true;
            }
        }

        return false;
    }
}
