using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Economy;
using Corvane.Game.Quests;

namespace Corvane.Game.Minigames.Ring;

/// <summary>How a visit goes, from bell to bell.</summary>
public sealed partial class BoxingArenaController
{
    private const string Champion = "BOXING_CHAMPION", Music = "RingBGM";
    private const float LongestWalk = 3f, AtMiddle = 0.17f, SecondsToNext = 3f;

    /// <summary>How many of the boxers of a gym have been beaten, from the first.</summary>
    public const string BeatenKey = "boxing_beaten";

    /// <summary>Whom a quest's tournament goes on with: whoever has lost to the second boxer needn't beat the first once more.</summary>
    public const string ReachedKey = "boxing_reached";

    /// <summary>How many matches for a quest he has lost in a row.</summary>
    public const string LostKey = "boxing_lost";

    /// <summary>In the middle of a story each opponent has one round: nobody forgets meanwhile why he boxes.</summary>
    private int Needed => IsOnlyRound || (IsForQuest && !_isSingle) ? 1 : roundsToWin;

    private bool IsForQuest => _isSingle ? Awaited != null : BoxerOfQuest != null;

    /// <summary>Ends the round, if one is fought: the first who says so is right.</summary>
    public void EndRound(bool playerWon)
    {
        if (IsRoundActive)
        {
            (IsRoundActive, _hasWonRound) = (false, playerWon);
        }
    }

    private bool IsOnlyRound => Enemy is { onlyRound: > 0f };

    /// <summary>The clock has run out: whoever has more left of his strength has the round, and of two alike the player.</summary>
    public void DecideByHp() => EndRound(PlayerFighter!.Hp / PlayerFighter.maxHp >= Enemy!.Hp / Enemy.maxHp);

    private void OnKO(BoxingFighter fighter) => EndRound(fighter == Enemy);

    private IEnumerator Visit()
    {
        while (true)
        {
            yield return Match();
            bool won = _playerWins > _enemyWins || IsOnlyRound;
            _index += won ? 1 : 0;
            if (IsForQuest)
            {
                _saves.SetIntValue(LostKey, won ? 0 : _saves.GetIntValue(LostKey) + 1);
            }

            if (won)
            {
                Remember();
                _quests.OnBoxingWon();
                _saves.SaveSoon();
            }

            Say(won ? "lose" : "win");
            _hasWon = won && (_isSingle || _index >= opponentTemplates.Count);
            if (IsChampion)
            {
                _hud!.Announce("BOXING_CHAMPION");
            }
            else
            {
                _hud!.Announce(IsOnlyRound ? "BOXING_ROUND_OVER" : won ? "BOXING_MATCH_WON" : "BOXING_MATCH_LOST", _playerWins, _enemyWins);
            }

            _audio.PlaySFX(won ? crowdSfx : crowdLoseSfx);
            crowd?.Cheer(endRoundDelay);
            yield return Wait.Seconds(endRoundDelay);
            if (_isSingle || !won)
            {
                Leave();
                yield break;
            }

            if (IsChampion || !IsForQuest)
            {
                yield return Celebrate();
            }

            if (IsChampion)
            {
                Leave();
                yield break;
            }

            _hud.Announce("BOXING_NEXT_ROUND");
            yield return Wait.Seconds(SecondsToNext);
            cameraRig!.IsClose = false;
            SpawnOpponent();
        }
    }

    /// <summary>Rounds until somebody has won enough of them.</summary>
    private IEnumerator Match()
    {
        (_playerWins, _enemyWins, _round, _fought, _shoutedAt) = (0, 0, 0, 0f, 0f);
        _shouted.Clear();
        _calls.Begin(_isSingle ? ObjectiveType.WinBoxing : ObjectiveType.WinBoxingTournament);
        int needed = Needed;
        while (_playerWins < needed && _enemyWins < needed)
        {
            _round++;
            SetFightersEnabled(false);
            Reset(PlayerFighter!, Start, 90f);
            Reset(Enemy!, OpponentStart, 270f);
            _timeLeft = IsOnlyRound ? Enemy!.onlyRound : roundTime;
            _hud!.ShowScore(_round, _playerWins, _enemyWins, needed);
            _hud.ShowTime(_timeLeft);
            _hud.ShowKeys(_round == 1 && (_index == 0 || IsForQuest));
            if (_round == 1 && !_isSingle)
            {
                _hud.Announce("BOXING_OPPONENT", _index + 1, opponentTemplates.Count);
            }
            else
            {
                _hud.Announce("BOXING_ROUND", _round);
            }

            if (_round == 1)
            {
                if (IsForQuest && _saves.GetIntValue(LostKey) > 0)
                {
                    // What he saw of the last one helps now.
                    Advise();
                }
                else
                {
                    Say("in");
                }

                if (!_isSingle && _index == 0 && HasOwnPrize && !_purses.HasTitle)
                {
                    _talks.Say(Corner, "purse");
                }
            }

            yield return Wait.Seconds(announceDelay);
            _hud.Announce("");
            SetFightersEnabled(true);
            _audio.PlaySFX(bellSfx);
            _audio.PlayMusic(Music, _round == 1 ? 1 : 0);
            (IsRoundActive, _seen) = (true, default);
            while (IsRoundActive)
            {
                _timeLeft -= Time.FrameTime;
                CountSeconds();
                Shout();
                _seen.Guarded += PlayerFighter!.CurrentState == BoxingFighter.State.Blocking ? Time.FrameTime : 0f;
                if (_timeLeft <= 0f)
                {
                    _timeLeft = 0f;
                    DecideByHp();
                }

                _hud.ShowTime(_timeLeft);
                yield return null;
            }

            SetFightersEnabled(false);
            PlayerFighter!.SetBlock(false);
            Enemy!.SetBlock(false);
            _audio.PlaySFX(bellSfx);
            _playerWins += _hasWonRound ? 1 : 0;
            _enemyWins += _hasWonRound ? 0 : 1;
            crowd?.Cheer(endRoundDelay);
            _hud.ShowScore(_round, _playerWins, _enemyWins, needed);
            _hud.Announce(IsOnlyRound ? "BOXING_ROUND_OVER" : _hasWonRound ? "BOXING_ROUND_WON" : "BOXING_ROUND_LOST", _round);
            if (_playerWins < needed && _enemyWins < needed)
            {
                Advise();
            }

            yield return Wait.Seconds(endRoundDelay);
        }
    }

    /// <summary>Whoever has waited for this match has something to say at his own seconds of it, counted through all rounds.</summary>
    private void CountSeconds()
    {
        int before = (int)_fought;
        _fought += Time.FrameTime;
        if ((int)_fought > before)
        {
            _calls.Say($"{(int)_fought}s");
        }
    }

    private static void Reset(BoxingFighter fighter, Vector3 place, float yaw)
    {
        fighter.ResetFighter();
        fighter.Transform.Place(place, Maths.Turn(yaw));
    }

    /// <summary>To the middle of the ring, and the hands up. The other one gets on his feet and makes room.</summary>
    private IEnumerator Celebrate()
    {
        PlayerFighter!.ForceIdle();
        Enemy!.Retire(beatenClip);
        _hud!.ShowKeys(false);
        for (float walked = 0f; walked < LongestWalk && !(Walk(PlayerFighter, Transform.Position) & Walk(Enemy, OpponentStart)); walked += Time.FrameTime)
        {
            yield return null;
        }

        cameraRig!.IsClose = true;
        PlayerFighter.Transform.Rotation = Maths.Turn(180f);
        PlayerFighter.Celebrate(celebrationClip);
        _audio.PlaySFX(crowdSfx);
        crowd?.Cheer(celebrationTime);
        yield return Wait.Seconds(celebrationTime);
    }

    /// <returns>Whether he is there.</returns>
    private bool Walk(BoxingFighter fighter, Vector3 goal)
    {
        Vector3 way = Maths.Level(goal - fighter.Transform.Position);
        bool isThere = way.Length() < AtMiddle;
        fighter.MoveAndFace(isThere ? Vector3.Zero : way, Time.FrameTime);
        return isThere;
    }

    /// <summary>Whoever beats the next one on the list opens the one after him, and a quest remembers how far he has come.</summary>
    private void Remember()
    {
        int place = _isSingle ? boxers.IndexOf(Enemy!.portrait) : -1;
        if (place >= 0 && place >= _saves.GetIntValue(BeatenKey))
        {
            _saves.SetIntValue(BeatenKey, place + 1);
        }

        if (!_isSingle && BoxerOfQuest != null)
        {
            _saves.SetIntValue(ReachedKey, _index % opponentTemplates.Count);
        }
    }

    /// <summary>The title has one purse a day; without it one boxes for what one learns.</summary>
    private void PayChampion()
    {
        int gold = _purses.HasTitle ? championGold : 0;
        _purses.TakeTitle();
        _money.AddCurrency(CurrencyType.Gold, gold);
        float experience = 0f;
        if (_players.GetComponent<PlayerStats>() is { } stats)
        {
            experience = stats.XpShare(championXpPercent);
            stats.GainXp(experience);
        }

        _saves.SaveSoon();
        RuntimeQuest title = RuntimeQuest.FromDefinition(Host.Assets.Get<QuestSO>(Champion)!, Host.Texts);
        title.objectives.ForEach(static step => step.Complete());
        (title.reward!.gold, title.reward.experience) = (gold, (int)MathF.Round(experience));
        _uiRegistry.ShowVictoryScreen(title, static () => { });
    }
}
