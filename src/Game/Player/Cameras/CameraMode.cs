/*
 * Names two camera modes; a field nobody sets holds ThirdPerson, being zero.
 */
namespace Corvane.Game.Player.Cameras;

public enum CameraMode
{
    ThirdPerson = 0,
    CombatCentric = 1,
}
