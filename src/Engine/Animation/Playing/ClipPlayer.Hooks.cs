using System.Numerics;

namespace Corvane.Engine.Animation;

public sealed partial class ClipPlayer
{
    private readonly List<Hook> _hooks = [];
    private readonly Pose _shown = new();

    private readonly record struct Hook(Action<BodyGoals> Ask, int Order);

    /// <summary>Where the eyes look, against the head: degrees to his right and up.</summary>
    public Vector2 Gaze
    {
        get
        {
            if (!_isHooked || Holder != null)
            {
                return Vector2.Zero;
            }

            TurnShown();
            return _goals.Gaze;
        }
    }

    /// <summary>Lets somebody ask for hands, feet, hips or gaze each frame, after the clips and before the late steps.</summary>
    /// <param name="order">Lower numbers ask first; the last word counts.</param>
    public void AddHook(Action<BodyGoals> hook, int order)
    {
        int at = 0;
        for (; at < _hooks.Count && _hooks[at].Order <= order; at++)
        {
        }

        _hooks.Insert(at, new Hook(hook, order));
    }

    public void RemoveHook(Action<BodyGoals> hook)
    {
        for (int i = _hooks.Count - 1; i >= 0; i--)
        {
            if (_hooks[i].Ask == hook)
            {
                _hooks.RemoveAt(i);
            }
        }
    }

    private void RunHooks()
    {
        if (_hooks.Count == 0 || Holder is { IsWhole: true })
        {
            return;
        }

        (_isCopyDue, _areGoalsDue) = (true, false);
        _goals.Begin(_shown, BodyToWorld, BodyTurn);
        for (int i = 0; i < _hooks.Count; i++)
        {
            try
            {
                _hooks[i].Ask(_goals);
            }
            catch (Exception failure) when (IsOnObject)
            {
                Log.Error($"[ClipPlayer] A hook on '{Name}' failed: {failure}");
            }
        }

        _isHooked = _areGoalsDue = true;
        if (Holder != null)
        {
            TurnShown();
            Holder.Show(_shown, BodyToWorld);
        }

        MoveSockets();
    }

    /// <summary>Brings the shown pose as far as it has got: while hooks still ask that is what the clips want.</summary>
    private void TurnShown()
    {
        if (_isCopyDue)
        {
            _isCopyDue = false;
            TurnBones();
            _shown.CopyFrom(_pose);
        }

        if (_areGoalsDue)
        {
            _areGoalsDue = false;
            _goals.Apply();
        }
    }
}
