/*
 * Keeps on/off switches as whole numbers; SetBool flushes right after each write, so no separate
 * Flush has to follow.
 */
using Corvane.Engine.Storage;

namespace Corvane.Game.Save.Settings;

/// <summary>Switches among the preferences, stored as 1 and 0.</summary>
public static class PreferenceStoreExtensions
{
    public static void SetBool(this Preferences preferences, string key, bool value)
    {
        preferences.SetInt(key, value ? 1 : 0);
        preferences.Flush();
    }

    /// <summary>
    /// Only a stored 1 reads as on; 2 would be off.
    /// </summary>
    public static bool GetBool(this Preferences preferences, string key, bool otherwise) => preferences.GetInt(key, otherwise ? 1 : 0) == 1;
}
