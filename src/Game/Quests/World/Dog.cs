using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.World;

/// <summary>
/// A dog who has decided to come along. He walks where the player has walked, so nothing stands in his way, sits down when the
/// player stops, and goes no farther from home than he likes. With something in his mouth he runs ahead instead, from stop to
/// stop, and comes along once the matter is settled.
/// </summary>
public sealed class Dog : StepPart
{
    private const float Notices = 5f, StepLength = 0.35f, Walks = 2.2f, Runs = 6.5f, Flees = 7.5f, TurnSpeed = 420f;

    /// <summary>So near nobody gets to him before his last stop.</summary>
    private const float Startles = 5.5f, GroundSearch = 4f;

    /// <summary>At the last one he keeps out of reach until somebody tells how he is won over: by sitting down.</summary>
    private const float Reach = 2.3f, Sidestep = 3.2f;
    private const int StepsAside = 2;

    /// <summary>How a trot looks: strides a metre, and how far legs and tail swing, in degrees.</summary>
    private const float Strides = 1.35f, LegSwing = 34f, TailSwing = 32f, TailBeats = 3.2f;

    /// <summary>Seated he leans back on his hind legs.</summary>
    private const float SitsAfter = 1.2f, SitSpeed = 3.5f, SitLean = -34f, SitDown = 0.21f, SitLegs = -42f;

    public Transform? body;
    public Transform? head;
    public Transform? tail;
    public List<Transform> frontLegs = [];
    public List<Transform> hindLegs = [];

    /// <summary>Behind whom he walks he keeps so much room.</summary>
    public float heel = 1.5f;

    /// <summary>What he has in his mouth when he has taken something.</summary>
    public SceneObject? booty;

    /// <summary>Where he waits for whoever wants it back, from his first place.</summary>
    public List<Vector3> stops = [];

    /// <summary>Whether he only sits there, as in a talk.</summary>
    public bool stays;

    /// <summary>So many metres from where he lives he sits down and looks after whoever goes on.</summary>
    public float territory = 90f;

    [Inject] private IPlayerService _player = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly Queue<Vector3> _trail = [];
    private readonly NavigationPath _path = new();
    private int _stop, _aside;
    private Vector3 _home, _last, _bodyAt;
    private float _stride, _speed, _sitting = 1f, _still;

    /// <summary>Whether he has got up and come along.</summary>
    public bool Follows { get; private set; }

    public bool IsSitting => _sitting > 0.5f;

    public override bool MayLeave => _player.PlayerTransform is not { } player || Vector3.Distance(player.Position, Transform.Position) > 45f;

    private bool HasBooty => booty is { ActiveSelf: true };

    /// <summary>Very politely.</summary>
    [Callable]
    public void Snatch() => booty?.SetActive(true);

    protected override void OnWake()
    {
        _home = Transform.Position;
        _bodyAt = body?.LocalPosition ?? default;
        booty?.SetActive(stops.Count > 0);
    }

    private protected override void OnEnded()
    {
        if (stops.Count == 0)
        {
            return;
        }

        // It was never about the money.
        booty?.SetActive(false);
        stops.Clear();
        _trail.Clear();
        _home = Transform.Position;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_player.PlayerTransform is not { } player)
        {
            return;
        }

        float away = Vector3.Distance(player.Position, Transform.Position);
        if (!stays && stops.Count == 0 && !Follows && away < Notices && Vector3.Distance(_home, Transform.Position) < territory)
        {
            Follows = true;
            _last = player.Position;
            _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        }

        float speed = stops.Count > 0 ? Flee(player.Position, away) : Follows ? Follow(player.Position, away) : 0f;
        _speed = Maths.MoveToward(_speed, speed, 12f * Time.FrameTime);
        _still = speed > 0f ? 0f : _still + Time.FrameTime;
        _sitting = Maths.MoveToward(_sitting, _still > SitsAfter || !Follows ? 1f : 0f, SitSpeed * Time.FrameTime);
        Pose(player, away);
    }

    /// <summary>Takes the next steps on the player's trail.</summary>
    /// <returns>How fast he goes.</returns>
    private float Follow(Vector3 player, float away)
    {
        if (Vector3.Distance(player, _last) > StepLength)
        {
            _last = player;
            _trail.Enqueue(player);
        }

        if (Vector3.Distance(_home, Transform.Position) >= territory)
        {
            Follows = false;
            _trail.Clear();
            return 0f;
        }

        if (away < heel || !_trail.TryPeek(out Vector3 next))
        {
            return 0f;
        }

        // Who has fallen behind catches up.
        return Go(next, Math.Clamp(away / heel * Walks, Walks, Runs));
    }

    /// <summary>Waits until somebody nearly has him, or has overtaken him.</summary>
    private float Flee(Vector3 player, float away)
    {
        Vector3 last = _home + stops[^1];
        if (_trail.Count == 0 && _stop < stops.Count && (away < Startles || Vector3.Distance(player, last) < Vector3.Distance(Transform.Position, last)))
        {
            SetOut(_home + stops[_stop++]);
        }
        else if (_trail.Count == 0 && away < Reach)
        {
            // Round his last stop, to the far side of whoever reaches for him.
            Vector3 middle = last with { Y = Transform.Position.Y }, aside = Maths.Normalize(Maths.Level(middle - player));
            SetOut(middle + Vector3.Transform(aside, Maths.Turn(_aside % 2 == 0 ? 50f : -50f)) * Sidestep);
            if (++_aside == StepsAside)
            {
                Say(Step.Moment);
            }
        }

        return _trail.TryPeek(out Vector3 next) ? Go(next, Flees) : 0f;
    }

    private void SetOut(Vector3 goal)
    {
        if (Host.Navigation.Nearest(Transform.Position, GroundSearch, out Vector3 from) && FindGround(goal, out Vector3 to) && Host.Navigation.FindPath(from, to, _path))
        {
            foreach (Vector3 corner in _path.Corners.Skip(1))
            {
                _trail.Enqueue(corner);
            }

            _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        }
    }

    /// <summary>The street climbs.</summary>
    private bool FindGround(Vector3 place, out Vector3 ground)
    {
        for (float up = 0f; up < 20f; up += GroundSearch)
        {
            if (Host.Navigation.Nearest(place + Vector3.UnitY * up, GroundSearch, out ground))
            {
                return true;
            }
        }

        ground = default;
        return false;
    }

    private float Go(Vector3 next, float speed)
    {
        float step = speed * Time.FrameTime;
        Vector3 way = next - Transform.Position;
        if (way.Length() <= step + 0.05f)
        {
            _trail.Dequeue();
        }

        Transform.Position = Maths.MoveToward(Transform.Position, next, step);
        if (Maths.Level(way).Length() > 0.02f)
        {
            Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(Maths.Level(way)), TurnSpeed * Time.FrameTime));
        }

        _stride += step * Strides;
        return speed;
    }

    private void Pose(Transform player, float away)
    {
        float swing = LegSwing * Maths.Clamp01(_speed / Walks) * MathF.Sin(_stride * MathF.Tau), sitting = Maths.SmoothStep(0f, 1f, _sitting);
        for (int i = 0; i < frontLegs.Count; i++)
        {
            frontLegs[i].LocalRotation = Maths.Turn(0f, (i == 0 ? swing : -swing) - SitLean * sitting);
        }

        for (int i = 0; i < hindLegs.Count; i++)
        {
            hindLegs[i].LocalRotation = Maths.Turn(0f, (i == 0 ? -swing : swing) * (1f - sitting) + SitLegs * sitting);
        }

        if (body != null)
        {
            body.LocalRotation = Maths.Turn(0f, SitLean * sitting);
            body.LocalPosition = _bodyAt - Vector3.UnitY * (SitDown * sitting);
        }

        if (tail != null)
        {
            // The nearer the jacket, the gladder the tail.
            tail.LocalRotation = Maths.Turn(TailSwing * Maths.Clamp01(1.4f - away / 8f) * (float)Math.Sin(Time.Now * TailBeats * Math.Tau));
        }

        if (head != null)
        {
            float aside = Math.Clamp(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(Maths.Level(player.Position - Transform.Position))), -70f, 70f);
            head.LocalRotation = Maths.Turn(away < 12f ? aside * sitting : 0f, -SitLean * sitting - (away < 4f ? 14f * sitting : 0f));
        }
    }
}
