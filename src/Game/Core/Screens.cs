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

    /// <summary>Whether it is there or on its way.</summary>
    public bool IsOpen(string screen) => host.World.GetScene(screen) != null || host.World.IsLoading(screen);

    /// <summary>Opens a screen unless it is open, or something else is on its way.</summary>
    /// <param name="page">What it shows first; the screen finds it with <see cref="PageOf"/>.</param>
    public void Open(string screen, object? page = null)
    {
        if (IsOpen(screen) || game.IsSwitching)
        {
            return;
        }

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
        if (IsOpen(screen))
        {
            game.CloseScreen(screen);
        }
    }

    /// <summary>Opens a screen in the place of another.</summary>
    public void Replace(string screen, string next, object? page = null)
    {
        Close(screen);
        host.Routines.Run(null, OpenWhenFree());

        IEnumerator OpenWhenFree()
        {
            while (game.IsSwitching)
            {
                yield return null;
            }

            Open(next, page);
        }
    }

    /// <summary>What the screen was opened with, unless that was something else.</summary>
    public T? PageOf<T>(string screen) => _pages.GetValueOrDefault(screen) is T page ? page : default;
}
