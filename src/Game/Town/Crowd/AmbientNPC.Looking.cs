using Corvane.Engine;
using Corvane.Game.Social;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    private Attention? _attention;

    /// <summary>Degrees from straight ahead to which a head turns for a fight.</summary>
    private const float LookingAside = 80f;

    /// <summary>Two who chat look at each other, all who stand far enough off look at a fight, all who are near at what else there is to see, and whoever cowers looks at nobody.</summary>
    private void LookAround()
    {
        if (_attention != null)
        {
            bool isWatching = CurrentState == AmbientNPCState.Scared;
            _attention.IsElsewhere = (isWatching && (_isCowering || _isFleeing)) || _waiter?.IsReading == true;
            _attention.Partner = isWatching ? FighterInSight() : Time.Now < _listensUntil ? _players.PlayerTransform : _spectacle.SeenBy(Transform, LookingAside) is { } spectacle ? spectacle : CurrentState == _claimed?.Activity ? _claimed.PartnerOf(this)?.Transform : _waiter?.Partner ?? FriendToLookAt;
        }
    }

    private Transform? FighterInSight() =>
        _players.PlayerTransform is { } player && Maths.Angle(Maths.Level(player.Position - Transform.Position), Transform.Forward) < LookingAside ? player : null;
}
