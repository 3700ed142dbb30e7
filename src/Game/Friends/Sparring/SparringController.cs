/*
 * Runs one sparring match as a coroutine, from taking the friend's body off the street to putting
 * it back. StartMatch checks that a match is possible, stores the participants in fields and
 * starts Play, which sets up the fight, counts down, asks Judge once a frame for an outcome and
 * then settles healing, board and rewards. End is the common way out for a finished match, a
 * failed setup and, through BreakOff, a reloaded save, so it has to cope with a match that got
 * only part of the way. State leaves Idle in StartMatch and returns to it in End, which keeps
 * matches from overlapping. The outcome reaches the caller after the closing talk, or at once if
 * there is none.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Town;

namespace Corvane.Game.Friends.Sparring;

/// <summary>
/// One friendly match at a time: three, two, one, and they fight until somebody has had enough. While it lasts a fighter
/// stands in for the friend's own body.
/// </summary>
public sealed partial class SparringController : IDisposable
{
    /// <summary>
    /// Player.Hold and Player.Release must be given the same Lock name. CountKey gets the number
    /// left appended, as in "SPARRING_COUNT_3".
    /// </summary>
    private const string Lock = "Sparring", CountKey = "SPARRING_COUNT_";
    private const int CountdownSeconds = 3;
    private const float ApartMetres = 2.8f, FarthestAwayMetres = 16f;
    private const float LongestMatchSeconds = 180f, LyingSeconds = 6f, SecondsAfterLastBlow = 2f;

    /// <summary>So many degrees aside the camera sees the match, and the numbers before it.</summary>
    private const float ViewedAsideDegrees = 34f, CountedAsideDegrees = 62f;

    /// <summary>So far up the point between the two looks that the camera behind it stands at their height, and sees more than paving.</summary>
    private const float CountedUpDegrees = 18f;

    private readonly Host _host;
    private readonly EnemySpawner _spawner;
    private readonly ICombatModeService _fights;
    private readonly IPlayerService _players;
    private readonly LastHitCameraEffect _closeUp;
    private readonly EnemyAIManager _enemies;
    private readonly QuestManager _quests;
    private readonly SaveSystemManager _saves;
    private readonly GameManager _game;
    private readonly RoomScenes _rooms;
    private readonly QuestWorldSpawner _questWorld;
    private readonly LeaderboardServiceImpl _fighterBoard;
    private readonly GameCalls _calls;
    private readonly ICameraService _camera;
    private readonly UIRegistry _uiRegistry;
    private Routine? _match;

    /// <summary>
    /// Not null just while Frame's camera push is outstanding; Unframe relies on this to pop once.
    /// </summary>
    private Transform? _middle;
    /// <summary>
    /// End leaves this set, unlike the other match fields, because it still needs the npcId for the
    /// closing talk.
    /// </summary>
    private NPCDataSO? _friend;
    private Transform? _body;
    private EnemyAI? _opponent;
    /// <summary>
    /// End copies this and clears it before calling it, so one match can't report twice.
    /// </summary>
    private Action<SparringOutcome?>? _ended;

    public SparringController(Host host, EnemySpawner spawner, ICombatModeService fights, IPlayerService players, LastHitCameraEffect closeUp, EnemyAIManager fighters, QuestManager quests, SaveSystemManager saves, GameManager game, RoomScenes rooms, QuestWorldSpawner people, LeaderboardServiceImpl board, GameCalls calls, ICameraService camera, UIRegistry news)
    {
        (_host, _spawner, _fights, _players, _closeUp, _enemies, _quests, _saves, _game, _rooms, _questWorld, _fighterBoard, _calls, _camera, _uiRegistry) = (host, spawner, fights, players, closeUp, fighters, quests, saves, game, rooms, people, board, calls, camera, news);
        saves.OnReloadFromSave += BreakOff;
    }

    public SparringState State { get; private set; }

    private SparringConfigSO Config => _host.Assets.Get<SparringConfigSO>(SparringConfigSO.SharedKey)!;

    private PlayerManager? Player => _players.PlayerManager;

    public void Dispose()
    {
        _match?.Stop();
        _saves.OnReloadFromSave -= BreakOff;
    }

    /// <param name="body">Whose place the fighter takes; he is back when it is over.</param>
    /// <param name="ended">Hears how it went when all is said, or nothing when it was broken off.</param>
    /// <param name="words">What the talks afterwards are called, without "_won" and "_lost"; his usual ones if empty.</param>
    /// <returns>False if he can't fight, or somebody else is at it.</returns>
    public bool StartMatch(NPCDataSO friend, Transform body, Action<SparringOutcome?> ended, string words = "")
    {
        // A refusal here or below changes no field and doesn't call ended; the caller has just the
        // false to go by.
        if (State != SparringState.Idle || Player == null || _fights.IsCombatModeEnabled)
        {
            return false;
        }

        // The row is looked up before anything is stored, so a friend without one leaves State at
        // Idle.
        if (_spawner.Database?.GetByCharacterStats(friend.sparringStats) is not { } row)
        {
            _host.Log.Warning($"[SparringController] {friend.npcName} stands in no row of the table of opponents.");
            return false;
        }

        (_friend, _body, _ended, _words, State) = (friend, body, ended, words.Length > 0 ? words : friend.npcId + "_spar", SparringState.Setup);
        // State is already Setup here, so a second StartMatch is refused from now on. Empty words
        // have become the friend's id plus "_spar", to which Speak adds the ending for the
        // outcome.
        _match = _host.Routines.Run(null, Play(friend, row));
        return true;
    }

    /// <summary>
    /// A destroyed or deactivated fighter counts as gone, just as a missing one does.
    /// </summary>
    private static bool IsThere(EnemyAI? opponent) => opponent.IsAlive() && opponent.IsActiveAndEnabled;

    private IEnumerator Play(NPCDataSO friend, EnemyEntry row)
    {
        PlayerStats stats = _players.GetComponent<PlayerStats>()!;
        // Taken before Prepare heals the player to full, as the value to return to after the
        // match.
        float healthBefore = stats.CurrentHealth;
        // Fails when no fighter could be spawned. By then the friend is hidden and the player
        // held, so End has to undo both.
        if (!FaceOff(row))
        {
            End(null);
            yield break;
        }

        EnemyAI opponent = _opponent!;
        Prepare(friend, row, opponent, stats);
        _fights.SetForceCombatMode(true, skipStanceIn: true);
        yield return null;
        opponent.AwaitFight();
        State = SparringState.Countdown;
        Frame(opponent.Transform);
        // Announces 3, 2 and 1, a second apart. If the opponent disappears the count stops early,
        // and Judge then gives a win unless a reason to forfeit comes first.
        for (int left = CountdownSeconds; left > 0 && IsThere(opponent); left--)
        {
            Announce(CountKey + left);
            yield return Wait.Seconds(1f);
        }

        Unframe();
        Announce("FIGHT_BEGINS");
        // Lifts the hold taken in FaceOff; GiveUp takes it again once the match is decided.
        Player?.Release(Lock);
        State = SparringState.Active;
        _calls.Begin(ObjectiveType.WinSparring);
        _fighterBoard.BeginSparring(friend.sparringStats!.characterId);
        if (IsThere(opponent))
        {
            opponent.StopAwaitingFight();
            opponent.EnterCombatModeFunction(false);
        }

        // Counted from the end of the countdown, so setup and counting don't use up fighting time.
        double end = _host.Time.Now + LongestMatchSeconds;
        SparringOutcome? outcome;
        while ((outcome = Judge(opponent, stats, end)) == null)
        {
            yield return null;
        }

        State = SparringState.Resolution;
        _calls.Say("end");
        // After a forfeit nobody is knocked down and no result is announced; the same goes for a
        // win over an opponent who is already gone.
        if (IsThere(opponent) && outcome != SparringOutcome.Forfeit)
        {
            GiveUp(opponent, stats, outcome.Value);
            yield return Wait.Seconds(SecondsAfterLastBlow);
        }

        _fights.SetForceCombatMode(false);
        // After a win the close-up was given the opponent's transform, which End destroys, so it
        // has to finish first.
        while (_closeUp.IsPendingOrActive)
        {
            yield return null;
        }

        if (stats.IsAlive())
        {
            // Gives back what the match cost and takes nothing away: with 60 before and 10 left he
            // gets 50, with 80 left he gets 0 and keeps the 80.
            stats.Heal(MathF.Max(0f, healthBefore - stats.CurrentHealth), false);
        }

        // Despite its name this holds the player's points before the result is recorded. The toast
        // shows the difference, so 1200 before and 1240 after reads as 40.
        int name = _fighterBoard.GetPlayerRank().RepTotal;
        _fighterBoard.RecordSparringResult(friend.sparringStats!.characterId, outcome.Value);
        if (outcome == SparringOutcome.Win)
        {
            // Worked out before GainXp, so that the toast and the gain use the same amount even if
            // the gain changes XPToNextLevel.
            float experience = stats.XPToNextLevel * Config.winXpLevelFraction;
            _uiRegistry.ShowLeaderboardToast(_host.Texts.Get("FIGHT_WORTH_FIGHTER", values: [Maths.Round(experience), _fighterBoard.GetPlayerRank().RepTotal - name]), true);
            stats.GainXp(experience);
        }

        End(outcome);
        _saves.SaveSoon();
    }

    /// <summary>Puts the fighter where his friend stood, two steps away.</summary>
    private bool FaceOff(EnemyEntry row)
    {
        PlayerManager player = Player!;
        // The level direction from player to friend. It is zero if both stand on one spot, and
        // then the player's own forward direction is used below.
        Vector3 feet = player.Transform.Position, way = Maths.Normalize(Maths.Level(_body!.Position - feet));
        _questWorld.Fighting = _friend!.npcId;
        _body.Object.SetActive(false);
        Vector3 place;
        // A ground found for this friend fixes both places. Otherwise the player's place comes
        // from StepAside and the opponent's is sought ApartMetres from it.
        _ground = FindGround(_friend.npcId);
        if (_ground is { } ground)
        {
            (feet, place) = ground;
        }
        else
        {
            (feet, way) = StepAside(feet, way == Vector3.Zero ? player.Transform.Forward : way);
            place = _spawner.FindPlace(feet, way, ApartMetres);
        }

        _opponent = _spawner.Spawn(row, place, Maths.Yaw(feet - place));
        player.Hold(Lock);

        // Seen from straight behind, he would hide the other.
        float yaw = Maths.Yaw(place - feet);
        // LookAhead has to come between the two teleports: it takes the camera along the turned
        // view, and the second one turns the player back to face his opponent. With a yaw of 90 he
        // is turned to 56 for the camera, then to 90.
        player.Teleport(feet, Maths.Turn(yaw - ViewedAsideDegrees));
        player.LookAhead();
        player.Teleport(feet, Maths.Turn(yaw));
        return _opponent != null;
    }

    private void Prepare(NPCDataSO friend, EnemyEntry row, EnemyAI opponent, PlayerStats stats)
    {
        SparringConfigSO config = Config;
        // A positive starting score on the friend decides the tier; without one the friend
        // resolves it from the rank in the row.
        EnemyRank rank = friend.sparringLeaderboardInitialRep > 0 ? config.GetSparringTier(friend.sparringLeaderboardInitialRep) : friend.ResolveSparringTier(row.rank);
        float ownDamage = row.characterStats is { } who ? who.DamageAt(who.initialStrength) : 0f;
        // Health is derived from the player's base damage, and the multiplier below from his full
        // health and the fighter's own damage, so the opponent is measured against the player as
        // he is now.
        opponent.SetExplicitHpOverride(config.GetSparringHp(rank, stats.BaseDamage));
        opponent.SetDamageMultiplier(config.GetSparringDamageMultiplier(rank, stats.MaxHealth, ownDamage));
        EnemyArchetype? way = row.archetype;
        // An archetype's block or dodge chance of 0 stands, as the config steps in for a missing
        // value. Its counter chance is different: 0 or less also falls back to the config.
        opponent.EnableDuelMode(way?.BlockChance ?? config.duelBlockChance, way?.DodgeChance ?? config.duelDodgeChance, way is { CounterAfterDodgeChance: > 0f } ? way.CounterAfterDodgeChance : config.duelCounterChance,
            config.duelPoiseHits, config.duelPoiseCooldown);
        stats.Heal(stats.MaxHealth, false);
        // Belongs to the match alone; End sets it back to 0.
        stats.SparedHealth = 1f;
    }

    /// <summary>Nothing while both still want to.</summary>
    private SparringOutcome? Judge(EnemyAI opponent, PlayerStats stats, double end)
    {
        // Reasons to forfeit are checked first, so they outweigh a win or loss reached in the same
        // frame.
        if (_game.IsLoading || !stats.IsAlive() || _host.Time.Now > end || IsDisturbed(opponent))
        {
            return SparringOutcome.Forfeit;
        }

        // Checked before the player's health, so if both are down to the threshold in one frame
        // the player wins.
        if (!IsThere(opponent) || opponent.HealthPercent <= Config.concedeThreshold)
        {
            return SparringOutcome.Win;
        }

        // The threshold is a fraction of full health: at 0.2, a player with 150 loses at 30 or
        // less.
        return stats.CurrentHealth <= stats.MaxHealth * Config.concedeThreshold ? SparringOutcome.Loss
            : Vector3.Distance(opponent.Transform.Position, stats.Transform.Position) > FarthestAwayMetres ? SparringOutcome.Forfeit : null;
    }

    /// <summary>Somebody else means it.</summary>
    private bool IsDisturbed(EnemyAI opponent)
    {
        // One other active enemy who is alive and able to act is enough; the sparring opponent
        // himself doesn't count.
        IReadOnlyList<EnemyAI> fighters = _enemies.GetActiveEnemies();
        for (int i = 0; i < fighters.Count; i++)
        {
            if (fighters[i] != opponent && fighters[i].CanPerformCombatActions() && !fighters[i].IsDead)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Expects a win or a loss and an opponent who is still there, which Play checks before
    /// calling.
    /// </summary>
    private void GiveUp(EnemyAI opponent, PlayerStats stats, SparringOutcome outcome)
    {
        opponent.ExitCombatMode();
        Player?.Hold(Lock);
        (Transform loser, Transform winner) = outcome == SparringOutcome.Win ? (opponent.Transform, stats.Transform) : (stats.Transform, opponent.Transform);
        var last = new HitData
        {
            Attacker = winner, HitDirection = Maths.Normalize(Maths.Level(winner.Position - loser.Position)), OverrideHitSound = "", OverrideHitVFX = "",
        };
        // The loser lies for longer than the SecondsAfterLastBlow that Play waits next.
        loser.Object.Get<IDamageable>()?.ApplyKnockdown(last, true, LyingSeconds);
        if (outcome == SparringOutcome.Win)
        {
            _closeUp.TriggerLastHitEffect(winner, loser);
        }

        Announce(outcome == SparringOutcome.Win ? "FIGHT_WON" : "SPARRING_LOST");
    }

    /// <summary>Everybody is himself again, where he is.</summary>
    private void End(SparringOutcome? outcome)
    {
        (Action<SparringOutcome?>? ended, Transform? body, EnemyAI? opponent) = (_ended, _body, _opponent);
        (_ended, _body, _opponent, _match, State) = (null, null, null, null, SparringState.Idle);
        // The fields are cleared and State is Idle by now, so what follows works on the local
        // copies.
        _questWorld.Fighting = "";
        Unframe();
        BringBackWatchers();
        // Play has done this already after a full match, but a failed setup or a broken-off match
        // comes here without it.
        _fights.SetForceCombatMode(false);
        Player?.Release(Lock);
        if (_players.GetComponent<PlayerStats>() is { } stats)
        {
            stats.SparedHealth = 0f;
            stats.CalmDown();
        }

        if (body.IsAlive())
        {
            // Must run before the opponent is destroyed, since the friend takes over his position
            // and yaw. Without walkable ground within 2 metres the friend reappears where he was
            // hidden.
            if (opponent.IsAlive() && _host.Navigation.Nearest(opponent.Transform.Position, 2f, out Vector3 ground))
            {
                body.Place(ground, Maths.Turn(opponent.Transform.Yaw));
            }

            body.Object.SetActive(true);
        }

        if (opponent.IsAlive())
        {
            opponent.Object.Destroy();
        }

        // Other enemies may still be fighting, for instance those whose arrival caused the
        // forfeit, and then combat goes on.
        if (!_enemies.IsFightOn)
        {
            _fights.ExitCombat();
        }

        // Tell runs on either path: Speak calls it when the talk is over, or returns false and it
        // is called here. A forfeit or a null outcome takes the second way.
        if (!Speak(_friend!.npcId, body, outcome, Tell))
        {
            Tell();
        }

        // A quest that ends with the match doesn't cover what is said after it.
        void Tell()
        {
            if (outcome == SparringOutcome.Win)
            {
                _quests.OnSparringWon();
            }

            ended?.Invoke(outcome);
        }
    }

    /// <summary>While they count one sees both, from the side where neither hides the other.</summary>
    private void Frame(Transform opponent)
    {
        if (Player is { } player)
        {
            Transform middle = _middle = _host.World.Create("Between two", scene: _host.World.Persistent).Transform;
            // The midpoint, one unit up, with the yaw turned aside from the player's: fighters at
            // x 0 and 2.8 give x 1.4, and a yaw of 90 gives 28.
            middle.Place((player.Transform.Position + opponent.Position) * 0.5f + Vector3.UnitY, Maths.Turn(player.Transform.Yaw - CountedAsideDegrees, -CountedUpDegrees));
            _camera.PushCombatMode(middle);
        }
    }

    private void Unframe()
    {
        // Play calls this after the countdown and End calls it again; the check keeps the second
        // call from popping a camera mode that isn't this match's.
        if (_middle != null)
        {
            _camera.PopCombatMode();
            _middle.Object.Destroy();
            _middle = null;
        }
    }

    /// <summary>Another game begins: nothing of this match may reach it.</summary>
    private void BreakOff()
    {
        if (State != SparringState.Idle)
        {
            // The routine is stopped before End clears the fields, or it would go on judging a
            // match that is over.
            _match?.Stop();
            End(null);
        }
    }

    /// <summary>
    /// Does nothing while there is no CombatModeManager in the world.
    /// </summary>
    private void Announce(string textKey) => _host.World.Find<CombatModeManager>()?.Announce(textKey);
}

/// <summary>How a match went for the player.</summary>
public enum SparringOutcome
{
    Win = 0,
    Loss = 1,
    /// <summary>
    /// Time ran out, the two got too far apart, another enemy joined in, the game was loading or
    /// the player died. It is still recorded on the board, unlike a broken-off match, whose outcome
    /// is null.
    /// </summary>
    Forfeit = 2,
}

public enum SparringState
{
    Idle = 0,
    Setup = 1,
    Countdown = 2,
    Active = 3,
    /// <summary>
    /// Lasts from Judge's verdict until End, through the knockdown, the close-up and the rewards.
    /// </summary>
    Resolution = 4,
}
