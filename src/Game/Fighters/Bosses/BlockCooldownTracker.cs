namespace Corvane.Game.Fighters.Bosses;

/// <summary>The least time between two guards of a leader.</summary>
public sealed class BlockCooldownTracker(float duration)
{
    private float _duration = MathF.Max(0f, duration);

    public float Remaining { get; private set; }

    public bool IsReady => Remaining <= 0f;

    public void Tick(float deltaTime) => Remaining = MathF.Max(0f, Remaining - deltaTime);

    public void Reset() => Remaining = _duration;

    /// <summary>Holds from the next guard on.</summary>
    public void SetDuration(float value) => _duration = MathF.Max(0f, value);
}
