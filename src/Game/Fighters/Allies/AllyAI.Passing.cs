using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Fighters.Allies;

/// <content>Between a table and a wall a friend stands in the only way out. Whoever walks into him for a moment gets by.</content>
public sealed partial class AllyAI
{
    /// <summary>So near they touch, and so far apart they are past each other.</summary>
    private const float Touching = 0.8f;

    private const float PushTime = 0.3f, LeastPass = 0.4f;

    private float _pushedFor;
    private SceneObject? _letBy;
    private double _letBySince;

    private void LetPlayerBy()
    {
        bool isNear = Player is { } player && Maths.Level(player.Position - Transform.Position).Length() < Touching;
        if (_letBy != null)
        {
            // Whoever stops halfway is parted from him again.
            if (!isNear || (PlayerSpeed < LeastStep && Time.Now - _letBySince > LeastPass))
            {
                StandInTheWay();
            }

            return;
        }

        bool isPushed = isNear && TargetEnemy == null && Player!.Object.Get<CharacterBody>() is { TouchedSide: true };
        _pushedFor = isPushed ? _pushedFor + Time.FrameTime : 0f;
        if (_pushedFor > PushTime && _characterController != null)
        {
            (_pushedFor, _letBy, _letBySince) = (0f, Player!.Object, Time.Now);
            Host.Physics.Ignore(_characterController, _letBy);
        }
    }

    private void StandInTheWay()
    {
        if (_letBy.IsAlive() && _characterController.IsAlive())
        {
            Host.Physics.Ignore(_characterController, _letBy, false);
        }

        _letBy = null;
    }
}
