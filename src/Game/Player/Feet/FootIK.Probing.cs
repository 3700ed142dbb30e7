using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Player.Feet;

/// <content>Feels for the ground under one foot: a flat sole first, then a ball under the ankle that tells edges from slopes.</content>
public sealed partial class FootIK
{
    /// <summary>Steeper ground is none for a foot, and one still a little less steep is taken for this steep.</summary>
    public float steepestGround = 81f;
    public float steepestAdaption = 79f;

    /// <summary>Treads farther than this above or below the slope belong to another flight.</summary>
    private const float StepReach = 0.4f;

    /// <summary>What rises farther above the floor is no tread: nobody stands before a bench with one foot on it.</summary>
    private const float HighestTread = 0.4f;

    private IKResult Probe(Foot foot, float floor, float footLimit, float bodyLimit)
    {
        float height = foot.Height, half = MathF.Max(height * 0.01f, 0.01f), reach = maxFootCorrection + bodyLimit;
        Vector3 below = foot.Ankle with { Y = floor };
        Vector3 start = below + Vector3.UnitY * (maxFootCorrection + half);
        int layers = Host.Physics.Ray(below + Vector3.UnitY * StepReach, -Vector3.UnitY, 2f * StepReach, stepLayers, out _) ? stepLayers : collisionLayers;
        if (!Host.Physics.SweepBox(start + Transform.Forward * footForwardBias, new Vector3(footWidth * 0.5f, half, foot.Length * 0.5f), Transform.Rotation, -Vector3.UnitY, reach, layers, out Hit sole))
        {
            return IKResult.None(foot.Ankle.Y, floor);
        }

        Vector3 normal = sole.Normal;
        float angle = Maths.Angle(normal, Vector3.UnitY);
        bool hasBall = Host.Physics.SweepSphere(start + Vector3.UnitY * height, height, -Vector3.UnitY, reach, layers, out Hit ball);
        if (hasBall)
        {
            TellEdgeFromSlope(sole, ball, ref normal, ref angle);
        }

        if (angle > steepestGround)
        {
            return IKResult.None(foot.Ankle.Y, floor);
        }

        // The sole touches somewhere; from there the slope leads to below the ankle.
        float slope = MathF.Max(0.01f, MathF.Cos(MathF.Min(angle, steepestAdaption) * Maths.DegreesToRadians));
        float flat = start.Y - sole.Distance - half;
        Vector3 way = below with { Y = flat } - sole.Point;
        Vector3 along = Maths.Normalize(Vector3.Cross(normal, Maths.Normalize(Vector3.Cross(Maths.Normalize(way), normal))));
        float bottom = flat + along.Y * way.Length() / slope;
        float ankle = bottom + height / slope;
        if (hasBall && ankle > flat + height)
        {
            float lower = MathF.Min(0f, start.Y + height - ball.Distance - ankle);
            (ankle, bottom) = (ankle + lower, bottom + lower);
        }

        float surface = ankle - height, fall = foot.Ankle.Y - ankle;
        if (surface - floor > HighestTread)
        {
            return IKResult.None(foot.Ankle.Y, floor);
        }

        if (fall > 0f)
        {
            float tooFar = MathF.Max(0f, fall - footLimit);
            return new IKResult(false, foot.Ankle.Y, ankle, bottom + tooFar, surface + tooFar, normal, sole.Object.Transform);
        }

        ankle = Math.Clamp(ankle, floor - height - maxFootCorrection, floor + height + maxFootCorrection);
        return new IKResult(true, ankle, ankle, bottom, surface, normal, sole.Object.Transform);
    }

    /// <summary>Where sole and ball touch different ground, the line between the two is what the foot lies on.</summary>
    private static void TellEdgeFromSlope(in Hit sole, in Hit ball, ref Vector3 normal, ref float angle)
    {
        float ballAngle = Maths.Angle(ball.Normal, Vector3.UnitY);
        Vector3 edge = ball.Point - sole.Point;
        if (MathF.Abs(ballAngle - angle) <= 1f || edge.Length() <= 0.001f)
        {
            return;
        }

        edge = Vector3.Normalize(edge);
        Vector3 across = Maths.Normalize(Vector3.Cross(-Vector3.UnitY, edge));
        Vector3 upright = Maths.Normalize(Vector3.Cross(across, edge));
        float edgeAngle = Maths.Angle(upright, Vector3.UnitY);
        if (edgeAngle < angle)
        {
            (normal, angle) = ballAngle > edgeAngle ? (ball.Normal, ballAngle) : (upright, edgeAngle);
        }
    }
}
