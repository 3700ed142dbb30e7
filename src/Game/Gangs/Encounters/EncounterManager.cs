using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>
/// Lets something happen to the player in the street: once a day at most, at no place twice in a week, and never while the story
/// needs him. The plan of the town says where. It is decided while he is on his way there, so that he sees it from afar.
/// </summary>
public sealed class EncounterManager : Component
{
    private const double BetweenLooks = 0.25;
    private const float Approaching = 38f, GoneElsewhere = 60f, Elbowroom = 25f;
    private const int DaysBetween = 7;

    /// <summary>So many seconds after a scene the street is his.</summary>
    private const double AfterScene = 60.0;

    /// <summary>With a smaller share of his health nobody is waylaid.</summary>
    private const float Fit = 0.8f;

    /// <summary>How likely something happens each time he comes near such a place. Each place has a chance of its own, also where two lie close together.</summary>
    public float triggerChance = 0.1f;

    /// <summary>Before this quest is done nothing happens.</summary>
    public string requiredQuestId = "";
    public RivalAmbushEncounter rivalAmbush = new();
    public CivilianRescueEncounter civilianRescue = new();
    public EnvironmentFindEncounter environmentFind = new();

    [Inject] private TownScenes _town = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private StreetFight _fight = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private Hands _hands = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private GangPointsServiceImpl _points = null!;

    private readonly List<EncounterBase> _eligible = [];

    /// <summary>Places that have had their chance, until he has been far away from them.</summary>
    private readonly List<TownPlaces.Zone> _tried = [];
    private (EncounterBase Encounter, EncounterContext Context)? _planned;
    private double _nextLook, _quietUntil;

    /// <summary>What will happen where the player is heading; none for nothing.</summary>
    public EncounterKind Planned => _planned?.Encounter.Kind ?? EncounterKind.None;

    private SaveModule_Gangs? Record => _saves.GetSaveData()?.Gangs;

    private bool IsBusy => _game.IsLoading || _game.IsInteractionLocked || _notices.Running != null || _fight.IsOn || _fights.IsInCombatIntro
        || _fights.GetCurrentCombatState() != CombatModeState.Normal || _players.PlayerManager is not { Stats.CurrentHealth: > 0f };

    /// <summary>Lets something happen at the place where the player is heading, whatever was today.</summary>
    public bool Plan(EncounterKind kind, string zone)
    {
        Forget();
        if (_town.Places.zones.Find(one => EncounterContext.IdOf(one) == zone) is not { } place)
        {
            return false;
        }

        _tried.Add(place);
        return Plan(place, kind);
    }

    protected override void OnWake()
    {
        _saves.OnReloadFromSave += Forget;
        _notices.Finished += LetHimGo;
    }

    protected override void OnDestroy()
    {
        _saves.OnReloadFromSave -= Forget;
        _notices.Finished -= LetHimGo;
        Forget();
    }

    protected override void OnFrame()
    {
        if (Time.Now < _nextLook || _players.PlayerTransform is not { } player)
        {
            return;
        }

        _nextLook = Time.Now + BetweenLooks;
        if (_game.IsLoading)
        {
            Forget();
            return;
        }

        PayOwed();
        for (int i = _tried.Count - 1; i >= 0; i--)
        {
            if (Vector3.DistanceSquared(_tried[i].position, player.Position) > GoneElsewhere * GoneElsewhere)
            {
                Leave(_tried[i]);
            }
        }

        if (_planned is not { } planned)
        {
            TryPlaces(player.Position);
        }
        else if (planned.Encounter.IsReached(planned.Context, player.Position) && !IsBusy)
        {
            _planned = null;
            if (MayHappen(planned.Encounter.Kind) && !IsFightNear(player.Position, planned.Encounter) && planned.Encounter.Begin(planned.Context))
            {
                Remember(planned.Context);
            }
            else
            {
                planned.Encounter.Cancel();
            }
        }
    }

    private void TryPlaces(Vector3 player)
    {
        foreach (TownPlaces.Zone zone in _town.Places.zones)
        {
            if (_planned == null && Vector3.DistanceSquared(zone.position, player) < Approaching * Approaching && !_tried.Contains(zone) && !IsBusy)
            {
                _tried.Add(zone);
                TryTrigger(zone);
            }
        }
    }

    private void TryTrigger(TownPlaces.Zone zone)
    {
        if (!_switches.AreEncountersOff && Record is { } record && record.encounterDay != _time.CurrentDay && (requiredQuestId.Length == 0 || _quests.IsQuestCompleted(requiredQuestId))
            && !record.encounters.Exists(past => past.zone == EncounterContext.IdOf(zone) && _time.CurrentDay - past.day < DaysBetween && past.day <= _time.CurrentDay)
            && Host.Chance.Happens(triggerChance))
        {
            Plan(zone, KindsOf(zone));
        }
    }

    private static EncounterKind KindsOf(TownPlaces.Zone zone)
    {
        EncounterKind kinds = EncounterKind.None;
        foreach (string kind in zone.kinds)
        {
            kinds |= kind switch { "ambush" => EncounterKind.RivalAmbush, "rescue" => EncounterKind.CivilianRescue, "find" => EncounterKind.EnvironmentFind, _ => EncounterKind.None };
        }

        kinds = kinds == EncounterKind.None ? EncounterKind.All : kinds;
        return zone.isPublic ? kinds & ~EncounterKind.RivalAmbush : kinds;
    }

    private bool Plan(TownPlaces.Zone zone, EncounterKind allowed)
    {
        var context = new EncounterContext(Host, zone, _time.CurrentTimeOfDay, _time.CurrentDay);
        if (PickEligible(context, allowed) is not { } chosen)
        {
            return false;
        }

        _planned = (chosen, context);
        chosen.Prepare(context);
        return true;
    }

    private EncounterBase? PickEligible(EncounterContext context, EncounterKind allowed)
    {
        _eligible.Clear();
        float total = 0f;
        foreach (EncounterBase encounter in (ReadOnlySpan<EncounterBase>)[rivalAmbush, civilianRescue, environmentFind])
        {
            if ((encounter.Kind & allowed) != 0 && MayHappen(encounter.Kind) && encounter.CanTrigger(context))
            {
                _eligible.Add(encounter);
                total += encounter.Weight(context);
            }
        }

        float drawn = total * Host.Chance.Between(0f, 1f);
        return _eligible.Find(encounter => (drawn -= encounter.Weight(context)) <= 0f) ?? _eligible.LastOrDefault();
    }

    private void LetHimGo() => _quietUntil = Time.Now + AfterScene;

    /// <summary>Nobody is waylaid who comes from a scene, is hurt already, has to hurry, has somebody to look after or to follow, or has his hands full.</summary>
    internal bool MayHappen(EncounterKind kind)
    {
        if (kind == EncounterKind.EnvironmentFind)
        {
            return true;
        }

        if (Time.Now < _quietUntil || _hands.Thing.Length > 0 || _questWorld.IsUnderWay || (kind == EncounterKind.RivalAmbush && _players.GetComponent<PlayerStats>() is { } stats && stats.CurrentHealth < stats.MaxHealth * Fit))
        {
            return false;
        }

        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            foreach (QuestObjective step in quest.objectives)
            {
                if (!step.isCompleted && quest.IsObjectiveActive(step) && (step.suppressEnemyEncounters || step.requiredVehicleKind != VehicleKind.None || step.type is ObjectiveType.EscortNPC or ObjectiveType.DefendLocation
                    or ObjectiveType.SurviveTime or ObjectiveType.ReachWithTimeLimit or ObjectiveType.ProtectAlly or ObjectiveType.ProtectNPC))
                {
                    return false;
                }
            }
        }

        return true;
    }

    /// <summary>Whether others stand there already who want to fight: those of a quest have the first right.</summary>
    private bool IsFightNear(Vector3 player, EncounterBase encounter) => encounter.Kind == EncounterKind.RivalAmbush
        && _enemies.GetActiveEnemies().Any(enemy => !enemy.IsDead && Vector3.Distance(enemy.Transform.Position, player) < Elbowroom);

    private void Remember(EncounterContext context)
    {
        if (Record is { } record)
        {
            record.encounterDay = context.Day;
            record.encounters.RemoveAll(past => context.Day - past.day >= DaysBetween || past.day > context.Day || past.zone == context.ZoneId);
            record.encounters.Add(new SaveModule_Gangs.EncounterEntry { zone = context.ZoneId, day = context.Day });
            _saves.SaveSoon();
        }
    }

    private void Leave(TownPlaces.Zone zone)
    {
        _tried.Remove(zone);
        if (_planned is { } planned && planned.Context.Zone == zone)
        {
            planned.Encounter.Cancel();
            _planned = null;
        }
    }

    private void Forget()
    {
        _planned?.Encounter.Cancel();
        _planned = null;
        _tried.Clear();
    }

    /// <summary>Whoever ended the game in the middle of an ambush has lost it.</summary>
    private void PayOwed()
    {
        if (!_fight.IsOn && Record is { owedGp: > 0 } record)
        {
            int owed = record.owedGp;
            record.owedGp = 0;
            _points.AddPoints(-owed);
        }
    }
}
