using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Social;

namespace Corvane.Game.Quests.World;

/// <content>Whoever only waits talks with whoever waits beside him, looks at his phone or shifts his weight; never as somebody beside him does.</content>
public partial class QuestPerson
{
    private const string Waiting = "idle";

    /// <summary>How he goes over from one thing to the next.</summary>
    private const float Settling = 0.6f;

    /// <summary>Degrees that somebody turns to whom he talks with: his place looks somewhere. And how fast.</summary>
    private const float MostTurned = 55f, TurnsASecond = 90f;

    [Inject] private Company _waiting = null!;

    private bool? _onlyWaits;
    private Waiter? _waiter;
    private Attention? _attention;
    private StepPart? _part;

    /// <summary>Where he looked before somebody talked with him.</summary>
    private float? _lookedTo;

    /// <summary>Whoever has work, carries something or acts in a talk has better things to do with his hands.</summary>
    private bool MayShift => (_onlyWaits ??= rest?.Clip?.Name == Waiting && holds.Length == 0) && _part is null or { OnlyStands: true } && Spawn.wants.Length == 0 && !IsTalking && _walk.Length == 0
        && double.IsPositiveInfinity(_restsAt) && figure is not { IsActed: true };

    private void ShiftWeight()
    {
        if (clips == null || !MayShift)
        {
            StopWaiting();
            return;
        }

        _waiter ??= new Waiter(Host, _waiting, clips);
        if (_waiter.Wait())
        {
            rest = new ClipTransition { Clip = _waiter.Clip, Fade = Settling };
            clips.Play(rest);
        }

        Transform body = Transform.Parent ?? Transform;
        _attention ??= body.Object.GetBelow<Attention>(true);
        _attention?.Partner = _waiter.Partner;
        _attention?.IsElsewhere = _waiter.IsReading;
        if (_part != null || _home != null)
        {
            return;
        }

        if (_waiter.Partner is { } partner)
        {
            _lookedTo ??= body.Yaw;
            Turn(body, Maths.MoveTowardAngle(_lookedTo.Value, Maths.Yaw(partner.Position - body.Position), MostTurned));
        }
        else if (_lookedTo is { } yaw)
        {
            Turn(body, yaw);
            _lookedTo = body.Yaw == yaw ? null : yaw;
        }
    }

    private void Turn(Transform body, float yaw) => body.Yaw = Maths.MoveTowardAngle(body.Yaw, yaw, TurnsASecond * Time.FrameTime);

    private void StopWaiting()
    {
        if (_waiter?.Clip is not { } clip)
        {
            return;
        }

        _waiter.Stop();
        _attention?.Partner = null;
        _attention?.IsElsewhere = false;
        rest = new ClipTransition { Clip = Stances.Choose(Host, clips!), Fade = Settling };
        if (clips!.IsPlaying(clip))
        {
            clips.Play(rest);
        }
    }
}
