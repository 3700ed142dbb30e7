/*
 * Turns the slope of the ground and the person's own movement into changes of the pose goals. Lean
 * refreshes the speed for slopes and a smoothed velocity, lets BendSpine bend spine and shoulders
 * by a running mean of slope samples, and then tilts the hips about the person's place.
 * SlopeSample reads the foot results and offsets that PlaceFeet left last.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Player.Feet;

/// <content>Bends the spine into slopes and tilts the body into its way.</content>
public sealed partial class FootIK
{
    private const int SlopeSamples = 20;

    /// <summary>What counts as the speed where the real one doesn't.</summary>
    private const float AssumedSpeed = 5f;

    public SlopeLeaningType slopeLeaning = SlopeLeaningType.GroundBelow;

    /// <summary>Degrees for each unit of slope and speed.</summary>
    public float slopeBendingUpwards = 7.5f;
    public float slopeBendingDownwards = 7.5f;
    public float slopeBendingStiffness = 10f;
    public float maxSlopeBending = 90f;

    /// <summary>The shoulders turn back, so that the arms don't swing with the spine.</summary>
    public bool shouldersCounteract = true;
    public bool ignoresSpeed;

    /// <summary>Degrees for each metre a second; 0 leaves the body upright.</summary>
    public float moveLeaning;
    public float moveLeaningStiffness = 12f;
    public bool leansOnGround = true;
    public bool leansInAir = true;

    private readonly float[] _slopeSamples = new float[SlopeSamples];
    private int _nextSlopeSample;
    /// <summary>
    /// BendSpine takes one sample and clears this; until it is set again, the bend goes on easing
    /// towards the old mean.
    /// </summary>
    private bool _isSlopeSampleDue = true;
    private float _slopeSpeed;
    private float _slopeBend;
    private Vector3 _leanVelocity;

    private void Lean(BodyGoals goals, Vector3 place, Vector3 velocity, float time)
    {
        // In the air the last speed on the ground is kept.
        _slopeSpeed = !_isGrounded ? _slopeSpeed : ignoresSpeed ? AssumedSpeed : velocity.Length();
        Vector3 wanted = (_isGrounded ? leansOnGround : leansInAir) ? velocity : Vector3.Zero;
        _leanVelocity = Maths.Lerp(_leanVelocity, wanted, time * moveLeaningStiffness);
        if (slopeLeaning != SlopeLeaningType.Disabled)
        {
            BendSpine(goals, time);
        }

        if (moveLeaning >= 0.001f)
        {
            float forward = Vector3.Dot(_leanVelocity, Transform.Forward) * moveLeaning, side = Vector3.Dot(_leanVelocity, Transform.Right) * moveLeaning;
            // At a moveLeaning of 2, a smoothed 3 m/s forward tilts by 6 degrees.
            Quaternion tilt = Quaternion.CreateFromAxisAngle(Transform.Forward, -side * Maths.DegreesToRadians)
                * Quaternion.CreateFromAxisAngle(Transform.Right, forward * Maths.DegreesToRadians);
            // The hips swing about the place as well as turn; the goals of the feet stay where
            // they are.
            goals.Hips = place + Vector3.Transform(goals.Hips - place, tilt);
            goals.HipsTurn = tilt * goals.HipsTurn;
        }
    }

    private void BendSpine(BodyGoals goals, float time)
    {
        if (_isSlopeSampleDue)
        {
            _isSlopeSampleDue = false;
            // Samples in the air count as zero, so a jump flattens the bend bit by bit.
            _slopeSamples[_nextSlopeSample] = _isGrounded ? Math.Clamp(SlopeSample(), -maxSlopeBending, maxSlopeBending) : 0f;
            _nextSlopeSample = (_nextSlopeSample + 1) % SlopeSamples;
        }

        float sum = 0f;
        foreach (float sample in _slopeSamples)
        {
            sum += sample;
        }

        // One new sample of 20 degrees among zeros moves the mean by only 1, which hides single
        // bumps.
        _slopeBend = Maths.Lerp(_slopeBend, sum / SlopeSamples, time * slopeBendingStiffness);
        if (_slopeBend == 0f)
        {
            return;
        }

        goals.Bend(Bone.Spine, Maths.Turn(0f, _slopeBend));
        if (shouldersCounteract)
        {
            goals.Bend(Bone.LeftShoulder, Maths.Turn(0f, -_slopeBend));
            goals.Bend(Bone.RightShoulder, Maths.Turn(0f, -_slopeBend));
        }
    }

    private float SlopeSample()
    {
        Vector3 normal = slopeLeaning == SlopeLeaningType.GroundUnderFeet ? (_left.Result.Normal + _right.Result.Normal) * 0.5f : _ground.Normal;
        float downhill = Vector3.Dot(normal, Transform.Forward);
        float strength = (downhill < 0f ? slopeBendingUpwards : slopeBendingDownwards) * _slopeSpeed;
        // Uphill is positive either way. At speed 5 and 7.5 degrees, a normal leaning back by 0.1
        // gives 3.75; a 0.2 difference between the feet's offsets gives 7.5, the normal then
        // choosing only sign and factor.
        return slopeLeaning == SlopeLeaningType.HeightBetweenFeet
            ? MathF.Abs(_left.Offset - _right.Offset) * (downhill < 0f ? strength : -strength)
            : -downhill * strength;
    }
}
