/*
 * Moves a body to a goal at a steady pace and turns it on the way. GoTo and Leave only set the
 * goal; OnFrame does the walking, ends it on arrival and picks the clip. After Leave, arriving
 * destroys the object.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Minigames.Till;

/// <summary>The body of a customer, who walks the few steps to the till and away from it.</summary>
public sealed class TillBody : Component
{
    private const float TurnSpeed = 420f, There = 0.02f;

    public float walkSpeed = 1.5f;
    public ClipTransition? walk;
    public ClipTransition? idle;

    private Vector3 _goal, _faces;
    private bool _leaves;

    public bool IsWalking { get; private set; }

    /// <param name="faces">Where he looks once he is there.</param>
    public void GoTo(Vector3 goal, Vector3 faces)
    {
        (_goal, _faces) = (goal, faces);
        // Only switches walking on, and leaves it to OnFrame to end it. A goal within There of a
        // standing body just turns him.
        IsWalking |= Vector3.Distance(goal, Transform.Position) > There;
    }

    public void Leave(Vector3 goal)
    {
        GoTo(goal, goal - Transform.Position);
        _leaves = true;
    }

    protected override void OnFrame()
    {
        Vector3 way = IsWalking ? Maths.Level(_goal - Transform.Position) : _faces;
        // Without a level direction there is no yaw to turn to, so he keeps his own.
        if (way.LengthSquared() > 1e-4f)
        {
            Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(way), TurnSpeed * Time.FrameTime));
        }

        if (IsWalking)
        {
            Transform.Position = Maths.MoveToward(Transform.Position, _goal, walkSpeed * Time.FrameTime);
            IsWalking = Vector3.Distance(_goal, Transform.Position) > There;
            if (!IsWalking && _leaves)
            {
                // Leaves at once, so that no clip is played on a destroyed object.
                Object.Destroy();
                return;
            }
        }

        Get<ClipPlayer>()?.Play(IsWalking ? walk : idle);
    }
}
