namespace Corvane.Engine;

/// <summary>What the computer around the game offers. Whoever opens the window fills it in.</summary>
public sealed class Platform(Log log)
{
    /// <summary>How many pictures a second the display shows.</summary>
    public int DisplayRate { get; set; } = 60;

    /// <summary>Whether there is only a screen to touch: no keyboard, until somebody presses a key.</summary>
    public bool HasOnlyFingers { get; set; }

    /// <summary>Shows a page in the player's browser; without a window nobody does.</summary>
    public Action<Uri>? PageOpener { get; set; }

    /// <summary>Opens a page of the web. Addresses of anything else, like files and programs, are refused.</summary>
    public bool OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out Uri? page) || (page.Scheme != Uri.UriSchemeHttps && page.Scheme != Uri.UriSchemeHttp))
        {
            log.Warning($"[Platform] '{address}' is no address of a web page.");
            return false;
        }

        try
        {
            PageOpener?.Invoke(page);
            return PageOpener != null;
        }
        catch (Exception problem) when (problem is System.ComponentModel.Win32Exception or InvalidOperationException or PlatformNotSupportedException or IOException)
        {
            log.Warning($"[Platform] '{page}' can't be opened: {problem.Message}");
            return false;
        }
    }
}
