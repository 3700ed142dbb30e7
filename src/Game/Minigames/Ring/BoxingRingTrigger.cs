using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Minigames.Ring;

/// <summary>
/// At the steps of a ring. In Mang Ujang's gym one chooses whom to box with; in the school's hall the tournament waits.
/// </summary>
public sealed class BoxingRingTrigger : MinigameTrigger
{
    private const string Gym = "Gym", Choice = "ui/boxers", Later = "BOXING_TOURNAMENT_LATER";

    /// <summary>Friends fill the aisle before the steps; from all along that side one can ask for a match.</summary>
    private const float AlongRing = 4.4f;

    public string triggerName = "BOXING";
    public BoxingArenaController? arena;

    [Inject] private GameManager _game = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;

    private SceneObject? _choice;

    /// <summary>What he has said has to be done first: until then the ring offers itself no more.</summary>
    private QuestObjective? _first;

    internal override bool IsPastime => true;

    private bool IsGym => Object.Scene.Name == Gym;

    /// <summary>Adds a ring and its steps to a room.</summary>
    public static void Place(Scene scene, RoomPlaces places, RoomPlaces.Use use)
    {
        BoxingArenaController ring = BoxingArenaController.Place(scene, places);
        Place<BoxingRingTrigger>(scene, "Steps of the ring", use.position, use.yaw, trigger => trigger.arena = ring, AlongRing);
    }

    protected override void OnWake() => objName = IsGym ? "BOXING_MATCH" : "BOXING_TOURNAMENT";

    protected override bool Serves(ObjectiveType step) => step == (IsGym ? ObjectiveType.WinBoxing : ObjectiveType.WinBoxingTournament);

    /// <summary>Whether a quest still goes on that has had its title: nobody boxes the same tournament once more on the way out.</summary>
    private bool IsTournamentOver
    {
        get
        {
            IReadOnlyList<RuntimeQuest> quests = _quests.GetActiveQuests();
            for (int i = 0; i < quests.Count && !IsGym; i++)
            {
                if (quests[i].objectives.Exists(static step => step is { type: ObjectiveType.WinBoxingTournament, isCompleted: true }))
                {
                    return true;
                }
            }

            return false;
        }
    }

    protected override bool IsOpen() => base.IsOpen() && arena is { IsActiveVisit: false } && !_choice.IsAlive() && !_game.IsSwitching && !IsTournamentOver && _first is not { isCompleted: false };

    protected override bool Act()
    {
        Leave();
        if (arena == null)
        {
            Log.Warning("[BoxingRingTrigger] BoxingArenaController not found in scene.");
            return false;
        }

        if (IsGym && arena.Awaited is { } awaited)
        {
            arena.EnterSingle(awaited, null);
        }
        else if (IsGym)
        {
            _choice = World.Copy(Host.Assets.Get<Template>(Choice)!);
            World.MoveToScene(_choice, Object.Scene);
            _choice.Get<BoxersUI>()!.arena = arena;
        }
        else if (_quests.FindWhatComesBefore(ObjectiveType.WinBoxingTournament, _time.CurrentTimeOfDay) is { } first)
        {
            // A title that is won before the story wants it would have to be won again.
            _first = first;
            Wonder(Later, first.description);
            return false;
        }
        else
        {
            arena.Enter();
        }

        return true;
    }
}
