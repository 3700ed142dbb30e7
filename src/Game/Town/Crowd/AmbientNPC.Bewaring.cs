using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Town.Crowd;

/// <content>While people fight: out of their way first, then he cowers, or films it.</content>
public sealed partial class AmbientNPC
{
    /// <summary>Nobody stays nearer to a fight than this; he runs a little farther than he must.</summary>
    private const float FightRoom = 2.5f, SafeWay = 4f;

    private const float FleeingSpeed = 3.4f, FleeingSeconds = 2.5f;

    /// <summary>Every so manieth one films.</summary>
    private const int Bold = 3;

    private bool _isFleeing;
    private double _fleesUntil;

    /// <summary>Told in every frame of a fight where it is.</summary>
    internal void Beware(Vector3 fight)
    {
        if (CurrentState != AmbientNPCState.Scared || IsPinned || _agent == null || _clips == null)
        {
            return;
        }

        Vector3 away = Maths.Level(Transform.Position - fight);
        if (_isFleeing)
        {
            if (away.Length() > SafeWay || Time.Now > _fleesUntil || _agent.RemainingDistance < NearestStop)
            {
                _isFleeing = false;
                _agent.ResetPath();
                Transform.Rotation = Maths.Turn(Maths.Yaw(-away));
                Play(Object.Id % Bold == 0 ? _config!.filmingAnimationName : _config!.scaredAnimationName);
            }
        }
        else if (away.Length() < FightRoom && FindWayOut(fight, away, out Vector3 place) && _agent.SetDestination(place))
        {
            _isFleeing = true;
            _fleesUntil = Time.Now + FleeingSeconds;
            _agent.MovesObject = true;
            _agent.IsStopped = false;
            _agent.Speed = FleeingSpeed;
            MotionClip run = Host.Animation.ClipOf("run");
            _clips.Play(run, 0.15f).Speed = FleeingSpeed / MathF.Max(0.1f, run.GroundSpeed);
        }
    }

    /// <summary>Straight away from the fight, else past it to one side.</summary>
    private bool FindWayOut(Vector3 fight, Vector3 away, out Vector3 place)
    {
        away = away.LengthSquared() > 1e-4f ? Vector3.Normalize(away) : Transform.Forward;
        foreach (float turn in (ReadOnlySpan<float>)[0f, 50f, -50f, 100f, -100f])
        {
            Vector3 wanted = fight + Vector3.Transform(away, Maths.Turn(turn)) * (SafeWay + 0.3f);
            if (Host.Navigation.Nearest(wanted, 0.8f, out place) && Maths.Level(place - fight).Length() > FightRoom)
            {
                return true;
            }
        }

        place = default;
        return false;
    }
}
