/*
 * Runs the player's side of a training round and gives back the health it cost. OnFrame opens a
 * round with BeginTraining before it asks HasPlayerLost; EndTraining closes it after a loss, after
 * a FightBack partner is knocked out, or when the player stops fighting. Teach belongs to the
 * partner's knockout instead.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Save;

namespace Corvane.Game.Fighters;

/// <content>He is a friend: whoever loses a round sits down where he is, and loses nothing else.</content>
public sealed partial class SparringPartner
{
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private TimeManager _time = null!;

    private float _healthBefore;

    private PlayerStats? Stats => _players.GetComponent<PlayerStats>();

    private void BeginTraining()
    {
        _isTraining = true;
        if (Stats is { } stats)
        {
            (_healthBefore, stats.SparedHealth) = (stats.CurrentHealth, 1f);
        }
    }

    private void EndTraining()
    {
        _isTraining = false;
        if (Stats is { } stats && !_fights.IsCombatModeForced())
        {
            stats.SparedHealth = 0f;
            // With 80 before and 1 now this heals 79; who has more than at the start gets 0 and
            // not a negative amount.
            stats.Heal(MathF.Max(0f, _healthBefore - stats.CurrentHealth), false);
        }
    }

    private bool HasPlayerLost()
    {
        // SparedHealth is 1 during a round, so a player with 1 left has already lost.
        if (Stats is not { } stats || stats.CurrentHealth > stats.SparedHealth)
        {
            return false;
        }

        Body.End(FighterState.Guarding);
        // He falls before EndTraining, while SparedHealth is still 1.
        stats.ApplyKnockdown(new HitData { Attacker = Transform, HitDirection = Maths.Normalize(Maths.Level(stats.Transform.Position - Transform.Position)), OverrideHitSound = "", OverrideHitVFX = "" }, true, LyingSeconds);
        World.Find<CombatModeManager>()?.Announce("SPARRING_LOST");
        Say("lost");
        _fights.ExitCombat();
        EndTraining();
        return true;
    }

    /// <summary>One learns something from him once a day.</summary>
    private void Teach()
    {
        // The saved day must be an earlier one, so a second knockout on day 3 teaches nothing.
        if (_saves.GetSaveData()?.Daily is { } daily && _time.CurrentDay > daily.trainingDay)
        {
            daily.trainingDay = _time.CurrentDay;
            Stats?.GainXp(experience);
        }
    }
}
