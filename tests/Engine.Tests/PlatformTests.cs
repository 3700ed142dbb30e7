/*
 * Checks which addresses OpenLink hands to the PageOpener: web pages arrive in normalised form,
 * while other schemes, paths, options and empty text are refused with false.
 */
namespace Corvane.Engine.Tests;

public sealed class PlatformTests
{
    [Theory]
    [InlineData("https://example.org/a page?b=\"c\"", "https://example.org/a%20page?b=%22c%22")]
    [InlineData("HTTP://example.org", "http://example.org/")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("/usr/bin/true", null)]
    [InlineData("javascript:alert(1)", null)]
    [InlineData("--help", null)]
    [InlineData("", null)]
    public void OnlyPagesOfTheWebAreOpened(string address, string? opened)
    {
        using var game = new TestGame();
        string? seen = null;
        // Without an opener even a good address gives false.
        Assert.False(game.Host.Platform.OpenLink("https://example.org"), "Nobody is there to open it.");
        game.Host.Platform.PageOpener = page => seen = page.AbsoluteUri;
        Assert.Equal(opened != null, game.Host.Platform.OpenLink(address));
        Assert.Equal(opened, seen);
        // An exception from the opener must come back as false and not reach the caller.
        game.Host.Platform.PageOpener = static _ => throw new InvalidOperationException("no browser");
        Assert.False(game.Host.Platform.OpenLink(address));
    }
}
