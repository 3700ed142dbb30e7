using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Game.Friends;

/// <summary>What those call out who fight beside the player, and how the last fight went.</summary>
public sealed class FightRemarks : IDisposable
{
    private const float Helping = 4f;

    /// <summary>Blows hail faster than anybody can remark on them.</summary>
    private const double SecondsBetween = 7.0;

    private static readonly Wait s_pause = Wait.UnscaledSeconds(0.2f);

    private readonly Host _host;
    private readonly Talks _talks;
    private readonly SaidToday _said;
    private readonly TimeRegistry _time;
    private readonly SaveRegistry _saves;
    private readonly EnemyAIRegistry _fighters;
    private readonly ICombatModeService _fights;
    private readonly IPlayerService _player;
    private readonly Dictionary<AllyAI, Seen> _seen = [];
    private readonly Routine _watch;
    private bool _isOn, _wasLying;
    private int _beaten, _day;
    private double _saidAt = double.NegativeInfinity;
    private FightOutcome? _outcome;

    private readonly record struct Seen(int Health, bool IsDown, EnemyAI? Foe, bool HasStruck);

    public FightRemarks(Host host, Talks talks, SaidToday said, TimeRegistry time, SaveRegistry saves, EnemyAIRegistry fighters, ICombatModeService fights, IPlayerService player)
    {
        (_host, _talks, _said, _time, _saves, _fighters, _fights, _player) = (host, talks, said, time, saves, fighters, fights, player);
        _watch = host.Routines.Run(null, Watch());
        saves.OnReloadFromSave += Forget;
    }

    /// <summary>How the last fight of this day ended.</summary>
    public FightOutcome? Today => _day == _time.CurrentDay ? _outcome : null;

    public void Dispose()
    {
        _watch.Stop();
        _saves.OnReloadFromSave -= Forget;
    }

    private void Forget() => (_outcome, _isOn) = (null, false);

    private IEnumerator Watch()
    {
        while (true)
        {
            yield return s_pause;
            if (_fights.IsInCombatIntro || _fighters.Instance is not { } field || _player.PlayerManager is not { } player)
            {
                continue;
            }

            IReadOnlyList<BaseCharacterAI> friends = field.GetActiveAllies();
            Begin(field, friends);
            if (_isOn)
            {
                RemarkOnBlows(friends, player);
                End(field, friends, player);
            }
        }
    }

    private void Begin(EnemyAIManager field, IReadOnlyList<BaseCharacterAI> friends)
    {
        if (_isOn || !_fights.IsCombatModeEnabled || !field.IsFightOn)
        {
            return;
        }

        (_isOn, _beaten) = (true, field.DefeatedCount);
        _seen.Clear();
        bool isBoss = false;
        IReadOnlyList<EnemyAI> enemies = field.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            isBoss |= enemies[i] is BossAI { IsDead: false };
        }

        SayAny(friends, isBoss ? "boss" : "start");
    }

    private void End(EnemyAIManager field, IReadOnlyList<BaseCharacterAI> friends, PlayerManager player)
    {
        bool hasLost = player.Stats is { CurrentHealth: <= 0f };
        if (!hasLost && (field.IsFightOn || _fights.IsCombatModeEnabled))
        {
            return;
        }

        _isOn = false;
        if (hasLost || field.DefeatedCount > _beaten)
        {
            (_outcome, _day) = (hasLost ? FightOutcome.Lost : FightOutcome.Won, _time.CurrentDay);
            _saidAt = double.NegativeInfinity;
            SayAny(friends, hasLost ? "lost" : "won");
        }
    }

    private void RemarkOnBlows(IReadOnlyList<BaseCharacterAI> friends, PlayerManager player)
    {
        bool isLying = player.Stats is { IsKnockedDown: true };
        int standing = 0;
        for (int i = 0; i < friends.Count; i++)
        {
            standing += friends[i].IsDead ? 0 : 1;
        }

        for (int i = 0; i < friends.Count; i++)
        {
            if (friends[i] is not AllyAI friend)
            {
                continue;
            }

            Seen before = _seen.GetValueOrDefault(friend, new Seen(friend.CurrentHealth, friend.IsDead, null, false));
            bool hasStruck = friend.TargetEnemy?.Object.Get<FighterBody>() is { State: FighterState.Hit or FighterState.Falling } && friend.Doing == AllyAI.Task.Strike;
            bool isNear = Vector3.Distance(friend.Transform.Position, player.Transform.Position) < Helping;
            string moment = friend.IsDead != before.IsDown ? friend.IsDead ? "down" : isNear ? "helped_up" : ""
                : friend.IsDead ? ""
                : _wasLying && !isLying && isNear ? "helping_up"
                : isLying && standing == 1 ? "last_one"
                : hasStruck && !before.HasStruck ? "hit_well"
                : friend.CurrentHealth < before.Health ? "hit" : "";
            _seen[friend] = new Seen(friend.CurrentHealth, friend.IsDead, friend.TargetEnemy, hasStruck);
            Say(friend, moment);
        }

        _wasLying = isLying;
    }

    /// <summary>One speaks for all, and not always the same.</summary>
    private void SayAny(IReadOnlyList<BaseCharacterAI> friends, string moment)
    {
        int first = friends.Count > 0 ? _host.ShowChance.Whole(0, friends.Count) : 0;
        for (int i = 0; i < friends.Count; i++)
        {
            if (friends[(first + i) % friends.Count] is AllyAI friend && Say(friend, moment))
            {
                return;
            }
        }
    }

    private bool Say(AllyAI friend, string moment)
    {
        if (moment.Length == 0 || friend.characterData is not { } who || _host.Time.Now - _saidAt < SecondsBetween)
        {
            return false;
        }

        string talk = who.characterId + "_fight";
        if (_talks.Find(talk) == null || !_said.IsNew(talk, moment) || !_talks.Say(talk, moment))
        {
            return false;
        }

        _saidAt = _host.Time.Now;
        return true;
    }
}

public enum FightOutcome
{
    Won,
    Lost,
}
