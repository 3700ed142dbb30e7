/*
 * Finds its button on waking, hands the configured address to the platform at a click, and takes
 * the handler off again on destruction.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Menus;

/// <summary>Opens a web page when its button is clicked.</summary>
public sealed class SocialMediaButton : Component
{
    public string url = "";

    private Button? _button;

    public void OpenUrl()
    {
        // An empty address leaves only a warning, and the platform isn't called.
        if (url.Length == 0)
        {
            Log.Warning($"[SocialMediaButton] '{Name}' has no URL configured.");
            return;
        }

        Host.Platform.OpenLink(url);
    }

    protected override void OnWake()
    {
        _button = Get<Button>();
        _button?.Clicked.Add(OpenUrl);
    }

    protected override void OnDestroy() => _button?.Clicked.Remove(OpenUrl);
}
