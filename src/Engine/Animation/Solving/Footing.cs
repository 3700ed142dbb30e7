using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// Keeps planted feet where they stand in the world, whatever starts, fades or pushes the body. The difference to what
/// the clip wants is a debt: it is paid while the foot is in the air, and a standing body takes small steps to pay it.
/// </summary>
internal sealed class Footing
{
    /// <summary>A body that its clip wants to carry so much faster than it really goes walks on the spot, and its feet must slide.</summary>
    private const float FastestSlip = 0.8f;

    /// <summary>In a clip of its own, a blow for example, whatever pushes the body leaves the feet where they stand. What is faster carries all of him.</summary>
    private const float FastestPush = 8f;

    /// <summary>How fast a lifted foot comes back to its clip, in seconds.</summary>
    private const float PaidWithin = 0.10f;

    /// <summary>A foot lower than this touches the ground.</summary>
    private const float LowFoot = 0.012f;

    private const float LandsWithin = 0.16f;
    private const float StepLength = 0.26f, HurriedStep = 0.17f;
    private const float StepHeight = 0.055f;

    /// <summary>A foot that has far to go lifts higher than its clip wants: by this share of the way, and no more than a step.</summary>
    private const float LiftForWay = 0.2f;

    /// <summary>How high the ankle is above the ground behind a body that goes ahead.</summary>
    private const float AnkleUp = 0.16f;

    /// <summary>How far a foot may stand from where it belongs before it takes a step of its own: at rest, on a walk, and in clips that know their steps.</summary>
    internal const float AtRest = 0.10f, OnWalk = 0.18f, InClip = 0.42f;

    /// <summary>Whose hips are carried so much farther beside his feet than his clip has them would lean like a plank: he catches himself with a step.</summary>
    private const float OffFeet = 0.12f;

    /// <summary>How high the hips of a fighter are at least who doesn't crouch.</summary>
    private const float UprightHips = 0.7f;

    /// <summary>Degrees that count as much as a metre.</summary>
    private const float TurnPerMetre = 220f;

    /// <summary>A body that moved this far in one frame was put there.</summary>
    private const float Jump = 1.2f;

    private Foot _right, _left;
    private Vector3 _body;
    private bool _hasStood;
    private bool _isSkating;

    private struct Foot
    {
        public Vector3 Wanted, Shown, Debt;
        public float WantedYaw, ShownYaw, DebtYaw;

        /// <summary>Seconds until the debt is paid; 0 while the foot stands on it.</summary>
        public float Paying;

        /// <summary>What it owed when it began to pay.</summary>
        public float Owed;

        /// <summary>Seconds since the foot began a step of its own; below 0 it stands.</summary>
        public float Stepping;

        /// <summary>How long that step takes.</summary>
        public float StepLength;

        public Vector3 StepDebt;
        public float StepYaw;
    }

    public void Forget() => _hasStood = false;

    /// <param name="hasNewGoal">Another clip has begun, so the feet owe the whole difference.</param>
    /// <param name="patience">Metres that a foot may owe before it takes a step of its own.</param>
    /// <param name="move">How far the clips have carried the body since the last frame.</param>
    /// <param name="seconds">Since the last frame; 0 if the same frame is looked at again.</param>
    public void Apply(ref Stance stance, Vector3 body, float yaw, float scale, bool hasNewGoal, float patience, Vector3 move, float seconds)
    {
        if (!_hasStood || Vector3.DistanceSquared(body, _body) > Jump * Jump)
        {
            _right = default;
            _left = default;
            _right.Stepping = _left.Stepping = -1f;
            _body = body;
            _hasStood = false;
        }

        Quaternion turn = Maths.Turn(yaw);
        Vector3 hips = stance.Hips;

        bool isInClip = patience >= InClip;

        // Under a low body a leg folds no further, so its foot can't wait as long.
        patience *= MathF.Min(1f, hips.Y / UprightHips);
        if (seconds > 0f)
        {
            Vector3 gap = Maths.Level(body - _body) - Vector3.Transform(move * scale, turn);
            _isSkating = gap.Length() > (isInClip ? FastestPush : FastestSlip) * seconds;
            _body = body;
        }

        bool isOffFeet = (isInClip || patience <= AtRest) && Beside(stance.RightFoot.Place + OwedBy(_right), stance.LeftFoot.Place + OwedBy(_left)) > Beside(stance.RightFoot.Place, stance.LeftFoot.Place) + OffFeet;
        Move(ref _right, ref stance.RightFoot, _left.Stepping >= 0f || _left.Paying > 0f);
        Move(ref _left, ref stance.LeftFoot, _right.Stepping >= 0f || _right.Paying > 0f);
        _hasStood = true;

        Vector3 OwedBy(in Foot foot) => Vector3.Transform(foot.Debt, Quaternion.Conjugate(turn)) / scale;

        float Beside(Vector3 right, Vector3 left)
        {
            Vector3 stride = Maths.Level(left - right), weight = Maths.Level(hips - right);
            return (weight - stride * Maths.Clamp01(Vector3.Dot(weight, stride) / MathF.Max(1e-4f, stride.LengthSquared()))).Length();
        }

        bool IsTooFar(in Foot foot, in FootStance stood, Vector3 hips)
        {
            float height = hips.Y - AnkleUp;
            float reach = MathF.Sqrt(MathF.Max(0.01f, PoseSolver.LegLength * PoseSolver.LegLength - height * height));
            Vector3 place = stood.Place + OwedBy(foot);
            return foot.Debt.Length() > AtRest && Maths.Level(place - hips).Length() > reach;
        }

        void Move(ref Foot foot, ref FootStance stood, bool isOtherBusy)
        {
            Vector3 wanted = body + Vector3.Transform(stood.Place * scale, turn);
            float wantedYaw = yaw + stood.Yaw;
            bool isDown = stood.Place.Y < LowFoot && stood.Aloft < 0.1f;
            if (_hasStood)
            {
                Owe(ref foot, wanted, wantedYaw, isDown, hasNewGoal, body.Y);
                bool hurries = isOffFeet && foot.Debt.LengthSquared() >= MathF.Max(_right.Debt.LengthSquared(), _left.Debt.LengthSquared());
                Pay(ref foot, isDown, hurries ? 0f : patience, isOtherBusy, hurries || IsTooFar(foot, stood, hips), seconds);
            }

            (foot.Wanted, foot.WantedYaw) = (wanted, wantedYaw);
            foot.Shown = wanted + foot.Debt;
            foot.ShownYaw = wantedYaw + foot.DebtYaw;
            if (foot.Debt != Vector3.Zero)
            {
                stood.Place += OwedBy(foot);
                stood.Place.Y = MathF.Max(0f, stood.Place.Y);
            }

            stood.Yaw += foot.DebtYaw;
            if (foot.Paying > 0f && foot.Owed > 0f)
            {
                float left = MathF.Min(1f, foot.Debt.Length() / foot.Owed);
                stood.Place.Y += MathF.Min(StepHeight, foot.Owed * LiftForWay) * 4f * left * (1f - left);
            }

            if (foot.Stepping >= 0f)
            {
                float share = foot.Stepping / foot.StepLength;
                stood.Place.Y += StepHeight * MathF.Sin(share * MathF.PI);
                stood.Pitch += 30f * MathF.Sin(share * MathF.PI) * (1f - share);
            }
        }
    }

    private void Owe(ref Foot foot, Vector3 wanted, float wantedYaw, bool isDown, bool hasNewGoal, float ground)
    {
        if (hasNewGoal)
        {
            foot.Debt = foot.Shown - wanted;
            foot.DebtYaw = Maths.DeltaAngle(wantedYaw, foot.ShownYaw);
            foot.Stepping = -1f;
            bool isInAir = foot.Shown.Y - ground > 0.03f;
            foot.Paying = isInAir ? LandsWithin : 0f;
            foot.Owed = 0f;
            if (!isInAir)
            {
                foot.Debt.Y = 0f;
            }

            return;
        }

        if (!isDown || _isSkating || foot.Shown.Y - ground > LowFoot)
        {
            return;
        }

        // Whatever it still owes when it touches the ground has to wait for the next step.
        foot.Paying = 0f;

        Vector3 slip = Maths.Level(wanted - foot.Wanted);
        foot.Debt -= slip;
        foot.StepDebt -= slip;
        float turned = Maths.DeltaAngle(foot.WantedYaw, wantedYaw);
        foot.DebtYaw -= turned;
        foot.StepYaw -= turned;
    }

    private static void Pay(ref Foot foot, bool isDown, float patience, bool isOtherBusy, bool isTooFar, float seconds)
    {
        if (foot.Stepping >= 0f)
        {
            foot.Stepping += seconds;
            float rest = 1f - Maths.SmoothStep(0f, foot.StepLength, foot.Stepping);
            foot.Debt = foot.StepDebt * rest;
            foot.DebtYaw = foot.StepYaw * rest;
            if (foot.Stepping >= foot.StepLength)
            {
                foot.Stepping = -1f;
            }

            return;
        }

        if (!isDown && foot.Paying <= 0f && (foot.Debt != Vector3.Zero || foot.DebtYaw != 0f))
        {
            foot.Paying = PaidWithin;
            foot.Owed = foot.Debt.Length();
        }

        if (foot.Paying > 0f)
        {
            float share = MathF.Min(1f, seconds / foot.Paying);
            foot.Debt -= foot.Debt * share;
            foot.DebtYaw -= foot.DebtYaw * share;
            foot.Paying = MathF.Max(0f, foot.Paying - seconds);
            return;
        }

        // A leg that is out of reach hurries after the body, also when the other one is in the air: he leaps.
        if (isDown && (isTooFar || (!isOtherBusy && MathF.Max(foot.Debt.Length(), MathF.Abs(foot.DebtYaw) / TurnPerMetre) > patience)))
        {
            foot.Stepping = 0f;
            foot.StepLength = isTooFar ? HurriedStep : StepLength;
            foot.StepDebt = foot.Debt;
            foot.StepYaw = foot.DebtYaw;
        }
    }
}
