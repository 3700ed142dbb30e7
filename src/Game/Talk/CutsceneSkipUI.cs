/*
 * Lets the player stop a stage that has been playing for `showDelay` seconds. The stage's state
 * changes drive it: each one but a pause ends the running wait, hides the panel and, on Playing,
 * starts a new wait.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Talk;

/// <summary>Offers to skip a scene once it has run for a while.</summary>
public sealed class CutsceneSkipUI : Component
{
    private const float FadeTime = 0.3f;

    /// <summary>Found by itself where it isn't set.</summary>
    public TalkStage? cutscene;
    public SceneObject? skipPanel;
    public Button? skipButton;
    public float showDelay = 2f;

    private Routine? _showing;
    private bool _isSkipping;

    [Engine.Content.Callable]
    public void SkipCutscene()
    {
        if (_isSkipping || cutscene == null)
        {
            return;
        }

        // Set before the stop, because a state change raised within that call clears it again
        // through `OnState`.
        _isSkipping = true;
        skipPanel?.SetActive(false);
        cutscene.Stop();
    }

    protected override void OnStart()
    {
        skipPanel?.SetActive(false);
        skipButton?.Clicked.Add(SkipCutscene);
        cutscene ??= World.Find<TalkStage>();
        if (cutscene != null)
        {
            cutscene.StateChanged += OnState;
            // A stage that already plays raised its change before this handler was added.
            OnState(cutscene.State);
        }
    }

    protected override void OnDestroy()
    {
        if (cutscene != null)
        {
            cutscene.StateChanged -= OnState;
        }
    }

    private void OnState(CutsceneState state)
    {
        // A pause leaves panel and wait alone. A wait that runs out meanwhile shows nothing; the
        // next Playing starts it from zero.
        if (state == CutsceneState.Paused)
        {
            return;
        }

        _showing?.Stop();
        skipPanel?.SetActive(false);
        _isSkipping = false;
        if (state == CutsceneState.Playing)
        {
            _showing = Run(Show());
        }
    }

    private IEnumerator Show()
    {
        yield return Wait.UnscaledSeconds(showDelay);
        if (cutscene is { State: CutsceneState.Playing } && !_isSkipping)
        {
            skipPanel?.SetActive(true);
            skipPanel?.Get<Group>()?.FadeTo(1f, FadeTime).From(0f).By(TweenClock.Unscaled);
        }
    }
}
