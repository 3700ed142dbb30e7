/*
 * Turns a push by the player that drives this body into a wall into a short hold there. Reel asks
 * CanMeetWall once per pushing blow and keeps the answer in _mayMeetWall; Pushed calls MeetsWall
 * after each step and stops once it returns true.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Blows;

/// <content>Whom the player drives against a wall sticks to it for a moment.</content>
public sealed partial class FighterBody
{
    private const float LeastPushIntoWall = 0.5f, AtWallSeconds = 0.75f, HeadOn = -0.5f, WallReach = 0.25f;
    private const double BetweenWalls = 3.0;

    /// <summary>
    /// So far back that the first wall needn't wait out BetweenWalls.
    /// </summary>
    private double _lastWallAt = -999.0;
    private bool _mayMeetWall;

    /// <summary>Raised with the place on the wall.</summary>
    public event Action<Vector3>? MetWall;

    private bool CanMeetWall(in HitData hit) => hit.Power == HitPower.Strong && hit.KnockbackForce.Length() >= LeastPushIntoWall
        && Reactions is { WallSplatBack: not null } && Time.Now - _lastWallAt >= BetweenWalls && hit.Attacker?.Object.GetAbove<PlayerCombat>() != null;

    /// <returns>Whether the push is over.</returns>
    private bool MeetsWall(Vector3 push)
    {
        Vector3 way = Maths.Normalize(Maths.Level(push)), from = Transform.Position + Vector3.UnitY;
        // The normal points out of the wall, so a square push gives -1; 45 degrees off gives -0.71
        // and counts, 70 gives -0.34 and doesn't.
        if (!_mayMeetWall || _body is not { TouchedSide: true } body || State != FighterState.Hit
            || !Host.Physics.Ray(from, way, body.Radius + WallReach, Layers.Closed, out Hit wall) || Vector3.Dot(way, wall.Normal) > HeadOn)
        {
            return false;
        }

        (_mayMeetWall, _lastWallAt) = (false, Time.Now);
        bool isBackFirst = Vector3.Dot(Transform.Forward, wall.Normal) >= 0f;
        Transform.Rotation = Maths.Turn(Maths.Yaw(isBackFirst ? wall.Normal : -wall.Normal));
        if ((isBackFirst ? Reactions!.WallSplatBack : Reactions!.WallSplatFront)?.Motion is { } clip && _clips != null)
        {
            _combat?.CarryBy(_clips.Play(clip, CutFadeSeconds, ClipPlayer.HitLayer, fromStart: true));
            _clips.Layers[ClipPlayer.HitLayer].FadeTo(1f, CutFadeSeconds);
        }

        // Set before the start, since Reeling copies it when it begins; with 1 its loop ends
        // before it could newly set CanBreakFree.
        _reel = (AtWallSeconds, 1f);
        _reeling.Start();
        MetWall?.Invoke(wall.Point);
        return true;
    }
}
