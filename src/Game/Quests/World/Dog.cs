using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.World;

/// <summary>
/// A dog who has decided to come along. He walks where the player has walked, so nothing stands in his way, sits down when the
/// player stops, and goes no farther from home than he likes.
/// </summary>
public sealed class Dog : Component, IQuestThing
{
    private const float Notices = 5f, StepLength = 0.35f, Walks = 2.2f, Runs = 6.5f, TurnSpeed = 420f;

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

    /// <summary>Whether he only sits there, as in a talk.</summary>
    public bool stays;

    /// <summary>So many metres from where he lives he sits down and looks after whoever goes on.</summary>
    public float territory = 90f;

    [Inject] private IPlayerService _player = null!;
    [Inject] private AudioRegistry _audio = null!;

    private readonly Queue<Vector3> _trail = [];
    private Vector3 _home, _last, _bodyAt;
    private float _stride, _speed, _sitting = 1f, _still;

    /// <summary>Whether he has got up and come along.</summary>
    public bool Follows { get; private set; }

    public bool IsSitting => _sitting > 0.5f;

    public bool MayLeave => _player.PlayerTransform is not { } player || Vector3.Distance(player.Position, Transform.Position) > 45f;

    public void Bind(string questId, AdditionalQuestSpawn spawn)
    {
    }

    protected override void OnWake()
    {
        _home = Transform.Position;
        _bodyAt = body?.LocalPosition ?? default;
    }

    protected override void OnFrame()
    {
        if (_player.PlayerTransform is not { } player)
        {
            return;
        }

        float away = Vector3.Distance(player.Position, Transform.Position);
        if (!stays && !Follows && away < Notices && Vector3.Distance(_home, Transform.Position) < territory)
        {
            Follows = true;
            _last = player.Position;
            _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        }

        float speed = Follows ? Follow(player.Position, away) : 0f;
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
        float speed = Math.Clamp(away / heel * Walks, Walks, Runs), step = speed * Time.FrameTime;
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
