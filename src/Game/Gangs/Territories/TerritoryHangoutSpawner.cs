using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Gangs.Territories;

/// <summary>
/// A gang's corner. In their hours its people are at the places below it, each at his own; what lies below a place is there as long as he is.
/// </summary>
public sealed class TerritoryHangoutSpawner : Component
{
    private const double BetweenLooks = 0.5;
    private const float RevealRadius = 60f, HideRadius = 90f, GroundSearch = 1.5f;

    /// <summary>Seconds in which somebody comes whom one can't help seeing.</summary>
    private const float Appearing = 1.5f;

    /// <summary>What it goes by in the plan of the town.</summary>
    public string locationId = "";

    /// <summary>Until this quest is done nobody comes; empty for no such quest.</summary>
    public string requiredQuestId = "";
    public Template? figurantTemplate;
    public AmbientFigurantConfigSO? figurantConfig;

    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private StreetFight _fight = null!;

    private readonly List<(AmbientNPC Person, PoseAnchor Place)> _members = [];
    private readonly List<PoseAnchor> _places = [];
    private FigurantPool? _crowd;
    private double _nextLook;

    public TownPlaces.Ground? Ground { get; private set; }

    public bool IsSomebodyHere => _members.Count > 0;

    /// <summary>Who is here, by name, and where.</summary>
    public IEnumerable<(string Who, AmbientNPC Body)> Members => _members.Select(static member => (member.Place.person, member.Person));

    /// <summary>Takes everybody away at once.</summary>
    public void DespawnAll()
    {
        foreach ((AmbientNPC person, PoseAnchor place) in _members)
        {
            Show(place, false);
            _crowd?.RemoveResident(person);
            if (person.IsAlive())
            {
                person.Despawn();
                person.Object.Destroy();
            }
        }

        _members.Clear();
    }

    protected override void OnStart()
    {
        Ground = _hangouts.Find(locationId);
        if (Ground == null || figurantTemplate == null || figurantConfig == null)
        {
            Log.Error($"[TerritoryHangoutSpawner] '{Name}' stays empty: the plan of the town has no gang's ground '{locationId}', or there is no template for people.");
            Enabled = false;
            return;
        }

        _crowd = World.Find<FigurantPool>();
        Object.GetAllBelow(_places);
        foreach (PoseAnchor place in _places)
        {
            place.SetGangOwned(true);
            Show(place, false);
            if (Host.Navigation.Nearest(place.Transform.Position, GroundSearch, out Vector3 ground))
            {
                place.Transform.Position = place.Transform.Position with { Y = ground.Y };
            }
        }
    }

    protected override void OnDisable() => DespawnAll();

    protected override void OnFrame()
    {
        if (Time.Now < _nextLook || _players.PlayerTransform is not { } player)
        {
            return;
        }

        _nextLook = Time.Now + BetweenLooks;
        float distance = Vector3.Distance(player.Position, Transform.Position);
        bool isTheirs = _hangouts.IsLocationActiveNow(Ground!) && (requiredQuestId.Length == 0 || _quests.IsQuestCompleted(requiredQuestId));
        if (!IsSomebodyHere)
        {
            if (isTheirs && distance <= RevealRadius && !_fight.IsOn)
            {
                SpawnFigurants();
            }
        }
        else if (distance >= HideRadius || (!isTheirs && !_sight.Sees(Transform.Position)))
        {
            // Nobody vanishes before anybody's eyes.
            DespawnAll();
        }
    }

    private static void Show(PoseAnchor place, bool isShown)
    {
        foreach (Transform thing in place.Transform.Children)
        {
            thing.Object.SetActive(isShown);
        }
    }

    private void SpawnFigurants()
    {
        foreach (PoseAnchor place in _places)
        {
            SceneObject body = World.Copy(figurantTemplate!, Transform, active: false);
            body.Name = place.Name;
            body.Get<Engine.Graphics.PersonFigure>()!.Person = place.person;
            body.SetActive(true);
            AmbientNPC person = body.Get<AmbientNPC>()!;
            person.SpawnPinned(place, figurantConfig!);
            person.Appear(_sight.Sees(place.Transform.Position) ? Appearing : 0f);
            if (place.thing.Length > 0 && body.Get<ClipPlayer>() is { } hands && HeldThing.Give(hands, place.thing) is { } held)
            {
                held.InBothHands = held.NeedsBothHands;
            }

            Show(place, true);
            _crowd?.AddResident(person);
            _members.Add((person, place));
        }
    }
}
