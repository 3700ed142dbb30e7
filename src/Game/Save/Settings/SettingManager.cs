using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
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

    /// <summary>The switch that lets the game choose the picture's settings for this computer.</summary>
    public const string Chosen = "CHOSEN_PICTURE";

    private const string Level = "PICTURE_LEVEL", Quality = "TextureSampler";

    private const string Keys = "KEYS", Overall = "OVERALL_VOLUME", Shaking = "SHAKE";

    /// <summary>How much larger "larger text" is.</summary>
    private const float LargeText = 1.18f;

    /// <summary>What is only on or off, by the names under which it is kept: how it begins, how it is, and what it changes.</summary>
    private static readonly IReadOnlyDictionary<string, Switch> s_switches = new Dictionary<string, Switch>
    {
        [PictureSettings.FullScreenKey] = new(false, static all => all.Host.Picture.Settings.IsFullScreen, static (all, on) => all.Host.Picture.Settings.IsFullScreen = on),
        [Chosen] = new(false, static all => all._isChosen, static (all, on) => all.LetChoose(on)),
        ["SYNC"] = new(false, static all => all.Host.Picture.Settings.VerticalSync, static (all, on) => all.Host.Picture.Settings.VerticalSync = on),
        ["FLASHES"] = new(true, static all => all.Host.Picture.Settings.Flashes, static (all, on) => all.Host.Picture.Settings.Flashes = on),
        ["INVERTED"] = new(false, static all => all._interface.Actions.IsLookInverted, static (all, on) => all._interface.Actions.IsLookInverted = on),
        ["LARGE_TEXT"] = new(false, static all => all._interface.TextSize > 1f, static (all, on) => all._interface.TextSize = on ? LargeText : 1f),
        ["VIBRATION"] = new(true, static all => all.Host.Devices.MayTremble, static (all, on) => all.Host.Devices.MayTremble = on),
        ["HOLD"] = new(false, static all => all.HoldsInsteadOfTapping, static (all, on) => all.HoldsInsteadOfTapping = on),
    };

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
    private bool _isChosen, _isChoosing;
    private RidingHelp _ridingHelp = RidingHelp.Full;

    private readonly record struct Switch(bool Begins, Func<SettingManager, bool> Get, Action<SettingManager, bool> Set);

    public event Action<Language>? OnLanguageChange;

    /// <summary>Raised when the game has chosen the picture's settings.</summary>
    public event Action? PictureChosen;

    /// <summary>A setting that is only on or off.</summary>
    public bool this[string name]
    {
        get => s_switches[name].Get(this);
        set
        {
            s_switches[name].Set(this, value);
            Host.Preferences.SetBool(name, value);
        }
    }

    /// <summary>Whether a held key runs like an ordinary runner who taps.</summary>
    public bool HoldsInsteadOfTapping { get; private set; }

    /// <summary>How loud everything is together; music and effects keep their balance.</summary>
    [NotAuthored]
    public float OverallVolume
    {
        get;
        set
        {
            field = value;
            _audio.Volume(EffectsChannel, AsVolume(_sfxVolume) * AsVolume(value));
            _audio.Volume(MusicChannel, AsVolume(_musicVolume) * AsVolume(value));
            Host.Preferences.SetFloat(Overall, value);
        }
    } = 1f;

    /// <summary>How much of its jolts the picture shows.</summary>
    [NotAuthored]
    public float Shake
    {
        get => Host.Cameras.Shaking;
        set
        {
            Host.Cameras.Shaking = AsVolume(value);
            Host.Preferences.SetFloat(Shaking, value);
        }
    }

    /// <summary>Whether the player leaves quality and resolution to the game.</summary>
    public bool LetsGameChoose => _isChosen;

    /// <summary>Whether the game is to choose the picture's settings and doesn't know yet what this computer can draw.</summary>
    public bool WantsMeasure => _isChosen && !Host.Preferences.Has(Level);

    public Language CurrentLanguage { get; private set; }

    [NotAuthored]
    public float SfxVolume
    {
        get => _sfxVolume;
        set
        {
            _sfxVolume = value;
            _audio.Volume(EffectsChannel, AsVolume(value) * AsVolume(OverallVolume));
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
            _audio.Volume(MusicChannel, AsVolume(value) * AsVolume(OverallVolume));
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
            Host.Preferences.SetInt(Quality, value);
            KeepOwnChoice();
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
            KeepOwnChoice();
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
        if (!stored.Has(Quality))
        {
            // The first start. Whoever has played before keeps what he has.
            stored.SetBool(Chosen, true);
        }

        _isChoosing = true;
        foreach ((string name, Switch one) in s_switches)
        {
            one.Set(this, stored.GetBool(name, one.Begins));
        }

        _interface.Actions.ReadChanges(stored.GetText(Keys));
        Host.Cameras.Shaking = AsVolume(stored.GetFloat(Shaking, 1f));
        if (stored.Has(Overall))
        {
            OverallVolume = stored.GetFloat(Overall);
        }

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
        Graphic = stored.GetInt(Quality, 2);

        // Not written back: 20 stands for "never changed", whatever the device makes of it.
        _cameraSensitivity = stored.GetFloat("CAMERA_SENSITIVITY", UntouchedSensitivity);
        TurnCameraAsChosen();
        SSAO = stored.GetBool("SSAO", true);
        PostProcessing = stored.GetBool("POST_PROCESSING", true);
        RenderScale = stored.GetFloat("RENDER_SCALE", 0.7f);
        _isChoosing = false;
        TargetFrameRate = stored.GetInt("TARGET_FPS", 60);
        Host.Picture.Settings.AntiAliasing = antiAliasing;
        CensorDialogue = stored.GetBool("CENSOR_DIALOGUE", false);
        AmbientPedestrians = stored.GetBool("AMBIENT_PEDESTRIANS", true);
        RidingHelp = (RidingHelp)Math.Clamp(stored.GetInt("RIDING_HELP", (int)RidingHelp.Full), (int)RidingHelp.Off, (int)RidingHelp.Full);
    }

    /// <summary>Chooses the picture's settings for this computer, unless the player has done so himself.</summary>
    /// <param name="milliseconds">What a busy street corner takes here with the window's pixels and everything on.</param>
    public void ChooseFor(double milliseconds)
    {
        Host.Preferences.SetInt(Level, PictureLevel.For(milliseconds));
        Log.Info($"[SettingManager] A busy corner takes {milliseconds:0} ms here: level {Host.Preferences.GetInt(Level)} of the picture.");
        UseLevel();
        PictureChosen?.Invoke();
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

    /// <summary>Keeps the player's own keys and buttons.</summary>
    public void KeepKeys() => Host.Preferences.SetText(Keys, _interface.Actions.WriteChanges());

    public void IndonesianLanguage() => ChangeLanguage(Language.INDONESIA);

    public void EnglishLanguage() => ChangeLanguage(Language.ENGLISH);

    /// <summary>Whoever leaves it to the game again gets what it chose last, and is measured anew: perhaps it is another computer by now.</summary>
    private void LetChoose(bool on)
    {
        _isChosen = on;
        if (on && !_isChoosing)
        {
            UseLevel();
            Host.Preferences.Delete(Level);
        }
    }

    private void UseLevel()
    {
        if (!_isChosen || !Host.Preferences.Has(Level))
        {
            return;
        }

        PictureLevel level = PictureLevel.All[Math.Clamp(Host.Preferences.GetInt(Level), 0, PictureLevel.All.Count - 1)];
        _isChoosing = true;
        (Graphic, RenderScale) = (level.Graphic, level.RenderScale);
        _isChoosing = false;
    }

    /// <summary>What the player has changed stays as he wants it.</summary>
    private void KeepOwnChoice()
    {
        if (_isChosen && !_isChoosing)
        {
            this[Chosen] = false;
        }
    }

    private void TurnCameraAsChosen()
    {
        if (float.IsFinite(_cameraSensitivity))
        {
            _interface.Actions.CameraSensitivity = _cameraSensitivity;
        }
    }

    private static float AsVolume(float value) => float.IsFinite(value) ? Maths.Clamp01(value) : 1f;
}
