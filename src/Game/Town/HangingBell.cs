using Corvane.Engine;

namespace Corvane.Game.Town;

/// <summary>Swings to and fro for a while after somebody has pulled the rope.</summary>
public sealed class HangingBell : Component
{
    /// <summary>How far it swings at first, how often in a second, and how soon half of it is gone.</summary>
    private const float Degrees = 42f, Swings = 0.75f, HalfLife = 1.6f, Rests = 0.4f;

    /// <summary>Without it a bell says nothing.</summary>
    public SceneObject? tongue;

    private float _since = float.PositiveInfinity;

    public bool HasTongue
    {
        get => tongue is { ActiveSelf: true };
        set => tongue?.SetActive(value);
    }

    /// <summary>How far out of its rest it hangs now, in degrees.</summary>
    public float Lean { get; private set; }

    public void Pull() => _since = 0f;

    protected override void OnFrame()
    {
        if (_since == float.PositiveInfinity)
        {
            return;
        }

        _since += Time.FrameTime;
        float reach = Degrees * MathF.Pow(0.5f, _since / HalfLife);
        Lean = reach * MathF.Sin(_since * Swings * MathF.Tau);
        if (reach < Rests)
        {
            (Lean, _since) = (0f, float.PositiveInfinity);
        }

        Transform.LocalRotation = Maths.Turn(0f, Lean);
    }
}
