namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Things, or people, one on the other, that somebody has to keep upright: each step upsets them, the more of them the more, and what
/// leans leans farther by itself.
/// </summary>
internal sealed class Balance(int seed)
{
    /// <summary>How quickly it leans farther by itself, with so much more for each piece.</summary>
    private const float LeanRate = 1.4f, LeanAtLeast = 0.5f, LeanForEach = 0.12f;

    /// <summary>What a hand does against it, and how quickly it calms down.</summary>
    private const float HandForce = 2f, Damping = 1.4f;

    /// <summary>Each step shakes it by as much.</summary>
    private const float StrideMetres = 0.55f, Jolt = 0.25f, JoltForEach = 0.08f;

    private readonly Random _chance = new(seed);
    private float _speed, _stride;

    /// <summary>From -1 to 1; beyond that the topmost falls.</summary>
    public float Lean { get; private set; }

    public bool HasFallen => MathF.Abs(Lean) >= 1f;

    public void Clear() => (Lean, _speed, _stride) = (0f, 0f, 0f);

    /// <param name="hand">To which side somebody pushes, from -1 to 1.</param>
    public void Steer(float hand, int pieces, bool steps, float time)
    {
        time = MathF.Min(time, 0.05f);
        _speed += (LeanRate * (LeanAtLeast + LeanForEach * pieces) * Lean + HandForce * hand - Damping * _speed) * time;
        _stride += steps ? time : 0f;
        if (_stride >= StrideMetres)
        {
            _stride = 0f;
            _speed += (2f * _chance.NextSingle() - 1f) * Jolt * (LeanAtLeast + JoltForEach * pieces);
        }

        Lean += _speed * time;
    }
}
