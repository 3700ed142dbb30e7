using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.Town;

/// <summary>
/// Lets it rain for an hour or two on every third day or so. The day itself decides when, so nothing of it is saved. A scene
/// may call the rain, and quests whose people speak of the sun keep it away.
/// </summary>
public sealed class Weather : Component
{
    /// <summary>What scenes call it, and the name of its drops.</summary>
    public const string Drops = "Rain";

    /// <summary>One of so many days brings rain; the first ones don't.</summary>
    private const int DaysForOne = 3;

    private const float HoursWhenCalled = 1.5f, FewestHours = 1.4f, MoreHours = 0.35f;

    /// <summary>Seconds until it pours, and until the street is dry again.</summary>
    private const float ComesIn = 14f, DriesIn = 150f;

    /// <summary>From this share on drops are seen and people mind them.</summary>
    private const float Noticed = 0.35f;

    /// <summary>The clock never runs so many hours in a frame; somebody has slept or waited.</summary>
    private const float SetByHand = 0.05f;

    private static readonly float[] s_begins = [14f, 17.2f, 6.5f, 15.5f, 20f, 10.5f, 13f];

    [Inject] private TimeManager _time = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private QuestManager _quests = null!;

    private Effect? _drops;
    private (int Day, float Until) _called;
    private float _hour;

    /// <summary>How hard it rains, from 0 to 1, wherever the player is.</summary>
    public float Rain { get; private set; }

    public bool IsRaining => Rain > Noticed;

    /// <summary>When it rains on a day of the game; nothing for a dry one.</summary>
    public static (float From, float Until)? On(int day)
    {
        (int part, int number) = Math.DivRem(day, DaysForOne);
        uint luck = (uint)part * 2654435761u >> 7;
        if (part == 0 || number != luck % DaysForOne)
        {
            return null;
        }

        float from = s_begins[luck / DaysForOne % s_begins.Length];
        return (from, from + FewestHours + MoreHours * (luck / 32 % 4));
    }

    /// <summary>It begins to rain now, whatever the day has in mind.</summary>
    public void CallRain()
    {
        _called = (_time.CurrentDay, _time.CurrentTime + HoursWhenCalled);
        Rain = MathF.Max(Rain, Noticed + 0.05f);
    }

    /// <summary>Ends a rain that was called.</summary>
    public void EndRain() => _called = default;

    /// <summary>Light under clouds: hardly a sun, a slate-blue sky, and ground that is darker than the walls.</summary>
    public SkyLight Under(in SkyLight clear)
    {
        if (Rain <= 0f)
        {
            return clear;
        }

        Vector3 grey = Grey(clear.Horizon) * new Vector3(0.46f, 0.61f, 0.80f);
        return clear with
        {
            Sun = clear.Sun * (1f - 0.9f * Rain),
            AmbientTop = Dull(clear.AmbientTop, 0.4f, 0.92f),
            AmbientSide = Dull(clear.AmbientSide, 0.4f, 1.25f),
            Exposure = clear.Exposure * (1f - 0.1f * Rain),
            Haze = Vector3.Lerp(clear.Haze, grey, 0.85f * Rain),
            HazeAtSun = Vector3.Lerp(clear.HazeAtSun, grey, 0.95f * Rain),
            StreetHaze = Maths.Lerp(clear.StreetHaze, 0.55f, Rain),
            Shafts = clear.Shafts * (1f - Rain),
            Zenith = Vector3.Lerp(clear.Zenith, grey * 0.62f, 0.94f * Rain),
            Middle = Vector3.Lerp(clear.Middle, grey * 0.8f, 0.94f * Rain),
            Horizon = Vector3.Lerp(clear.Horizon, grey, 0.94f * Rain),
            CloudLit = Vector3.Lerp(clear.CloudLit, grey * 0.95f, 0.94f * Rain),
            CloudShade = Vector3.Lerp(clear.CloudShade, grey * 0.55f, 0.94f * Rain),
            Lamps = MathF.Max(clear.Lamps, 0.8f * Rain),
            LampLight = MathF.Max(clear.LampLight, 0.75f * Rain),
            Overcast = Rain,
            Streaks = clear.Streaks + 0.35f * Rain,
            PersonKey = Vector3.Lerp(clear.PersonKey, clear.PersonShade * 0.95f, Rain),
            PersonRim = Vector3.Lerp(clear.PersonRim, clear.PersonShade * 0.9f, Rain),
        };
    }

    protected override void OnFrame()
    {
        bool isMenu = _game.CurrentScene is not { IsMainMenu: false }, isDue = !isMenu && IsDue();
        bool isLater = MathF.Abs(_time.CurrentTime - _hour) > SetByHand;
        _hour = _time.CurrentTime;
        if (_game.IsLoading || isMenu || isLater)
        {
            // Nobody sees it begin or end.
            Rain = Host.Picture.Wetness = isDue ? 1f : 0f;
        }
        else
        {
            Rain = Maths.MoveToward(Rain, isDue ? 1f : 0f, Time.FrameTime / ComesIn);
            Host.Picture.Wetness = MathF.Max(Rain, Maths.MoveToward(Host.Picture.Wetness, 0f, Time.FrameTime / DriesIn));
        }

        bool falls = IsRaining && _game.CurrentScene is { } place && _town.Has(place.sceneName);
        if (falls && _drops is not { IsOver: false })
        {
            _drops = Host.Effects.Play(Drops, Vector3.Zero, Vector3.UnitZ, _drops);
        }
        else if (!falls && _drops != null)
        {
            _drops.Stop();
            _drops = null;
        }
    }

    protected override void OnDisable()
    {
        _drops?.Stop();
        _drops = null;
        Rain = Host.Picture.Wetness = 0f;
    }

    private bool IsDue()
    {
        float hour = _time.CurrentTime;
        if (_called.Day == _time.CurrentDay && hour < _called.Until)
        {
            return true;
        }

        return On(_time.CurrentDay) is { } rain && hour >= rain.From && hour < rain.Until && !IsKeptAway();
    }

    private bool IsKeptAway()
    {
        IReadOnlyList<RuntimeQuest> active = _quests.GetActiveQuests();
        for (int i = 0; i < active.Count; i++)
        {
            if (active[i].staysDry)
            {
                return true;
            }
        }

        return false;
    }

    private Vector3 Dull(Vector3 light, float share, float strength) => Vector3.Lerp(light, Grey(light) * strength, share * Rain) * Maths.Lerp(1f, strength, (1f - share) * Rain);

    private static Vector3 Grey(Vector3 light) => new(Vector3.Dot(light, new Vector3(0.25f, 0.6f, 0.15f)));
}
