using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>The end: he lies, sits up, and talks from the ground.</content>
public sealed partial class BossAI
{
    private const float Silence = 2f, LongestRest = 60f;

    private bool _isBeaten;

    /// <summary>Whether he sits there after his fall, and can be talked to.</summary>
    internal bool HasSatUp { get; private set; }

    /// <summary>Whether this is somebody who has lost, and is still here.</summary>
    internal bool IsBeaten(string person) => _isBeaten && PersonId == person;

    protected override void HandleDeath()
    {
        BreakString();
        _patternController?.StopForGood();
        DismissMinions();
        base.HandleDeath();
    }

    /// <summary>Always on his back: that is how he can sit up.</summary>
    private protected override System.Numerics.Vector3 LastFall(HitData hit)
    {
        FaceTarget(hit.Attacker);
        return Transform.Forward;
    }

    private protected override void StayBehind(float fall)
    {
        _isBeaten = true;
        Run(SitUp(fall));
    }

    private IEnumerator SitUp(float fall)
    {
        yield return Wait.Seconds(fall + Silence);
        ClipState? rising = _animationPlayer?.Play(Host.Animation.ClipOf("bondan_sit"), 0.1f, fromStart: true);
        yield return Wait.Seconds(rising?.Length ?? 0f);
        _animationPlayer?.Play(Host.Animation.ClipOf("bondan_floor"), 0.2f);
        HasSatUp = true;

        // The talk that follows brings him along; without one he goes home when nobody looks any more.
        for (float elapsed = 0f; _notices.Running == null && elapsed < LongestRest; elapsed += Time.FrameTime)
        {
            yield return null;
        }

        Object.Destroy();
    }
}
