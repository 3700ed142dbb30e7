using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// Keeps planted feet where they stand in the world, whatever starts, fades or pushes the body. The difference to what
/// the clip wants is a debt: it is paid while the foot is in the air, and a standing body takes small steps to pay it.
/// </summary>
internal sealed class Footing
{
    /// <summary>A foot whose clip drags it faster than this over the ground slides on purpose.</summary>
    private const float FastestSlip = 0.6f;

    /// <summary>How fast a lifted foot comes back to its clip, in seconds.</summary>
    private const float PaidWithin = 0.10f;

    private const float LandsWithin = 0.16f;
    private const float StepLength = 0.26f;
    private const float StepHeight = 0.055f;
    private const float MostStandingDebt = 0.10f, MostStandingTurn = 24f;
    private const float MostDebt = 0.42f, MostTurn = 75f;

    /// <summary>A body that moved this far in one frame was put there.</summary>
    private const float Jump = 1.2f;

    private Foot _right, _left;
    private Vector3 _body;
    private bool _hasStood;

    private struct Foot
    {
        public Vector3 Wanted, Shown, Debt;
        public float WantedYaw, ShownYaw, DebtYaw;

        /// <summary>Seconds until the debt is paid; 0 while the foot stands on it.</summary>
        public float Paying;

        /// <summary>Seconds since the foot began a step of its own; below 0 it stands.</summary>
        public float Stepping;

        public Vector3 StepDebt;
        public float StepYaw;
        public bool WasDown;
    }

    public void Forget() => _hasStood = false;

    /// <param name="hasNewGoal">Another clip has begun, so the feet owe the whole difference.</param>
    /// <param name="isStanding">Nothing will lift the feet by itself.</param>
    /// <param name="seconds">Since the last frame; 0 if the same frame is looked at again.</param>
    public void Apply(ref Stance stance, Vector3 body, float yaw, float scale, bool hasNewGoal, bool isStanding, float seconds)
    {
        if (!_hasStood || Vector3.DistanceSquared(body, _body) > Jump * Jump)
        {
            _right = default;
            _left = default;
            _right.Stepping = _left.Stepping = -1f;
        }

        Quaternion turn = Maths.Turn(yaw);
        Move(ref _right, ref stance.RightFoot, _left.Stepping >= 0f || _left.Paying > 0f);
        Move(ref _left, ref stance.LeftFoot, _right.Stepping >= 0f || _right.Paying > 0f);
        _hasStood = true;
        _body = body;

        void Move(ref Foot foot, ref FootStance stood, bool isOtherBusy)
        {
            Vector3 wanted = body + Vector3.Transform(stood.Place * scale, turn);
            float wantedYaw = yaw + stood.Yaw;
            bool isDown = stood.Place.Y < 0.012f && stood.Aloft < 0.01f;
            if (_hasStood)
            {
                Owe(ref foot, wanted, wantedYaw, isDown, hasNewGoal, body.Y, seconds);
                Pay(ref foot, isDown, isStanding, isOtherBusy, seconds);
            }

            (foot.Wanted, foot.WantedYaw, foot.WasDown) = (wanted, wantedYaw, isDown);
            foot.Shown = wanted + foot.Debt;
            foot.ShownYaw = wantedYaw + foot.DebtYaw;
            if (foot.Debt != Vector3.Zero)
            {
                stood.Place += Vector3.Transform(foot.Debt, Quaternion.Conjugate(turn)) / scale;
                stood.Place.Y = MathF.Max(0f, stood.Place.Y);
            }

            stood.Yaw += foot.DebtYaw;
            if (foot.Stepping >= 0f)
            {
                float share = foot.Stepping / StepLength;
                stood.Place.Y += StepHeight * MathF.Sin(share * MathF.PI);
                stood.Pitch += 30f * MathF.Sin(share * MathF.PI) * (1f - share);
            }
        }
    }

    private static void Owe(ref Foot foot, Vector3 wanted, float wantedYaw, bool isDown, bool hasNewGoal, float ground, float seconds)
    {
        if (hasNewGoal)
        {
            foot.Debt = foot.Shown - wanted;
            foot.DebtYaw = Maths.DeltaAngle(wantedYaw, foot.ShownYaw);
            foot.Stepping = -1f;
            bool isInAir = foot.Shown.Y - ground > 0.03f;
            foot.Paying = isInAir ? LandsWithin : 0f;
            if (!isInAir)
            {
                foot.Debt.Y = 0f;
            }

            return;
        }

        if (!isDown || !foot.WasDown || foot.Paying > 0f)
        {
            return;
        }

        Vector3 slip = Maths.Level(wanted - foot.Wanted);
        if (slip.Length() <= FastestSlip * seconds || seconds <= 0f)
        {
            foot.Debt -= slip;
            foot.StepDebt -= slip;
            float turned = Maths.DeltaAngle(foot.WantedYaw, wantedYaw);
            foot.DebtYaw -= turned;
            foot.StepYaw -= turned;
        }
    }

    private static void Pay(ref Foot foot, bool isDown, bool isStanding, bool isOtherBusy, float seconds)
    {
        if (foot.Stepping >= 0f)
        {
            foot.Stepping += seconds;
            float rest = 1f - Maths.SmoothStep(0f, StepLength, foot.Stepping);
            foot.Debt = foot.StepDebt * rest;
            foot.DebtYaw = foot.StepYaw * rest;
            if (foot.Stepping >= StepLength)
            {
                foot.Stepping = -1f;
            }

            return;
        }

        if (!isDown && foot.Paying <= 0f && (foot.Debt != Vector3.Zero || foot.DebtYaw != 0f))
        {
            foot.Paying = PaidWithin;
        }

        if (foot.Paying > 0f)
        {
            float share = MathF.Min(1f, seconds / foot.Paying);
            foot.Debt -= foot.Debt * share;
            foot.DebtYaw -= foot.DebtYaw * share;
            foot.Paying = MathF.Max(0f, foot.Paying - seconds);
            return;
        }

        float far = isStanding ? MostStandingDebt : MostDebt;
        float turned = isStanding ? MostStandingTurn : MostTurn;
        if (isDown && !isOtherBusy && (foot.Debt.Length() > far || MathF.Abs(foot.DebtYaw) > turned))
        {
            foot.Stepping = 0f;
            foot.StepDebt = foot.Debt;
            foot.StepYaw = foot.DebtYaw;
        }
    }
}
