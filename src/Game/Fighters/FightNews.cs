using System.Collections;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Fighters;

/// <summary>Watches the player's fights for everybody who speaks of them: how they begin and end, and what has happened since the last look.</summary>
public sealed class FightNews : IDisposable
{
    private static readonly Wait s_pause = Wait.UnscaledSeconds(0.2f);

    private readonly SaveSystemManager _saves;
    private readonly EnemyAIManager _enemies;
    private readonly ICombatModeService _fights;
    private readonly IPlayerService _players;
    private readonly Routine _watch;
    private readonly List<FriendNews> _friends = [];
    private int _beaten;

    public FightNews(Host host, SaveSystemManager saves, EnemyAIManager fighters, ICombatModeService fights, IPlayerService player)
    {
        (_saves, _enemies, _fights, _players) = (saves, fighters, fights, player);
        _watch = host.Routines.Run(null, Watch());
        saves.OnReloadFromSave += Forget;
    }

    public event Action? Begun;

    /// <summary>Raised several times a second while a fight goes on.</summary>
    public event Action? Looked;

    /// <summary>Raised without an outcome when the player has walked away.</summary>
    public event Action<FightOutcome?>? Ended;

    public bool IsOn { get; private set; }

    /// <summary>Opponents who are in the fight and on their feet.</summary>
    public int Standing { get; private set; }

    /// <summary>Whether others look on until it is their turn.</summary>
    public bool IsMoreToCome { get; private set; }

    /// <summary>The first of them; the others are with him.</summary>
    public EnemyAI? Foremost { get; private set; }

    public bool HasBoss { get; private set; }

    /// <summary>Whether a leader is striking.</summary>
    public bool IsBossStriking { get; private set; }

    /// <summary>Whether one opponent less stands than at the last look.</summary>
    public bool HasOneFallen { get; private set; }

    public bool IsPlayerHit { get; private set; }

    public bool IsPlayerLying { get; private set; }

    /// <summary>Whether the player has just got up.</summary>
    public bool HasPlayerRisen { get; private set; }

    public IReadOnlyList<FriendNews> Friends => _friends;

    private float Health { get; set; }

    public void Dispose()
    {
        _watch.Stop();
        _saves.OnReloadFromSave -= Forget;
    }

    private void Forget() => IsOn = false;

    private IEnumerator Watch()
    {
        while (true)
        {
            yield return s_pause;
            if (_fights.IsInCombatIntro || _players.PlayerManager is not { } player)
            {
                continue;
            }

            bool hasLost = player.Stats is { CurrentHealth: <= 0f };
            if (!IsOn && !hasLost && _fights.IsCombatModeEnabled && _enemies.IsFightOn)
            {
                IsOn = true;
                _beaten = _enemies.DefeatedCount;
                _friends.Clear();
                Look(player);
                HasOneFallen = IsPlayerHit = HasPlayerRisen = false;
                Begun?.Invoke();
            }
            else if (IsOn)
            {
                Look(player);
                Looked?.Invoke();
                if (hasLost || !(_enemies.IsFightOn || _fights.IsCombatModeEnabled))
                {
                    IsOn = false;
                    Ended?.Invoke(hasLost ? FightOutcome.Lost : _enemies.DefeatedCount > _beaten ? FightOutcome.Won : null);
                }
            }
        }
    }

    private void Look(PlayerManager player)
    {
        (int before, Standing, Foremost, HasBoss, IsBossStriking, IsMoreToCome) = (Standing, 0, null, false, false, false);
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            IsMoreToCome |= enemies[i] is { IsDead: false, IsLookingOn: true };
            if (enemies[i] is { IsDead: false, CombatState: not EnemyAI.EnemyCombatState.Normal } enemy)
            {
                Standing++;
                Foremost ??= enemy;
                HasBoss |= enemy is BossAI;
                IsBossStriking |= enemy is BossAI { CurrentState: EnemyAI.State.Attacking };
            }
        }

        float health = player.Stats?.CurrentHealth ?? 0f;
        bool isLying = player.Stats is { IsKnockedDown: true };
        (HasOneFallen, IsPlayerHit, HasPlayerRisen) = (Standing < before, health < Health, IsPlayerLying && !isLying);
        (Health, IsPlayerLying) = (health, isLying);
        LookAtFriends(_enemies.GetActiveAllies());
    }

    private void LookAtFriends(IReadOnlyList<BaseCharacterAI> allies)
    {
        _friends.RemoveAll(static news => !news.Friend.IsAlive());
        for (int i = 0; i < allies.Count; i++)
        {
            if (allies[i] is AllyAI friend)
            {
                int known = 0;
                for (; known < _friends.Count && _friends[known].Friend != friend; known++)
                {
                }

                if (known == _friends.Count)
                {
                    _friends.Add(new FriendNews(friend));
                }

                _friends[known] = _friends[known].Now();
            }
        }
    }
}

public enum FightOutcome
{
    Won,
    Lost,

    /// <summary>He has run away while he could still stand.</summary>
    Fled,
}

/// <summary>A friend in the fight, and what has happened to him since the last look.</summary>
public readonly record struct FriendNews(AllyAI Friend)
{
    private readonly int _health = Friend.CurrentHealth;
    private readonly bool _isStriking;

    public bool IsDown { get; private init; } = Friend.IsDead;

    public bool HasFallen { get; private init; }

    public bool HasRisen { get; private init; }

    public bool IsHit { get; private init; }

    /// <summary>Whether he has just struck somebody well.</summary>
    public bool HasStruck { get; private init; }

    internal FriendNews Now()
    {
        bool isStriking = Friend.TargetEnemy?.Object.Get<FighterBody>() is { State: FighterState.Hit or FighterState.Falling } && Friend.Doing == AllyAI.Task.Strike;
        return new FriendNews(Friend, Friend.CurrentHealth, isStriking)
        {
            HasFallen = Friend.IsDead && !IsDown,
            HasRisen = !Friend.IsDead && IsDown,
            IsHit = Friend.CurrentHealth < _health,
            HasStruck = isStriking && !_isStriking,
        };
    }

    private FriendNews(AllyAI friend, int health, bool isStriking) : this(friend) => (_health, _isStriking) = (health, isStriking);
}
