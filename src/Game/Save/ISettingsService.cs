/*
 * Names the settings that other code reads and sets one by one. The language differs:
 * CurrentLanguage has no setter, so a change goes through a method, and OnLanguageChange hands a
 * Language to whoever has subscribed.
 */
namespace Corvane.Game.Save;

/// <summary>What the player chose for picture, sound, controls and language.</summary>
public interface ISettingsService
{
    Language CurrentLanguage { get; }

    event Action<Language>? OnLanguageChange;

    void ChangeLanguage(Language language);

    void IndonesianLanguage();

    void EnglishLanguage();

    float SfxVolume { get; set; }

    float MusicVolume { get; set; }

    bool IsMusicOn { get; set; }

    float CameraSensitivity { get; set; }

    bool PostProcessing { get; set; }

    bool SSAO { get; set; }

    int Graphic { get; set; }

    float RenderScale { get; set; }

    int TargetFrameRate { get; set; }

    bool AmbientPedestrians { get; set; }

    bool CensorDialogue { get; set; }
}
