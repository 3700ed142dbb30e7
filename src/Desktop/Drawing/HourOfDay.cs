/*
 * Blends the game's light for an hour from four mood settings, which the first call loads through
 * a short-lived host and later calls reuse.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Town;

namespace Corvane.Desktop.Drawing;

/// <summary>The game's own light at any hour, for tools that draw the world without playing.</summary>
internal static class HourOfDay
{
    /// <summary>
    /// The order counts: DayLight's Previous and Next index the array loaded from these keys.
    /// </summary>
    private static readonly string[] s_keys = ["light/morning", "light/afternoon", "light/evening", "light/night"];
    /// <summary>
    /// Lazy also keeps an exception from Load, so after a failed first load each later call throws
    /// it again.
    /// </summary>
    private static readonly Lazy<TimeOfDayLightingSettings[]> s_moods = new(Load);

    public static SkyLight LightAt(float hour)
    {
        DayLight day = DayLight.At(hour, DayLight.Peaks, s_moods.Value);
        return day.Blend(s_moods.Value[day.Previous], s_moods.Value[day.Next]);
    }

    private static TimeOfDayLightingSettings[] Load()
    {
        string saves = Directory.CreateTempSubdirectory("corvane-light-").FullName;
        try
        {
            // Disposed on leaving the try block, so before the finally deletes the saves folder it
            // was given.
            using var host = new Host(new HostOptions { ContentFolder = ContentFolder.Find(), SavesFolder = saves, IsDeveloper = true, Assemblies = [typeof(TimeOfDayLightingSettings).Assembly] });
            return Array.ConvertAll(s_keys, key => host.Assets.Get<TimeOfDayLightingSettings>(key) ?? throw new FileNotFoundException($"There is no light '{key}'."));
        }
        finally
        {
            Directory.Delete(saves, true);
        }
    }
}
