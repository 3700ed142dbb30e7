using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <content>Some things are sacred, also in the middle of a fight. Whoever waits is thanked, whoever doesn't has the whole hall against him.</content>
public sealed partial class BossAI
{
    private const float OpenAfterNod = 2f, SteadyTime = 10f;

    /// <summary>What he does at each change of phase instead of roaring, and how he thanks for being left in peace.</summary>
    [Authored] private ClipTransition? _ceremony = null;
    [Authored] private ClipTransition? _thanks = null;
    [Authored] private string _applauseSFXKey = "";
    [Authored] private string _booingSFXKey = "";

    private Routine? _holding;
    private double _steadyUntil;

    public bool IsHoldingCeremony => _holding is { IsRunning: true };

    /// <summary>Nothing throws him off, and no blow opens his guard.</summary>
    public bool IsSteady => Time.Now < _steadyUntil;

    private bool HoldsCeremony(int phase)
    {
        if (_ceremony?.Clip is not { } clip || phase < 2)
        {
            return false;
        }

        _holding = Run(Hold(clip));
        return true;
    }

    private void DisturbCeremony()
    {
        if (IsHoldingCeremony)
        {
            _holding!.Stop();
            _steadyUntil = Time.Now + SteadyTime;
            EndPose();
            PlayVoice(_booingSFXKey);
        }
    }

    private IEnumerator Hold(MotionClip clip)
    {
        Gesture(clip);
        yield return Wait.Seconds(clip.TimeOf("nod") ?? clip.Length);
        _holding = null;
        PlayVoice(_applauseSFXKey);
        _attackRecoveryEndTime = Time.Now + OpenAfterNod;
        _attackCooldownTimer = OpenAfterNod;
        yield return Wait.Seconds(clip.Length - (clip.TimeOf("nod") ?? clip.Length));
        if (_thanks?.Clip is { } nod && Body.IsFree && CurrentState == State.Circling)
        {
            Gesture(nod);
        }
    }
}
