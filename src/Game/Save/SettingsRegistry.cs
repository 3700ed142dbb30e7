namespace Corvane.Game.Save;

/// <summary>Stands before the settings: fixed defaults while there are none, and no early subscriptions.</summary>
public sealed class SettingsRegistry : ISettingsService
{
    private ISettingsService? _activeSettingsService;

    public event Action<Language>? OnLanguageChange
    {
        add
        {
            if (_activeSettingsService != null)
            {
                _activeSettingsService.OnLanguageChange += value;
            }
        }

        remove
        {
            if (_activeSettingsService != null)
            {
                _activeSettingsService.OnLanguageChange -= value;
            }
        }
    }

    public Language CurrentLanguage => _activeSettingsService?.CurrentLanguage ?? Language.ENGLISH;

    public float SfxVolume
    {
        get => _activeSettingsService?.SfxVolume ?? 1f;
        set => With(service => service.SfxVolume = value);
    }

    public float MusicVolume
    {
        get => _activeSettingsService?.MusicVolume ?? 1f;
        set => With(service => service.MusicVolume = value);
    }

    public bool IsMusicOn
    {
        get => _activeSettingsService?.IsMusicOn ?? true;
        set => With(service => service.IsMusicOn = value);
    }

    public float CameraSensitivity
    {
        get => _activeSettingsService?.CameraSensitivity ?? 5f;
        set => With(service => service.CameraSensitivity = value);
    }

    public bool PostProcessing
    {
        get => _activeSettingsService?.PostProcessing ?? true;
        set => With(service => service.PostProcessing = value);
    }

    public bool SSAO
    {
        get => _activeSettingsService?.SSAO ?? true;
        set => With(service => service.SSAO = value);
    }

    public int Graphic
    {
        get => _activeSettingsService?.Graphic ?? 0;
        set => With(service => service.Graphic = value);
    }

    public float RenderScale
    {
        get => _activeSettingsService?.RenderScale ?? 0.7f;
        set => With(service => service.RenderScale = value);
    }

    public int TargetFrameRate
    {
        get => _activeSettingsService?.TargetFrameRate ?? 60;
        set => With(service => service.TargetFrameRate = value);
    }

    public bool AmbientPedestrians
    {
        get => _activeSettingsService?.AmbientPedestrians ?? true;
        set => With(service => service.AmbientPedestrians = value);
    }

    public bool CensorDialogue
    {
        get => _activeSettingsService?.CensorDialogue ?? false;
        set => With(service => service.CensorDialogue = value);
    }

    public void RegisterImplementation(ISettingsService service) => _activeSettingsService = service;

    public void ChangeLanguage(Language language) => _activeSettingsService?.ChangeLanguage(language);

    public void IndonesianLanguage() => _activeSettingsService?.IndonesianLanguage();

    public void EnglishLanguage() => _activeSettingsService?.EnglishLanguage();

    private void With(Action<ISettingsService> change)
    {
        if (_activeSettingsService != null)
        {
            change(_activeSettingsService);
        }
    }
}
