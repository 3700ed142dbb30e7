using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Somebody who walks straight at what he mustn't touch. Whoever stands in his way turns him round, and after a while he comes back.
/// Calls: when=one, two and so on for each time he is turned round, and touched.
/// </summary>
public sealed class Curious : StepPart
{
    private const float Walks = 1.15f, TurnSpeed = 360f, InTheWay = 1.2f, There = 0.1f;
    private const double Thinks = 5.0, Touches = 2.4;

    /// <summary>How far before him it is.</summary>
    public float far = 5f;
    public ClipTransition? touches;

    private Vector3 _home, _goal;
    private double _goesAt;
    private bool _isComing = true;
    private string _gait = "";

    /// <summary>How often he was turned round, and how often he got there.</summary>
    public int Turned { get; private set; }

    public int Touched { get; private set; }

    /// <summary>Nobody talks to him: he is only passing.</summary>
    internal override bool IsOffered => false;

    protected override void OnStart()
    {
        _home = Transform.Position;
        _goal = _home + Transform.Forward * far;
        _goesAt = Time.Now + Thinks;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Vector3 way = Maths.Level((_isComing ? _goal : _home) - Transform.Position);
        if (Time.Now < _goesAt)
        {
            return;
        }

        if (_isComing && Player is { } player && Maths.Level(player.Transform.Position - Transform.Position) is var other && other.Length() < InTheWay && Vector3.Dot(other, way) > 0f)
        {
            _isComing = false;
            Say(++Turned);
        }
        else if (way.Length() > There)
        {
            Walk("walk");
            Vector3 next = Maths.MoveToward(Transform.Position, Transform.Position + way, Walks * Time.FrameTime);
            Transform.Position = Host.Navigation.Nearest(next, 0.5f, out Vector3 ground) ? next with { Y = ground.Y } : next;
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(way), TurnSpeed * Time.FrameTime);
        }
        else if (_isComing)
        {
            Walk("");
            Person.Show(touches);
            Touched++;
            Say("touched");
            (_isComing, _goesAt) = (false, Time.Now + Touches);
        }
        else
        {
            Walk("");
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(_goal - _home), TurnSpeed * Time.FrameTime);
            if (MathF.Abs(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(_goal - _home))) < 1f)
            {
                (_isComing, _goesAt) = (true, Time.Now + Thinks);
            }
        }
    }

    private void Walk(string clip)
    {
        if (clip != _gait)
        {
            _gait = clip;
            if (clip.Length > 0)
            {
                Person.clips?.Play(Host.Animation.ClipOf(clip), 0.15f);
            }
            else
            {
                Person.clips?.Play(Person.rest);
            }
        }
    }
}
