using Corvane.Engine;
using Corvane.Game.Kit;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Display;

/// <summary>Saves for a menu, and says how it went once that is known.</summary>
internal static class SaveNotice
{
    public static async void SaveAndTell(Host host, SaveSystemManager? saves, UIRegistry? screens, int slot)
    {
        SaveResult result = saves == null ? default : await saves.SaveGameAsync(slot);
        screens?.ShowMessageDialog(host.Texts.Get(result.IsSaved ? "GAME_SAVED" : result.ReasonKey ?? SaveTexts.Failed), null);
    }
}
