using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// On one way home the street lamps go out before the player's eyes, one every few steps, the music with the first. The
/// last one burns until a story has put it out; then there is only the light of home, until the morning.
/// </summary>
public sealed class LampsGoingOut : Component
{
    /// <summary>Metres between two lamps, and how far before him the next one goes out: behind his back nobody would see it.</summary>
    private const float Step = 9f, Ahead = 9f, SecondsBetweenLooks = 0.2f;

    /// <summary>How far from home the last lamp stands, and how far the light of its own windows reaches.</summary>
    private const float LastLamp = 15f, Home = 7f;

    /// <summary>Each lamp takes some of the evening's noise with it; after the last there is none for a moment, and then only some crickets.</summary>
    private const float HushOfALamp = 0.09f, DeepestHush = 0.8f, HushASecond = 0.12f, SecondsOfSilence = 7f;

    /// <summary>How long after the last lamp a phone rings, and how high a lamp hangs.</summary>
    private const float SecondsToRing = 1.3f, LampHeight = 5f;

    public string questId = "";

    /// <summary>The step after which he walks home.</summary>
    public string afterObjectiveId = "";

    /// <summary>Where he lives, as the town's plan names it.</summary>
    public string home = "";

    /// <summary>The talk in which the last lamp goes out.</summary>
    public string lastTalk = "";

    /// <summary>A block of calls: when=1 for the first lamp, and so on.</summary>
    public string remarks = "";

    private double _next, _silentUntil, _ringsAt = double.PositiveInfinity;
    private int _count;

    [Inject] private TownLamps _lamps = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private TownScenes _town = null!;

    /// <summary>Puts out the last lamp of the street.</summary>
    [Callable]
    public void PutOutLast()
    {
        if (_places.Find(home) is { } house)
        {
            _lamps.LitCircle = new Vector3(house.Position.X, house.Position.Z, Home);
            _audio.PlaySFX("LampOut");
            _lamps.Hush = 1f;
            _silentUntil = Time.Now + SecondsOfSilence;
            _ringsAt = Time.Now + SecondsToRing;
        }
    }

    protected override void OnWake()
    {
        _time.OnTimeOfDayChanged += OnPeriod;
        _saves.OnReloadFromSave += LightAll;
    }

    protected override void OnDestroy()
    {
        _time.OnTimeOfDayChanged -= OnPeriod;
        _saves.OnReloadFromSave -= LightAll;
    }

    protected override void OnFrame()
    {
        if (Time.Now >= _ringsAt)
        {
            _ringsAt = double.PositiveInfinity;
            _audio.PlaySFX("PhoneDangdut");
        }

        if (!_quests.IsQuestActive(questId) || _game.CurrentScene is not { } place || !_town.Has(place.sceneName))
        {
            _lamps.Hush = 0f;
        }
        else if (Time.Now >= _silentUntil)
        {
            _lamps.Hush = Maths.MoveToward(_lamps.Hush, MathF.Min(_count * HushOfALamp, DeepestHush), Time.FrameTime * HushASecond);
        }

        if (Time.Now < _next)
        {
            return;
        }

        _next = Time.Now + SecondsBetweenLooks;
        if (_time.CurrentTimeOfDay is not (TimeOfDay.Evening or TimeOfDay.Night) || _game.IsInteractionLocked || _players.PlayerTransform is not { } player
            || !_quests.IsQuestActive(questId) || _quests.GetQuest(questId)?.GetObjective(afterObjectiveId) is not { isCompleted: true } || _places.Find(home) is not { } house)
        {
            return;
        }

        // Rooms lie far outside the town.
        float away = Vector2.Distance(new Vector2(player.Position.X, player.Position.Z), new Vector2(house.Position.X, house.Position.Z));
        float reach = MathF.Max(MathF.Ceiling((away - Ahead) / Step) * Step, _talks.WasHeard(lastTalk) ? Home : LastLamp);
        if (away > 600f || reach >= _lamps.LitCircle.Z)
        {
            return;
        }

        _lamps.LitCircle = new Vector3(house.Position.X, house.Position.Z, reach);
        _talks.Say(remarks, $"{++_count}");
        _audio.StopMusic();
        Vector3 way = Maths.Normalize(Maths.Level(house.Position - player.Position));
        _audio.PlaySFXAtPosition("LampOut", player.Position + way * Ahead + Vector3.UnitY * LampHeight);
    }

    private void OnPeriod(TimeOfDay period)
    {
        if (period == TimeOfDay.Morning)
        {
            LightAll();
        }
    }

    private void LightAll() => (_lamps.LitCircle, _count) = (TownLamps.Everywhere, 0);
}
