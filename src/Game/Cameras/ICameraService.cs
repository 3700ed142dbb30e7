using Corvane.Engine;

namespace Corvane.Game.Cameras;

/// <summary>Takes the camera to somebody for a while, and back.</summary>
public interface ICameraService
{
    void PushCombatMode(Transform? focus);

    void PopCombatMode();
}
