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

    /// <summary>Whoever is so near to it has come for it.</summary>
    private const float ComesUp = 4f;

    [Inject] private PlacesInReach _placesInReach = null!;

    private float _shoulder, _shoulderVelocity;

    /// <summary>Whether it looks past the player at somebody or something.</summary>
    public bool IsFacing { get; private set; }

    /// <summary>Where the player stands still for so many seconds, the camera steps so far aside within a time: the street gets the picture.</summary>
    public float restsAfter = 0.8f;
    public float restAside = 0.4f;
    public float restTime = 0.55f;

    /// <summary>Half as wide somebody is in the picture, and at most so much of its distance the camera stands beside the player: he stays in the middle third.</summary>
    private const float HalfWidth = 0.27f, MostBeside = 0.27f;

    /// <summary>Somebody has to stand so far on the other side, or houses to push it there, before it changes the shoulder.</summary>
    private const float OtherSide = 0.3f;

    /// <summary>Over which shoulder it looks, and how far past it, depends on where there is something to be seen; nobody notices how it goes over.</summary>
    private void StandBeside()
    {
        const float Least = 0.001f;
        if (_currentMode != CameraMode.ThirdPerson || IsTransitioning || !_player.IsAlive() || _look == null)
        {
            return;
        }

        float goal = _baseShoulderOffset.X + (_look.RestsFor > restsAfter ? restAside : 0f);
        IsFacing = false;
        if (!_player.IsRiding && Faced(_player) is { } place)
        {
            IsFacing = Maths.Level(place - _player.Transform.Position).Length() < ComesUp;
            Quaternion level = Maths.Turn(-_look.GetYaw());
            Vector3 way = Vector3.Transform(place - _player.Transform.Position, level), pushed = Vector3.Transform(thirdPersonFollow!.Shift, level);
            float side = (way.X + pushed.X) * MathF.Sign(_shoulder) < -OtherSide ? -MathF.Sign(_shoulder) : MathF.Sign(_shoulder);
            goal = side * MathF.Max(goal, PastHim(way.X * side, way.Z));
        }

        if (MathF.Abs(_shoulder - goal) > Least)
        {
            _shoulder = Maths.SmoothDamp(_shoulder, goal, ref _shoulderVelocity, restTime, Time.FrameTime);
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

    /// <summary>Somebody or something right before him that the key is for.</summary>
    private Vector3? Faced(PlayerManager player) =>
        _placesInReach.Offered is { interactionType: not InteractionType.TELEPORT } place && Maths.Level(place.LookedAt - player.Transform.Position).Length() is > PlacesInReach.Within and < WithinReach ? place.LookedAt : null;
}
