using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Player;

namespace Corvane.Game.Core.Audio;

/// <summary>
/// Puts the game's ears on the player's head, turned like the camera, so that left is left on the screen. Where nobody is
/// to be played, the camera listens: from there, half a fight would be too far away.
/// </summary>
[StepOrder(Late = 1000)]
public sealed class PlayerEars : Component
{
    public float headHeight = 1.5f;

    [Inject] private PlayerRegistry _playerRegistry = null!;

    protected override void OnWake() => Object.Add<SoundListener>();

    protected override void OnLateFrame()
    {
        if (Host.Cameras.Main is { } camera)
        {
            Vector3? head = _playerRegistry.PlayerTransform?.Position + Vector3.UnitY * headHeight;
            Transform.Place(head ?? camera.Transform.Position, camera.Transform.Rotation);
        }
    }
}
