using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>From when it is there, eyes that come out of the dark see all too bright for a moment.</summary>
public sealed class Dazzle : Component
{
    /// <summary>How many times too bright it is at first, and how long eyes need to get used to it.</summary>
    public float strength = 5f, seconds = 1.8f;

    [Inject] private TownLamps _lamps = null!;

    private float _passed;

    protected override void OnEnable() => _passed = 0f;

    protected override void OnDisable() => _lamps.Blindness = 0f;

    protected override void OnFrame()
    {
        _passed += Time.FrameTime;
        float left = MathF.Max(0f, 1f - _passed / seconds);
        _lamps.Blindness = -strength * left * left;
    }
}
