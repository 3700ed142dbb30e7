using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;

namespace Corvane.Game.Town;

/// <summary>
/// On one way home the street lamps go out behind the player, one every few steps, and stay out until the morning.
/// </summary>
public sealed class LampsGoingOut : Component
{
    /// <summary>Metres between two lamps, and how far behind him the last one still burns.</summary>
    private const float Step = 9f, Behind = 8f, SecondsBetweenLooks = 0.2f;

    public string questId = "";

    /// <summary>The step after which he walks home.</summary>
    public string afterObjectiveId = "";

    /// <summary>Where he lives, as the town's plan names it.</summary>
    public string home = "";

    private double _next;

    [Inject] private TownLamps _lamps = null!;
    [Inject] private QuestRegistry _quests = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private IPlayerService _player = null!;
    [Inject] private GameRegistry _game = null!;
    [Inject] private TimeRegistry _time = null!;
    [Inject] private SaveRegistry _saves = null!;
    [Inject] private IAudioService _audio = null!;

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
        if (Time.Now < _next)
        {
            return;
        }

        _next = Time.Now + SecondsBetweenLooks;
        if (_time.CurrentTimeOfDay is not (TimeOfDay.Evening or TimeOfDay.Night) || _game.IsInteractionLocked || _player.PlayerTransform is not { } player
            || !_quests.IsQuestActive(questId) || _quests.GetQuest(questId)?.GetObjective(afterObjectiveId) is not { isCompleted: true } || _places.Find(home) is not { } house)
        {
            return;
        }

        // Rooms lie far outside the town.
        float away = Vector2.Distance(new Vector2(player.Position.X, player.Position.Z), new Vector2(house.Position.X, house.Position.Z));
        float reach = MathF.Ceiling((away + Behind) / Step) * Step;
        if (away > 600f || reach >= _lamps.LitCircle.Z)
        {
            return;
        }

        _lamps.LitCircle = new Vector3(house.Position.X, house.Position.Z, reach);
        Vector3 back = Maths.Normalize(Maths.Level(player.Position - house.Position));
        _audio.PlaySFXAtPosition("BulbFlare", player.Position + back * Behind + Vector3.UnitY * 5f);
    }

    private void OnPeriod(TimeOfDay period)
    {
        if (period == TimeOfDay.Morning)
        {
            LightAll();
        }
    }

    private void LightAll() => _lamps.LitCircle = TownLamps.Everywhere;
}
