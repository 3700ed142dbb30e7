using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Fighters.Allies;

/// <summary>Where friends have their places: in the picture beside the player, on the side without the lens, and before nobody and nothing that he turns to.</summary>
public sealed class PlacesBeside(Host host, IPlayerService players, EnemyAIManager fighters)
{
    /// <summary>Half of what somebody covers, in metres, and how near to each other two friends may have their places.</summary>
    private const float HalfWidth = 0.28f, Apart = 1f;

    /// <summary>What he turns to is in the picture for its own sake within so many metres.</summary>
    private const float TurnsToWithin = 9f;

    /// <summary>So much better another place has to be before somebody leaves his own, and so much more if it lies on the other side, also while the player goes on.</summary>
    private const float Settled = 0.5f, OtherSide = 0.6f, OtherSideGoing = 2.5f;

    private const float Ground = 0.3f, Chest = 1f, Knees = 0.35f, Beside = 0.25f, NearestToLens = 1.5f;

    /// <summary>Nobody stands so near to a wall or to a stranger if he can help it.</summary>
    private const float FromWalls = 0.4f, FromStrangers = 0.9f;

    /// <summary>Metres beside the player and ahead of him, on either side; the last ones in single file, for lanes without room beside him.</summary>
    private static readonly Vector2[] s_places = [new(1.15f, 0.35f), new(1.9f, 1.1f), new(1.15f, 1.5f), new(2.7f, 0.6f), new(0.85f, 2.2f), new(2.4f, 1.7f), new(1.7f, 2.4f), new(0.4f, 2f), new(0.4f, 3.1f), new(0.4f, 4.2f)];

    /// <summary>Who walks beside him for a quest, in the order in which they came.</summary>
    private readonly List<WalksBeside> _others = [];
    private FigurantPool? _crowd;
    private Vector3? _turnedTo;
    private long _frame = -1;

    /// <summary>What the player turns to, if it is near enough to be looked at.</summary>
    public Vector3? TurnedTo
    {
        get
        {
            if (_frame != host.Time.FrameNumber)
            {
                _frame = host.Time.FrameNumber;
                _turnedTo = players is { PlayerTransform: { } player, Interest: { } interest } && interest() is { } there && Vector3.Distance(there, player.Position) < TurnsToWithin ? there : null;
            }

            return _turnedTo;
        }
    }

    public void Join(WalksBeside one) => _others.Add(one);

    public void Leave(WalksBeside one) => _others.Remove(one);

    /// <summary>A place beside the player as the lens sees it: metres to the right and ahead.</summary>
    public static Vector3 At(Vector3 player, Vector3 ahead, Vector2 place) => player + Vector3.Cross(Vector3.UnitY, ahead) * place.X + ahead * place.Y;

    /// <summary>Whether somebody stands before the player, or so close beside the line that one sees two people as one.</summary>
    /// <param name="slack">How many times wider he counts.</param>
    public static bool Covers(Vector3 place, Vector3 eye, Vector3 player, float slack = 1f)
    {
        (float along, float aside) = OnTheWay(place, eye, player);
        return along is > 0f and < 0.97f && aside < (HalfWidth + HalfWidth * along) * slack;
    }

    /// <summary>Whether somebody there hides what the player turns to, or stands between the two.</summary>
    /// <param name="now">Where he is now: perhaps it is he to whom the player turns.</param>
    public bool HidesWhatCounts(Vector3 place, Vector3 eye, Vector3 player, Vector3 now)
    {
        const float Himself = 0.7f;
        if (TurnedTo is not { } there || Maths.Level(there - now).Length() < Himself)
        {
            return false;
        }

        (float along, float aside) = OnTheWay(place, player, there);
        return Covers(place, eye, there) || (along is > 0f and < 1f && aside < 2f * HalfWidth);
    }

    /// <summary>The best place for somebody, if there is any: he keeps the one that he has as long as it is about as good.</summary>
    /// <param name="place">Metres to the right of the player and ahead of him, seen from the lens.</param>
    /// <param name="from">Where he is now, if he has to walk from there.</param>
    /// <param name="isGoing">Whether the player goes somewhere: then nobody changes sides for a post that they pass.</param>
    public bool Find(object? who, Vector3 player, Vector3 eye, Vector3 ahead, Vector3? from, bool isGoing, ref Vector2 place)
    {
        _crowd = _crowd.IsAlive() ? _crowd : host.World.Find<FigurantPool>();
        Vector2 own = place, best = own;
        float least = own == default ? float.MaxValue : Fault(own) - Settled;
        foreach (Vector2 one in s_places)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                Vector2 other = one with { X = one.X * side };
                float fault = Fault(other) + (own.X * side < 0f ? isGoing ? OtherSideGoing : OtherSide : 0f);
                (best, least) = fault < least ? (other, fault) : (best, least);
            }
        }

        place = best;
        return least < float.MaxValue;

        float Fault(Vector2 spot)
        {
            const float ForMetre = 0.25f, ForClump = 4f, ForHiding = 3f, ForLens = 0.6f, ForMiddle = 0.8f, Middle = 0.16f, ForRim = 0.5f, Rim = 0.8f, ForOther = 4f, ForTouching = 1.2f, OffMiddle = 0.3f, ForWay = 0.15f, ForWayStanding = 0.2f, ForWall = 0.8f, ForStranger = 1.5f, ForFile = 1.5f, File = 0.6f;
            Vector3 there = At(player, ahead, spot), right = Vector3.Cross(Vector3.UnitY, ahead);
            float depth = MathF.Max(NearestToLens, Vector3.Dot(player - eye, ahead)), off = Vector3.Dot(player - eye, right);
            if (!IsFree(player, there) || (players.PlayerManager is { IsRiding: true, Transform: var rider } && IsBeforeWheel(rider, there)))
            {
                return float.MaxValue;
            }

            float nearWall = host.Navigation.NearestEdge(there, FromWalls, out float gap, out _, out _) ? ForWall * (1f - gap / FromWalls) : 0f;
            float nearStranger = !isGoing && _crowd is { IsActiveAndEnabled: true } crowd && crowd.IsSomebodyAt(there, FromStrangers) ? ForStranger : 0f;

            // Across the picture, in shares of the way to it.
            float his = off / depth, across = (off + spot.X) / (depth + spot.Y), between = MathF.Abs(across - his) - HalfWidth / depth - HalfWidth / (depth + spot.Y);
            float fault = nearWall + nearStranger + (MathF.Abs(spot.X) < File ? ForFile : 0f) + ForMetre * (MathF.Abs(spot.X) + MathF.Abs(spot.Y)) + ForClump * Maths.Clamp01(-between * depth / HalfWidth)
                + (MathF.Abs(across) > Rim ? ForRim : 0f) + (HidesWhatCounts(there, eye, player, from ?? there) ? ForHiding : 0f)
                + (from is { } start ? (isGoing ? ForWay : ForWayStanding) * Maths.Level(there - start).Length() : 0f);
            if (MathF.Abs(off) > OffMiddle)
            {
                // The player stands on one side of the picture, and what he looks at in its middle.
                fault += (off * spot.X < 0f ? ForLens : 0f) + ForMiddle * Maths.Clamp01(1f - MathF.Abs(across) / Middle);
            }

            // Whoever came first chooses first, and whom a quest needs before all friends.
            bool isBefore = true;
            for (int i = 0; i < _others.Count && isBefore; i++)
            {
                isBefore = _others[i] != who;
                fault += isBefore && _others[i].Place != default ? ForOther * Near(At(player, ahead, _others[i].Place)) : 0f;
            }

            IReadOnlyList<BaseCharacterAI> friends = fighters.GetActiveAllies();
            for (int i = 0; i < friends.Count; i++)
            {
                isBefore &= friends[i] != who;
                if (friends[i] == who || (!isBefore && friends[i] is AllyAI))
                {
                    continue;
                }

                fault += ForOther * Near(friends[i] is AllyAI { Place: var chosen } && chosen != default ? At(player, ahead, chosen) : friends[i].Transform.Position);
            }

            return fault;

            // Two who stand apart may be one in the picture.
            float Near(Vector3 taken)
            {
                float deep = MathF.Max(NearestToLens, Vector3.Dot(taken - eye, ahead)), gap = MathF.Abs(Vector3.Dot(taken - eye, right) / deep - across) - HalfWidth / deep - HalfWidth / (depth + spot.Y);
                return Maths.Clamp01((Apart - Maths.Level(taken - there).Length()) / (0.5f * Apart)) + ForTouching / ForOther * Maths.Clamp01(1f - gap * depth / HalfWidth);
            }
        }
    }

    /// <summary>Whether there is ground, and neither wall nor furniture on the way to it, nor a motorcycle in it.</summary>
    internal bool IsFree(Vector3 player, Vector3 place)
    {
        Vector3 way = Maths.Level(place - player);
        return host.Navigation.Nearest(place, Ground, out _) && !host.Physics.TouchesSphere(place + Vector3.UnitY * Knees, Beside, 1 << Layers.Prop)
            && !host.Physics.Ray(player + Vector3.UnitY * Chest, way, way.Length(), Layers.Closed, out _) && !host.Physics.Ray(player + Vector3.UnitY * Knees, way, way.Length(), Layers.Closed, out _);
    }

    private static bool IsBeforeWheel(Transform rider, Vector3 place)
    {
        const float Lane = 1.5f;
        Vector3 at = rider.PointToLocal(place);
        return at.Z > 0f && MathF.Abs(at.X) < Lane;
    }

    /// <summary>Which share of the way somebody stands at, and how many metres beside it.</summary>
    private static (float Along, float Aside) OnTheWay(Vector3 place, Vector3 from, Vector3 to)
    {
        Vector3 sight = Maths.Level(to - from), way = Maths.Level(place - from);
        float along = Vector3.Dot(way, sight) / MathF.Max(sight.LengthSquared(), 1e-4f);
        return (along, (way - sight * along).Length());
    }
}
