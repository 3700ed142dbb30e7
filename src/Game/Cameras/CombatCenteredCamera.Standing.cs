using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself for somebody who stands and doesn't look about: it looks over the shoulder beside which whom he faces is seen, and begins where nothing is in its way.</content>
public sealed partial class CombatCenteredCamera
{
    /// <summary>After a talk it looks for a better view, at most so far aside, in such steps; and by how much that has to be better.</summary>
    private const float Bearable = 0.4f, Better = 0.25f, ForTurn = 0.3f, Farthest = 90f, Step = 15f;

    private const float WithinReach = 4.5f;

    [Inject] private PlacesInReach _placesInReach = null!;

    private float _shoulder, _shoulderVelocity;

    /// <summary>Where the player stands still for so many seconds, the camera steps so far aside within a time: the street gets the picture.</summary>
    public float restsAfter = 0.8f;
    public float restAside = 0.4f;
    public float restTime = 0.8f;

    /// <summary>Over which shoulder it looks depends on where there is something to be seen; nobody notices how it goes over.</summary>
    private void StandBeside()
    {
        const float Least = 0.001f;
        if (_currentMode != CameraMode.ThirdPerson || IsTransitioning || !_player.IsAlive() || _look == null)
        {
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
    }

    /// <summary>Where the view begins after a talk: as near to this as there is room for the camera.</summary>
    internal float FreeView(float yaw) => !IsInCombatMode && _player.IsAlive() ? BetterView(_player, yaw) : yaw;

    /// <summary>Somebody or something right before him that the key is for.</summary>
    private Vector3? Faced(PlayerManager player) =>
        _placesInReach.Offered is { interactionType: not InteractionType.TELEPORT, IsAcross: false } place && Maths.Level(place.LookedAt - player.Transform.Position).Length() is > PlacesInReach.Within and < WithinReach ? place.LookedAt : null;

    /// <summary>How far to the right of the player it lies in a view.</summary>
    private static float Beside(PlayerManager player, Vector3 place, float yaw) =>
        Vector3.Dot(place - player.Transform.Position, Vector3.Transform(Vector3.UnitX, Maths.Turn(yaw)));

    /// <summary>The best view near this one, where this one isn't good enough.</summary>
    private float BetterView(PlayerManager player, float yaw)
    {
        float fault = Fault(yaw), best = yaw, least = fault - Better;
        for (float aside = Step; fault >= Bearable && aside <= Farthest; aside += Step)
        {
            for (int side = -1; side <= 1; side += 2)
            {
                if (Fault(yaw + aside * side) + ForTurn * aside / Farthest is var other && other < least)
                {
                    (best, least) = (yaw + aside * side, other);
                }
            }
        }

        return best;

        // A room's walls give way to the camera; outside vans and stalls would have to vanish, and what stands beside them would show it.
        float Fault(float view)
        {
            const float ForWall = 1.6f, ForVehicle = 0.45f;
            Vector3 chest = player.Transform.Position + Vector3.UnitY * ChestHeight, back = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(view));
            return IsInRoom ? 0f : ForWall * (1f - Maths.Clamp01(_obstacles!.ComputeYawObstructionDistance(view, _baseShoulderOffset.X) / ExplorationDistance))
                + (Host.Physics.Ray(chest, back, ExplorationDistance, 1 << Layers.Furniture, out _) ? ForVehicle : 0f);
        }
    }
}
