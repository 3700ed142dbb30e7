using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Fighters.Allies;

/// <content>From where he fights his man: the far side or a flank. Lens, player and whom the player fights have each other in sight, and friends keep apart.</content>
public sealed partial class AllyAI
{
    private const double SideInterval = 0.2;
    private const int Sides = 12;

    /// <summary>So much room, in metres, has to be beside a line of sight, around the player and each friend, and around whom somebody else fights.</summary>
    private const float ViewRoom = 0.95f, FriendRoom = 1.5f, FoeRoom = 1.1f;

    /// <summary>What it is worth to keep a line of sight free, beside keeping apart, and what each degree of the way round his man costs.</summary>
    private const float ViewWorth = 4f, DegreeCost = 0.008f;

    /// <summary>So fast he gets out of a line of sight, and so much of it he may cover and strike all the same.</summary>
    private const float ClearsLine = 4f, MayCover = 0.25f;

    /// <summary>Nearer to the middle of the way between the two than this he leaves it on its far side.</summary>
    private const float WayRound = 0.6f;

    /// <summary>What a way through a line of sight costs where another side would do, and in metres where another man would.</summary>
    private const float ThroughCost = 2f, ThroughMetres = 6f;

    /// <summary>Farther round his man than this he goes there first.</summary>
    private const float OnOtherSide = 35f;

    /// <summary>Who stands right beside him he leaves so fast, and not for the last few centimetres.</summary>
    private const float ArmsLength = 1.3f, MakesRoom = 2.5f, LeastPush = 0.06f;

    /// <summary>So far he keeps from people in the street, and so many metres a second he makes up for each that is missing.</summary>
    private const float FromStrangers = 0.8f, RoundStrangers = 5f;

    /// <summary>So fast he comes off a wall that he touches.</summary>
    private const float OffWalls = 1.4f;

    private FigurantPool? _crowd;
    private Vector3 _side = Vector3.UnitZ;
    private double _nextSideAt;

    /// <summary>Whether he stands where he hides nothing, and on the side of his man that is free.</summary>
    private bool IsWellPlaced(EnemyAI enemy) =>
        CoverAt(Transform.Position, out _) < MayCover && Maths.Angle(_side, Maths.Level(Transform.Position - enemy.Transform.Position)) < OnOtherSide;

    /// <summary>On which side of his man there is room for him.</summary>
    private Vector3 SideOf(EnemyAI enemy)
    {
        if (Time.Now < _nextSideAt)
        {
            return _side;
        }

        _nextSideAt = Time.Now + SideInterval;
        Vector3 middle = enemy.Transform.Position, own = Maths.Normalize(Maths.Level(Transform.Position - middle));
        float least = float.MaxValue;
        for (int i = 0; i < Sides; i++)
        {
            float turn = 360f / Sides * i;
            Vector3 side = Vector3.Transform(own, Maths.Turn(turn));
            float fault = FaultOf(middle + side * attackRange, enemy) + FaultOf(middle + side * circlingDistance, enemy) + (LeadsThrough(middle + side * attackRange) ? ThroughCost : 0f) + DegreeCost * MathF.Min(turn, 360f - turn);
            if (fault < least)
            {
                (_side, least) = (side, fault);
            }
        }

        return _side;
    }

    private float FaultOf(Vector3 place, EnemyAI his)
    {
        float fault = ViewWorth * CoverAt(place, out _) + (Player is { } player ? Crowding(place, player.Position, FriendRoom) : 0f);
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        for (int i = 0; i < friends.Count; i++)
        {
            fault += friends[i] == this || friends[i].IsDead ? 0f : Crowding(place, friends[i].Transform.Position, FriendRoom);
        }

        IReadOnlyList<EnemyAI> foes = _enemies.GetActiveEnemies();
        for (int i = 0; i < foes.Count; i++)
        {
            fault += foes[i] == his || foes[i].IsDead ? 0f : Crowding(place, foes[i].Transform.Position, FoeRoom);
        }

        return fault;
    }

    /// <summary>Whether the way there leads between lens and player, or between him and whom he fights.</summary>
    private bool LeadsThrough(Vector3 place) => Player is { } player && Host.Cameras.Main is { } lens
        && (WaitingPlaces.Cross(Transform.Position, place, lens.View.Position, player.Position)
            || (_players.PlayerManager?.Combat?.Opponent is { } opponent && WaitingPlaces.Cross(Transform.Position, place, player.Position, opponent.Position)));

    private static float Crowding(Vector3 place, Vector3 other, float room) => MathF.Max(0f, 1f - Maths.Level(place - other).Length() / room);

    /// <summary>How much he covers there of what the lens shows of the two, or of the way between them, from 0 to 1; and the shortest way out.</summary>
    private float CoverAt(Vector3 place, out Vector3 wayOut)
    {
        wayOut = Vector3.Zero;
        if (Player is not { } player || Host.Cameras.Main is not { } lens)
        {
            return 0f;
        }

        Vector3 eye = lens.View.Position;
        if (_players.PlayerManager?.Combat?.Opponent is not { } opponent || Vector3.Distance(opponent.Position, player.Position) > InPicture)
        {
            return Cover(place, eye, player.Position, 0f, out wayOut);
        }

        float before = Cover(place, eye, (player.Position + opponent.Position) * 0.5f, Maths.Level(opponent.Position - player.Position).Length() * 0.5f, out wayOut);
        float between = Cover(place, player.Position, opponent.Position, 0f, out Vector3 aside);
        if (between > before)
        {
            // Out beyond them, not into the picture.
            wayOut = Vector3.Dot(aside, player.Position - eye) < 0f && between > WayRound ? -aside : aside;
        }

        return MathF.Max(before, between);
    }

    /// <param name="halfWidth">How far what is to be seen there reaches to both sides.</param>
    private static float Cover(Vector3 place, Vector3 from, Vector3 to, float halfWidth, out Vector3 wayOut)
    {
        Vector3 sight = Maths.Level(to - from), his = Maths.Level(place - from), ahead = Maths.Normalize(sight);
        float along = Vector3.Dot(his, ahead), length = sight.Length();
        Vector3 off = his - ahead * along;
        wayOut = off.LengthSquared() > 1e-4f ? Maths.Normalize(off) : new Vector3(ahead.Z, 0f, -ahead.X);
        return along <= 0f || along >= length ? 0f : MathF.Max(0f, 1f - MathF.Max(0f, off.Length() - halfWidth * along / length) / ViewRoom);
    }

    /// <summary>Only whoever is striking comes nearer than an arm's length to the player or another friend.</summary>
    private Vector3 KeepApart()
    {
        if (Doing == Task.Strike || _players.PlayerManager is not { IsHeldByOthers: false } player)
        {
            return Vector3.Zero;
        }

        Vector3 push = PushFrom(player.Transform, Transform.Position, ArmsLength);
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        for (int i = 0; i < friends.Count; i++)
        {
            push += friends[i] == this || friends[i].IsDead ? Vector3.Zero : PushFrom(friends[i].Transform, Transform.Position, ArmsLength);
        }

        return push.Length() < LeastPush ? Vector3.Zero : push * MakesRoom;
    }

    /// <summary>Whatever he makes way for doesn't push him into a wall; beside one he comes off it.</summary>
    private Vector3 KeepOffWalls(Vector3 way)
    {
        const float Least = 0.12f;
        if (!Host.Navigation.NearestEdge(Transform.Position, FromWalls, out float gap, out _, out Vector3 inwards) || 1f - gap / FromWalls is not (> Least and var near))
        {
            return way;
        }

        return way + inwards * (near * (OffWalls - near * MathF.Min(0f, Vector3.Dot(way, inwards))));
    }

    /// <summary>He goes round people in the street, not through them.</summary>
    private Vector3 KeepFromStrangers()
    {
        _crowd = _crowd.IsAlive() ? _crowd : World.Find<FigurantPool>();
        Vector3 push = _enemies.IsFightOn || _crowd is not { IsActiveAndEnabled: true } crowd ? Vector3.Zero : crowd.PushOn(Transform, FromStrangers);
        return push.Length() < LeastPush ? Vector3.Zero : push * RoundStrangers;
    }

    /// <summary>While he fights he steps out of every line of sight, whatever else he is about; otherwise out of the player's way.</summary>
    private protected override Vector3 GiveWay()
    {
        Vector3 way = base.GiveWay() + KeepApart();
        return Doing == Task.Follow ? KeepOffWalls(way + StepAside() + KeepFromStrangers() + OutOfLine(_hasPlace ? Place.X : 0f))
            : CoverAt(Transform.Position, out Vector3 wayOut) is > 0f and var cover ? way + wayOut * (ClearsLine * cover) : way;
    }
}
