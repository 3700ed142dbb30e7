/*
 * Connects the controls of the settings screen with SettingManager in both directions. OnWake
 * wires the controls, and a change to one runs through Change, which writes the setting and then
 * shows the picture settings anew. OnEnable pauses the game, subscribes and loads the values;
 * OnDisable unsubscribes, flushes the preferences and lets the game run on. Values are shown
 * through SetSilently, so showing one doesn't count as a change by the player. Rows of toggles
 * work by position: a toggle's index is the choice it stands for.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.UI.Menus;

/// <summary>Edits the settings of this device. Every control acts at once, and the game stands still meanwhile.</summary>
public sealed class SettingsUI : Component
{
    /// <summary>
    /// Runs parallel to renderScaleToggles: the toggle at index 1 writes 0.7. A toggle beyond the
    /// last step would fail with an index out of range when turned on, so both must grow together.
    /// </summary>
    private static readonly float[] s_scales = [0.5f, 0.7f, 1f];
    private static readonly int[] s_frameRates = [30, 60];

    public Button? backBtn;
    public Tabs? tabs;

    /// <summary>Low, middle, high.</summary>
    public List<Toggle> graphicToggles = [];

    /// <summary>0.5, 0.7 and 1.</summary>
    public List<Toggle> renderScaleToggles = [];

    /// <summary>30 and 60.</summary>
    public List<Toggle> fpsToggles = [];

    /// <summary>In the order of the languages.</summary>
    public List<Toggle> languageToggles = [];

    /// <summary>Off, corners, full.</summary>
    public List<Toggle> ridingHelpToggles = [];

    public Toggle? ssaoToggle;
    public Toggle? postProcessingToggle;
    public Toggle? pedestrianToggle;
    public Toggle? musicToggle;
    public Toggle? censorDialogueToggle;
    public Slider? cameraSensitivitySlider;
    public Slider? musicVolumeSlider;
    public Slider? sfxVolumeSlider;
    public Slider? overallVolumeSlider;
    public Slider? shakeSlider;

    /// <summary>What is only on or off, each with the name of its setting.</summary>
    public List<Toggle> switches = [];
    /// <summary>
    /// Paired with switches by index, so it needs at least as many names as there are switches;
    /// OnWake and ShowPicture both read it that way.
    /// </summary>
    public List<string> switchNames = [];

    /// <summary>Hangs every action where it was at first.</summary>
    public Button? restoreKeysButton;

    [Inject] private SettingManager _settings = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>Shows every setting as it is. Nothing is written back by that.</summary>
    public void LoadCurrentSettings()
    {
        SettingManager settings = _settings;
        ShowPicture();
        UpdateFpsToggles(settings.TargetFrameRate);
        UpdateLanguageToggles((int)settings.CurrentLanguage);
        Choose(ridingHelpToggles, (int)settings.RidingHelp);
        ssaoToggle?.SetSilently(settings.SSAO);
        postProcessingToggle?.SetSilently(settings.PostProcessing);
        pedestrianToggle?.SetSilently(settings.AmbientPedestrians);
        musicToggle?.SetSilently(settings.IsMusicOn);
        censorDialogueToggle?.SetSilently(settings.CensorDialogue);
        cameraSensitivitySlider?.SetSilently(ShownSensitivity(settings.CameraSensitivity));
        musicVolumeSlider?.SetSilently(settings.MusicVolume);
        sfxVolumeSlider?.SetSilently(settings.SfxVolume);
        overallVolumeSlider?.SetSilently(settings.OverallVolume);
        shakeSlider?.SetSilently(settings.Shake);
    }

    public void SwitchTab(int index) => tabs?.Choose(index);

    public void UpdateGraphicToggles(int quality) => Choose(graphicToggles, quality);

    /// <summary>
    /// A rate outside the list, such as 45, gives -1, and Choose then turns the whole row off.
    /// </summary>
    public void UpdateFpsToggles(int fps) => Choose(fpsToggles, Array.IndexOf(s_frameRates, fps));

    public void UpdateLanguageToggles(int language) => Choose(languageToggles, language);

    /// <summary>A stored scale may differ from its step by rounding; one between the steps chooses none.</summary>
    public void UpdateRenderScaleToggles(float scale) => Choose(renderScaleToggles, Array.FindIndex(s_scales, step => IsSame(step, scale)));

    protected override void OnWake()
    {
        if (cameraSensitivitySlider != null)
        {
            (cameraSensitivitySlider.Most, cameraSensitivitySlider.Least) = (10f, 0.1f);
        }

        WireChoices(graphicToggles, (settings, at) => settings.Graphic = at);
        WireChoices(renderScaleToggles, (settings, at) => settings.RenderScale = s_scales[at]);
        WireChoices(fpsToggles, (settings, at) => settings.TargetFrameRate = s_frameRates[at]);
        WireChoices(languageToggles, (settings, at) => settings.ChangeLanguage((Language)at));
        WireChoices(ridingHelpToggles, (settings, at) => settings.RidingHelp = (RidingHelp)at);
        Wire(ssaoToggle, (settings, on) => settings.SSAO = on);
        Wire(postProcessingToggle, (settings, on) => settings.PostProcessing = on);
        Wire(pedestrianToggle, (settings, on) => settings.AmbientPedestrians = on);
        // After switching, the slider takes the volume that the settings now report. It is set
        // silently, so its own handler doesn't write that volume back.
        Wire(musicToggle, (settings, on) =>
        {
            settings.IsMusicOn = on;
            musicVolumeSlider?.SetSilently(settings.MusicVolume);
        });
        Wire(censorDialogueToggle, (settings, on) =>
        {
            settings.CensorDialogue = on;
            if (on)
            {
                _uiRegistry.ShowMessageDialog(Host.Texts.Get("SETTINGS_CENSOR_ALERT"), null);
            }
        });
        Wire(cameraSensitivitySlider, (settings, value) => settings.CameraSensitivity = value);
        // The reverse of the music switch: volume 0 shows it as off and anything above as on,
        // again silently, so the switch's handler doesn't assign IsMusicOn.
        Wire(musicVolumeSlider, (settings, value) =>
        {
            settings.MusicVolume = value;
            musicToggle?.SetSilently(value > 0f);
        });
        Wire(sfxVolumeSlider, (settings, value) => settings.SfxVolume = value);
        Wire(overallVolumeSlider, (settings, value) => settings.OverallVolume = value);
        Wire(shakeSlider, (settings, value) => settings.Shake = value);
        for (int i = 0; i < switches.Count; i++)
        {
            // The handler needs its own copy of the name. The loop variable is shared by the
            // lambdas and would equal switches.Count by the time of a click.
            string name = switchNames[i];
            Wire(switches[i], (settings, on) => settings[name] = on);
        }

        restoreKeysButton?.Clicked.Add(() => _interface.Actions.Restore());
        backBtn?.Clicked.Add(Leave);
    }

    protected override void OnEnable()
    {
        _game.SetPaused(true);
        // Subscribed at each opening and removed at each closing; without the removal, every
        // reopening would add another handler, and one change would run KeepKeys and ShowPicture
        // several times.
        _interface.Actions.Changed += _settings.KeepKeys;
        _settings.PictureChosen += ShowPicture;
        LoadCurrentSettings();
        SwitchTab(0);
    }

    protected override void OnDisable()
    {
        _interface.Actions.Changed -= _settings.KeepKeys;
        _settings.PictureChosen -= ShowPicture;
        // Settings act at once, but this screen flushes the preferences once per closing and not
        // at every movement of a slider.
        Host.Preferences.Flush();
        _game.SetPaused(false);
    }

    /// <summary>20 stands for "never changed" and turns the view as 5 does.</summary>
    private static float ShownSensitivity(float stored) => stored == 20f ? 5f : stored;

    /// <summary>
    /// The tolerance is a millionth of the larger value: around 0.7 that is 0.0000007, wide enough
    /// for a float's rounding and far too narrow for 0.69. The tiny second term keeps the limit
    /// above zero, so that two zeros still count as the same.
    /// </summary>
    private static bool IsSame(float step, float scale) =>
        MathF.Abs(step - scale) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(step), MathF.Abs(scale)), 8f * float.Epsilon);

    private static void Choose(List<Toggle> toggles, int chosen)
    {
        for (int i = 0; i < toggles.Count; i++)
        {
            toggles[i].SetSilently(i == chosen);
        }
    }

    private void WireChoices(List<Toggle> toggles, Action<SettingManager, int> change)
    {
        for (int i = 0; i < toggles.Count; i++)
        {
            int at = i;
            Wire(toggles[i], (settings, on) =>
            {
                // Turning a toggle off writes nothing. The one turned on sets the choice, and
                // Choose then puts out the others silently, so their handlers don't run.
                if (on)
                {
                    change(settings, at);
                    Choose(toggles, at);
                }
            });
        }
    }

    private void Wire(Toggle? toggle, Action<SettingManager, bool> change) => toggle?.Changed.Add(on => Change(on, change));

    private void Wire(Slider? slider, Action<SettingManager, float> change) => slider?.Changed.Add(value => Change(value, change));

    /// <summary>
    /// The common way for toggles and sliders. The setting must be written first, because
    /// ShowPicture reads quality, scale and switches back and so shows whatever changed along with
    /// it.
    /// </summary>
    private void Change<T>(T value, Action<SettingManager, T> change)
    {
        change(_settings, value);
        ShowPicture();
    }

    /// <summary>What the game chooses for this computer changes together, and no longer is its choice once the player changes a part of it.</summary>
    private void ShowPicture()
    {
        UpdateGraphicToggles(_settings.Graphic);
        UpdateRenderScaleToggles(_settings.RenderScale);
        for (int i = 0; i < switches.Count; i++)
        {
            switches[i].SetSilently(_settings[switchNames[i]]);
        }
    }

    private void Leave() => _screens.Close(Screens.Settings);
}
