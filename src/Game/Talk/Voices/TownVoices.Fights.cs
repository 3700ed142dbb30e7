using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Voices;

/// <content>What is said over a fight: by those who wait for their turn, by those who watch, and by friends of the quest.</content>
public sealed partial class TownVoices
{
    private const float OnlookersWithin = 28f, WallWithin = 1.4f;

    /// <summary>Seconds until a fight counts as long, and how often nothing in particular is remarked on.</summary>
    private const double Long = 60.0, BetweenRemarks = 14.0;

    private const int Chain = 7;

    /// <summary>Two men on a wall comment on some fights; on the others everybody has his say.</summary>
    private const float ShareReported = 0.35f;

    /// <summary>What the quest's own people say over its fight.</summary>
    private string _questCalls = "";
    private string _gang = "", _onlookers = "";
    private string _player = "";
    private CombatModeManager? _counter;
    private int _standing, _fallenFriends, _combo;
    private float _health;
    private double _begunAt, _remarkedAt;
    private bool _wasGuarding, _isWatched;

    private void BeginFight()
    {
        (_questCalls, _gang) = ("", "");
        (_standing, _fallenFriends, _combo, _health) = (0, 0, 0, _players.PlayerManager?.Stats?.CurrentHealth ?? 0f);
        (_begunAt, _remarkedAt, _wasGuarding) = (Time.Now, Time.Now, false);
        _onlookers = Host.ShowChance.Happens(ShareReported) ? "reporter" : "street_fight";
        _player = _players.PlayerManager?.character?.characterId ?? "";
        _counter = World.Find<CombatModeManager>();
        _isWatched = _players.PlayerTransform is { } player && Nearest(player.Position, OnlookersWithin) != null;
        Remark("start", "begins");
    }

    private void EndFight()
    {
        if (_standing > 0 || _gang.Length > 0)
        {
            bool isLost = _players.PlayerManager?.Stats is { CurrentHealth: <= 0f };
            _ = (isLost && Say(_gang, "win")) || Remark(isLost ? "lost" : "won", "ends");
        }
    }

    /// <summary>What has happened since the last look; the rarest is spoken of first.</summary>
    private void WatchFight(PlayerManager player)
    {
        IReadOnlyList<EnemyAI> enemies = _fighters.GetActiveEnemies() ?? [];
        int standing = 0;
        bool leads = false;
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] is { IsDead: false, CombatState: not EnemyAI.EnemyCombatState.Normal } enemy)
            {
                standing++;
                leads |= enemy is BossAI { CurrentState: EnemyAI.State.Attacking };
                Meet(enemy);
            }
        }

        if (standing == 0)
        {
            _standing = 0;
            return;
        }

        float health = player.Stats?.CurrentHealth ?? 0f;
        int combo = _counter?.GetCurrentCombo() ?? 0;
        bool hasFallen = standing < _standing, isHit = health < _health, isOpen = player.Get<PlayerGuard>() is { Strength: <= 0f };
        (string friend, int fallen) = FallenFriend();
        bool isHeard = (fallen > _fallenFriends && (CallOfQuest(friend + "_down") || Remark(friend + "_falls")))
            || (leads && CallOfQuest("first_whistle"))
            || (Host.Physics.TouchesSphere(player.Transform.Position + Vector3.UnitY, WallWithin, Layers.Closed) && CallOfQuest("near_wall"))
            || (isOpen && !_wasGuarding && Remark("guard_broken"))
            || (hasFallen && ((standing == 1 && Remark("last_one")) || Say(_gang, "fall") || Remark("one_down")))
            || (isHit && (Say(_gang, "hit") || Remark(_player + "_hit")))
            || (combo > 0 && _combo == 0 && Remark("first_hit"))
            || (combo >= Chain && _combo < Chain && Remark(_player + "_hits"))
            || (player.Get<PlayerDodge>() is { IsDodging: true } && Remark("dodge"))
            || (Time.Now - _begunAt > Long && Remark("long_fight"))
            || (Time.Now - _remarkedAt > BetweenRemarks && (Host.ShowChance.Happens(0.5f) ? Say(_gang, "wait") : Remark("", "lasts")));
        (_standing, _health, _combo, _fallenFriends, _wasGuarding) = (standing, health, combo, fallen, isOpen);
        _remarkedAt = isHeard ? Time.Now : _remarkedAt;
    }

    /// <summary>Remembers whose fight it is.</summary>
    private void Meet(EnemyAI first)
    {
        if (_gang.Length > 0 || first.characterData is not { } who)
        {
            return;
        }

        _gang = "gang_" + who.faction;
        foreach (TalkScript talk in _talks.All)
        {
            if (first.questSourceId.Length > 0 && talk.Kind == TalkKind.Calls && talk.Quest == first.questSourceId && talk.Place.StartsWith("over the fight", StringComparison.Ordinal))
            {
                _questCalls = talk.Id;
            }
        }
    }

    private (string Who, int Count) FallenFriend()
    {
        IReadOnlyList<BaseCharacterAI> friends = _fighters.Instance?.GetActiveAllies() ?? [];
        (string who, int count) = ("", 0);
        for (int i = 0; i < friends.Count; i++)
        {
            if (friends[i] is AllyAI { IsDead: true } friend)
            {
                (who, count) = (friend.characterData?.characterId ?? "", count + 1);
            }
        }

        return (who, count);
    }

    private bool CallOfQuest(string moment) => _questCalls.Length > 0 && Say(_questCalls, moment);

    /// <param name="everybody">What the moment is called when no two men on a wall comment on it.</param>
    private bool Remark(string reported, string everybody = "") =>
        _isWatched && (_onlookers == "reporter" ? reported : everybody) is { Length: > 0 } moment && Say(_onlookers, moment);
}
