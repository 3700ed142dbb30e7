/*
 * Listens to the news of a fight and lets the friends in it comment through their own talks. Begin
 * and End let one friend speak for the group by way of SayAny, while RemarkOnBlows looks at every
 * friend and picks a moment for him. Both ways lead to Say, which keeps the pause between remarks
 * in _saidAt. The outcome stays behind with its day, and Greetings reads it through Today.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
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

    private readonly Host _host;
    private readonly Talks _talks;
    private readonly SaidLately _said;
    private readonly TimeManager _time;
    private readonly SaveSystemManager _saves;
    private readonly FightNews _fightNews;
    private readonly IPlayerService _players;
    /// <summary>
    /// Belongs to _outcome: a result counts only while this is still the current day.
    /// </summary>
    private int _day;
    /// <summary>
    /// Minus infinity makes the time since the last remark endless, so the next one never has to
    /// wait.
    /// </summary>
    private double _saidAt = double.NegativeInfinity;
    private FightOutcome? _outcome;

    public FightRemarks(Host host, Talks talks, SaidLately said, TimeManager time, SaveSystemManager saves, FightNews news, IPlayerService player)
    {
        (_host, _talks, _said, _time, _saves, _fightNews, _players) = (host, talks, said, time, saves, news, player);
        news.Begun += Begin;
        news.Looked += RemarkOnBlows;
        news.Ended += End;
        saves.OnReloadFromSave += Forget;
    }

    /// <summary>How the last fight of this day ended.</summary>
    public FightOutcome? Today => _day == _time.CurrentDay ? _outcome : null;

    public void Dispose()
    {
        // The events hold on to this object until each handler is taken off again.
        _fightNews.Begun -= Begin;
        _fightNews.Looked -= RemarkOnBlows;
        _fightNews.Ended -= End;
        _saves.OnReloadFromSave -= Forget;
    }

    /// <summary>
    /// A reloaded save can be on the same day, so comparing days wouldn't drop the old result.
    /// </summary>
    private void Forget() => _outcome = null;

    private void Begin() => SayAny(_fightNews.HasBoss ? "boss" : "start");

    private void End(FightOutcome? outcome)
    {
        if (outcome != null)
        {
            (_outcome, _day) = (outcome, _time.CurrentDay);
            // The result may be called out even if somebody spoke a second ago. A fight without an
            // outcome changes nothing here.
            _saidAt = double.NegativeInfinity;
            SayAny(outcome == FightOutcome.Lost ? "lost" : "won");
        }
    }

    private void RemarkOnBlows()
    {
        // Counted for all friends first, because "last_one" depends on the others too.
        int standing = 0;
        for (int i = 0; i < _fightNews.Friends.Count; i++)
        {
            standing += _fightNews.Friends[i].IsDown ? 0 : 1;
        }

        for (int i = 0; i < _fightNews.Friends.Count; i++)
        {
            FriendNews news = _fightNews.Friends[i];
            bool isNear = _players.PlayerTransform is { } player && Vector3.Distance(news.Friend.Transform.Position, player.Position) < Helping;
            // The first match wins: falling and rising come before blows, and who lies there is
            // silent. Who has risen out of the player's reach says nothing, even if he is hit in
            // the same look.
            string moment = news.HasFallen ? "down"
                : news.HasRisen ? isNear ? "helped_up" : ""
                : news.IsDown ? ""
                : _fightNews.HasPlayerRisen && isNear ? "helping_up"
                : _fightNews.IsPlayerLying && standing == 1 ? "last_one"
                : news.HasStruck ? "hit_well"
                : news.IsHit ? "hit" : "";
            Say(news.Friend, moment);
        }
    }

    /// <summary>One speaks for all, and not always the same.</summary>
    private void SayAny(string moment)
    {
        IReadOnlyList<FriendNews> friends = _fightNews.Friends;
        // With three friends and a start at 2 the order is 2, 0, 1, so each is asked once until
        // one speaks.
        int first = friends.Count > 0 ? _host.ShowChance.Whole(0, friends.Count) : 0;
        for (int i = 0; i < friends.Count; i++)
        {
            if (Say(friends[(first + i) % friends.Count].Friend, moment))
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
        if (_talks.Find(talk) == null || !_said.IsNew(talk, moment) || !_talks.SayFresh(talk, moment))
        {
            return false;
        }

        // Only a remark that was really made starts the pause; after a refusal SayAny can still
        // try the next friend.
        _saidAt = _host.Time.Now;
        return true;
    }
}
