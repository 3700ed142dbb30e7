/*
 * Names two camera modes; an unset value is ThirdPerson, being zero.
 */
namespace Corvane.Game.Cameras;

public enum CameraMode
{
    ThirdPerson = 0,
    CombatCentric = 1,
}
