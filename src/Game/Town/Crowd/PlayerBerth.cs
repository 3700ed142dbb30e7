using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;

namespace Corvane.Game.Town.Crowd;

/// <summary>Stands where the player stands, for people who find their way themselves: they see him come, make way for him and his friends, and he brushes past who can't.</summary>
public sealed class PlayerBerth : Component
{
    /// <summary>Who goes slower than this runs nobody over. Faster, he is heard so many metres and seconds ahead, and needs so much room to both sides.</summary>
    private const float LeastSpeed = 1f, Heard = 0.7f, HeardSeconds = 0.6f, HalfWidth = 0.9f;

    /// <summary>One or two quick steps: so fast people get out of his way, and from so far ahead on also across it, if they have a wall beside them.</summary>
    private const float StepsAside = 1.7f, Crossing = 2f;

    /// <summary>So near he touches somebody, and this fast he gets to the side of him.</summary>
    private const float Shoulders = 0.52f, Aside = 2.6f;

    [Inject] private IPlayerService _players = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    private NavigationAgent? _agent;
    private FigurantPool? _crowd;

    protected override void OnWake() => _agent = Get<NavigationAgent>();

    protected override void OnStart() => _crowd = World.Find<FigurantPool>();

    protected override void OnFrame()
    {
        Transform? player = _players.PlayerTransform;
        _agent?.Enabled = player != null;
        if (player == null)
        {
            return;
        }

        Transform.Position = player.Position;
        CharacterBody? body = _players.PlayerManager is { IsRiding: false, IsMovementEnabled: true, Speed: > LeastSpeed } ? player.Object.Get<CharacterBody>() : null;
        Vector3 velocity = body != null ? Maths.Level(body.Velocity) : Vector3.Zero;
        _agent?.Carried = velocity;
        if (_crowd is not { IsActiveAndEnabled: true } crowd)
        {
            return;
        }

        if (!_enemies.IsFightOn)
        {
            IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
            for (int i = 0; i < friends.Count; i++)
            {
                MakeWay(crowd, friends[i].Transform.Position, friends[i].PlanarVelocity);
            }
        }

        if (velocity != Vector3.Zero)
        {
            MakeWay(crowd, player.Position, velocity);
            Vector3 way = Vector3.Normalize(velocity);
            if (crowd.SideOf(player.Position, way, Shoulders) is var side && side != Vector3.Zero)
            {
                body!.Move(side * (Aside * Time.FrameTime));
            }
        }
    }

    private static void MakeWay(FigurantPool crowd, Vector3 place, Vector3 velocity)
    {
        if (velocity.Length() is > LeastSpeed and var speed)
        {
            crowd.StepOutOf(place, velocity / speed, HalfWidth, 0f, Heard + speed * HeardSeconds, StepsAside, Crossing);
        }
    }
}
