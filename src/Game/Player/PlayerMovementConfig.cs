using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Engine.Sound;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>
/// How the player's body moves, turns, leans, jumps and sounds, and the gait of whoever has none of his own.
/// The numbers that count are in <c>content/player/movement.json</c>.
/// </summary>
public sealed class PlayerMovementConfig : PlayerGait
{
    /// <summary>Metres a second: what a jump settles to, and full speed on the ground.</summary>
    public float MoveSpeed = 1.5f;
    public float SprintSpeed = 10f;

    /// <summary>1 is linear; above it half a stick walks more slowly.</summary>
    public float MoveResponseExponent = 1.5f;
    public float MoveDeadzone = 0.05f;
    public float RotationSmoothTime = 0.12f;
    public float SpeedChangeRate = 8f;
    public float DecelerationRate = 6f;

    /// <summary>Seconds to turn, walking and at full speed.</summary>
    public float WalkRotationSmoothTime = 0.05f;
    public float RunRotationSmoothTime = 0.3f;

    /// <summary>Turns sharper than this brake a run first.</summary>
    public float TurnDecelAngleThreshold = 30f;
    public float TurnDecelMinSpeedRatio;
    public float TurnDecelSpeedThreshold = 0.3f;
    public float TurnBrakeRate = 12f;

    public float MaxSideLeanAngle = 12f;
    public float MaxForwardLeanAngle = 5f;
    public float MaxBackLeanAngle = 3f;
    public float LeanInSpeed = 8f;
    public float LeanRecoverySpeed = 5f;
    public float LeanSpeedThreshold = 0.2f;

    public float JumpHeight = 1.2f;
    public float Gravity = -13f;
    public float JumpTimeout = 0.3f;

    /// <summary>The share of the jump clip after which the body leaves the ground.</summary>
    public float JumpLaunchTime = 0.4f;
    public float FallTimeout = 0.15f;
    public float TerminalVelocity = 53f;

    public float GroundedOffset = -0.14f;
    public float GroundedRadius = 0.28f;
    [LayerMask] public int GroundLayers = Layers.Ground;

    /// <summary>So long the ground may be missing before it counts; stairs would flicker without it.</summary>
    public float GroundedGracePeriod = 0.15f;

    public float TopClamp = 70f;
    public float BottomClamp = -30f;
    public float CameraAngleOverride;
    public bool LockCameraPosition;

    public float StateChangeRecoveryTime = 0.1f;
    public float ArrivalThreshold = 0.3f;
    public float MoveToTargetSpeed = 1f;

    /// <summary>How he walks and runs in a fight; without it as ever.</summary>
    public ClipTransition? CombatMovement;
    public ClipTransition? Jump;
    public ClipTransition? Fall;
    public ClipTransition? Land;

    /// <summary>The speeds from which on he needs a step of its own to set off, and to stop.</summary>
    public float SetsOffFrom = 3.5f;
    public float BrakesFrom = 4f;

    /// <summary>So long he stands still before he stands at ease.</summary>
    public float RestsAfter = 0.9f;
    public ClipTransition? SitAnimation;
    public ClipTransition? StandUpAnimation;

    public SoundClip? LandingAudioClip;
    public SoundClip? JumpAudioClip;
    public float LandingAudioVolume = 0.5f;
    public float JumpAudioVolume = 0.5f;
    public List<SoundClip> FootstepAudioClips = [];
    public float FootstepAudioVolume = 0.3f;

    /// <summary>Steps on grounds that sound otherwise.</summary>
    public Dictionary<GroundKind, List<SoundClip>> FootstepsOn = [];
}
