using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Game.Fighters.Bosses;

/// <content>Some things are sacred, also in the middle of a fight. Whoever waits is thanked, whoever doesn't has the whole hall against him.</content>
public sealed partial class BossAI
{
    private const float OpenAfterNod = 2f, SteadyTime = 6f;

    private const string Bow = "bow_polite";

    /// <summary>So long nobody can know yet that he has stopped; then somebody says so.</summary>
    private const float Grace = 1f;

    /// <summary>What he does at each change of phase instead of roaring, and how he thanks for being left in peace.</summary>
    [Authored] private ClipTransition? _ceremony = null;
    [Authored] private ClipTransition? _thanks = null;
    [Authored] private string _applauseSFXKey = "";
    [Authored] private string _booingSFXKey = "";

    [Inject] private UserInterface _interface = null!;

    private Routine? _holding;
    private double _steadyUntil, _heldSince;

    /// <summary>Something that others remark on: "phase65", a blow of his, or what becomes of his ceremony.</summary>
    public event Action<string>? OnMoment;

    /// <summary>How much he has used up of what he brought.</summary>
    [NotAuthored]
    public int Spent
    {
        get => _habit?.Spent ?? 0;
        set
        {
            if (_habit != null)
            {
                _habit.Spent = value;
            }
        }
    }

    public bool IsHoldingCeremony => _holding is { IsRunning: true };

    /// <summary>Nothing throws him off, and no blow opens his guard.</summary>
    public bool IsSteady => Time.Now < _steadyUntil;

    internal void Tell(string moment) => OnMoment?.Invoke(moment);

    private bool HoldsCeremony(int phase)
    {
        if (_ceremony?.Clip is not { } clip || phase < 2)
        {
            return false;
        }

        _heldSince = Time.Now;
        _holding = Run(Hold(clip));
        return true;
    }

    private void DisturbCeremony(Transform? attacker)
    {
        if (IsHoldingCeremony && attacker == PlayerTarget && Time.Now - _heldSince > Grace)
        {
            _holding!.Stop();
            _steadyUntil = Time.Now + SteadyTime;
            EndPose();
            PlayVoice(_booingSFXKey);
            OnMoment?.Invoke("disturbed");
        }
    }

    /// <summary>Somebody has told him to put his fists down. In a leader's fight he can't leave; he can show that he has heard it.</summary>
    private IEnumerator LetPlayerBow()
    {
        if (_players.PlayerManager?.Animator?.Playback is not { } body || Host.Animation.ClipOf(Bow) is not { } bow)
        {
            yield break;
        }

        body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
        body.Play(bow, 0.1f, ClipPlayer.StoryLayer, true);
        OnMoment?.Invoke("bowed");
        yield return Wait.Seconds(bow.Length);
        if (body.IsAlive())
        {
            body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
        }
    }

    private IEnumerator Hold(MotionClip clip)
    {
        Gesture(clip);
        OnMoment?.Invoke("ceremony");
        yield return Wait.Seconds(Grace);
        OnMoment?.Invoke("respect");
        bool hasBowed = false;
        for (double nodsAt = Time.Now + (clip.TimeOf("nod") ?? clip.Length) - Grace; Time.Now < nodsAt;)
        {
            if (!hasBowed && _interface.Actions[Actions.Player]["ToggleCombatMode"].WasPressed)
            {
                hasBowed = true;
                Run(LetPlayerBow());
            }

            yield return null;
        }

        _holding = null;
        OnMoment?.Invoke("thanks");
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
