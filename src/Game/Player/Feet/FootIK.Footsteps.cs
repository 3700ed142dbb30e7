using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Player.Feet;

/// <content>Tells when a placed foot begins to carry, for those who listen to feet and not to clips.</content>
public sealed partial class FootIK
{
    private const float StandingSpeed = 0.01f;

    /// <summary>How near to its ground a foot counts as set down, beyond its own height.</summary>
    public float stepDistance = 0.05f;

    /// <summary>How far a foot travels at least between two of its steps.</summary>
    public float stepLength = 0.7f;

    private bool _lastWasLeft = true;
    private bool _mayBeEither = true;
    private bool _hasMoved = true;

    public event Action<IKResult>? LeftStepStarted;

    public event Action<IKResult>? RightStepStarted;

    /// <summary>Raised together with the other foot's step.</summary>
    public event Action? LeftStepStopped;

    public event Action? RightStepStopped;

    private void CountSteps(Vector3 moved, float time)
    {
        if (time <= 0f)
        {
            return;
        }

        Travel(_left);
        Travel(_right);
        bool moves = Maths.Level(moved).Length() / time >= StandingSpeed;
        if (!moves && _hasMoved && !_mayBeEither)
        {
            _left.StepLength = _right.StepLength = 0f;
            _mayBeEither = true;
            _hasMoved = false;
        }
        else if (moves)
        {
            _hasMoved = true;
        }

        if ((_mayBeEither || !_lastWasLeft) && IsSetDown(_left))
        {
            Step(true);
            LeftStepStarted?.Invoke(_left.Result);
            RightStepStopped?.Invoke();
        }
        else if ((_mayBeEither || _lastWasLeft) && IsSetDown(_right))
        {
            Step(false);
            RightStepStarted?.Invoke(_right.Result);
            LeftStepStopped?.Invoke();
        }
    }

    private static void Travel(Foot foot)
    {
        foot.StepLength += Maths.Level(foot.Ankle - foot.LastStep).Length();
        foot.LastStep = foot.Ankle;
    }

    private bool IsSetDown(Foot foot) =>
        MathF.Abs(foot.Working.Surface - foot.Target) < footHeight * SizeOfBody + stepDistance && foot.StepLength > stepLength;

    private void Step(bool isLeft)
    {
        _lastWasLeft = isLeft;
        _mayBeEither = false;
        _left.StepLength = _right.StepLength = 0f;
    }
}
