/*
 * Keeps a room's residents and shows them by the hour, by what quests need and by what can be
 * seen. Add makes a hidden copy of the template for each, so the template must be set first.
 * OnFrame lets people make room every frame, but decides only twice a second who is here. Between
 * those checks Look hides whoever the quest world announces. Somebody absent stays in _people with
 * his object inactive, so IsActive tells who is here.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Places;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Social;
using Corvane.Game.Things;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <summary>
/// Those who spend certain hours in a room. They come and go while nobody looks. Whoever is needed by a quest stands where
/// that wants him, and nowhere else; when it is done with him he goes on with his day, also before everybody's eyes.
/// </summary>
public sealed partial class RoomPeople : Component
{
    private const double SecondsBetweenChecks = 0.5;

    /// <summary>Whoever stood so near his own place for a quest goes on from there.</summary>
    private const float SamePlace = 4f;

    /// <summary>So far from it nobody cuts a customer's hair.</summary>
    private const float AtWork = 0.6f;

    [Inject] private TimeManager _time = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;

    private readonly List<(RoomPlaces.Resident Resident, SceneObject Person)> _people = [];
    private readonly List<WayPast> _waysPast = [];
    private double _nextCheck;
    /// <summary>
    /// False until the first check is through, which may place people in full view.
    /// </summary>
    private bool _hasBegun;

    public Template? template;

    /// <summary>Whoever is here now by this name.</summary>
    public SceneObject? Find(string who) => _people.Find(one => one.Resident.who == who && one.Person.IsActive).Person;

    /// <summary>Whoever is here now and nearest to a place.</summary>
    public SceneObject? NearestTo(Vector3 place, float within)
    {
        SceneObject? nearest = null;
        float least = within * within;
        foreach ((_, SceneObject person) in _people)
        {
            // Squared distances are compared, so "within" is squared above too; somebody exactly
            // that far away doesn't count.
            if (person.IsActive && Vector3.DistanceSquared(person.Transform.Position, place) is var distance && distance < least)
            {
                (nearest, least) = (person, distance);
            }
        }

        return nearest;
    }

    /// <summary>Whether somebody of this name spends this hour here, or hasn't left yet.</summary>
    public bool Has(string who)
    {
        foreach ((RoomPlaces.Resident resident, SceneObject person) in _people)
        {
            // Only the hours are asked of somebody hidden, so he counts even while a quest keeps
            // him elsewhere.
            if (resident.who == who && (person.IsActive || new OpeningHours(resident.comes, resident.goes).IsOpenAt(_time.CurrentTime)))
            {
                return true;
            }
        }

        return false;
    }

    /// <param name="shop">The name on the room's sign.</param>
    internal void Add(RoomPlaces.Resident resident, string shop)
    {
        SceneObject person = World.Copy(template!, Transform, active: false);
        person.Name = resident.who;
        person.Transform.Place(resident.position, Maths.Turn(resident.yaw));
        // Seated and leaning are read off the clip's name; MakeRoom later leaves such people in
        // their places.
        PersonFigure figure = person.Get<PersonFigure>()!;
        (figure.Person, figure.IsSeated, figure.IsLeaning) = (resident.who, resident.does.StartsWith("sit_", StringComparison.Ordinal), resident.does == "keep_counter");
        if (resident.holds.Length > 0)
        {
            HeldThing.Give(person.Get<ClipPlayer>()!, resident.holds);
        }

        _people.Add((resident, person));
        if (person.GetBelow<Collider>(true) is { } solid)
        {
            _waysPast.Add(new WayPast(solid));
        }

        if (resident.trade.Length > 0)
        {
            ShopCounter counter = World.Create($"Counter of {resident.who}", Transform).Add<ShopCounter>();
            // Stands where the customers do and faces the resident.
            counter.Transform.Place(resident.counter, Maths.Turn(Maths.Yaw(resident.position - resident.counter)));
            (counter.trade, counter.title, counter.resident) = (resident.trade, shop, person);
            ShopTrigger.AddTo(counter);
        }
    }

    protected override void OnEnable() => _questWorld.Came += Look;

    protected override void OnDisable() => _questWorld.Came -= Look;

    private void Look(string came)
    {
        foreach ((RoomPlaces.Resident resident, SceneObject person) in _people)
        {
            // Goes at once, seen or not, so that he isn't here twice when a quest brings its own
            // figure of him.
            if (resident.who == came)
            {
                person.SetActive(false);
            }
        }
    }

    protected override void OnFrame()
    {
        // Runs before the early return below, since walking needs every frame.
        MakeRoom();
        for (int i = 0; i < _waysPast.Count; i++)
        {
            _waysPast[i].Watch(_players.PlayerManager);
        }

        if (Time.Now < _nextCheck)
        {
            return;
        }

        _nextCheck = Time.Now + SecondsBetweenChecks;
        foreach ((RoomPlaces.Resident resident, SceneObject person) in _people)
        {
            bool isHere = new OpeningHours(resident.comes, resident.goes).IsOpenAt(_time.CurrentTime);
            (Vector3 place, float yaw) = (resident.position, resident.yaw);
            // A quest's figure is looked for only during his hours. If it stands less than 4 from
            // his own place, he takes over its position and turn, and it is released.
            Transform? stood = isHere ? _questWorld.FindReleased(resident.who)?.Transform : null;
            bool isBack = stood != null && Vector3.Distance(stood.Position, place) < SamePlace;
            if (isBack)
            {
                (place, yaw) = (stood!.Position, stood.Yaw);
                _questWorld.Release(resident.who);
            }

            // Asked after the release above, so the answer takes it into account. A trader stays
            // at his counter while he is merely in a story; only being held takes him away.
            bool isElsewhere = _questWorld.Holds(resident.who) || (resident.trade.Length == 0 && _questWorld.IsInStory(resident.who));
            isHere &= !isElsewhere;
            // Coming and going by the hour waits until his place is out of sight: if he should
            // leave at 18 while somebody looks, he stays, and the next checks try again. The first
            // check, a return from a quest and being needed elsewhere don't wait.
            if (isHere != person.IsActive && (!_hasBegun || isBack || isElsewhere || !_sight.Sees(resident.position)))
            {
                person.Transform.Place(place, Maths.Turn(yaw));
                person.SetActive(isHere);
                if (isHere)
                {
                    // Back from a quest 3 away from his work, he stands idle with the thing in his
                    // hand; at 0.5 he takes up his work straight away.
                    Do(person, resident.holds.Length > 0 && !IsAtWork(resident, person) ? "idle" : resident.does);
                }
            }
            else if (isHere && resident.holds.Length > 0 && !IsAtWork(resident, person) && !_sight.Sees(resident.position) && !_sight.Sees(person.Transform.Position))
            {
                // He gets from there to his work in one jump, so neither the place he leaves nor
                // the one he comes to may be in sight.
                person.Transform.Place(resident.position, Maths.Turn(resident.yaw));
                Do(person, resident.does);
            }
        }

        _hasBegun = true;
    }

    private static bool IsAtWork(RoomPlaces.Resident resident, SceneObject person) => Vector3.Distance(person.Transform.Position, resident.position) < AtWork;

    /// <summary>Twelve pupils don't turn their pages at once.</summary>
    private void Do(SceneObject person, string what)
    {
        if (Host.Animation.ClipOf(what) is { } clip)
        {
            // Starts without a blend at a random point of the clip, so that people with the same
            // clip don't move in step.
            person.Get<ClipPlayer>()!.Play(Stances.Vary(Host, person.Get<ClipPlayer>()!, clip), 0f).NormalizedTime = Host.ShowChance.Between(0f, 1f);
        }
    }
}
