using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;

namespace Corvane.Game.Kit;

/// <summary>The screen between two places, with a bar that never jumps. Whoever only goes through a door sees the last picture until the next one is there, in one cut: no moment shows both.</summary>
public sealed class LoadingUI : Component
{
    private const float BarSeconds = 2f;
    private const int HintCount = 7;
    private const string Tips = "tips";
    private const float ShareOfKeys = 0.3f;

    public Image? loadingImage;
    public Label? percentageText;
    public Label? placeText;
    public Label? hintText;

    public Skyline? town;
    public HeldPicture? lastPicture;

    /// <summary>The town's colours in the order of the day's parts.</summary>
    public List<Mood> moods = [];

    /// <summary>Which part of it is seen on the way to which places.</summary>
    public List<View> views = [];

    [Inject] private TimeManager _time = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private SaidLately _said = null!;
    [Inject] private TownScenes _town = null!;

    private int _lastPercent = -1;

    public sealed class Mood
    {
        public Color sky, horizon, near, sun, dots;
    }

    public sealed class View
    {
        public Sight sight;
        public List<string> scenes = [];
    }

    /// <summary>Opens it, with the name of the place that is gone to and something worth knowing.</summary>
    /// <param name="arrival">Where in there he will stand: in town that is a street with a name of its own.</param>
    /// <param name="door">The same by the name of a way in.</param>
    public void Show(string sceneName, bool keepsPicture = false, Vector3? arrival = null, SpawnPosition? door = null)
    {
        town?.Object.SetActive(!keepsPicture);
        lastPicture?.Object.SetActive(false);
        lastPicture?.Object.SetActive(keepsPicture);
        Object.SetActive(true);
        if ((arrival ?? _town.Places.spawns.Find(spot => spot.name == door?.ToString())?.position) is { } there && PlaceNames.At(there, _town.Places, Host.Texts) is { } street)
        {
            placeText?.Text = street;
        }
        else
        {
            placeText?.Bind(sceneName, PlaceNames.Table);
        }

        ShowHint();
        int time = (int)_time.CurrentTimeOfDay;
        if (town != null && time < moods.Count)
        {
            Mood mood = moods[time];
            town.Sight = views.Find(view => view.scenes.Contains(sceneName))?.sight ?? Sight.Town;
            (town.Sky, town.Horizon, town.Near, town.Sun, town.SunDots) = (mood.sky, mood.horizon, mood.near, mood.sun, mood.dots);
        }
    }

    public void Hide() => Object.SetActive(false);

    /// <summary>Lets the bar run to a value; 0.9 is full, because the last tenth belongs to the arrival.</summary>
    public void SetLoadingBar(float value)
    {
        if (loadingImage != null)
        {
            Host.Tweens.Value(loadingImage, "fill", () => loadingImage.Filled, ShowFill, Maths.Clamp01(value / 0.9f), BarSeconds);
        }
    }

    protected override void OnEnable()
    {
        _lastPercent = -1;
        ShowFill(0f);
    }

    /// <summary>How the game is played, at first and now and then; else what the town has learnt, the least heard first.</summary>
    private void ShowHint()
    {
        TalkRow[] tips = [.. (_talks.Find(Tips)?.Rows ?? []).Where(tip => _talks.Holds(tip.When))];
        if (tips.Length == 0 || Host.ShowChance.Happens(ShareOfKeys))
        {
            hintText?.Bind($"LOADING_HINT_{Host.ShowChance.WholeThrough(1, HintCount)}");
            return;
        }

        int least = tips.Min(_said.TimesOf);
        TalkRow chosen = Host.ShowChance.Pick(tips.Where(tip => _said.TimesOf(tip) == least).ToList());
        _said.Note(chosen);
        hintText?.Text = chosen.Texts[Math.Min(Host.Texts.Language, chosen.Texts.Length - 1)].Text;
    }

    private void ShowFill(float fill)
    {
        if (loadingImage != null)
        {
            loadingImage.Filled = fill;
        }

        int percent = (int)(fill * 100f);
        if (percentageText != null && percent != _lastPercent)
        {
            _lastPercent = percent;
            percentageText.Text = $"{percent}%";
        }
    }
}
