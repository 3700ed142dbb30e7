/*
 * Keeps a leader's posture between 0 and a maximum. Configure comes first, because with a maximum
 * of 0 any damage would break him at once. While he is unbroken, OnFrame refills what ApplyDamage
 * takes; at 0 the Recover routine takes over, and further damage is ignored until he is full
 * again.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>How firmly a leader stands. When it is used up he sways, and may be finished off.</summary>
public sealed class PostureMeter : Component
{
    private float _regenRate, _regenDelay;
    private double _lastDamageTime;
    private bool _isRegenPaused;
    private Routine? _recovery;

    public event Action? OnBroken;

    public event Action? OnRecovered;

    [NotAuthored] public float CurrentPosture { get; private set; }

    [NotAuthored] public float MaxPosture { get; private set; }

    [NotAuthored] public bool IsBroken { get; private set; }

    public float NormalisedPosture => MaxPosture > 0f ? CurrentPosture / MaxPosture : 0f;

    public void Configure(float maxPosture, float regenRate, float regenDelay)
    {
        // Starts full on first use or from 0; otherwise what is left is kept and only capped. At
        // 60 of 100, a new maximum of 50 gives 50, and one of 150 leaves 60.
        bool isFresh = MaxPosture <= 0f || CurrentPosture <= 0f;
        (MaxPosture, _regenRate, _regenDelay) = (MathF.Max(maxPosture, 1f), MathF.Max(regenRate, 0f), MathF.Max(regenDelay, 0f));
        CurrentPosture = isFresh ? MaxPosture : MathF.Min(CurrentPosture, MaxPosture);
    }

    /// <summary>Whole again at once; nobody is told.</summary>
    public void ResetToMax()
    {
        // Stopped first, or the routine could still raise OnRecovered later.
        _recovery?.Stop();
        IsBroken = _isRegenPaused = false;
        CurrentPosture = MaxPosture;
    }

    public void ApplyDamage(float amount)
    {
        if (!IsActiveAndEnabled || amount <= 0f || IsBroken)
        {
            return;
        }

        _lastDamageTime = Time.Now;
        // Holds the refill until SetRegenPaused(false) or ResetToMax lets it go; the delay alone
        // doesn't.
        _isRegenPaused = true;
        CurrentPosture = MathF.Max(CurrentPosture - amount, 0f);
        if (CurrentPosture <= 0f)
        {
            TriggerBreak();
        }
    }

    public void TriggerBreak()
    {
        IsBroken = true;
        CurrentPosture = 0f;
        _recovery?.Stop();
        // Started before the event, so that a listener who calls ResetToMax also stops this
        // recovery.
        _recovery = Run(Recover());
        OnBroken?.Invoke();
    }

    public void SetRegenPaused(bool paused)
    {
        _isRegenPaused = paused;
        // Letting go starts the delay anew from now; pausing leaves the time of the last damage
        // alone.
        _lastDamageTime = paused ? _lastDamageTime : Time.Now;
    }

    protected override void OnFrame()
    {
        if (!IsBroken && !_isRegenPaused && CurrentPosture < MaxPosture && Time.Now - _lastDamageTime >= _regenDelay)
        {
            CurrentPosture = MathF.Min(CurrentPosture + _regenRate * Time.FrameTime, MaxPosture);
        }
    }

    protected override void OnDisable() => _recovery?.Stop();

    private IEnumerator Recover()
    {
        yield return Wait.Seconds(_regenDelay);
        // Rate and maximum are read each frame, so a Configure in between counts at once. From 0
        // to 100 at 8 a second takes about 12.5 seconds after the delay.
        while (CurrentPosture < MaxPosture)
        {
            CurrentPosture = MathF.Min(CurrentPosture + _regenRate * Time.FrameTime, MaxPosture);
            yield return null;
        }

        // Cleared before the event, so listeners already see him whole.
        IsBroken = false;
        OnRecovered?.Invoke();
    }
}
