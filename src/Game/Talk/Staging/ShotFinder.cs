using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Talk.Staging;

/// <summary>Finds the place near a wished-for one from which nothing hides the faces, and puts the camera there.</summary>
internal sealed class ShotFinder(Host host)
{
    private const float LeastLens = 12f, WidestLens = 68f;
    /// <summary>What each fault of a view costs: what stands before the lens, or has the lens in it.</summary>
    private const float WallCost = 30f, SolidCost = 80f, OutsideCost = 60f, TooNearCost = 40f;

    /// <summary>Who or what covers a face.</summary>
    private const float HeadInLineCost = 31f, ChestInLineCost = 14f, HandInLineCost = 8f, ThingInLineCost = 11f;
    private const float PostCost = 4f, AtWallCost = 4f;
    private const float HeadWidth = 0.19f, ChestWidth = 0.24f;

    /// <summary>How near somebody, an arm, anything solid and a wall may come to the lens.</summary>
    private const float NearestMetres = 0.55f, ArmMetres = 0.42f, LensRoom = 0.16f, WallRoom = 0.72f;
    private const float CrowdMetres = 9f;

    /// <summary>A hedge right before the lens lets faces look out above it and hides all the rest: so far below them it counts, up to which share of the way, and what it costs.</summary>
    private const float BelowFaces = 0.75f, BeforeLens = 0.55f, HedgeCost = 9f;

    /// <summary>A head that looks out behind a face: how near it may seem to the face, how far behind it counts, and what it costs at most, a stranger's and that of somebody who takes part.</summary>
    private const float Halo = 0.42f, HaloDepth = 6f, SecondHead = 2.5f, KnownHead = 1f;

    /// <summary>So much more it costs for choosing between places, where somebody who takes part would be half hidden. It doesn't make the picture a bad one.</summary>
    private const float HalfHidden = 3f;

    /// <summary>Who listens stays at the rim: what each percent of the width costs that he takes too much, and what it costs if he is missing.</summary>
    private const float TooMuchListener = 0.45f, NoListener = 1.4f, LeastOfListener = 5f;
    private const float TooMuchHand = 0.25f, MostOfHand = 28f, MostOfTrunk = 36f;

    /// <summary>Whoever is in the picture is seen with half his head at least: a nose at the rim, or a sleeve, costs so much. How wide a trunk is, how far down, in half pictures, one still looks for it, and from how near.</summary>
    private const float SliverCost = 2f, HalfTrunk = 0.27f, ShoulderAbove = 0.12f, LowestSliver = -0.9f, SliverWithin = 4.5f, Hairline = 0.03f;

    /// <summary>So far inside the rim the middle of a head must lie, or the rim cuts through its face.</summary>
    private const float WholeFace = 0.1f;

    /// <summary>A back that fills the picture up to its upper rim, or a face whose brow the rim cuts off.</summary>
    private const float HeadlessCost = 12f, Forehead = 0.06f;

    /// <summary>Several faces lie within these shares of half the picture: to the sides, from the words up to below the upper rim.</summary>
    private const float RimAside = 0.93f, RimAbove = 0.87f, RimBelow = -0.4f, OverName = 0.05f;
    private const float HeadRadius = 0.15f, RaisedHand = 0.1f;

    /// <summary>From the middle of a head to the tip of its nose.</summary>
    private const float FaceRadius = 0.2f;

    /// <summary>A single face looks at most so far past the lens, as a cosine; beyond that each part costs more.</summary>
    private const float PastLens = 0.75f, LooksAwayCost = 9f;

    /// <summary>Among several, too, nobody turns his back: from which cosine on it is one, and what each part beyond costs.</summary>
    private const float Back = -0.25f, BackCost = 12f;

    /// <summary>Of several the nearest seems as large as the others: so many times nearer he may be, and what each part beyond costs.</summary>
    private const float NearestOf = 1.3f, GiantCost = 12f;

    /// <summary>From near by noses grow and ears vanish: what a picture costs that is taken from right before somebody.</summary>
    private const float NearCost = 4f;

    /// <summary>Somebody before the face that is shown, who isn't meant to be there: how much nearer counts, and what it costs.</summary>
    private const float BeforeFace = 0.8f, BeforeFaceCost = 6f;

    /// <summary>The same picture again, and from which cosine between both ways on it is another one.</summary>
    private const float SameAgainCost = 4.5f, Another = 0.9f;

    private static readonly float[] s_distances = [1f, 0.85f, 0.7f, 0.55f, 0.42f];
    private static readonly float[] s_turns = [0f, 8f, -8f, 16f, -16f, 26f, -26f, 38f, -38f];

    private readonly List<PersonFigure> _all = [];
    private readonly List<(PersonFigure Figure, Vector3 Head, Vector3 Chest)> _near = [];

    /// <summary>Arms, hands and what they hold, with the half of its size.</summary>
    private readonly List<(Vector3 Middle, float Reach)> _inHands = [];

    private float _halfHidden;

    /// <summary>Whether whoever may stand in the way will have gone on when the picture is shown.</summary>
    public Predicate<PersonFigure>? MakesRoom { get; set; }

    /// <summary>Where the name over the words ends, in halves of the picture from its middle: higher over a long line.</summary>
    public float WordsTop { get; set; } = -0.5f;

    /// <summary>How much is wrong with the last picture that was found; above 10 somebody is hidden.</summary>
    public float Cost { get; private set; }

    /// <summary>How much of that comes from whoever stands before the lens and listens.</summary>
    public float ListenerCost { get; private set; }

    /// <param name="faces">Whose eyes must be seen.</param>
    public void Take(in Shot shot, IReadOnlyList<StageActor> faces, VirtualCamera camera)
    {
        if (shot.Upper is { } upper)
        {
            Cost = ListenerCost = 0f;
            Aim(shot, shot.Camera, camera);
            float up = shot.Place.Y * MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegreesToRadians);
            camera.Transform.Rotation = Maths.Look(shot.Middle - shot.Camera, upper) * Maths.Turn(0f, MathF.Atan(up) * Maths.RadiansToDegrees);
            return;
        }

        FindNear(shot.Middle);
        Vector3 wished = shot.Camera - shot.Middle, best = shot.Camera;

        // Beyond the line between the two, whoever is seen over a shoulder would change sides.
        Vector3 across = shot is { ShowsListener: true, Listener: { IsDestroyed: false } listening } ? Vector3.Cross(Vector3.UnitY, listening.Eyes - shot.Middle) : Vector3.Zero;
        float least = Cost = float.PositiveInfinity;
        foreach (float distance in s_distances)
        {
            foreach (float turn in s_turns)
            {
                if (MathF.Abs(turn) > shot.MostTurn)
                {
                    continue;
                }

                Vector3 way = Vector3.Transform(wished, Maths.Turn(turn));
                if (Vector3.Dot(way, across) * Vector3.Dot(wished, across) < 0f)
                {
                    continue;
                }

                float near = NearCost * (1f - distance), cost = MathF.Abs(turn) * 0.02f + near + SameAgainCost * MathF.Max(0f, Vector3.Dot(Maths.Normalize(Maths.Level(way)), shot.Unlike) - Another) / (1f - Another);
                if (cost >= least)
                {
                    continue;
                }

                Vector3 place = shot.Middle + way * distance;
                float listener = CostOfListener(shot, place);
                cost += listener + CostOfLook(place, faces) + CostOfSlivers(shot, place, faces);

                // A bare wall and a near lens decide between places, but hide nobody.
                float bare = cost < least ? CostOfSight(shot, place) : 0f;
                cost += bare;
                _halfHidden = 0f;
                cost += cost < least ? CostOf(place, shot.Middle, faces, least - cost) : 0f;
                if (cost < least)
                {
                    (least, Cost, ListenerCost, best) = (cost, cost - bare - near - _halfHidden, listener, place);
                }
            }
        }

        Aim(shot, best, camera);
        if (faces.Count > 1 && shot.Place.Y > 0f)
        {
            FrameAll(best, faces, camera);
        }
        else if (faces.Count == 1 && shot.Place.Y > 0f)
        {
            TurnOffSlivers(shot, best, faces, camera);
            if (shot.Name != "near")
            {
                ShowThing(faces[0], camera);
                LookUpToHair(faces[0].Eyes, camera);
            }
        }
    }

    /// <summary>The farthest place behind the lens, up to so many metres, from which the same picture is as good: there a scene can begin.</summary>
    public Vector3 StepBack(Vector3 place, Vector3 middle, IReadOnlyList<StageActor> faces, float most)
    {
        const float Shorter = 0.8f, Least = 1f, Rise = 0.12f;
        Vector3 back = Maths.Normalize(Maths.Level(place - middle)) + Vector3.UnitY * Rise;
        float allowed = CostOf(place, middle, faces, float.PositiveInfinity) + 1f;
        for (float far = most; far > Least; far *= Shorter)
        {
            if (CostOf(place + back * far, middle, faces, allowed + 1f) <= allowed)
            {
                return place + back * far;
            }
        }

        return place;
    }

    private void Aim(in Shot shot, Vector3 place, VirtualCamera camera)
    {
        (float yaw, float pitch, float halfHigh, _) = LensAt(shot, place);
        camera.FieldOfView = 2f * MathF.Atan(halfHigh) * Maths.RadiansToDegrees;
        camera.Transform.Place(place, Maths.Turn(yaw, pitch));
    }

    /// <summary>Turns and widens the lens until every head is whole, above the words, and as far from one rim as from the other.</summary>
    public void FrameAll(Vector3 place, IReadOnlyList<StageActor> faces, VirtualCamera camera)
    {
        const int Steps = 3;
        const float Shoulder = 0.3f, Hair = 0.24f, Chin = 0.1f;
        Vector2 window = host.Cameras.WindowSize;
        float aspect = window.Y > 0f ? window.X / window.Y : 16f / 9f, halfHigh = MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegreesToRadians);
        Vector3 way = camera.Transform.Forward;
        float yaw = Maths.Yaw(way), pitch = Maths.Pitch(way), rimBelow = MathF.Max(RimBelow, WordsTop + OverName);
        for (int step = 0; step < Steps; step++)
        {
            Quaternion toLens = Quaternion.Conjugate(Maths.Turn(yaw, pitch));
            float left = float.MaxValue, right = float.MinValue, low = float.MaxValue, high = float.MinValue;
            foreach (StageActor face in faces)
            {
                Vector3 seen = Vector3.Transform(face.Eyes - place, toLens);
                if (seen.Z > 0.1f)
                {
                    (left, right) = (MathF.Min(left, (seen.X - Shoulder) / seen.Z), MathF.Max(right, (seen.X + Shoulder) / seen.Z));
                    (low, high) = (MathF.Min(low, (seen.Y - Chin) / seen.Z), MathF.Max(high, (seen.Y + Hair) / seen.Z));
                }
            }

            halfHigh = MathF.Max(halfHigh, MathF.Max((right - left) / (2f * RimAside * aspect), (high - low) / (RimAbove - rimBelow)));
            yaw += MathF.Atan((left + right) * 0.5f) * Maths.RadiansToDegrees;
            float up = high > RimAbove * halfHigh ? high - RimAbove * halfHigh : MathF.Min(0f, low - rimBelow * halfHigh);
            pitch -= MathF.Atan(up) * Maths.RadiansToDegrees;
        }

        camera.FieldOfView = 2f * MathF.Atan(halfHigh) * Maths.RadiansToDegrees;
        camera.Transform.Place(place, Maths.Turn(yaw, pitch));
    }

    /// <summary>What he holds up is never half behind the words: the lens widens until it is whole above them, if that isn't far.</summary>
    private void ShowThing(StageActor who, VirtualCamera camera)
    {
        const float Hair = 0.22f, Rim = 0.95f, AtRim = 0.9f, MostWider = 2.1f, WidestHalf = 0.5f, JustBelow = 0.35f;
        if (!who.HoldsThing)
        {
            return;
        }

        float halfHigh = MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegreesToRadians), low = float.MaxValue, high = float.MinValue, aside = 0f;
        foreach (Vector3 corner in who.ThingCorners())
        {
            Vector3 seen = camera.Transform.PointToLocal(corner);
            if (seen.Z < 0.1f)
            {
                return;
            }

            (low, high, aside) = (MathF.Min(low, seen.Y / seen.Z), MathF.Max(high, seen.Y / seen.Z), MathF.Max(aside, MathF.Abs(seen.X / seen.Z)));
        }

        Vector3 eyes = camera.Transform.PointToLocal(who.Eyes), way = camera.Transform.Forward;
        float wider = ((eyes.Y + Hair) / MathF.Max(0.1f, eyes.Z) - low) / (Rim - WordsTop);
        if (low < WordsTop * halfHigh && high > (WordsTop - JustBelow) * halfHigh && wider < MathF.Min(halfHigh * MostWider, WidestHalf) && aside < AtRim * halfHigh * 16f / 9f)
        {
            halfHigh = MathF.Max(halfHigh, wider);
            camera.FieldOfView = 2f * MathF.Atan(halfHigh) * Maths.RadiansToDegrees;
            camera.Transform.Place(camera.Transform.Position, Maths.Turn(Maths.Yaw(way), Maths.Pitch(way) - MathF.Atan(low - WordsTop * halfHigh) * Maths.RadiansToDegrees));
        }
    }

    /// <summary>Beside something in his hand, too, a head is whole.</summary>
    public static void LookUpToHair(Vector3 eyes, VirtualCamera camera)
    {
        const float Hair = 0.22f, Rim = 0.95f;
        Vector3 seen = camera.Transform.PointToLocal(eyes), way = camera.Transform.Forward;
        float above = (seen.Y + Hair) / MathF.Max(0.1f, seen.Z) - Rim * MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegreesToRadians);
        if (above > 0f)
        {
            camera.Transform.Place(camera.Transform.Position, Maths.Turn(Maths.Yaw(way), Maths.Pitch(way) - MathF.Atan(above) * Maths.RadiansToDegrees));
        }
    }

    /// <summary>Turns the lens until nobody is half in the picture beside a single face: away from him, or towards whoever belongs to its rim. The face itself stays in the middle half.</summary>
    private void TurnOffSlivers(in Shot shot, Vector3 place, IReadOnlyList<StageActor> faces, VirtualCamera camera)
    {
        const float MiddleHalf = 0.5f, Beyond = 1.02f, Inside = 0.74f, Almost = 0.79f, NoRoomForListener = 2f;
        (float yaw, float pitch, float halfHigh, float halfWide) = LensAt(shot, place);
        Quaternion toLens = Quaternion.Conjugate(Maths.Turn(yaw, pitch));
        float toRight = 0f, listener = 0f;
        foreach ((PersonFigure figure, Vector3 head, Vector3 chest) in _near)
        {
            bool belongs = shot.ShowsListener && figure == shot.Listener?.Figure;
            if (!IsAmong(faces, figure) && IsBeside(head, chest, place, toLens, halfHigh, halfWide * (belongs ? Inside : 1f), belongs ? 0f : WholeFace, out float middle, out float rim))
            {
                float step = belongs ? Inside * halfWide - MathF.Abs(middle) : MathF.Max(0f, Beyond * halfWide - rim);
                toRight = MathF.Abs(step) > MathF.Abs(toRight) ? step * MathF.Sign(middle) : toRight;
                listener = belongs ? middle : listener;
            }
        }

        if (toRight != 0f)
        {
            Vector3 face = Vector3.Transform(faces[0].Eyes - place, toLens);
            float at = face.X / face.Z, most = MathF.Max(MathF.Abs(at), MiddleHalf * halfWide);
            toRight = Math.Clamp(at + toRight, -most, most) - at;
            camera.Transform.Place(place, Maths.Turn(yaw - MathF.Atan(toRight) * Maths.RadiansToDegrees, pitch));

            // Who listens at the rim is seen with most of his head, or the picture is better without him.
            ListenerCost += MathF.Abs(listener + toRight) > Almost * halfWide ? NoRoomForListener : 0f;
        }
    }

    /// <summary>Somebody who is neither in the picture nor out of it: his head lies beyond a rim, and a cheek, a sleeve or his back on this side.</summary>
    private float CostOfSlivers(in Shot shot, Vector3 place, IReadOnlyList<StageActor> faces)
    {
        (float yaw, float pitch, float halfHigh, float halfWide) = LensAt(shot, place);
        Quaternion toLens = Quaternion.Conjugate(Maths.Turn(yaw, pitch));
        float cost = 0f;
        foreach ((PersonFigure figure, Vector3 head, Vector3 chest) in _near)
        {
            if (!IsAmong(faces, figure))
            {
                bool belongs = shot.ShowsListener && figure == shot.Listener?.Figure;
                cost += IsBeside(head, chest, place, toLens, halfHigh, halfWide, belongs ? 0f : WholeFace, out _, out float rim) && rim < (1f - Hairline) * halfWide ? SliverCost
                    : IsHeadless(head, chest, place, toLens, halfHigh, halfWide) ? HeadlessCost
                    : !belongs && faces.Count == 1 && IsBefore(head, place, toLens, halfHigh, halfWide, shot.Middle) ? BeforeFaceCost : 0f;
            }
        }

        return cost;
    }

    /// <summary>Whether a head lies beyond the picture's left or right rim, or is cut by it, and how far from its middle: the head's own middle, and what of him comes nearest, one metre before the lens.</summary>
    private static bool IsBeside(Vector3 head, Vector3 chest, Vector3 place, in Quaternion toLens, float halfHigh, float halfWide, float whole, out float middle, out float rim)
    {
        Vector3 seenHead = Vector3.Transform(head - place, toLens), seenChest = Vector3.Transform(chest - place, toLens);
        middle = rim = 0f;
        if (seenHead.Z is < 0.1f or > SliverWithin || MathF.Abs(seenHead.X) + whole < seenHead.Z * halfWide)
        {
            return false;
        }

        middle = seenHead.X / seenHead.Z;
        rim = MathF.Abs(seenHead.Y) < seenHead.Z * halfHigh + HeadRadius ? (MathF.Abs(seenHead.X) - FaceRadius) / seenHead.Z : float.MaxValue;
        bool showsTrunk = seenChest.Z > 0.1f && seenChest.Y + ShoulderAbove > LowestSliver * seenChest.Z * halfHigh && seenChest.Y < seenChest.Z * halfHigh;
        rim = showsTrunk ? MathF.Min(rim, (MathF.Abs(seenChest.X) - HalfTrunk) / seenChest.Z) : rim;
        return true;
    }

    /// <summary>Whether the picture's upper rim takes the head off a trunk.</summary>
    private static bool IsHeadless(Vector3 head, Vector3 chest, Vector3 place, in Quaternion toLens, float halfHigh, float halfWide)
    {
        Vector3 seenHead = Vector3.Transform(head - place, toLens), seenChest = Vector3.Transform(chest - place, toLens);
        return seenHead.Z is > 0.1f and < SliverWithin && seenHead.Y + Forehead > seenHead.Z * halfHigh
            && seenChest.Z > 0.1f && seenChest.Y < seenChest.Z * halfHigh && MathF.Abs(seenChest.X) - HalfTrunk < seenChest.Z * halfWide;
    }

    /// <summary>Whether somebody else's head is in the picture, and larger than the face that it shows.</summary>
    private static bool IsBefore(Vector3 head, Vector3 place, in Quaternion toLens, float halfHigh, float halfWide, Vector3 face)
    {
        Vector3 seen = Vector3.Transform(head - place, toLens);
        return seen.Z > 0.1f && seen.Z < BeforeFace * Vector3.Distance(face, place) && MathF.Abs(seen.X) < seen.Z * halfWide && MathF.Abs(seen.Y) < seen.Z * halfHigh + HeadRadius;
    }

    private static bool IsAmong(IReadOnlyList<StageActor> faces, PersonFigure figure)
    {
        for (int i = 0; i < faces.Count; i++)
        {
            if (faces[i].Figure == figure)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>The lens follows the distance, so that a face keeps its size.</summary>
    private (float Yaw, float Pitch, float HalfHigh, float HalfWide) LensAt(in Shot shot, Vector3 place)
    {
        Vector3 way = shot.Middle - place;
        float lens = Math.Clamp(2f * MathF.Atan(shot.High * 0.5f / MathF.Max(0.2f, way.Length())) * Maths.RadiansToDegrees, LeastLens, WidestLens);
        float halfHigh = MathF.Tan(lens * 0.5f * Maths.DegreesToRadians);
        Vector2 window = host.Cameras.WindowSize;
        float halfWide = halfHigh * (window.Y > 0f ? window.X / window.Y : 16f / 9f);
        return (Maths.Yaw(way) - MathF.Atan(shot.Place.X * halfWide) * Maths.RadiansToDegrees, Maths.Pitch(way) + MathF.Atan(shot.Place.Y * halfHigh) * Maths.RadiansToDegrees, halfHigh, halfWide);
    }

    /// <summary>The listener's head and hands belong to the rim of the picture, not into it.</summary>
    private float CostOfListener(in Shot shot, Vector3 place)
    {
        if (shot.Listener is not { IsDestroyed: false } listener)
        {
            return 0f;
        }

        (float yaw, float pitch, float halfHigh, float halfWide) = LensAt(shot, place);
        Quaternion toLens = Quaternion.Conjugate(Maths.Turn(yaw, pitch));
        float low = 1f, high = -1f;
        Cover(listener.Head.PointToWorld(new Vector3(0f, 0.1f, 0f)), HeadRadius);
        float share = 50f * MathF.Max(0f, high - low);
        float cost = TooMuchListener * MathF.Max(0f, share - shot.MostOfListener) + (shot.ShowsListener && share < LeastOfListener ? NoListener : 0f);
        foreach (Vector3 hand in listener.LowersHands ? [] : (ReadOnlySpan<Vector3>)[listener.WristAt(Bone.LeftHand), listener.WristAt(Bone.RightHand)])
        {
            Cover(hand, RaisedHand);
        }

        cost += TooMuchHand * MathF.Max(0f, 50f * (high - low) - MathF.Max(share, MostOfHand));
        (low, high) = (1f, -1f);
        Cover(listener.Chest, HalfTrunk);
        return cost + TooMuchHand * MathF.Max(0f, 50f * (high - low) - MostOfTrunk);

        void Cover(Vector3 point, float radius)
        {
            Vector3 seen = Vector3.Transform(point - place, toLens);
            if (seen.Z > 0.1f && MathF.Abs(seen.Y) < seen.Z * halfHigh + radius)
            {
                float wide = seen.Z * halfWide;
                low = MathF.Min(low, Math.Clamp((seen.X - radius) / wide, -1f, 1f));
                high = MathF.Max(high, Math.Clamp((seen.X + radius) / wide, -1f, 1f));
            }
        }
    }

    private static float CostOfLook(Vector3 place, IReadOnlyList<StageActor> faces)
    {
        if (faces.Count == 1)
        {
            return LooksAwayCost * MathF.Max(0f, PastLens - Vector3.Dot(faces[0].Look, Maths.Normalize(Maths.Level(place - faces[0].Eyes))));
        }

        float cost = 0f, nearest = float.MaxValue, farthest = 0f;
        for (int i = 0; i < faces.Count; i++)
        {
            float away = Vector3.Distance(faces[i].Eyes, place);
            (nearest, farthest) = (MathF.Min(nearest, away), MathF.Max(farthest, away));
            cost += BackCost * MathF.Max(0f, Back - Vector3.Dot(faces[i].Transform.Forward, Maths.Normalize(Maths.Level(place - faces[i].Eyes))));
        }

        return cost + GiantCost * MathF.Max(0f, farthest / MathF.Max(0.1f, nearest) - NearestOf);
    }

    /// <summary>Right before a wall somebody stands before nothing, and a rail or a door near the lens fills the picture beside him: one looks past it to the place behind him, and rather at a corner full of things than at a plain side.</summary>
    private float CostOfSight(in Shot shot, Vector3 place)
    {
        const int Solid = Layers.Cover | (1 << Layers.Fence) | (1 << Layers.Prop);
        const float Deep = 6f, BareWall = 7f, Beside = 0.8f, BesideCost = 18f, Edge = 0.35f, WorthOfEdge = 0.5f, Flat = 0.7f;

        // One plain side takes no more of a picture than that; this is what each part beyond costs.
        const float MostOfPlain = 0.22f, PlainCost = 17f;
        (float yaw, float pitch, float halfHigh, float halfWide) = LensAt(shot, place);
        Quaternion turn = Maths.Turn(yaw, pitch);
        float length = Vector3.Distance(place, shot.Middle), bare = 0f, beside = 0f;
        int edges = 0, seen = 0;
        var sides = new PlainSides(stackalloc (Vector3, float, int)[18]);
        foreach (float up in (ReadOnlySpan<float>)[0.55f, 0f, -0.35f])
        {
            float last = -1f;
            foreach (float right in (ReadOnlySpan<float>)[-0.88f, -0.53f, -0.18f, 0.18f, 0.53f, 0.88f])
            {
                Vector3 way = Vector3.Transform(new Vector3(right * halfWide, up * halfHigh, 1f), turn);
                bool isSide = host.Physics.Ray(place, way, length + Deep, Solid, out Hit hit) && hit.Normal.Y < Flat;
                float far = isSide ? hit.Distance : length + Deep;
                if (isSide)
                {
                    sides.Add(hit);
                }

                beside += far < length * Beside ? 1f : 0f;
                bare += far < length * Beside ? 0f : 1f - Maths.Clamp01((far - length) / Deep);
                edges += last >= 0f && MathF.Abs(far - last) > Edge ? 1 : 0;
                (last, seen) = (far, seen + 1);
            }
        }

        return PlainCost * MathF.Max(0f, (float)sides.Largest / seen - MostOfPlain) + (BareWall * bare * (1f - WorthOfEdge * edges / seen) + BesideCost * beside) / seen;
    }

    private float CostOf(Vector3 place, Vector3 middle, IReadOnlyList<StageActor> faces, float most)
    {
        float cost = host.Physics.TouchesSphere(place, LensRoom, Layers.Closed) ? SolidCost : host.Physics.TouchesSphere(place, WallRoom, Layers.Closed) ? AtWallCost : 0f;
        if (cost < most && !IsOverGround(place) && IsOverGround(middle))
        {
            cost += OutsideCost;
        }

        Vector3 way = middle - place;
        float length = way.Length();
        if (cost < most && length > 0.01f && host.Physics.Ray(place, way / length, length - 0.12f, Layers.Cover, out _))
        {
            cost += WallCost;
        }

        Vector3 toHips = way - Vector3.UnitY * BelowFaces;
        cost += faces.Count > 1 && cost < most && host.Physics.Ray(place, Maths.Normalize(toHips), toHips.Length() * BeforeLens, Layers.Cover, out _) ? HedgeCost : 0f;
        cost += faces.Count > 1 && cost < most && IsSplit(place, faces[0].Eyes, faces[^1].Eyes) ? PostCost : 0f;
        for (int i = 0; i < faces.Count && cost < most; i++)
        {
            cost += CostOfFace(place, faces[i]);
        }

        foreach ((_, Vector3 head, Vector3 chest) in _near)
        {
            if (Vector3.Distance(head, place) < NearestMetres || Vector3.Distance(chest, place) < NearestMetres * 0.8f)
            {
                cost += TooNearCost;
            }
        }

        float near = 0f;
        foreach ((Vector3 arm, _) in _inHands)
        {
            near = Vector3.DistanceSquared(arm, place) < ArmMetres * ArmMetres ? HandInLineCost : near;
        }

        return cost + near;
    }

    /// <summary>Under those who are in the water there is none either.</summary>
    private bool IsOverGround(Vector3 place) => host.Physics.Ray(place, -Vector3.UnitY, 8f, Layers.Ground, out _);

    private float CostOfFace(Vector3 place, StageActor face)
    {
        Vector3 eyes = face.Eyes, way = eyes - place;
        float length = way.Length();
        if (length < 0.05f)
        {
            return SolidCost;
        }

        way /= length;
        float cost = host.Physics.Ray(place, way, length - 0.12f, Layers.Cover, out _) ? WallCost : 0f;
        if (cost == 0f)
        {
            // A post beside the face, or before the breast, is a poor picture too.
            Vector3 aside = Vector3.Cross(Vector3.UnitY, way) * HeadWidth;
            cost += IsHidden(place, eyes + aside) ? PostCost : 0f;
            cost += IsHidden(place, eyes - aside) ? PostCost : 0f;
            cost += IsHidden(place, face.Chest) ? PostCost : 0f;
        }

        foreach ((PersonFigure figure, Vector3 head, Vector3 chest) in _near)
        {
            if (figure.GetAbove<StageActor>(true) == face)
            {
                continue;
            }

            float offHead = Off(head, place, way, length);
            cost += offHead < HeadWidth ? 6f + (HeadInLineCost - 6f) * (1f - offHead / HeadWidth) : 0f;
            cost += Off(chest, place, way, length) < ChestWidth ? ChestInLineCost : 0f;
            bool isKnown = figure.GetAbove<StageActor>(true) != null;
            float halo = MathF.Max(0f, 1f - OffBehind(head, place, way, length) / Halo);
            cost += (isKnown ? KnownHead + HalfHidden : SecondHead) * halo;
            _halfHidden += isKnown ? HalfHidden * halo : 0f;
        }

        // An arm counts once, whatever part of it is in the way.
        float hand = 0f;
        foreach ((Vector3 middle, float reach) in _inHands)
        {
            hand = Off(middle, place, way, length) < reach ? MathF.Max(hand, reach > StageActor.Fist ? ThingInLineCost : HandInLineCost) : hand;
        }

        return cost + hand;
    }

    /// <summary>Whether a trunk or a post right behind two people cuts their picture in two.</summary>
    private bool IsSplit(Vector3 place, Vector3 one, Vector3 other)
    {
        const float Behind = 6f, Slim = 0.8f;
        foreach (float share in (ReadOnlySpan<float>)[0.25f, 0.42f, 0.58f, 0.75f])
        {
            Vector3 between = Vector3.Lerp(one, other, share), way = Maths.Normalize(between - place), aside = Vector3.Cross(Vector3.UnitY, way) * Slim;
            if (host.Physics.Ray(between, way, Behind, Layers.Cover, out Hit hit) && !host.Physics.Ray(between + aside, way, hit.Distance + Slim, Layers.Cover, out _)
                && !host.Physics.Ray(between - aside, way, hit.Distance + Slim, Layers.Cover, out _))
            {
                return true;
            }
        }

        return false;
    }

    private bool IsHidden(Vector3 from, Vector3 point)
    {
        Vector3 way = point - from;
        float length = way.Length();
        return length > 0.2f && host.Physics.Ray(from, way / length, length - 0.12f, Layers.Cover, out _);
    }

    /// <summary>How far a point lies beside the line from the camera to a face.</summary>
    private static float Off(Vector3 point, Vector3 from, Vector3 way, float length)
    {
        float along = Vector3.Dot(point - from, way);
        return along <= 0f || along >= length - 0.1f ? float.PositiveInfinity : Vector3.Distance(point, from + way * along);
    }

    /// <summary>How far beside a face something behind it seems to be, measured at the face.</summary>
    private static float OffBehind(Vector3 point, Vector3 from, Vector3 way, float length)
    {
        float along = Vector3.Dot(point - from, way);
        return along <= length || along > length + HaloDepth ? float.PositiveInfinity : Vector3.Distance(point, from + way * along) * length / along;
    }

    /// <summary>A raised arm hides as much as a hand does.</summary>
    private void AddArm(ClipPlayer player, Bone hand)
    {
        Vector3 wrist = player.SocketOf(hand).Transform.Position, elbow = player.SocketOf(hand - 1).Transform.Position;
        _inHands.Add((wrist, StageActor.Fist));
        _inHands.Add(((wrist + elbow) * 0.5f, StageActor.Fist));
        _inHands.Add((elbow, StageActor.Fist));
    }

    private void FindNear(Vector3 middle)
    {
        _all.Clear();
        _near.Clear();
        _inHands.Clear();
        host.World.FindAll(_all);
        foreach (PersonFigure figure in _all)
        {
            Vector3 at = figure.Transform.Position;
            if (Vector3.DistanceSquared(at, middle) < CrowdMetres * CrowdMetres && figure.Player is { } player && MakesRoom?.Invoke(figure) != true)
            {
                Transform head = player.SocketOf(Bone.Head).Transform;
                _near.Add((figure, head.PointToWorld(new Vector3(0f, 0.1f, 0f)), player.SocketOf(Bone.Chest).Transform.Position));
                if (figure.GetAbove<StageActor>(true) is { LowersHands: false } actor)
                {
                    _inHands.Add((actor.Hand, actor.HandReach));
                    _inHands.Add((actor.ThingEnd, actor.HandReach));
                    _inHands.Add(((actor.Hand + actor.ThingEnd) * 0.5f, actor.HandReach));
                    AddArm(player, Bone.LeftHand);
                    AddArm(player, Bone.RightHand);
                }
            }
        }
    }
}
