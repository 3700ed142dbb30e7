/*
 * Turns held keys into steps of the CharacterBody on the same object. OnFrame keeps level speed
 * and vertical speed apart, joins them for one Move and then sends out sweeps. Contacts come back
 * through the body's Touched event to Push. Whoever owns the view sets ViewYaw before the frame.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;

namespace Corvane.Desktop.Courses;

/// <summary>A capsule with legs: walks and jumps as the keyboard says, and shoves what is loose.</summary>
internal sealed class Runner : Component
{
    private const float Gravity = 15f;
    private const float Jump = 5.5f;

    private CharacterBody _body = null!;
    private Vector3 _velocity;
    private Vector3 _change;
    private float _rise;

    public float ViewYaw { get; set; }

    protected override void OnWake()
    {
        _body = Get<CharacterBody>()!;
        _body.Touched += Push;
    }

    protected override void OnFrame()
    {
        Devices keys = Host.Devices;
        float Held(Key key) => keys.IsDown(key) ? 1f : 0f;
        // Opposite keys cancel out, and W with D gives length 1 instead of 1.41, so diagonals are
        // no faster.
        Vector3 wish = Maths.Normalize(new Vector3(Held(Key.D) - Held(Key.A), 0f, Held(Key.W) - Held(Key.S)));
        Vector3 goal = Vector3.Transform(wish, Maths.Turn(ViewYaw)) * (keys.IsDown(Key.LeftShift) ? 6f : 3f);
        _velocity = Maths.SmoothDamp(_velocity, goal, ref _change, 0.08f, Time.FrameTime);
        // A jump starts only from the ground; otherwise a grounded body is pressed down at 2 m/s.
        // In the air gravity adds up: 5.5 m/s against 15 carries it about 1 m high.
        _rise = _body.IsGrounded ? keys.WasPressed(Key.Space) ? Jump : -2f : _rise - Gravity * Time.FrameTime;
        _body.Move((_velocity + Vector3.UnitY * _rise) * Time.FrameTime);
        LookAhead();
    }

    /// <summary>Feels for what lies before the chest on both sides, so that sweeps can be seen.</summary>
    private void LookAhead()
    {
        for (float aside = -25f; aside <= 25f; aside += 50f)
        {
            Host.Physics.SweepSphere(Transform.Position + Vector3.UnitY, 0.2f, Vector3.Transform(Vector3.UnitZ, Maths.Turn(ViewYaw + aside)), 4f, ~0, out _);
        }
    }

    private static void Push(CharacterContact contact)
    {
        // Contacts that point steeply down, as when standing on a crate, shove nothing.
        if (contact.Collider.Body is { IsKinematic: false } body && contact.Direction.Y >= -0.3f)
        {
            // Sets the speed instead of adding to it, so lasting contact doesn't build it up.
            body.Velocity = Maths.Level(contact.Direction) * 2f;
        }
    }
}
