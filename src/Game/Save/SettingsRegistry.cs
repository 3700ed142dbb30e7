/*
 * Forwards reads and changes of the settings to the connected Service. Without one, reads give a
 * fixed default and changes are dropped, not kept for later. Language changes come back the other
 * way: Connect hooks TellLanguage to the service's event, and TellLanguage raises the registry's
 * own. Listeners here therefore stay subscribed when the service changes.
 */
using Corvane.Game.Core;

namespace Corvane.Game.Save;

/// <summary>Stands before the settings: fixed defaults while there are none.</summary>
public sealed class SettingsRegistry : Registry<ISettingsService>, ISettingsService
{
    public event Action<Language>? OnLanguageChange;

    public Language CurrentLanguage => Service?.CurrentLanguage ?? Language.ENGLISH;

    public float SfxVolume
    {
        get => Service?.SfxVolume ?? 1f;
        set => With(service => service.SfxVolume = value);
    }

    public float MusicVolume
    {
        get => Service?.MusicVolume ?? 1f;
        set => With(service => service.MusicVolume = value);
    }

    public bool IsMusicOn
    {
        get => Service?.IsMusicOn ?? true;
        set => With(service => service.IsMusicOn = value);
    }

    public float CameraSensitivity
    {
        // 5 and not the 20 that SettingManager loads when nothing is stored; it equals that
        // class's field before loading.
        get => Service?.CameraSensitivity ?? 5f;
        set => With(service => service.CameraSensitivity = value);
    }

    public bool PostProcessing
    {
        get => Service?.PostProcessing ?? true;
        set => With(service => service.PostProcessing = value);
    }

    public bool SSAO
    {
        get => Service?.SSAO ?? true;
        set => With(service => service.SSAO = value);
    }

    public int Graphic
    {
        // 0 is also where SettingManager's field starts, before loading puts 2 there if nothing is
        // stored.
        get => Service?.Graphic ?? 0;
        set => With(service => service.Graphic = value);
    }

    public float RenderScale
    {
        get => Service?.RenderScale ?? 0.7f;
        set => With(service => service.RenderScale = value);
    }

    public int TargetFrameRate
    {
        get => Service?.TargetFrameRate ?? 60;
        set => With(service => service.TargetFrameRate = value);
    }

    public bool AmbientPedestrians
    {
        get => Service?.AmbientPedestrians ?? true;
        set => With(service => service.AmbientPedestrians = value);
    }

    public bool CensorDialogue
    {
        get => Service?.CensorDialogue ?? false;
        set => With(service => service.CensorDialogue = value);
    }

    public void ChangeLanguage(Language language) => Service?.ChangeLanguage(language);

    public void IndonesianLanguage() => Service?.IndonesianLanguage();

    public void EnglishLanguage() => Service?.EnglishLanguage();

    /// <summary>
    /// Runs the change only if a service is there. Setting RenderScale to 1 without one does
    /// nothing, and the next read still gives 0.7.
    /// </summary>
    private void With(Action<ISettingsService> change)
    {
        if (Service != null)
        {
            change(Service);
        }
    }

    /// <summary>
    /// Must mirror Disconnect: a handler left on an old service would go on raising language
    /// changes here.
    /// </summary>
    protected override void Connect(ISettingsService service)
    {
        service.OnLanguageChange += TellLanguage;
    }

    protected override void Disconnect(ISettingsService service)
    {
        service.OnLanguageChange -= TellLanguage;
    }

    private void TellLanguage(Language language) => OnLanguageChange?.Invoke(language);
}
