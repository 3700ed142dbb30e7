/*
 * Counts how often the same attack type comes in a row and sets IsCounterReady once the streak
 * reaches the phase's memory depth. BossPatternController initialises it, passes phase changes on,
 * and calls NotifyCounterFired when it picks the answering string. Readiness lasts until then,
 * unless no counted attack comes for patternMemoryClearWindow.
 */
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>Notices when somebody always comes with the same attack.</summary>
public sealed class BossPatternRecognizer : Component
{
    private BossPatternSO? _pattern;
    private int _memoryDepth = 3;
    private double _lastAttackTime;
    private double _counterCooldownEndTime;

    public event Action? OnCounterReady;

    public event Action? OnCounterCleared;

    [NotAuthored] public bool IsCounterReady { get; private set; }

    [NotAuthored] public string LastAttackType { get; private set; } = "";

    [NotAuthored] public int CurrentStreak { get; private set; }

    public void Initialize(BossPatternSO pattern, int phase)
    {
        // Set first, since OnPhaseChanged reads the depth from it.
        _pattern = pattern;
        OnPhaseChanged(phase);
        ClearStreak();
    }

    public void OnPhaseChanged(int newPhase) => _memoryDepth = Math.Max(1, _pattern?.GetPatternMemoryForPhase(newPhase) ?? 3);

    public void RegisterPlayerAttack(string attackType)
    {
        if (_pattern is not { hasPatternCounter: true } || attackType.Length == 0 || Time.Now < _counterCooldownEndTime)
        {
            return;
        }

        CurrentStreak = attackType == LastAttackType ? CurrentStreak + 1 : 1;
        LastAttackType = attackType;
        _lastAttackTime = Time.Now;
        // With a depth of 3, the third equal attack in a row makes him ready. A different one
        // afterwards restarts the streak at 1 but leaves him ready.
        if (!IsCounterReady && CurrentStreak >= _memoryDepth)
        {
            IsCounterReady = true;
            OnCounterReady?.Invoke();
        }
    }

    /// <summary>He has had his answer; for a while he doesn't count.</summary>
    public void NotifyCounterFired()
    {
        _counterCooldownEndTime = Time.Now + MathF.Max(_pattern?.counterPunchCooldown ?? 0f, 0f);
        ClearStreak();
    }

    protected override void OnFrame()
    {
        // A streak above zero means RegisterPlayerAttack has found a pattern, so _pattern is not
        // null here.
        if (CurrentStreak > 0 && Time.Now - _lastAttackTime >= _pattern!.patternMemoryClearWindow)
        {
            ClearStreak();
        }
    }

    private void ClearStreak()
    {
        // Remembered before the reset, so the event is raised only if readiness was really lost,
        // and listeners see the cleared state.
        bool wasReady = IsCounterReady;
        (LastAttackType, IsCounterReady, CurrentStreak) = ("", false, 0);
        if (wasReady)
        {
            OnCounterCleared?.Invoke();
        }
    }
}
