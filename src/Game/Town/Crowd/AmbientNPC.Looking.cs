using Corvane.Game.Social;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    private Attention? _attention;

    /// <summary>Two who chat look at each other, and whoever cowers looks at nobody.</summary>
    private void LookAround()
    {
        if (_attention != null)
        {
            _attention.IsElsewhere = CurrentState == AmbientNPCState.Scared;
            _attention.Partner = CurrentState == _claimed?.Activity ? _claimed.PartnerOf(this)?.Transform : null;
        }
    }
}
