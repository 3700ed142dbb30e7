/*
 * Plays one authored clip, or a variation of it, on a ClipPlayer and can lend the body to other
 * code. Play picks the motion and remembers it in _shown, which Stop and SetLooping use to find
 * what is running. Suspend stops and disables the component, and its caller hands the result to
 * GoOn to start the pose again.
 */
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Social;

namespace Corvane.Game.Talk;

/// <summary>Keeps somebody's pose going. Whoever wants his body for a while suspends it, and lets it go on afterwards.</summary>
public sealed class SimpleClipPlayer : Component
{
    [Engine.Content.Authored] private ClipPlayer? _clipPlayback = null;
    [Engine.Content.Authored] private ClipTransition? _animationClip = null;
    [Engine.Content.Authored] private bool _playOnEnable = true;
    [Engine.Content.Authored] private bool _isLooping = true;

    /// <summary>
    /// The motion last chosen by Play, which may differ from the authored one. It outlasts
    /// SetAnimationClip, so Stop still finds the old pose after the clip was exchanged.
    /// </summary>
    private IMotion? _shown;

    public void Play()
    {
        if (_animationClip?.Motion == null)
        {
            Log.Warning($"[SimpleClipPlayer] The animation clip is missing on '{Name}'.");
            return;
        }

        if (Clips is not { } clips)
        {
            return;
        }

        _shown = _animationClip.Clip is { } clip ? Stances.Vary(Host, clips, clip) : _animationClip.Motion;
        // An unvaried motion plays through its own transition; a variation takes over only the
        // fade.
        if ((_shown == _animationClip.Motion ? clips.Play(_animationClip) : clips.Play(_shown, _animationClip.Fade)) is { } state)
        {
            state.IsLooping = _isLooping;
        }
    }

    public void Stop()
    {
        // Stop clears the whole body layer, so it does so only while this pose is playing, not
        // somebody else's motion.
        if ((_shown ?? _animationClip?.Motion) is { } motion && Clips is { } clips && clips.IsPlaying(motion))
        {
            clips.Layers[ClipPlayer.BodyLayer].Stop();
        }
    }

    /// <summary>For the next time it plays.</summary>
    public void SetAnimationClip(ClipTransition? clip) => _animationClip = clip;

    public void SetLooping(bool loop)
    {
        _isLooping = loop;
        if ((_shown ?? _animationClip?.Motion) is { } motion && Clips is { } clips && clips.IsPlaying(motion))
        {
            clips.StateOf(motion).IsLooping = loop;
        }
    }

    /// <summary>Takes the body from whoever keeps it moving; null where nobody does, or somebody else has taken it.</summary>
    internal static SimpleClipPlayer? Suspend(ClipPlayer clips)
    {
        // Being disabled is the mark of a taken body, so a second caller gets null.
        if ((clips.GetBelow<SimpleClipPlayer>() ?? clips.GetAbove<SimpleClipPlayer>()) is not { Enabled: true } player)
        {
            return null;
        }

        player.Stop();
        player.Enabled = false;
        return player;
    }

    internal static void GoOn(SimpleClipPlayer? player)
    {
        if (player is { IsDestroyed: false })
        {
            player.Enabled = true;
            // OnEnable plays only with _playOnEnable set, so the pose is started here in either
            // case.
            player.Play();
        }
    }

    protected override void OnEnable()
    {
        if (_playOnEnable && _animationClip != null)
        {
            Play();
        }
    }

    protected override void OnDisable() => Stop();

    private ClipPlayer? Clips => _clipPlayback ??= Get<ClipPlayer>();
}
