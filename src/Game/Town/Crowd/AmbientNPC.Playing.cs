/*
 * Lets the game at a claimed PlayAnchor move a child in place of the usual resting steps, and
 * sends him off when there is a fight. RunHome has to be called every frame: its first call picks
 * the way and the clip, and each call fades him a little more until HasGone is true.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <content>Children only ever play. Where people fight they run home.</content>
public sealed partial class AmbientNPC
{
    private const float SecondsToGo = 1.4f, HomeSpeed = 3.6f;

    private bool _isGoingHome;

    public bool IsChild => _claimed is PlayAnchor;

    /// <summary>Whether he has run home and can't be seen any more.</summary>
    internal bool HasGone => _isGoingHome && Figure is { Presence: <= 0f };

    /// <summary>Whether the game takes him along.</summary>
    private bool Plays()
    {
        if (_claimed is not PlayAnchor game || !game.Moves(this))
        {
            return false;
        }

        game.Move(this, _players.PlayerTransform?.Position);
        return true;
    }

    private void RunHome(Vector3 fight, float room)
    {
        if (!_isGoingHome)
        {
            _isGoingHome = true;
            Vector3 away = Maths.Level(Transform.Position - fight);
            if (FindWayOut(fight, away, room, out Vector3 place) && _agent!.Warp(Transform.Position) && _agent.SetDestination(place))
            {
                (_agent.MovesObject, _agent.IsStopped, _agent.Speed) = (true, false, HomeSpeed);
            }

            _clips!.Play(Host.Animation.ClipOf("child_run"), 0.15f).Speed = 0.9f;
        }

        if (Figure is { } figure)
        {
            // From a full Presence this takes 1.4 seconds. OnFrame doesn't raise it again while
            // _isGoingHome is set.
            figure.Presence = MathF.Max(0f, figure.Presence - Time.FrameTime / SecondsToGo);
        }
    }
}
