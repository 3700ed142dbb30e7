using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

/// <content>Who sits at his gang's corner minds who comes: he waves to a friend, and stands in an enemy's way until that one has gone.</content>
public sealed partial class AmbientNPC
{
    /// <summary>So far before somebody one stands in his way, how exactly there, and how far he may go before one takes another step.</summary>
    private const float InTheWay = 1.3f, NearlyInTheWay = 0.8f, OutOfTheWay = 1.3f;

    private const float BarringPace = 3.2f, GreetingSeconds = 2.6f, ListeningSeconds = 3f, Width = 0.26f;
    private const string Greeting = "stand_wave", Barring = "stand_folded";

    private bool _isBarring;
    private bool _isStandingInTheWay;

    /// <summary>Nobody walks through somebody who stands in his way.</summary>
    private SceneObject? _barrier;

    /// <summary>0 for not at all.</summary>
    private double _greetsUntil;
    private double _listensUntil;

    /// <summary>Whether he is at his place, and has nothing else to mind.</summary>
    public bool IsAtLeisure => CurrentState == AmbientNPCState.Pose && _seat == null && _greetsUntil == 0.0;

    public void Greet()
    {
        _greetsUntil = _until = Time.Now + GreetingSeconds;
        _clips?.Play(Host.Animation.ClipOf(Greeting), 0.25f);
    }

    /// <summary>Somebody speaks to him: he stops for a moment, looks at him and answers.</summary>
    public void Answer()
    {
        _listensUntil = Time.Now + ListeningSeconds;
        Speak(ListeningSeconds);
    }

    /// <summary>Leaves his place, and gets between the player and it.</summary>
    public void Bar()
    {
        if (_agent == null || _clips == null || !_agent.Warp(Transform.Position))
        {
            return;
        }

        StopWalking();
        (_isBarring, _isStandingInTheWay, _agent.MovesObject) = (true, false, true);
        CurrentState = AmbientNPCState.Walking;
    }

    public void LetPass()
    {
        if (_isBarring && CurrentState == AmbientNPCState.Walking && ClaimedPlace is { } place)
        {
            ReturnTo(place);
        }

        StopBarring();
    }

    private void StopBarring()
    {
        _isBarring = false;
        _barrier?.SetActive(false);
    }

    /// <returns>Whether he still does. Afterwards he turns back to what he was at.</returns>
    private bool Greets()
    {
        if (_greetsUntil == 0.0)
        {
            return false;
        }

        if (Time.Now < _greetsUntil && _players.PlayerTransform is { } player)
        {
            Face(player);
            return true;
        }

        (_greetsUntil, _seat) = (0.0, ClaimedPlace);
        return false;
    }

    /// <returns>Whether he stands still for whoever speaks to him.</returns>
    private bool Listens()
    {
        if (Time.Now >= _listensUntil || _players.PlayerTransform is not { } player)
        {
            return false;
        }

        Face(player);
        return true;
    }

    private void StandInTheWay()
    {
        if (_players.PlayerTransform is not { } player || ClaimedPlace is not { } home)
        {
            return;
        }

        Vector3 wanted = player.Position + Maths.Normalize(Maths.Level(home.Position - player.Position)) * InTheWay;
        float away = Maths.Level(wanted - Transform.Position).Length();
        if (away > (_isStandingInTheWay ? OutOfTheWay : NearlyInTheWay) && Host.Navigation.Nearest(wanted, FromSeat, out Vector3 ground) && _agent!.SetDestination(ground))
        {
            Hurry();
        }
        else if (!_isStandingInTheWay)
        {
            _isStandingInTheWay = true;
            _agent!.ResetPath();
            _clips!.Play(Host.Animation.ClipOf(Barring), 0.3f);
            (_barrier ??= MakeBarrier()).SetActive(true);
        }
        else
        {
            Face(player);
        }
    }

    private void Hurry()
    {
        (_agent!.IsStopped, _agent.Speed) = (false, BarringPace);
        MotionClip run = Host.Animation.ClipOf("run");
        if (!_clips!.IsPlaying(run))
        {
            _isStandingInTheWay = false;
            _barrier?.SetActive(false);
            _clips.Play(run, 0.15f).Speed = BarringPace / MathF.Max(0.1f, run.GroundSpeed);
        }
    }

    private SceneObject MakeBarrier()
    {
        SceneObject barrier = World.Create("In the way", Transform, active: false);
        barrier.Layer = Layers.Protected;
        CapsuleCollider body = barrier.Add<CapsuleCollider>();
        (body.Center, body.Radius, body.Height) = (new Vector3(0f, 0.875f, 0f), Width, 1.75f);
        barrier.Add<Body>().IsKinematic = true;
        return barrier;
    }

    private void Face(Transform player) =>
        Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(player.Position - Transform.Position), _config!.rotationSpeed * Time.FrameTime);
}
