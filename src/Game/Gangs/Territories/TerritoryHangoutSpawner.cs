/*
 * Fills a gang's corner with its people while it is theirs and the player is near, and empties it
 * again. At the start it gathers the places and things below it and hides what belongs to them;
 * after that it looks round every half second and brings people, takes them away at once or sends
 * them off on foot. Those present are in one list and those walking off in another, so that the
 * corner counts as empty as soon as they set out. TerritoryBrawlTrigger reads who is here, puts
 * opponents in their places and then calls DespawnAll before the fight begins.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Player;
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
    /// <summary>
    /// The gap between the two radii keeps people from coming and going at one rim: at 75 metres
    /// those who are here stay, but nobody new appears.
    /// </summary>
    private const float RevealRadius = 60f, HideRadius = 90f, GroundSearch = 1.5f;

    /// <summary>Nobody sits down so near to one of them.</summary>
    private const float Guarded = 1.6f;

    /// <summary>Seconds in which somebody comes whom one can't help seeing.</summary>
    private const float Appearing = 1.5f;

    /// <summary>What it goes by in the plan of the town.</summary>
    public string locationId = "";

    public Template? figurantTemplate;
    public AmbientFigurantConfigSO? figurantConfig;

    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private StreetFight _fight = null!;

    /// <summary>
    /// Members reads this list lazily, so whoever goes through it has to finish before DespawnAll
    /// or GoToNextCorner clears it.
    /// </summary>
    private readonly List<(AmbientNPC Person, PoseAnchor Place)> _members = [];
    private readonly List<PoseAnchor> _places = [];

    /// <summary>Those who are on their way to their next corner.</summary>
    private readonly List<AmbientNPC> _leaving = [];
    /// <summary>Benches that are theirs as long as they are here, and everybody's afterwards.</summary>
    private readonly List<SitAnchor> _seats = [];
    private FigurantPool? _crowd;
    private Transform? _nextCorner;

    /// <summary>What lies about here of theirs.</summary>
    private readonly List<SceneObject> _things = [];
    /// <summary>
    /// Turns true once and stays so: the things are not hidden again when the people go.
    /// </summary>
    private bool _isSettled;
    private double _nextLook;

    /// <summary>
    /// Null until OnStart has found it. If it finds none, the component switches itself off, and so
    /// the later steps may take it for granted.
    /// </summary>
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
            Remove(person);
        }

        _members.Clear();
        TakeSeats(false);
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
        Object.GetAllBelow(_seats);
        _seats.ForEach(static seat => seat.sitPose ??= seat.Transform);
        foreach (PoseAnchor place in _places)
        {
            place.SetGangOwned(true);
            Show(place, false);
            // Only the height is corrected. Where no walkable ground lies within 1.5 metres, the
            // place stays as it was set.
            if (Host.Navigation.Nearest(place.Transform.Position, GroundSearch, out Vector3 ground))
            {
                place.Transform.Position = place.Transform.Position with { Y = ground.Y };
            }
        }

        foreach (Transform thing in Transform.Children)
        {
            // Children that are already switched off aren't noted, so Settle won't switch them on
            // either.
            if (thing.Object.IsActive && thing.Object.Get<PoseAnchor>() == null)
            {
                _things.Add(thing.Object);
                thing.Object.SetActive(false);
            }
        }

        Settle();
    }

    protected override void OnDisable()
    {
        DespawnAll();
        // They are no longer among the members, so DespawnAll doesn't reach them.
        _leaving.ForEach(Remove);
        _leaving.Clear();
    }

    protected override void OnFrame()
    {
        // Without a player the time of the next look isn't moved on, so the first look comes as
        // soon as there is one.
        if (Time.Now < _nextLook || _players.PlayerTransform is not { } player)
        {
            return;
        }

        _nextLook = Time.Now + BetweenLooks;
        // Runs backwards because RemoveAt shifts those behind the removed one.
        for (int i = _leaving.Count - 1; i >= 0; i--)
        {
            if (!_sight.Sees(_leaving[i].Transform.Position))
            {
                Remove(_leaving[i]);
                _leaving.RemoveAt(i);
            }
        }

        float distance = Vector3.Distance(player.Position, Transform.Position);
        Settle();
        bool isTheirs = _hangouts.IsLocationActiveNow(Ground!);
        if (!IsSomebodyHere)
        {
            // A brawl empties the corner first. Without the check for a fight the same people
            // would be back at the next look, beside their own doubles who are fighting.
            if (isTheirs && distance <= RevealRadius && !_fight.IsOn)
            {
                SpawnFigurants();
            }
        }
        else if (distance >= HideRadius)
        {
            // Asked before whose hours it is: from 90 metres on they are taken away at once, and
            // nobody walks off.
            DespawnAll();
        }
        else if (!isTheirs)
        {
            GoToNextCorner();
        }
    }

    /// <summary>Once they have a right to the place their things lie there, also while they are away.</summary>
    private void Settle()
    {
        if (!_isSettled && _hangouts.IsKnown(Ground!.gang))
        {
            _isSettled = true;
            _things.ForEach(static thing => thing.SetActive(true));
        }
    }

    /// <summary>Nobody vanishes before anybody's eyes.</summary>
    private void GoToNextCorner()
    {
        // One marker is made at the first departure and moved at later ones; all who leave share
        // it as the end of their way. If the gang is nowhere else, they head for where the player
        // stands now.
        Transform there = _nextCorner ??= World.Create("Next corner", Transform).Transform;
        there.Position = _hangouts.WhereIs(Ground!.gang)?.position ?? _players.PlayerTransform!.Position;
        foreach ((AmbientNPC person, PoseAnchor place) in _members)
        {
            Show(place, false);
            person.Spawn(person.Transform.Position, [place.Transform, there], true, figurantConfig!);
            _leaving.Add(person);
        }

        _members.Clear();
        TakeSeats(false);
    }

    private void TakeSeats(bool isTheirs)
    {
        foreach (SitAnchor seat in _seats)
        {
            // Benches come from the whole world and may be gone by now, hence the first check. One
            // that is 1.2 metres from any place is taken, one at 2 metres is left alone.
            if (seat.IsAlive() && _places.Exists(place => Vector3.Distance(place.Transform.Position, seat.AnchorPosition) < Guarded))
            {
                seat.SetGangOwned(isTheirs);
            }
        }
    }

    private void Remove(AmbientNPC person)
    {
        // The pool is told even if the person no longer exists, so that it keeps no entry for him.
        _crowd?.RemoveResident(person);
        if (person.IsAlive())
        {
            person.Despawn();
            person.Object.Destroy();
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
            // The copy is switched on only when it has its Person, and it is pinned to its place
            // after that.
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

        // Replaces the benches found below the corner with all in the world, so that a town bench
        // beside a place is taken too. TakeSeats gives them back from this same list.
        _seats.Clear();
        World.FindAll(_seats);
        TakeSeats(true);
    }
}
