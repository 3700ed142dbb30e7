using System.Collections;
using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>
/// Opens and closes the screens over the town. Each is a scene of its own under one of these names, only one of them comes or goes at
/// a time, and whoever travels leaves them all.
/// </summary>
public sealed class Screens(Host host, GameManager game)
{
    public const string Backpack = "Backpack", Barber = "Barber", Boards = "Leaderboard", Boutique = "Boutique", Characters = "CharacterSelection", Counter = "Item Shop",
        Exam = "Exam", Fridge = "Fridge", Kiosk = "Shop", Motorcycles = "Motorcycle Shop", Party = "Party", Quests = "Quest", Schools = "Schools", Settings = "Settings",
        Songs = "RhythmGame", Styles = "StyleTree", Wardrobe = "Wardrobe";

    private readonly Dictionary<string, object> _pages = [];

    /// <summary>A screen that stands in the place of another, and with which page that one comes back.</summary>
    private (string Screen, string Before, object? Page)? _visit;
    private string _coming = "";

    /// <summary>Whether it is there or on its way.</summary>
    public bool IsOpen(string screen) => host.World.GetScene(screen) != null || host.World.IsLoading(screen);

    /// <summary>Whether the player hasn't left it: it is there, or what he looks at in its place.</summary>
    public bool IsStanding(string screen) => IsOpen(screen) || _coming == screen || (_visit is { } visit && visit.Before == screen && (IsOpen(visit.Screen) || _coming == visit.Screen));

    /// <summary>Opens a screen unless it is open, or something else is on its way.</summary>
    /// <param name="page">What it shows first; the screen finds it with <see cref="PageOf"/>.</param>
    public void Open(string screen, object? page = null)
    {
        if (IsOpen(screen) || game.IsSwitching)
        {
            return;
        }

        _visit = _coming == screen ? _visit : null;
        if (page == null)
        {
            _pages.Remove(screen);
        }
        else
        {
            _pages[screen] = page;
        }

        game.OpenScreen(screen);
    }

    public void Close(string screen)
    {
        if (!IsOpen(screen))
        {
            return;
        }

        if (_visit is { } visit && visit.Screen == screen)
        {
            _visit = null;
            Replace(screen, visit.Before, visit.Page);
        }
        else
        {
            game.CloseScreen(screen);
        }
    }

    /// <summary>Opens a screen in the place of another, which is there again when the player leaves it.</summary>
    /// <param name="pageBefore">What the other shows when it comes back.</param>
    public void Visit(string screen, object? page, string before, object? pageBefore)
    {
        _visit = (screen, before, pageBefore);
        Replace(before, screen, page);
    }

    private void Replace(string screen, string next, object? page)
    {
        _coming = next;
        game.CloseScreen(screen);
        host.Routines.Run(null, OpenWhenFree());

        IEnumerator OpenWhenFree()
        {
            while (game.IsSwitching)
            {
                yield return null;
            }

            Open(next, page);
            _coming = "";
        }
    }

    /// <summary>What the screen was opened with, unless that was something else.</summary>
    public T? PageOf<T>(string screen) => _pages.GetValueOrDefault(screen) is T page ? page : default;
}
