/*
 * Swaps a closed object for its open look on the first use and reports the find to the quest
 * tracker. Waking sets up the closed state; acting sets _opened, which IsOpen reads to refuse
 * every later use.
 */
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Trackers;

namespace Corvane.Game.Places;

/// <summary>Something hidden that opens once and stays open.</summary>
public sealed class HiddenObjectInteractable : Interactable
{
    public string interactionName = "Mask";

    /// <summary>What quests call it.</summary>
    public string hiddenObjectId = "Mask";
    public SceneObject? closedVisual;
    public SceneObject? openVisual;
    public SceneObject? revealVfx;
    public SoundClip? openSfx;

    [Inject] private FindHiddenObjectTracker _hiddenTracker = null!;
    [Inject] private AudioManager _audio = null!;

    private bool _opened;

    protected override void OnWake()
    {
        // Copied once on waking, so a later change to interactionName doesn't reach objName.
        objName = interactionName;
        closedVisual?.SetActive(true);
        openVisual?.SetActive(false);
        revealVfx?.SetActive(false);
    }

    protected override bool IsOpen() => !_opened && base.IsOpen();

    protected override bool Act()
    {
        // Nothing here sets this back, so the find is reported once per instance.
        _opened = true;
        Close();
        closedVisual?.SetActive(false);
        openVisual?.SetActive(true);
        revealVfx?.SetActive(true);
        if (openSfx != null)
        {
            _audio.PlaySFX(openSfx, 1f);
        }

        // Quests get hiddenObjectId, not the shown name, so the two can differ.
        _hiddenTracker.OnHiddenObjectFound(hiddenObjectId);
        return true;
    }
}
