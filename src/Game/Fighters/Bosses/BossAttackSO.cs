using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>
/// One blow of a leader's string: how it is announced, and how long he is open after it. Frames are sixtieths of a second.
/// The numbers that count are in <c>content/combat/leaders.json</c>.
/// </summary>
public sealed class BossAttackSO : Asset
{
    private const float FramesASecond = 60f;

    public string attackId = "";
    public Attack? underlyingAttack;

    /// <summary>He stands still so long before the clip begins. Blows with their own sign in the clip need none.</summary>
    public int tellFrames;
    public int activeFrames = 4;
    public int recoveryFrames = 22;
    public string tellVFXKey = "";
    public string tellAudioKey = "";

    /// <summary>Takes hold instead of striking: no guard helps, and he blinks before it.</summary>
    public bool usesGrapplePipeline;
    public float grappleRange = 1.2f;
    public float grappleTelegraphDuration = 0.5f;

    /// <summary>A ring on the ground warns while he gets ready; then whoever stands in it falls.</summary>
    public bool emitsShockwave;

    public float TellSeconds => SecondsOf(tellFrames);

    public float ActiveSeconds => activeFrames / FramesASecond;

    public float RecoverySeconds => recoveryFrames / FramesASecond;

    public ClipTransition? Clip => underlyingAttack?.Animation;

    public static float SecondsOf(int frames) => frames / FramesASecond;

    public float TotalSeconds => TellSeconds + (Clip is { Length: > 0f } clip ? clip.Length : ActiveSeconds + RecoverySeconds);
}
