using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// Makes a crowd of opponents fair: it decides whom each of them fights, whose turn it is to strike, and how many may be near.
/// It moves nobody; it only answers.
/// </summary>
[StepOrder(Frame = -20)]
public sealed partial class EnemyAIManager : Component
{
    public bool enableAllyTargeting = true;

    /// <summary>How many may go for one ally at a time.</summary>
    public int maxEnemyAttackally = 2;
    public float targetAssignmentMaxDistance = 25f;

    /// <summary>So far from their target those stand who wait.</summary>
    public float outerSlotRadius = 4.5f;

    [Inject] private GameDifficultyManager _difficulty = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private CameraShakeDriver _feel = null!;

    private const double Aftermath = 2.0;

    /// <summary>A fight takes at least so much room, and leaves so much behind the backs of those who fight. Who is farther off than the last isn't in it yet.</summary>
    public const float LeastRoom = 2.5f;
    private const float BehindBacks = 1f, FarthestFighter = 5.5f;

    private readonly List<EnemyAI> _activeEnemies = [];
    private double _foughtAt = -999.0;
    private WaitingPlaces? _places;
    private Gestures? _gestures;
    private readonly List<BaseCharacterAI> _activeAllies = [];

    /// <summary>Grows whenever somebody comes or goes.</summary>
    public int RosterVersion { get; private set; }

    public bool IsFightOn
    {
        get
        {
            for (int i = 0; i < _activeEnemies.Count; i++)
            {
                if (IsReady(_activeEnemies[i]))
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>Whether the last opponent has fallen just now: hands are still quicker than eyes.</summary>
    public bool HasJustEnded => !IsFightOn && Time.Now - _foughtAt < Aftermath;

    /// <summary>So many metres around the player nobody should stand who only looks on.</summary>
    public float RoomOfFight
    {
        get
        {
            float farthest = 0f;
            for (int i = 0; i < _activeEnemies.Count && Player is { } player; i++)
            {
                float distance = Maths.Level(_activeEnemies[i].Transform.Position - player.Position).Length();
                farthest = distance < FarthestFighter && IsReady(_activeEnemies[i]) ? MathF.Max(farthest, distance) : farthest;
            }

            return MathF.Max(LeastRoom, farthest + BehindBacks);
        }
    }

    /// <summary>Where those stand who wait.</summary>
    public WaitingPlaces Places => _places ??= new WaitingPlaces(Host);

    private Gestures Gestures => _gestures ??= new Gestures(Host);

    private Transform? Player => _players.PlayerTransform;

    public IReadOnlyList<EnemyAI> GetActiveEnemies() => _activeEnemies;

    public IReadOnlyList<BaseCharacterAI> GetActiveAllies() => _activeAllies;

    public void RegisterEnemy(EnemyAI? enemy)
    {
        if (enemy.IsAlive() && !_activeEnemies.Contains(enemy))
        {
            _activeEnemies.Add(enemy);
            RosterVersion++;
        }
    }

    public void UnregisterEnemy(EnemyAI? enemy)
    {
        if (enemy == null || !_activeEnemies.Remove(enemy))
        {
            return;
        }

        RosterVersion++;
        ReleaseCombatClaims(enemy);
        _places?.Forget(enemy);
        _gestures?.Forget(enemy);
        if (_activeEnemies.Count == 0)
        {
            _lastAttacks.Clear();
            _lastSwings.Clear();
            _tokens.Clear();
        }
    }

    public void RegisterAlly(BaseCharacterAI? ally)
    {
        if (ally.IsAlive() && !_activeAllies.Contains(ally))
        {
            _activeAllies.Add(ally);
            RosterVersion++;
        }
    }

    public void UnregisterAlly(BaseCharacterAI? ally)
    {
        if (ally == null || !_activeAllies.Remove(ally))
        {
            return;
        }

        RosterVersion++;
        Transform left = ally.Transform;
        foreach (EnemyAI enemy in _activeEnemies)
        {
            if (GetAssignedTarget(enemy) == left || TokenTargetOf(enemy) == left)
            {
                ReleaseCombatClaims(enemy);
            }
        }

        _lastAttacks.Remove(left);
        _lastSwings.Remove(left);
    }

    /// <summary>Gives back everything that somebody holds: his turn and his target.</summary>
    public void ReleaseCombatClaims(EnemyAI? enemy)
    {
        if (enemy != null)
        {
            ReleaseAttackToken(enemy);
            _assignments.Remove(enemy);
        }
    }

    /// <summary>Somebody is on his way: the others hear of it.</summary>
    public void TellTurn(EnemyAI enemy) => Gestures.SendOff(enemy, _activeEnemies);

    protected override void OnFrame()
    {
        if (_activeEnemies.Count > 0)
        {
            Places.Judge(_activeEnemies, Player, FindViewed() is { } viewed ? _feel.CombatCamera?.YawTowards(viewed.Position) : null);
            Gestures.Step(_activeEnemies);
        }

        FollowCourse();
        if (_tokens.Count > 0 || !IsFightOn)
        {
            _peaceSince = Time.Now;
        }
    }

    /// <summary>Whom the camera turns to: the player's opponent, else whoever is coming for him.</summary>
    private Transform? FindViewed()
    {
        if (_players.PlayerManager?.Combat?.Opponent is { } opponent)
        {
            return opponent;
        }

        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            if (_activeEnemies[i].HasAttackToken)
            {
                return _activeEnemies[i].Transform;
            }
        }

        return null;
    }

    private static bool IsStanding(EnemyAI enemy) => enemy.IsAlive() && enemy.Object.IsActive && !enemy.IsDead;

    private static bool IsReady(EnemyAI enemy) => IsStanding(enemy) && enemy.CanPerformCombatActions();

    /// <summary>Whether somebody stands there and waits, or is at it already.</summary>
    private static bool CanTakeAttackTurn(EnemyAI enemy) => IsReady(enemy) && enemy.CurrentState is EnemyAI.State.Circling
        or EnemyAI.State.RequestingAttack or EnemyAI.State.Approaching or EnemyAI.State.Attacking or EnemyAI.State.Throwing;

    private static float Distance(EnemyAI enemy, Transform target) => Vector3.Distance(enemy.Transform.Position, target.Position);
}
