/*
 * Keeps up to three children at one spot and runs their game. Choose has to come first: it tests
 * the ground, settles the game and lays out a place for each slot. TryClaim then gives a child the
 * first empty slot, and that number decides its place, its animation and whether the game moves
 * it. While a child is there, OnFrame advances _way, from which Move and the kite work out their
 * positions.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where children play, and what. Nobody else comes here, and they go nowhere else.</summary>
public sealed class PlayAnchor : AmbientAnchorBase
{
    /// <summary>Whoever plays needs ground as level as this, or he would hop in the air.</summary>
    private const float Level = 0.12f;

    /// <summary>
    /// The first two are the lengths tested on the navigation ground, and the games stay inside
    /// them. Circles reach 1.95 m at most, and the hopper turns at 1.3 m, 0.8 m short of whoever
    /// waits at either end.
    /// </summary>
    private const float RoomMetres = 2.1f, LineMetres = 2.1f, ApartMetres = 0.62f, HopMetres = 1.3f;
    private const float AirplaneSpeed = 2.4f, HopSpeed = 0.95f, TurnsDegrees = 400f, PlayerRoom = 1.1f;

    /// <summary>Where a kite flies, as seen by whoever holds its string.</summary>
    private static readonly Vector3 s_kitePlace = new(1.5f, 9f, 9f);

    /// <summary>
    /// A name listed twice is drawn twice as often: a child at the stone crouches two times out of
    /// three.
    /// </summary>
    private static readonly string[] s_stone = ["child_crouch", "child_crouch", "child_hop"], s_watching = ["child_lookup", "child_lookup", "child_hop"], s_waiting = ["child_hop", "stand_hips", "child_lookup"];

    /// <summary>
    /// A child's index here is also its index in _places. Release only empties the slot, so the
    /// others keep their numbers and their parts in the game.
    /// </summary>
    private readonly AmbientNPC?[] _children = new AmbientNPC?[3];
    private readonly Transform?[] _places = new Transform?[3];
    private float _way;
    private SceneObject? _kite;

    public PlayedGame Game { get; private set; }

    public override AmbientNPCState Activity => AmbientNPCState.Pose;

    public override int SlotCount => _children.Length;

    public override int FewestTogether => 2;

    public override bool IsForPassersBy => false;

    public override bool IsFree => Array.IndexOf(_children, null) >= 0;

    public override bool IsEmpty => !Array.Exists(_children, static child => child != null);

    /// <summary>Chooses the wildest game there is room for.</summary>
    /// <param name="turn">Different numbers give different games.</param>
    internal void Choose(int turn)
    {
        bool hasRoom = true;
        for (int i = 0; i < 8 && hasRoom; i++)
        {
            hasRoom = IsFreeTo(i * 45f, RoomMetres);
        }

        bool hasLine = !hasRoom && turn % 3 == 0 && IsFreeTo(Transform.Yaw + 90f, LineMetres) && IsFreeTo(Transform.Yaw - 90f, LineMetres);
        // Hopscotch runs along the local Z axis, so a line found to the left and right needs the
        // anchor turned before any place is made.
        Transform.Yaw += hasLine ? 90f : 0f;
        // On turn 3 this gives hopscotch where there is room or a line, otherwise the kite, as 3
        // is odd. On turn 4 it gives airplanes where there is room, otherwise the stone, since a
        // line is looked for only when the turn divides by three.
        Game = hasRoom ? turn % 3 == 0 ? PlayedGame.Hopscotch : PlayedGame.Airplanes : hasLine ? PlayedGame.Hopscotch : turn % 2 == 0 ? PlayedGame.Stone : PlayedGame.Kite;
        for (int i = 0; i < _places.Length; i++)
        {
            (Vector3 at, float yaw) = Game switch
            {
                PlayedGame.Stone => (Vector3.Transform(Vector3.UnitZ * ApartMetres, Maths.Turn(i * 120f)), i * 120f + 180f),
                PlayedGame.Kite => (new Vector3((i - 1) * 0.8f, 0f, i == 1 ? 0.3f : -0.3f), (i - 1) * -8f),
                PlayedGame.Hopscotch => i == 0 ? (new Vector3(0f, 0f, -HopMetres), 0f) : (new Vector3(0f, 0f, i == 1 ? LineMetres : -LineMetres), i * 180f),
                _ => (Vector3.Zero, 0f),
            };
            SceneObject place = World.Create("Place", Transform);
            (place.Transform.LocalPosition, place.Transform.LocalRotation) = (at, Maths.Turn(yaw));

            // Beside a wall they crowd together.
            if (!Host.Navigation.IsStraight(Transform.Position, place.Transform.Position, out Vector3 end))
            {
                place.Transform.Position = end;
            }

            // The height is found last, since the step before may have shifted the place.
            place.Transform.Position = CrowdPlaces.OnGround(Host, place.Transform.Position);
            _places[i] = place.Transform;
        }
    }

    private bool IsFreeTo(float yaw, float length) =>
        Host.Navigation.IsStraight(Transform.Position, Transform.Position + Vector3.Transform(Vector3.UnitZ * length, Maths.Turn(yaw)), out Vector3 end) && MathF.Abs(end.Y - Transform.Position.Y) < Level;

    public override bool TryClaim(AmbientNPC? npc)
    {
        // Null is refused first: the search would find an empty slot for it and report a claim
        // that nobody holds.
        int free = npc == null ? -1 : Array.IndexOf(_children, null);
        if (free >= 0)
        {
            _children[free] = npc;
        }

        return free >= 0;
    }

    public override void Release(AmbientNPC npc)
    {
        int at = Array.IndexOf(_children, npc);
        if (at >= 0)
        {
            _children[at] = null;
        }
    }

    public override Transform? PlaceOf(AmbientNPC npc) => Array.IndexOf(_children, npc) is >= 0 and var at ? _places[at] : null;

    public override float StaySeconds(AmbientFigurantConfigSO config) => float.PositiveInfinity;

    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst)
    {
        string[]? acts = Game switch
        {
            PlayedGame.Stone => s_stone,
            PlayedGame.Kite when npc != _children[1] => s_watching,
            PlayedGame.Hopscotch when npc != _children[0] => s_waiting,
            _ => null,
        };
        // Whoever has the main part repeats one movement without end; the others draw a new one
        // every 3 to 8 seconds.
        return acts == null
            ? new AnchorAct(Game switch { PlayedGame.Kite => "child_kite", PlayedGame.Hopscotch => "child_hopscotch", _ => "child_run" }, double.PositiveInfinity)
            : new AnchorAct(acts[Host.Chance.Whole(0, acts.Length)], Host.Chance.Between(3f, 8f));
    }

    /// <summary>Whether the game itself moves him.</summary>
    internal bool Moves(AmbientNPC npc) => Game == PlayedGame.Airplanes || (Game == PlayedGame.Hopscotch && npc == _children[0]);

    /// <summary>Takes one who moves a step on; whoever stands in his way is waited for.</summary>
    internal void Move(AmbientNPC npc, Vector3? player)
    {
        int number = Array.IndexOf(_children, npc);
        (Vector3 at, float yaw) = Game == PlayedGame.Airplanes ? OnCircle(number) : OnLine();
        Vector3 next = Transform.PointToWorld(at);
        if (player is { } other && Vector3.DistanceSquared(next, other) < PlayerRoom * PlayerRoom)
        {
            return;
        }

        // The game runs on while he waits for the player, so he may go at 3.6 m/s to catch up with
        // a point that moves at about 2.7 m/s at most.
        npc.Transform.Position = Maths.MoveToward(npc.Transform.Position, next, AirplaneSpeed * 1.5f * Time.FrameTime);
        npc.Transform.Yaw = Maths.MoveTowardAngle(npc.Transform.Yaw, Transform.Yaw + yaw, TurnsDegrees * Time.FrameTime);
    }

    protected override void OnFrame()
    {
        if (IsEmpty)
        {
            _kite?.SetActive(false);
            return;
        }

        _way += Time.FrameTime * (Game == PlayedGame.Airplanes ? AirplaneSpeed : HopSpeed);
        if (Game == PlayedGame.Kite && _children[1] != null)
        {
            FlyKite();
        }
    }

    /// <summary>One behind the other, each with his own bend.</summary>
    private (Vector3 At, float Yaw) OnCircle(int number)
    {
        // The angle is _way over the mean radius of 1.75 m, so they run at about 2.4 m/s and need
        // some 4.6 seconds for a lap. They are 70 degrees apart and swing 0.2 m in and out, each
        // at a different moment.
        float radius = RoomMetres - 0.35f - 0.2f * MathF.Sin(_way * 0.7f + number * 2f), angle = _way / (RoomMetres - 0.35f) * Maths.RadiansToDegrees + number * 70f;
        return (Vector3.Transform(Vector3.UnitZ * radius, Maths.Turn(angle)), angle + 90f);
    }

    /// <summary>There and back.</summary>
    private (Vector3 At, float Yaw) OnLine()
    {
        // One round is 5.2 m. At 1.3 he passes the middle on his way out, at 3.9 he passes it
        // again on his way back.
        float at = _way % (HopMetres * 4f);
        return at < HopMetres * 2f ? (new Vector3(0f, 0f, at - HopMetres), 0f) : (new Vector3(0f, 0f, HopMetres * 3f - at), 180f);
    }

    private void FlyKite()
    {
        if (_kite == null)
        {
            _kite = World.Create("Kite", Transform);
            _kite.Add<MeshRenderer>().Meshes = ["props/kite"];
            _kite.Transform.LocalScale = new Vector3(2.4f);
        }

        // The sines below run at different rates, so the kite doesn't fly one plain loop over and
        // over.
        float t = _way * 0.8f;
        _kite.SetActive(true);
        _kite.Transform.LocalPosition = s_kitePlace + new Vector3(MathF.Sin(t) * 1.2f, MathF.Sin(t * 1.7f) * 0.5f, MathF.Cos(t * 0.6f) * 0.6f);
        _kite.Transform.LocalRotation = Maths.Turn(MathF.Sin(t) * 14f, -35f, MathF.Sin(t * 1.3f) * 18f);
    }
}

/// <summary>What children play.</summary>
public enum PlayedGame
{
    Airplanes, Hopscotch, Stone, Kite,
}
