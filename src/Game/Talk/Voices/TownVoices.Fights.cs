using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Enemies;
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
    private EnemyAI? _foe;
    private string _player = "";
    private CombatModeManager? _counter;
    private int _combo;
    private double _begunAt, _remarkedAt;
    private bool _wasGuarding, _isWatched, _haveFriendsCome, _hasBossStruck, _isNamed;
    private int _most;

    private void BeginFight()
    {
        (_questCalls, _gang, _foe) = ("", "", null);
        (_combo, _haveFriendsCome, _hasBossStruck, _most) = (0, false, false, 0);
        (_begunAt, _remarkedAt, _wasGuarding) = (Time.Now, Time.Now, false);
        _onlookers = Host.ShowChance.Happens(ShareReported) ? "reporter" : "street_fight";
        _player = _players.PlayerManager?.character?.characterId ?? "";
        _counter = World.Find<CombatModeManager>();
        _isWatched = _players.PlayerTransform is { } player && Nearest(player.Position, OnlookersWithin) != null;
        Remark("start", "begins");
    }

    private void EndFight(FightOutcome? outcome)
    {
        if (outcome is { } how)
        {
            _ = (how == FightOutcome.Lost && SayOfGang("win")) || Remark(how == FightOutcome.Lost ? "lost" : "won", "ends");
        }
    }

    /// <summary>What has happened since the last look; the rarest is spoken of first.</summary>
    private void WatchFight()
    {
        if (IsBusy || _players.PlayerManager is not { } player || _fightNews.Foremost is not { } foe)
        {
            return;
        }

        Meet(foe);
        _most = Math.Max(_most, _fightNews.Standing);
        int combo = _counter?.GetCurrentCombo() ?? 0;
        bool isOpen = player.Get<PlayerGuard>() is { Strength: <= 0f };
        if (_fightNews.IsBossStriking && !_hasBossStruck)
        {
            // What helps against a leader's blows is said at the first one, whoever has just spoken.
            (_hasBossStruck, _nextAt) = (true, 0.0);
        }

        bool isHeard = (_fightNews.IsBossStriking && CallOfQuest("first_whistle"))
            || (FallenFriend() is { Length: > 0 } friend && (CallOfQuest(friend + "_down") || Remark(friend + "_falls")))
            || (!_haveFriendsCome && _fightNews.Friends.Count > 0 && (_haveFriendsCome = true) && Remark(_fightNews.Friends[0].Friend.characterData?.characterId + "_enters"))
            || (Host.Physics.TouchesSphere(player.Transform.Position + Vector3.UnitY, WallWithin, Layers.Closed) && CallOfQuest("near_wall"))
            || (isOpen && !_wasGuarding && Remark("guard_broken"))
            || (_fightNews.HasOneFallen && ((_fightNews is { Standing: 1, IsMoreToCome: false } && Remark("last_one")) || CallOfQuest("down") || SayOfGang("fall") || Remark("one_down")))
            || (_fightNews.IsPlayerHit && (CallOfQuest(_player + "_hit") || SayOfGang("hit") || Remark(_player + "_hit")))
            || (combo > 0 && _combo == 0 && Remark("first_hit"))
            || (combo >= Chain && _combo < Chain && (CallOfQuest(_player + "_hits") || Remark(_player + "_hits")))
            || (player.Get<PlayerDodge>() is { IsDodging: true } && Remark("dodge"))
            || (Time.Now - _begunAt > Long && Remark("long_fight"))
            || (Time.Now - _remarkedAt > BetweenRemarks && (Host.ShowChance.Happens(0.5f) ? SayOfGang("wait") : Remark("", "lasts")));
        (_combo, _wasGuarding) = (combo, isOpen);
        _remarkedAt = isHeard ? Time.Now : _remarkedAt;
    }

    /// <summary>Remembers whose fight it is. A leader speaks for himself.</summary>
    private void Meet(EnemyAI foe)
    {
        if (foe == _foe || foe.characterData is not { } who)
        {
            return;
        }

        (_foe, _gang) = (foe, foe.rank == EnemyRank.Boss ? "" : "gang_" + who.faction);
        _isNamed = NamedOf(foe.Object.GetBelow<PersonFigure>()?.Person ?? "") != null;
        foreach (TalkScript talk in _talks.All)
        {
            if (foe.questSourceId.Length > 0 && talk.Kind == TalkKind.Calls && talk.Quest == foe.questSourceId && talk.Place.StartsWith("over the ", StringComparison.Ordinal))
            {
                _questCalls = talk.Id;
            }
        }
    }

    /// <summary>Whoever has a name and has come alone says nothing for five.</summary>
    private bool SayOfGang(string moment) => !(_isNamed && _most < 2) && Say(_gang, moment);

    private string? FallenFriend()
    {
        for (int i = 0; i < _fightNews.Friends.Count; i++)
        {
            if (_fightNews.Friends[i].HasFallen)
            {
                return _fightNews.Friends[i].Friend.characterData?.characterId;
            }
        }

        return null;
    }

    private bool CallOfQuest(string moment) => _questCalls.Length > 0 && Say(_questCalls, moment);

    /// <param name="everybody">What the moment is called when no two men on a wall comment on it.</param>
    private bool Remark(string reported, string everybody = "") =>
        _isWatched && (_onlookers == "reporter" ? reported : everybody) is { Length: > 0 } moment && Say(_onlookers, moment);
}
