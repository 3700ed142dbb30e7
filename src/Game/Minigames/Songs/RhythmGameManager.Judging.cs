/*
 * Judges strokes and keeps score while a song plays. Strike looks for a note near the line and
 * passes it to OnNoteTapped, which scores a plain note at once or starts a hold. A hold is judged
 * later, by CompleteHold or Miss. Every outcome ends in RegisterHit or Miss, which change the
 * counts together and then refresh the display.
 */
using Corvane.Engine;

namespace Corvane.Game.Minigames.Songs;

/// <summary>What a stroke is worth.</summary>
public sealed partial class RhythmGameManager
{
    public Color perfectColor = new(1f, 0.84f, 0.2f);
    public Color coolColor = new(0.3f, 0.85f, 1f);
    public Color badColor = new(1f, 0.32f, 0.32f);

    /// <summary>
    /// One moment of song time per lane, until which strokes on it are ignored.
    /// </summary>
    private readonly float[] _deafUntil = new float[MostLanes];
    /// <summary>
    /// Every judged note raises _judged, and only hits raise _hits: three hits and one miss make an
    /// accuracy of 0.75.
    /// </summary>
    private int _hits, _judged;

    public int Score { get; private set; }

    public int Combo { get; private set; }

    public int MaxCombo { get; private set; }

    /// <summary>The share of all notes so far that was hit.</summary>
    public float Accuracy => _judged == 0 ? 1f : (float)_hits / _judged;

    /// <summary>Whether a drum doesn't answer just now, since it was struck without a note.</summary>
    public bool IsDeaf(int lane) => SongTime < _deafUntil[lane];

    /// <summary>A key takes the next note of its drum, if one is near the line.</summary>
    public void Strike(int lane)
    {
        if (!IsPlaying || SongTime < 0f || IsDeaf(lane))
        {
            return;
        }

        float now = SongTime;
        foreach (RhythmNote note in _active)
        {
            // The first match in the order of _active wins, early or late by up to missGraceTime.
            // Notes already used or being held are passed over.
            if (note.Lane == lane && !note.Consumed && !note.IsHolding && MathF.Abs(note.TargetTime - now) <= Config!.missGraceTime)
            {
                OnNoteTapped(note);
                return;
            }
        }

        // An empty stroke makes the lane deaf for a while, but costs neither combo nor accuracy.
        _deafUntil[lane] = now + Config!.deafTime;
        _audio.PlaySFX(missSfx);
    }

    public void LetGo(int lane)
    {
        foreach (RhythmNote note in _active)
        {
            if (note.Lane == lane)
            {
                note.LetGo();
            }
        }
    }

    /// <summary>Also a click may take a note, wherever it is by then.</summary>
    private void OnNoteTapped(RhythmNote note)
    {
        if (!IsPlaying)
        {
            return;
        }

        float now = SongTime;
        _audio.PlaySFX(hitSfx);
        ui!.Burst(note.Lane);
        // Nothing is scored yet; the hold counts once, when it is completed or missed.
        if (note.HoldDuration > 0f)
        {
            note.Hold(now);
            ui.SpawnJudgment("HOLD", coolColor, note.AnchoredPos);
            return;
        }

        // Outside the perfect window it is still a hit, however far off, and earns goodScore.
        bool isPerfect = MathF.Abs(note.TargetTime - now) <= Config!.perfectWindow;
        ui.SpawnJudgment(isPerfect ? "PERFECT" : "COOL", isPerfect ? perfectColor : coolColor, note.AnchoredPos);
        note.PlayHit();
        RegisterHit(isPerfect ? Config.perfectScore : Config.goodScore);
    }

    private void OnNoteReleased(RhythmNote note)
    {
        if (!IsPlaying)
        {
            return;
        }

        // With a hold of 1.5 and a grace of 0.2, letting go after 1.4 completes it, and after 1.2
        // misses it.
        if (SongTime - note.HoldStartTime >= note.HoldDuration - Config!.holdReleaseGrace)
        {
            CompleteHold(note);
        }
        else
        {
            Miss(note);
        }
    }

    private void CompleteHold(RhythmNote note)
    {
        ui!.Burst(note.Lane);
        ui.SpawnJudgment("PERFECT", perfectColor, note.AnchoredPos);
        note.PlayHit();
        RegisterHit(Config!.perfectScore);
    }

    private void Miss(RhythmNote note)
    {
        ui!.SpawnJudgment("BAD", badColor, note.AnchoredPos);
        note.PlayMiss();
        Combo = 0;
        // Testing for equality makes the call come once as the count passes, not on every later
        // miss.
        if (++_misses == GoingBadly)
        {
            _calls.Say("going_badly");
        }

        _judged++;
        _audio.PlaySFX(missSfx);
        _duckedUntil = Time.RealNow + DuckSeconds;
        ui.SetPlayFieldComboFull(false);
        RefreshHud();
    }

    private void RegisterHit(int baseScore)
    {
        Combo++;
        if (Combo == GoingWell)
        {
            _calls.Say("going_well");
        }

        MaxCombo = Math.Max(MaxCombo, Combo);
        _hits++;
        _judged++;
        // Combo is already raised, so even the first hit gets a bonus. With base 100, bonus 0.02
        // and a limit of 2, the tenth hit in a row gives 120, and from the fiftieth on each gives
        // 200.
        Score += (int)MathF.Round(baseScore * MathF.Min(1f + Config!.comboBonusPerHit * Combo, Config.maxComboMultiplier));
        if (Combo == ui!.ComboBarMax)
        {
            _audio.PlaySFX(comboFullSfx);
            ui.SetPlayFieldComboFull(true);
        }

        RefreshHud();
    }

    private void ResetScoring()
    {
        Score = Combo = MaxCombo = _hits = _judged = 0;
        // These are song times, so after a restart old ones could lie ahead and keep a drum
        // silent.
        Array.Clear(_deafUntil);
        ui!.SetPlayFieldComboFull(false);
        RefreshHud();
    }

    private void RefreshHud()
    {
        // With no note judged yet, Accuracy is 1, so a fresh song starts at full.
        ui!.SetScore(Score);
        ui.SetCombo(Combo);
        ui.SetAccuracy(Accuracy);
    }
}
