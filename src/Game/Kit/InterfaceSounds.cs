/*
 * Turns the interface's sound events into sound effects, listening only while the component is
 * enabled.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Kit;

/// <summary>Gives the interface its sounds of paper, wood and rubber.</summary>
public sealed class InterfaceSounds : Component
{
    [Inject] private UserInterface _interface = null!;
    [Inject] private AudioManager _audio = null!;

    protected override void OnEnable()
    {
        _interface.Sounded += Play;
    }

    protected override void OnDisable()
    {
        // Without this, enabling it again would add a second handler and play each sound twice.
        _interface.Sounded -= Play;
    }

    /// <summary>
    /// Any kind not named here is heard as ui_error.
    /// </summary>
    private void Play(InterfaceSound sound) => _audio.PlaySFX(sound switch
    {
        InterfaceSound.FocusMoved => "ui_move",
        InterfaceSound.ScreenOpened => "ui_open",
        InterfaceSound.ScreenClosed => "ui_close",
        _ => "ui_error",
    });
}
