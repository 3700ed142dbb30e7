using System.Collections;
using Corvane.Engine;

namespace Corvane.Game.Combat.Hazards;

/// <summary>
/// Blinks faster and faster, and is gone: so one sees that something won't stay.
/// The numbers that count are in <c>content/combat/caltrops.json</c> and <c>content/combat/marbles.json</c>.
/// </summary>
public sealed class FlickerEffect : Component
{
    public float pauzeBeforeStart = 1.3f;

    /// <summary>Radians a second.</summary>
    public float flickerSpeedStart = 15f;
    public float flickerSpeedEnd = 35f;
    public float Duration = 2f;
    public bool DestroyOnFinish;

    /// <summary>What blinks.</summary>
    public SceneObject[] GFX = [];

    private readonly ChangingWait _pause = new();
    private RepeatedRoutine? _flickering;

    /// <summary>From one value to another, slowly at first.</summary>
    public static float Coserp(float start, float end, float value) => start + (end - start) * Maths.Clamp01(1f - MathF.Cos(value * MathF.PI * 0.5f));

    protected override void OnEnable()
    {
        Show(true);
        (_flickering ??= new RepeatedRoutine(this, Flicker)).Start();
    }

    private IEnumerable Flicker()
    {
        yield return _pause.For(pauzeBeforeStart);
        for (float share = 0f; share < 1f; share += Time.FrameTime / MathF.Max(Duration, 1e-3f))
        {
            Show(MathF.Sin((float)Time.Now * Coserp(flickerSpeedStart, flickerSpeedEnd, share)) > 0f);
            yield return null;
        }

        Show(false);
        if (DestroyOnFinish)
        {
            Object.Destroy();
        }
    }

    private void Show(bool isSeen)
    {
        foreach (SceneObject part in GFX)
        {
            part.SetActive(isSeen);
        }
    }
}
