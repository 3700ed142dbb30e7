using System.Diagnostics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Keeps pictures coming in time. At the first start it finds out behind the menu what this computer can draw, and later it
/// lets the world be drawn a little coarser while too much goes on for a computer without a graphics card.
/// </summary>
internal sealed class Pace(Host host)
{
    private readonly SettingManager _settings = host.Services.Resolve<SettingManager>()!;
    private readonly GameManager _game = host.Services.Resolve<GameManager>()!;
    private readonly DrawnShare _share = new();
    private readonly CornerTime _corner = new();
    private long _begun;

    /// <summary>How much of the world's pixels along one side is drawn.</summary>
    public float Share => _share.Now;

    /// <summary>The most that it will become.</summary>
    public float MostShare => _share.Most;

    /// <summary>Whether the game chose less than the finest picture, and it still may come late when much goes on.</summary>
    public bool IsHurried => Card.Pictures == 1 && _settings.LetsGameChoose && host.Picture.Settings.Scale < 1f;

    public void Begin()
    {
        _begun = Stopwatch.GetTimestamp();

        // Where the game has chosen, there may be time for more pixels than it dared.
        _share.Most = Card.Pictures == 1 && _settings.LetsGameChoose ? MathF.Max(1f, 1f / host.Picture.Settings.Scale) : 1f;
    }

    /// <summary>Draws the street behind the menu, which is still otherwise, as long as nobody knows how long that takes here.</summary>
    public void Measure(GameWindow window)
    {
        if (!_settings.WantsMeasure || _game is not { IsLoading: false, CurrentScene.IsMainMenu: true })
        {
            return;
        }

        if (_corner.Note(window.MeasureHidden()) is { } milliseconds)
        {
            _settings.ChooseFor(milliseconds);
        }
    }

    /// <summary>To be called when a picture is shown.</summary>
    public void End()
    {
        const double Sixtieth = 1000.0 / 60.0;
        if (Card.Pictures > 1 || _game is not { IsLoading: false, CurrentScene.IsMainMenu: false })
        {
            _share.Restart();
            return;
        }

        _share.Note(Stopwatch.GetElapsedTime(_begun).TotalMilliseconds, Math.Max(Sixtieth, 1000.0 / host.Picture.Settings.FrameRate));
    }
}
