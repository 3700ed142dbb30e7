using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Kit;

/// <summary>Plays a sound whenever the button or switch beside it is pressed, also after its screen has cleared all listeners.</summary>
public sealed class UIButtonClick : Component
{
    public string clickSoundName = "ButtonClick";

    [Inject] private AudioManager _audio = null!;

    private Listeners? _presses;

    [Callable]
    public void PlayClickSound() => _audio.PlaySFX(clickSoundName);

    protected override void OnWake()
    {
        _presses = Get<Button>()?.Sounded ?? Get<Toggle>()?.Sounded;
        _presses?.Add(PlayClickSound);
    }

    protected override void OnDestroy() => _presses?.Remove(PlayClickSound);
}
