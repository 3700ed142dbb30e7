using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Save.Settings;

/// <summary>
/// The player's settings. Each acts at once and is kept on this device as it was chosen; what it acts on takes only
/// values that it can work with.
/// </summary>
public sealed class SettingManager : Component
{
    private const int MusicChannel = 0, EffectsChannel = 1;
    private const float VolumeWhenForgotten = 0.5f;
    private const float UntouchedSensitivity = 20f;

    public int antiAliasing = 4;

    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;

    private float _musicVolume = 1f;
    private float _musicVolumeOriginal = 1f;
    private float _sfxVolume = 1f;
    private float _cameraSensitivity = 5f;
    private float _renderScale = 0.7f;
    private bool _postProcessing = true;
    private bool _ssao = true;
    private int _graphic;
    private int _targetFrameRate = 60;
    private bool _ambientPedestrians = true;
    private bool _censorDialogue;
    private RidingHelp _ridingHelp = RidingHelp.Full;

    public event Action<Language>? OnLanguageChange;

    public Language CurrentLanguage { get; private set; }

    [NotAuthored]
    public float SfxVolume
    {
        get => _sfxVolume;
        set
        {
            _sfxVolume = value;
            _audio.Volume(EffectsChannel, AsVolume(value));
            Host.Preferences.SetFloat("SFX_VOLUME", value);
        }
    }

    [NotAuthored]
    public float MusicVolume
    {
        get => _musicVolume;
        set
        {
            _musicVolume = value;
            _audio.Volume(MusicChannel, AsVolume(value));
            Host.Preferences.SetFloat("MUSIC_VOLUME", value);
        }
    }

    /// <summary>Switched on again, music is as loud as before.</summary>
    [NotAuthored]
    public bool IsMusicOn
    {
        get => _musicVolume > 0f;
        set
        {
            if (!value)
            {
                _musicVolumeOriginal = _musicVolume;
                Host.Preferences.SetFloat("MUSIC_VOLUME_ORIGINAL", _musicVolumeOriginal);
                MusicVolume = 0f;
                return;
            }

            if (!IsMusicOn && _musicVolumeOriginal <= 0f)
            {
                _musicVolumeOriginal = VolumeWhenForgotten;
            }

            MusicVolume = IsMusicOn ? _musicVolume : _musicVolumeOriginal;
        }
    }

    [NotAuthored]
    public float CameraSensitivity
    {
        get => _cameraSensitivity;
        set
        {
            _cameraSensitivity = value;
            TurnCameraAsChosen();
            Host.Preferences.SetFloat("CAMERA_SENSITIVITY", value);
        }
    }

    [NotAuthored]
    public bool PostProcessing
    {
        get => _postProcessing;
        set
        {
            _postProcessing = value;
            Host.Picture.Settings.PostProcessing = value;
            Host.Preferences.SetBool("POST_PROCESSING", value);
        }
    }

    [NotAuthored]
    public bool SSAO
    {
        get => _ssao;
        set
        {
            _ssao = value;
            Host.Picture.Settings.AmbientOcclusion = value;
            Host.Preferences.SetBool("SSAO", value);
        }
    }

    /// <summary>2 shows textures as they are, 1 and 0 halve them once and twice.</summary>
    [NotAuthored]
    public int Graphic
    {
        get => _graphic;
        set
        {
            _graphic = value;
            Host.Picture.Settings.Graphic = value;
            Host.Preferences.SetInt("TextureSampler", value);
        }
    }

    [NotAuthored]
    public float RenderScale
    {
        get => _renderScale;
        set
        {
            _renderScale = value;
            Host.Picture.Settings.RenderScale = value;
            Host.Preferences.SetFloat("RENDER_SCALE", value);
        }
    }

    [NotAuthored]
    public int TargetFrameRate
    {
        get => _targetFrameRate;
        set
        {
            _targetFrameRate = value;
            Host.Picture.Settings.TargetFrameRate = value;
            Host.Preferences.SetInt("TARGET_FPS", value);
        }
    }

    [NotAuthored]
    public bool AmbientPedestrians
    {
        get => _ambientPedestrians;
        set
        {
            _ambientPedestrians = value;
            Host.Preferences.SetBool("AMBIENT_PEDESTRIANS", value);
        }
    }

    [NotAuthored]
    public bool CensorDialogue
    {
        get => _censorDialogue;
        set
        {
            _censorDialogue = value;
            Host.Preferences.SetBool("CENSOR_DIALOGUE", value);
        }
    }

    [NotAuthored]
    public RidingHelp RidingHelp
    {
        get => _ridingHelp;
        set
        {
            _ridingHelp = value;
            Host.Preferences.SetInt("RIDING_HELP", (int)value);
        }
    }

    public void Initialize()
    {
        Log.Info("[SettingManager] Initializing...");
        LoadPreference();
    }

    public void LoadPreference()
    {
        Engine.Storage.Preferences stored = Host.Preferences;
        if (stored.Has("SFX_VOLUME"))
        {
            SfxVolume = stored.GetFloat("SFX_VOLUME");
        }

        MusicVolume = stored.GetFloat("MUSIC_VOLUME", 1f);
        _musicVolumeOriginal = _musicVolume > 0f ? _musicVolume : stored.GetFloat("MUSIC_VOLUME_ORIGINAL", 1f);
        if (stored.Has("LANGUAGE"))
        {
            ChangeLanguage((Language)stored.GetInt("LANGUAGE"));
        }

        antiAliasing = stored.GetInt("AntiAliasing", antiAliasing);
        Graphic = stored.GetInt("TextureSampler", 2);

        // Not written back: 20 stands for "never changed", whatever the device makes of it.
        _cameraSensitivity = stored.GetFloat("CAMERA_SENSITIVITY", UntouchedSensitivity);
        TurnCameraAsChosen();
        SSAO = stored.GetBool("SSAO", true);
        PostProcessing = stored.GetBool("POST_PROCESSING", true);
        RenderScale = stored.GetFloat("RENDER_SCALE", 0.7f);
        TargetFrameRate = stored.GetInt("TARGET_FPS", 60);
        Host.Picture.Settings.AntiAliasing = antiAliasing;
        CensorDialogue = stored.GetBool("CENSOR_DIALOGUE", false);
        AmbientPedestrians = stored.GetBool("AMBIENT_PEDESTRIANS", true);
        RidingHelp = (RidingHelp)Math.Clamp(stored.GetInt("RIDING_HELP", (int)RidingHelp.Full), (int)RidingHelp.Off, (int)RidingHelp.Full);
    }

    public void ChangeLanguage(Language language)
    {
        CurrentLanguage = language;
        if (language is Language.ENGLISH or Language.INDONESIA)
        {
            Host.Texts.SetLanguage((int)language);
            Log.Info($"Changed locale to {Engine.Localisation.Texts.Languages[(int)language]}");
            OnLanguageChange?.Invoke(language);
        }

        Host.Preferences.SetInt("LANGUAGE", (int)language);
    }

    public void IndonesianLanguage() => ChangeLanguage(Language.INDONESIA);

    public void EnglishLanguage() => ChangeLanguage(Language.ENGLISH);

    private void TurnCameraAsChosen()
    {
        if (float.IsFinite(_cameraSensitivity))
        {
            _interface.Actions.CameraSensitivity = _cameraSensitivity;
        }
    }

    private static float AsVolume(float value) => float.IsFinite(value) ? Maths.Clamp01(value) : 1f;
}
