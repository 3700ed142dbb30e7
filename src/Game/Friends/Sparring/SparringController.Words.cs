using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Talk;

namespace Corvane.Game.Friends.Sparring;

/// <content>What the friend says about it. Whoever has lost talks from the ground.</content>
public sealed partial class SparringController
{
    private const string OnTheGround = "bondan_floor";

    private string _words = "";

    private Talks Talks => _host.Services.Resolve<Talks>()!;

    /// <returns>False if he has nothing to say.</returns>
    private bool Speak(string who, Transform? body, SparringOutcome? outcome, Action ended)
    {
        string word = _words + (outcome == SparringOutcome.Win ? "_won" : "_lost");
        if (outcome is not (SparringOutcome.Win or SparringOutcome.Loss) || !body.IsAlive() || Talks.Find(word) == null)
        {
            return false;
        }

        MeetOnTheGround(body);
        _host.Routines.Run(null, SpeakFromTheGround(who, body, word, outcome == SparringOutcome.Win, ended));
        return true;
    }

    private IEnumerator SpeakFromTheGround(string who, Transform body, string word, bool hasLost, Action ended)
    {
        // He may still be on his way back from where he fell, and the pictures would look for his head there.
        Player?.Get<Ragdoll>()?.End(0f);
        var sitting = new ClipTransition(_host.Animation.ClipOf(OnTheGround), 0f);
        if (hasLost)
        {
            body.Object.Get<ClipPlayer>()?.Play(sitting);
        }
        else
        {
            Player?.SetExternalAnimationActive(true);
            Player?.Get<ClipPlayer>()?.Play(sitting);
        }

        // The pictures are measured by where the heads are.
        yield return null;
        yield return null;
        Talks.Start(word, _ =>
        {
            if (!hasLost)
            {
                Player?.SetExternalAnimationActive(false);
                Player?.ForceIdleAnimation(0f);
            }

            ended();
        }, new Dictionary<string, Transform> { [who] = body });
    }
}
