using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Minigames.Race;

/// <summary>
/// What a running race is like. Each stroke builds up speed that lasts for the whole race, so its first seconds decide: steady
/// beats wild. Tried with five strokes a second, which win four races of five.
/// </summary>
public sealed class RunningRaceSO : Asset
{
    public float raceDistance = 60f;
    public float countdownTime = 3f;
    public Template? playerRunnerPrefab;
    public Template? aiRunnerPrefab;
    public float maxSpeed = 8f;

    /// <summary>How fast he goes who has just enough momentum to go.</summary>
    public float walkSpeed = 2f;

    /// <summary>What a stroke adds to the momentum, and what is lost of it in a second.</summary>
    public float tapBoost = 0.7f;
    public float tapDecayRate = 1.8f;
    public float walkThreshold = 0.5f;

    /// <summary>Seconds between two strokes of the opponent, and how often and how long he tires.</summary>
    public float aiMinTapInterval = 0.15f;
    public float aiMaxTapInterval = 0.24f;
    public float aiSlowdownChance = 0.06f;
    public float aiSlowdownDuration = 0.5f;

    public ClipTransition? idleClip;
    public ClipTransition? walkClip;
    public ClipTransition? runClip;
}
