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

    /// <summary>
    /// How long one step takes, in sacks or on clogs; 0 where strokes only build up speed. Whoever strikes again before he has
    /// landed falls, and lies for a while.
    /// </summary>
    public float stepSeconds;
    public float fallSeconds = 1.1f;

    /// <summary>How far the first step takes him, and how far each does in an unbroken row.</summary>
    public float shortestStep = 0.5f;
    public float longestStep = 0.5f;
    public float stepHeight;

    /// <summary>Whether left and right take turns. The wrong foot is a fall as well.</summary>
    public bool takesTurns;

    /// <summary>What the screen says about the keys.</summary>
    public string hint = "RACE_HINT";

    /// <summary>What is said to whoever has won.</summary>
    public string remark = "RACE_WON_REMARK";

    public bool isSeenFromTheSide;

    public ClipTransition? idleClip;
    public ClipTransition? walkClip;
    public ClipTransition? runClip;

    /// <summary>The step with the right foot, where left and right take turns.</summary>
    public ClipTransition? rightClip;
}
