using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Navigation;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;
using Corvane.Game.UI.Display;
using Corvane.Game.Vehicles;
using Corvane.Play.Knacks;

namespace Corvane.Play;

/// <content>His ways, on foot and on wheels.</content>
public sealed partial class Wanderer
{
    private const float StuckWithinMetres = 0.5f, ThereWithinMetres = 9f, ReachMetres = 4f;

    /// <summary>What is nearer than this is where something goes on: steps between two guests are no way.</summary>
    private const float WayFromMetres = 12f;

    /// <summary>So long it takes him to remember who has asked for something.</summary>
    private const double RemembersInSeconds = 1.5;

    private readonly NavigationPath _path = new();
    private readonly QuestRoute _route;
    private readonly ClearWay _clearWay;

    private Vector3 _wasAt, _goal;
    private double _lookedAt, _since, _veersUntil, _thinksSince = double.NaN;
    private float _shortest = float.PositiveInfinity, _veers;
    private Vector3 _caughtAt;
    private int _caught;
    private bool _rode;

    /// <summary>What he has used the key for last, and when.</summary>
    internal Interactable? Taken { get; private set; }

    internal double TakenAt { get; private set; }

    private bool IsRide => Step is { requiredVehicleKind: not VehicleKind.None } || Array.Exists(_knacks, static knack => knack.IsRidden);

    /// <summary>Where to walk now, and how far it still is.</summary>
    internal bool FindWay(out Vector3 next, out float distance)
    {
        (next, distance) = (default, float.PositiveInfinity);
        if (Place is { } place)
        {
            return _route.TryLead(place, out next) && Lead(next, out next, out distance);
        }

        return Friend != null ? FindFriend(Friend, out next, out distance) : FindGame(out next, out distance) || FollowKite(out next, out distance);
    }

    /// <summary>Steers with keys where the kite leads, slows down before corners, and gets off where something is to be done on foot.</summary>
    private bool Ride(double now)
    {
        const float Off = 6f, Straight = 25f, Slow = 6f, GetsOffWithin = 7f, SamePlace = 6f;
        MotorcycleManager ride = Host.World.Find<MotorcycleManager>()!;
        if (ride is not { IsMounted: true })
        {
            if (_rode)
            {
                _rode = false;
                Grip.Set(Key.A, false);
                Grip.Set(Key.D, false);
            }

            return false;
        }

        _rode = true;
        bool hasWay = FindWay(out Vector3 next, out float distance), stays = IsRide;
        if (!hasWay || (!stays && distance < GetsOffWithin))
        {
            Stand();
            Press(Key.E, 1.0);
            return true;
        }

        float aside = Maths.DeltaAngle(Body!.Transform.Yaw, Maths.Yaw(Maths.Level(next - Body.Transform.Position)));
        float near = Maths.Level(next - Body.Transform.Position).Length(), allowed = MathF.Abs(aside) > Straight ? Slow : distance < 12f ? Slow + 1f : MathF.Max(Slow, near * 0.9f);
        bool isStuck = now - _lookedAt > 1.5 && Vector3.Distance(_wasAt, Body.Transform.Position) < StuckWithinMetres;
        if (isStuck)
        {
            // Back, each time he is caught in the same place somewhat farther (a car out of a whole lane), and then past whatever it is, on one side or the other; or only round, where a lane is too narrow for more.
            (_caughtAt, _caught) = (Body.Transform.Position, Vector3.Distance(_caughtAt, Body.Transform.Position) < SamePlace ? _caught + 1 : 0);
            Hold(Key.S, 1.1 + _chance.NextDouble() + Math.Min(_caught, ride.MountedVehicleKind == VehicleKind.Car ? 9 : 3) * 0.7);
            (_veersUntil, _veers) = (now + 3.5 + _chance.NextDouble(), _caught % 2 == 1 ? 0f : _chance.Next(2) == 0 ? 60f : -60f);
        }

        if (now - _lookedAt > 1.5)
        {
            (_wasAt, _lookedAt) = (Body.Transform.Position, now);
        }

        // Going back he turns the other way.
        bool isBack = ride.Speed < 0f;
        aside += now < _veersUntil ? _veers : 0f;
        Grip.Set(Key.A, isBack ? aside > Off : aside < -Off);
        Grip.Set(Key.D, isBack ? aside < -Off : aside > Off);
        Grip.Set(Key.W, !_releases.ContainsKey(Key.S) && ride.Speed < allowed);
        if (ride.Speed > allowed + 3f)
        {
            Hold(Key.S, 0.1);
        }

        return true;
    }

    /// <summary>A game may draw him to a place of its own.</summary>
    private bool FindGame(out Vector3 next, out float distance)
    {
        foreach (Knack knack in _knacks)
        {
            if (knack.Goal(Host.Time.RealNow) is { } goal)
            {
                return Lead(goal, out next, out distance);
            }
        }

        (next, distance) = (default, float.PositiveInfinity);
        return false;
    }

    private bool FollowKite(out Vector3 next, out float distance)
    {
        (next, distance) = (Kite?.Next ?? default, Kite?.Distance ?? 0f);
        if (Kite is { IsFlying: true } || Asker() is not { } asker)
        {
            _thinksSince = double.NaN;
            return Kite is { IsFlying: true };
        }

        _thinksSince = double.IsNaN(_thinksSince) ? Host.Time.RealNow : _thinksSince;
        return Host.Time.RealNow - _thinksSince > RemembersInSeconds && Lead(asker.Transform.Position, out next, out distance);
    }

    /// <summary>He knows his way about; somebody has told him where they meet.</summary>
    private bool FindFriend(string who, out Vector3 next, out float distance)
    {
        distance = float.PositiveInfinity;
        NPCSpawner friends = Service<NPCSpawner>();
        if (friends.GetSpawnedNPC(who) is { } there)
        {
            next = there.Transform.Position;
        }
        else if (friends.FindPlaceOf(who) is not { } spot || !_route.TryLead(spot, out next))
        {
            next = default;
            return false;
        }

        return Lead(next, out next, out distance);
    }

    /// <summary>Whether he came for what offers itself.</summary>
    private bool Wants(Interactable offered, string prompt, float distance) => distance < ReachMetres && !(Place is { } goal && _route.IsWalkable(goal.Position))
        && offered is not Seat && !WouldFight(offered) && !WouldSwap(offered) && !WouldTakeOtherBus(offered) && !(offered is StandingVehicle && !IsRide)
        && !Array.Exists(_knacks, knack => knack.Spares(offered)) && (Friend == null || !prompt.Contains("hand-pointer", StringComparison.Ordinal));

    /// <summary>He challenges a gang at its corner only where somebody has asked for it.</summary>
    private bool WouldFight(Interactable offered) => offered is { interactionType: InteractionType.COMBAT } && Step is not { type: ObjectiveType.WinGangFight };

    /// <summary>Whoever carries something to somebody doesn't take something else on the way.</summary>
    private bool WouldSwap(Interactable offered) => Service<Hands>().Thing.Length > 0 && offered.objName.StartsWith("TAKE_", StringComparison.Ordinal)
        && (Kite is not { IsFlying: true } kite || Maths.Level(kite.Next - offered.Transform.Position).Length() > 1f);

    /// <summary>Buses to three schools stop side by side.</summary>
    private bool WouldTakeOtherBus(Interactable offered) => offered is Teleport && Kite is { IsFlying: true, Distance: < 8f } kite && Maths.Level(kite.Next - offered.Transform.Position).Length() is > 1.6f and < 5f;

    /// <summary>Who has asked for what he holds.</summary>
    private QuestPerson? Asker()
    {
        string thing = Service<Hands>().Thing;
        string? who = thing.Length == 0 ? null : Service<QuestManager>().GetPriorityActiveQuest()?.additionalSpawns.FirstOrDefault(spawn => spawn.wants == thing)?.person;
        var people = new List<QuestPerson>();
        Host.World.FindAll(people);
        return who == null ? null : people.Find(person => person.Who == who);
    }

    /// <summary>The next corner on the way to a place of this scene.</summary>
    private bool Lead(Vector3 goal, out Vector3 next, out float distance)
    {
        Vector3 from = Body!.Transform.Position;
        (next, distance) = (goal, Vector3.Distance(from, goal));
        if (Host.Navigation.Nearest(from, 4f, out Vector3 start) && Host.Navigation.Nearest(next, 4f, out Vector3 end) && Host.Navigation.FindPath(start, end, _path))
        {
            distance = _path.Length;
            next = _path.Corners.Skip(1).SkipLast(1).Where(corner => Maths.Level(corner - from).Length() > 1.6f).Append(next).First();
        }

        return true;
    }

    private void Walk(double now)
    {
        if (!FindWay(out Vector3 next, out float distance))
        {
            Stand();
            if (Offered?.Get<TurnsOver>() != null)
            {
                // Whoever bends over pictures needs no kite.
                Press(Key.E, Reads);
            }

            return;
        }

        // Whoever carries something full, hides or counts his steps isn't only on his way, nor is who does a round on wheels because a step asks for that.
        bool isRound = Step is { requiredVehicleKind: not VehicleKind.None } && Service<MotorcycleManager>().IsMounted;
        bool isCareful = Service<Hands>().IsCarryingFull || Array.Exists(_knacks, static knack => knack.IsCareful);
        IsOnHisWay = distance > WayFromMetres && !isCareful && !isRound && !Array.Exists(_knacks, static knack => knack.IsChase);
        bool isSeated = Body!.Get<PlayerSittingHandler>() is { IsSitting: true };
        if (Host.World.Find<InteractableUI>() is { IsActiveAndEnabled: true, interactText.Text: { } prompt } && (isSeated || (Offered is { } offered && Wants(offered, prompt, distance))))
        {
            Press(Key.E, isSeated ? 1.0 : Reads);
            (Taken, TakenAt) = (Offered, now);
        }

        Turn(HasTime ? _clearWay.Find(Body!.Transform, next) : next);
        Grip.Set(Key.LeftControl, isCareful);
        Grip.Set(Key.W, !_releases.ContainsKey(Key.S));
        if (Vector3.Distance(_goal, next) > 60f || distance < _shortest - 0.5f)
        {
            LongestStandstill = Math.Max(LongestStandstill, _shortest < float.PositiveInfinity ? now - _since : 0.0);
            (_shortest, _since, _goal) = (distance, now, next);
        }

        if (now - _lookedAt > 0.7)
        {
            if (Vector3.Distance(_wasAt, Body!.Transform.Position) < StuckWithinMetres)
            {
                // Something stands in the way: some steps aside or back.
                Hold(_chance.Next(3) switch { 0 => Key.A, 1 => Key.D, _ => Key.S }, 0.25 + _chance.NextDouble());
            }

            (_wasAt, _lookedAt) = (Body!.Transform.Position, now);
        }
    }
}
