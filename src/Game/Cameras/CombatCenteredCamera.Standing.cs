using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself for somebody who stands and doesn't look about: it looks over the shoulder beside which whom he faces is seen.</content>
public sealed partial class CombatCenteredCamera
{
    private const float WithinReach = 8f;

    [Inject] private PlacesInReach _placesInReach = null!;

    private float _shoulder, _shoulderVelocity;

    /// <summary>In so many seconds the camera goes over to the shoulder beside which whom he comes up to is seen.</summary>
    public float shoulderTime = 0.55f;

    /// <summary>So many seconds after he has stopped the view keeps to its shoulder until he walks: nobody's picture moves while he stands.</summary>
    public float restsAfter = 0.2f;

    /// <summary>Half as wide somebody is in the picture, and at most so much of its distance the camera stands beside the player: where that takes him out of the middle third, the picture turns to him.</summary>
    private const float HalfWidth = 0.27f, MostBeside = 0.42f;

    /// <summary>Somebody has to stand so far on the other side, or houses to push it there, before it changes the shoulder.</summary>
    private const float OtherSide = 0.3f;

    /// <summary>Over which shoulder it looks, and how far past it, depends on where there is something to be seen; nobody notices how it goes over while he walks.</summary>
    private void StandBeside()
    {
        const float Least = 0.001f;
        if (_currentMode != CameraMode.ThirdPerson || IsTransitioning || !_player.IsAlive() || _look == null || _look.RestsFor > restsAfter)
        {
            _shoulderVelocity = 0f;
            return;
        }

        float goal = _baseShoulderOffset.X;
        if (!_player.IsRiding && Faced(_player) is { } place)
        {
            Quaternion level = Maths.Turn(-_look.GetYaw());
            Vector3 way = Vector3.Transform(place - _player.Transform.Position, level), pushed = Vector3.Transform(thirdPersonFollow!.Shift, level);
            float before = MathF.Sign(_shoulder), side = (way.X + pushed.X) * before < -OtherSide ? -before : before;
            goal = side * MathF.Max(MathF.Abs(goal), PastHim(way.X * side, way.Z));
        }

        if (MathF.Abs(_shoulder - goal) > Least)
        {
            _shoulder = Maths.SmoothDamp(_shoulder, goal, ref _shoulderVelocity, shoulderTime, Time.FrameTime);
            thirdPersonFollow!.ShoulderOffset = ExplorationShoulderOffset;
        }
    }

    /// <summary>How far beside the player the camera sees past him whoever stands so far on that side of him and so far ahead.</summary>
    private float PastHim(float beside, float ahead)
    {
        // Whoever runs up to somebody is there in a second.
        const float SoonAhead = 2f;
        float distance = ExplorationDistance, soon = MathF.Min(ahead, SoonAhead);
        return ahead <= 0f ? 0f : MathF.Min(MostBeside * distance, (HalfWidth * (2f * distance + soon) - beside * distance) / soon);
    }

    /// <summary>Somebody or something right before him that the key is for, or else what he is on his way to.</summary>
    private Vector3? Faced(PlayerManager player) =>
        (_placesInReach.Offered is { } place ? place.interactionType != InteractionType.TELEPORT ? place.LookedAt : null : _playerRegistry.Interest?.Invoke()) is { } there
            && Maths.Level(there - player.Transform.Position).Length() is > PlacesInReach.Within and < WithinReach ? there : null;
}
