using Corvane.Engine;

namespace Corvane.Game.Player;

/// <summary>Keeps the speed up and down, and the times between jumps.</summary>
public sealed class PlayerGravityHandler(PlayerMovementConfig config, PlayerGroundDetector ground, GameClock time)
{
    /// <summary>Keeps the body pressed to the ground that it stands on.</summary>
    private const float GroundPress = -2f;

    private float _jumpTimeoutDelta = config.JumpTimeout;
    private float _fallTimeoutDelta = config.FallTimeout;

    public float VerticalVelocity { get; private set; }

    /// <summary>The mean of this frame, by which the body moves: so a jump is as high at every frame rate.</summary>
    public float StepVelocity { get; private set; }

    public bool ShouldPlayFallAnimation => !ground.Grounded && _fallTimeoutDelta < 0f;

    /// <summary>One frame; true when a jump starts now.</summary>
    public bool Update(bool jump)
    {
        bool starts = false;
        if (ground.Grounded)
        {
            _fallTimeoutDelta = config.FallTimeout;
            starts = jump && _jumpTimeoutDelta <= 0f;
            _jumpTimeoutDelta -= _jumpTimeoutDelta >= 0f ? time.FrameTime : 0f;
        }
        else
        {
            _jumpTimeoutDelta = config.JumpTimeout;
            _fallTimeoutDelta -= _fallTimeoutDelta >= 0f ? time.FrameTime : 0f;
        }

        UpdateGravityOnly();
        return starts;
    }

    public void UpdateGravityOnly()
    {
        // Whoever guards for long falls no faster over the next edge.
        VerticalVelocity = ground.Grounded && VerticalVelocity < 0f ? GroundPress : VerticalVelocity;
        float before = VerticalVelocity;
        if (VerticalVelocity > -config.TerminalVelocity)
        {
            VerticalVelocity += config.Gravity * time.FrameTime;
        }

        StepVelocity = (before + VerticalVelocity) * 0.5f;
    }

    public void ApplyJumpVelocity() => ApplyJumpVelocity(config.JumpHeight);

    public void ApplyJumpVelocity(float height)
    {
        if (height > 0f)
        {
            VerticalVelocity = MathF.Sqrt(height * -2f * config.Gravity);
        }
    }

    public void ClampUpwardVelocity() => VerticalVelocity = Math.Min(VerticalVelocity, 0f);

    public void Reset()
    {
        VerticalVelocity = 0f;
        _jumpTimeoutDelta = config.JumpTimeout;
        _fallTimeoutDelta = config.FallTimeout;
    }
}
