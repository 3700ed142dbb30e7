using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Fighters.Allies;

/// <summary>Somebody who walks beside the player for a quest: where he has his place in the picture, and how fast they go.</summary>
public sealed class WalksBeside(Host host, PlacesBeside places, Vector2 place)
{
    /// <summary>Slower than this the player stands, and quicker than this he was put somewhere else.</summary>
    private const float Going = 0.3f, Journey = 12f, PaceRate = 8f;

    /// <summary>Nobody walks about while the player only turns his view past him.</summary>
    private const float LetsLook = 0.5f;

    private const double ChoiceInterval = 0.3;

    private Vector3 _playerWasAt, _facing, _velocity;
    private double _nextChoiceAt;
    private float _coversFor;
    private bool _hasPlace;

    /// <summary>Metres to the right of the player and ahead of him, as the lens sees it.</summary>
    public Vector2 Place { get; private set; } = place;

    /// <summary>How the player moves. Whatever he pushes or carries takes him along too.</summary>
    public Vector3 Velocity => _velocity.LengthSquared() < Going * Going ? Vector3.Zero : _velocity;

    /// <summary>Where he belongs now; nowhere in a lane that has no room for two.</summary>
    public Vector3? Find(Vector3 player, Vector3 own)
    {
        if (host.Time.FrameTime is > 0f and var time)
        {
            Vector3 now = Maths.Level(player - _playerWasAt) / time;
            _velocity = now.Length() > Journey ? Vector3.Zero : Vector3.Lerp(_velocity, now, MathF.Min(1f, PaceRate * time));
            _playerWasAt = player;
        }

        if (host.Cameras.Main is not { View: var view })
        {
            return null;
        }

        bool isGoing = Velocity != Vector3.Zero;
        _coversFor = PlacesBeside.Covers(own, view.Position, player) ? _coversFor + host.Time.FrameTime : 0f;
        if (isGoing || _coversFor > LetsLook || _facing == Vector3.Zero)
        {
            _facing = Maths.Normalize(Maths.Level(view.Forward));
        }

        if (host.Time.Now >= _nextChoiceAt)
        {
            _nextChoiceAt = host.Time.Now + ChoiceInterval;
            Vector2 mine = Place;
            _hasPlace = places.Find(this, player, view.Position, _facing, own, isGoing, ref mine);
            Place = mine;
        }

        return _hasPlace ? PlacesBeside.At(player, _facing, Place) : null;
    }
}
