/*
 * Collects the points in the world at which a chain strikes. Each call to GetSamplePoints lays a
 * fixed grid before the wielder's root, then adds points along the rope's last segments where they
 * lie within reach of this component. Configure sets the reach and how densely the rope is
 * sampled. SampleRadius isn't applied to the points here.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat.ChainWeapon;

/// <summary>Where a chain strikes: everywhere before its wielder that it sweeps over, and along its flying end.</summary>
public sealed class ChainHitboxSampler : Component
{
    private static readonly float[] s_steps = [0.5f, 0.9f, 1.3f, 1.7f, 2.1f, 2.4f];
    private static readonly float[] s_aside = [-0.6f, 0f, 0.6f];

    private readonly List<Vector3> _buffer = new(32);
    /// <summary>
    /// The square of ChainReach (2.5 × 2.5 = 6.25), so that rope points are compared without a
    /// square root. Configure sets both together.
    /// </summary>
    private float _chainReachSqr = 6.25f;
    private int _sampledTipSegments = 4;
    private int _samplePointsPerSegment = 3;

    /// <summary>None strikes with the sweep alone.</summary>
    public SwungChain? Rope { get; set; }

    /// <summary>How thick it counts at each of its points.</summary>
    public float SampleRadius { get; set; } = 0.5f;

    public float ChainReach { get; private set; } = 2.5f;

    public void Configure(float chainReach, int sampledTipSegments, int samplePointsPerSegment)
    {
        (ChainReach, _chainReachSqr) = (chainReach, chainReach * chainReach);
        (_sampledTipSegments, _samplePointsPerSegment) = (sampledTipSegments, samplePointsPerSegment);
    }

    /// <summary>The list is good until the next call.</summary>
    public IReadOnlyList<Vector3> GetSamplePoints()
    {
        _buffer.Clear();
        Vector3 origin = Transform.Position, ahead = Transform.Root.Forward, right = Transform.Root.Right;
        foreach (float step in s_steps)
        {
            foreach (float aside in s_aside)
            {
                if (step <= ChainReach)
                {
                    _buffer.Add(origin + ahead * step + right * aside);
                }
            }
        }

        ReadOnlySpan<Vector3> joints = Rope.IsAlive() ? Rope.Joints : [];
        // Joints run from fist to tip: with 6 joints and 4 segments this begins at joint 1. An
        // empty rope gives an upper bound of -1 and adds nothing.
        for (int i = Math.Max(0, joints.Length - 1 - _sampledTipSegments); i < joints.Length - 1; i++)
        {
            for (int j = 0; j < _samplePointsPerSegment; j++)
            {
                // Half a share in from each joint, so that neighbouring segments don't double a
                // point: with 3 points at 1/6, 1/2 and 5/6.
                var point = Vector3.Lerp(joints[i], joints[i + 1], (j + 0.5f) / _samplePointsPerSegment);
                if (Vector3.DistanceSquared(point, origin) <= _chainReachSqr)
                {
                    _buffer.Add(point);
                }
            }
        }

        return _buffer;
    }
}
