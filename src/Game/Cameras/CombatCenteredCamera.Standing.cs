using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself for somebody who stands and doesn't look about: it goes where nothing is in its way, and where both he and whom he faces are seen.</content>
public sealed partial class CombatCenteredCamera
{
    /// <summary>How often it looks for a better view, and by how much that has to be better.</summary>
    private const double LooksEvery = 0.25;
    private const float Bearable = 0.4f, Better = 0.25f, ForTurn = 0.3f;

    /// <summary>It turns at most so far, in such steps, and only for somebody whom he faces: the key that led him down a street still does.</summary>
    private const float FarthestHelp = 30f, HelpStep = 15f;

    /// <summary>Two stand beside each other in the picture if there are so many metres between them across it.</summary>
    private const float Apart = 0.85f, WithinReach = 4.5f;

    [Inject] private PlacesInReach _placesInReach = null!;

    private float _shoulder, _shoulderVelocity, _helpVelocity;
    private float? _help;
    private double _nextHelp;

    /// <summary>Where the player stands still for so many seconds, the camera steps so far aside within a time: the street gets the picture.</summary>
    public float restsAfter = 0.8f;
    public float restAside = 0.4f;
    public float restTime = 0.8f;

    /// <summary>After so many seconds it looks for a better view, and turns there at most so many degrees a second.</summary>
    public float helpsAfter = 0.35f;
    public float helpSpeed = 70f;
    public float helpTime = 0.35f;

    /// <summary>Over which shoulder it looks depends on where there is something to be seen; nobody notices how it goes over.</summary>
    private void StandBeside()
    {
        const float Least = 0.001f;
        if (_currentMode != CameraMode.ThirdPerson || IsTransitioning || !_player.IsAlive() || _look == null)
        {
            _help = null;
            return;
        }

        Vector3? faced = _look.RestsFor > 0f && !_player.IsRiding ? Faced(_player) : null;
        float side = faced is { } place && Beside(_player, place, _look.GetYaw()) < 0f ? -1f : 1f;
        float goal = side * (_baseShoulderOffset.X + (_look.RestsFor > restsAfter ? restAside : 0f));
        if (MathF.Abs(_shoulder - goal) > Least)
        {
            _shoulder = Maths.SmoothDamp(_shoulder, goal, ref _shoulderVelocity, restTime, Time.FrameTime);
            thirdPersonFollow!.ShoulderOffset = ExplorationShoulderOffset;
        }

        if (_look.RestsFor < helpsAfter || !_player.IsMovementEnabled || _player.IsSitting || _player.IsRiding)
        {
            (_help, _helpVelocity) = (null, 0f);
            return;
        }

        if (Time.Now >= _nextHelp)
        {
            _nextHelp = Time.Now + LooksEvery;
            _help = faced == null ? _help : BetterView(_player, _look.GetYaw(), faced) ?? _help;
        }

        if (_help is { } yaw)
        {
            _look.Help(Maths.SmoothDampAngle(_look.GetYaw(), yaw, ref _helpVelocity, helpTime, Time.FrameTime, helpSpeed));
        }
    }

    /// <summary>Where the view begins for somebody who has just come somewhere: as near to this as there is room for the camera.</summary>
    internal float FreeView(float yaw)
    {
        (_help, _helpVelocity, _nextHelp) = (null, 0f, 0.0);
        return !IsInCombatMode && _player.IsAlive() ? BetterView(_player, yaw, null) ?? yaw : yaw;
    }

    /// <summary>Somebody or something right before him that the key is for.</summary>
    private Vector3? Faced(PlayerManager player) =>
        _placesInReach.Offered is { interactionType: not InteractionType.TELEPORT, IsAcross: false } place && Maths.Level(place.LookedAt - player.Transform.Position).Length() is > PlacesInReach.Within and < WithinReach ? place.LookedAt : null;

    /// <summary>How far to the right of the player it lies in a view.</summary>
    private static float Beside(PlayerManager player, Vector3 place, float yaw) =>
        Vector3.Dot(place - player.Transform.Position, Vector3.Transform(Vector3.UnitX, Maths.Turn(yaw)));

    /// <summary>The best view near this one, where this one isn't good enough.</summary>
    private float? BetterView(PlayerManager player, float yaw, Vector3? faced)
    {
        float fault = Fault(yaw);
        if (fault < Bearable)
        {
            return null;
        }

        float? best = null;
        float least = fault - Better;
        for (float aside = HelpStep; aside <= FarthestHelp; aside += HelpStep)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                if (Fault(yaw + aside * side) + ForTurn * aside / FarthestHelp is var other && other < least)
                {
                    (best, least) = (yaw + aside * side, other);
                }
            }
        }

        return best;

        // A wall right behind him counts most, then whom he hides, and who stands before him. A room's walls give way to the camera.
        float Fault(float view)
        {
            const float ForWall = 1.6f, ForBack = 0.4f, ForWallBetween = 0.6f, ForVehicle = 0.45f;
            float wall = IsInRoom ? 0f : ForWall * (1f - Maths.Clamp01(_obstacles!.ComputeYawObstructionDistance(view, _baseShoulderOffset.X) / ExplorationDistance));
            Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(view)), feet = player.Transform.Position, eye = feet + Vector3.UnitY * ChestHeight - ahead * ExplorationDistance;

            // Vans and stalls would have to vanish, and what stands beside them would show it.
            wall += !IsInRoom && Host.Physics.Ray(feet + Vector3.UnitY * ChestHeight, -ahead, ExplorationDistance, 1 << Layers.Furniture, out _) ? ForVehicle : 0f;
            if (faced is not { } place)
            {
                return wall;
            }

            float hidden = 1f - Maths.Clamp01(MathF.Abs(Beside(player, place, view)) / Apart), back = Maths.Clamp01(Vector3.Dot(feet - place, ahead));
            Vector3 sight = place + Vector3.UnitY * ChestHeight - eye;
            return wall + hidden + ForBack * back + (Host.Physics.Ray(eye, sight, sight.Length() - 0.5f, Layers.Walls, out _) ? ForWallBetween : 0f);
        }
    }
}
