using System.Collections;
using Corvane.Engine;

namespace Corvane.Game.Kit;

/// <summary>Tells whoever has opened a screen when the player has left it, so that "back" leads to where he was.</summary>
internal static class WayBack
{
    private const double LongestOpening = 5.0;

    /// <param name="left">Hears whether the screen has opened at all.</param>
    public static Routine From(Host host, Func<bool> isOpen, Action<bool> left) => host.Routines.Run(host, Wait(host, isOpen, left));

    private static IEnumerator Wait(Host host, Func<bool> isOpen, Action<bool> left)
    {
        for (double latest = host.Time.RealNow + LongestOpening; !isOpen();)
        {
            if (host.Time.RealNow > latest)
            {
                left(false);
                yield break;
            }

            yield return null;
        }

        while (isOpen())
        {
            yield return null;
        }

        // The screen gives the time back while it goes.
        yield return null;
        left(true);
    }
}
