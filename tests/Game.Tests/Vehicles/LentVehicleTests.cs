using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.Vehicles;
using Corvane.Play;

namespace Corvane.Game.Tests.Vehicles;

/// <summary>What a quest lends, all over the real town: there is never a second one, and none that nobody needs any more.</summary>
public sealed class LentVehicleTests : IDisposable
{
    private const string Quest = "D19";

    private readonly OpenGame _game = new OpenGame().InTheStreet();

    private PlayerManager Player => _game.Service<PlayerRegistry>().PlayerManager!;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void ItStandsWhereItWasLeftAndGoesWithItsQuest()
    {
        QuestVehicleInteractable lent = Lend();
        Vector3 first = lent.Transform.Position;
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(1.0);
        Assert.True(lent.Interact(null));
        Player.Transform.Position = new Vector3(54f, 2f, 52f);
        _game.Seconds(4.0);
        _game.The<MotorcycleManager>().Dismount();
        _game.Seconds(1.0);
        Vector3 left = Assert.Single(All()).Transform.Position;
        Assert.InRange(Vector3.Distance(left, Player.Transform.Position), 0f, 3f);

        // That part of the town goes and comes again, and so does the one where the quest had put it.
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Equal(left, Assert.Single(All()).Transform.Position);
        Player.Teleport(left + Vector3.UnitX * 2f, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Equal(left, Assert.Single(All()).Transform.Position);

        // It doesn't vanish before his eyes.
        _game.Service<QuestManager>().CompleteQuestById(Quest);
        _game.Seconds(1.0);
        Assert.Single(All());
        Player.Teleport(first, Quaternion.Identity);
        _game.Seconds(4.0);
        Assert.Empty(All());
    }

    /// <summary>Behind the bus stop and the stall handlebars get through no gap: his own one waits at the kerb.</summary>
    [Theory]
    [InlineData(-42.2f, 69.1f)]
    [InlineData(-46.2f, 70.6f)]
    public void WhatIsCalledIntoAYardComesToTheStreet(float x, float z)
    {
        const float Kerb = 63f;
        _game.Service<SaveSystemManager>().SetGameFlag("motorcycle_owned_0", true);
        MotorcycleManager ride = _game.The<MotorcycleManager>();
        Player.Teleport(new Vector3(x, 1.75f, z), Quaternion.Identity);
        _game.Seconds(2.0);
        Assert.True(ride.Call());
        _game.Seconds(4.0);
        Assert.InRange(ride.Parked!.Position.Z, Kerb - 8f, Kerb);
        Assert.InRange(Vector3.Distance(ride.Parked.Position, Player.Transform.Position), 0f, 20f);
    }

    /// <summary>Between the shops of a lane the key would mean a counter: what he has called for stands near, in the picture, and comes first.</summary>
    [Theory]
    [InlineData(-110f, 27f)]
    [InlineData(-7f, 80f)]
    public void TheFirstPressGetsOnWhatHasBeenCalled(float x, float z)
    {
        _game.Service<SaveSystemManager>().SetGameFlag("motorcycle_owned_0", true);
        MotorcycleManager ride = _game.The<MotorcycleManager>();
        Player.Teleport(new Vector3(x, 1.5f, z), Quaternion.Identity);
        _game.Seconds(2.0);
        Assert.True(ride.Call());
        _game.Seconds(3.5);
        Assert.InRange(Vector3.Distance(ride.Parked!.Position, Player.Transform.Position), 3f, 6f);
        Assert.InRange(_game.Host.Cameras.Main!.WorldToShare(ride.Parked.Position).X, 0f, 1f);
        _game.Press(Key.E);
        _game.Seconds(4.0);
        Assert.True(ride.IsMounted);
    }

    [Fact]
    public void WhoeverLeavesInTheMiddleOfARideGoesOnBesideWhatHeRode()
    {
        QuestVehicleInteractable lent = Lend();
        Vector3 first = lent.Transform.Position;
        Player.Teleport(first + Vector3.UnitX, Quaternion.Identity);
        _game.Seconds(1.0);
        Assert.True(lent.Interact(null));
        Player.Transform.Position = new Vector3(54f, 2f, 52f);
        _game.Seconds(1.0);
        _game.Leave();
        Assert.Empty(All());
        _game.InTheStreet();
        _game.Seconds(2.0);
        Assert.Equal(first, Assert.Single(All()).Transform.Position);
        Assert.InRange(Vector3.Distance(first, Player.Transform.Position), 0f, 3f);
        Assert.False(_game.The<MotorcycleManager>().IsMounted);
    }

    /// <summary>Whoever only gives gas gets along a whole street, past people and parked cars, and stays on it; so does who starts askew or beside it.</summary>
    [Theory]
    [InlineData("harapan", 0f, 0f)]
    [InlineData("harapan", 4.2f, 0f)]
    [InlineData("timur", 0f, 25f)]
    [InlineData("cempaka", -1f, -20f)]
    [InlineData("layar", 1f, 0f)]
    [InlineData("pantai", 0f, 10f)]
    public void WithGasAloneAVanDrivesAlongItsStreet(string name, float aside, float askew)
    {
        const float OnRoad = 3f;
        MotorcycleManager ride = DriveVan(name, aside, askew);
        float driven = 0f, farthest = 0f;
        _game.Host.Devices.Set(Key.W, true);
        for (int tenth = 0; tenth < 120; tenth++)
        {
            driven += ride.Speed * 0.1f;
            _game.Seconds(0.1);
            farthest = tenth > 30 ? MathF.Max(farthest, FromStreets(Player.Transform.Position)) : farthest;
        }

        _game.Host.Devices.Set(Key.W, false);
        Assert.InRange(driven, 80f, 130f);
        Assert.InRange(farthest, 0f, OnRoad);
    }

    /// <summary>Between somebody who waits in the road and a parked motorcycle there is no room for a third: he steps aside.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverStandsBeforeAMotorcycleLetsItOut(bool isChallenger)
    {
        MotorcycleManager ride = Drive("embah", "harapan", 14f, 0f, 0f);
        Transform rider = Player.Transform;
        FigurantPool people = _game.The<FigurantPool>();
        Vector3 before = rider.Position + rider.Forward * 0.9f - rider.Right * 0.4f;
        if (isChallenger)
        {
            _game.Host.World.Copy(_game.Host.Assets.Get<Template>("people/challengers/wahyu")!, null, before, rider.Rotation);
        }
        else
        {
            people.NearestTo(rider.Position, 200f)!.SpawnStandingIdle(before, rider.Rotation, people.config!);
        }

        ParkedMotorcycle.Place(rider.Object.Scene, _game.Host.Assets.Get<MotorcycleDataSO>("elang")!, rider.Position + rider.Forward * 1.3f + rider.Right * 0.75f, rider.Yaw, false);
        _game.Seconds(0.2);
        Vector3 from = rider.Position;
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(3.0);
        _game.Host.Devices.Set(Key.W, false);
        Assert.True(ride.IsMounted);
        Assert.InRange(Maths.Level(rider.Position - from).Length(), 5f, 60f);
    }

    /// <summary>He rides off and stops again and again, and turns: the friend who runs along is never a wall before his wheel, nor waits right before it.</summary>
    [Theory]
    [InlineData("harapan", 14f, 1)]
    [InlineData("merdeka", 40f, 2)]
    [InlineData("tanggul", 40f, 3)]
    [InlineData("kopi", 10f, 4)]
    public void AFriendOnFootKeepsOutOfARidersWay(string name, float along, int seed)
    {
        MotorcycleManager ride = Drive("embah", name, along, 0f, 0f);
        Transform rider = Player.Transform;
        SceneObject body = _game.Host.World.Copy(_game.Host.Assets.Get<Template>("people/ally")!, null, rider.Position + rider.Forward * 2f, rider.Rotation, false);
        AllyAI friend = body.Get<AllyAI>()!;
        friend.characterData = _game.Host.Assets.Get<CharacterBaseStats>("bimo");
        body.SetActive(true);
        var dice = new Random(seed);
        int held = 0, longest = 0, before = 0;
        for (int tenth = 0; tenth < 600; tenth++)
        {
            // A second and a half of gas, then brakes, then he looks where he is.
            int phase = tenth % 40;
            _game.Host.Devices.Set(Key.W, phase < 15);
            _game.Host.Devices.Set(Key.S, phase is >= 15 and < 22);
            if (phase % 5 == 0)
            {
                int turn = dice.Next(4);
                _game.Host.Devices.Set(Key.A, turn == 0);
                _game.Host.Devices.Set(Key.D, turn == 1);
            }

            _game.Seconds(0.1);
            Vector3 at = rider.PointToLocal(friend.Transform.Position);
            bool isBefore = at.Z is > 0f and < 2.2f && MathF.Abs(at.X) < 0.7f;
            held = isBefore && phase is > 5 and < 15 && ride.Speed < 1.2f ? held + 1 : 0;
            longest = Math.Max(longest, held);
            before += isBefore ? 1 : 0;
        }

        Assert.True(ride.IsMounted);
        Assert.True(longest <= 3 && before <= 20, $"held up for {longest} tenths of a second, and before the wheel in {before} of 600");
    }

    /// <summary>Through a full street with one finger on the gas: people hop aside in time, and hardly ever is one in his way.</summary>
    [Theory]
    [InlineData("harapan", 1, 15)]
    [InlineData("merdeka", 2, 30)]
    [InlineData("pasar", 3, 15)]
    public void PassersByHopOutOfARidersWay(string name, int seed, int most)
    {
        MotorcycleManager ride = Drive("embah", name, 14f, 3f, 10f);
        _game.The<TimeManager>().SetTimeAndDay(17f, 5);
        _game.Seconds(4.0);
        var dice = new Random(seed);
        int held = 0, longest = 0, now = 0;
        _game.Host.Devices.Set(Key.W, true);
        for (int tenth = 0; tenth < 900; tenth++)
        {
            if (tenth % 5 == 0)
            {
                int turn = dice.Next(4);
                _game.Host.Devices.Set(Key.A, turn == 0);
                _game.Host.Devices.Set(Key.D, turn == 1);
            }

            Vector3 from = Player.Transform.Position;
            _game.Seconds(0.1);
            bool isHeld = tenth > 20 && Maths.Level(Player.Transform.Position - from).Length() < 0.12f && !ride.IsTouchingWall && _game.The<FigurantPool>().RoomAhead(Player.Transform.Position, Player.Transform.Forward, 0.9f, 3f) < 3f;
            held += isHeld ? 1 : 0;
            now = isHeld ? now + 1 : 0;
            longest = Math.Max(now, longest);
        }

        _game.Host.Devices.Set(Key.W, false);
        Assert.True(held <= most && longest <= most, $"held up for {held} tenths of a second, {longest} of them at once");
    }

    /// <summary>From one part of her way to the next she keeps her seat, wherever he has ridden meanwhile; at her door she gets off, and stays there as he rides on.</summary>
    [Fact]
    public void WhoeverIsTakenHomeGetsOffThere()
    {
        MotorcycleManager ride = Drive("embah", "merdeka", 40f, 0f, 0f);
        QuestManager quests = _game.Service<QuestManager>();
        _game.The<TimeManager>().SetTimeAndDay(18.5f, 5);
        quests.StartQuest("S01");
        quests.SetTrackedQuest("S01");
        foreach (string step in (string[])["butini", "bags", "hen"])
        {
            quests.SetObjectiveCompleted("S01", step);
        }

        _game.Seconds(3.0);
        foreach (string step in (string[])["hill", "sale", "lights"])
        {
            quests.SetObjectiveCompleted("S01", step);
            _game.Seconds(1.5);
            Assert.True(_game.The<ComesAlong>().Rides, $"after {step}");
        }

        quests.SetObjectiveCompleted("S01", "door");
        _game.Seconds(0.5);
        ComesAlong guest = _game.The<ComesAlong>();
        Assert.True(ride.IsMounted && !guest.Rides);
        Vector3 stands = guest.Transform.Position;
        Assert.InRange(Maths.Level(stands - Player.Transform.Position).Length(), 0.6f, 2f);
        Player.Transform.Position += Player.Transform.Forward * 4f;
        _game.Seconds(0.2);
        Assert.InRange(Vector3.Distance(stands, guest.Transform.Position), 0f, 0.05f);
    }

    /// <summary>Two who talk in the street don't hold up a rider: they make room.</summary>
    [Fact]
    public void WhoeverStandsAboutLetsARiderPast()
    {
        MotorcycleManager ride = Drive("embah", "merdeka", 40f, 0f, 0f);
        ride.Dismount();
        var people = new List<AmbientNPC>();
        (AmbientNPC? One, Vector3 Way) found = default;
        _game.Until(() =>
        {
            people.Clear();
            _game.Host.World.FindAll(people);
            found = people.Where(static one => one.CurrentState == AmbientNPCState.Chat)
                .SelectMany(static one => Enumerable.Range(0, 12).Select(turn => (one, Vector3.Transform(Vector3.UnitZ, Maths.Turn(turn * 30f)))))
                .FirstOrDefault(pair => !_game.Host.Physics.SweepSphere(pair.one.Transform.Position - pair.Item2 * 4f + Vector3.UnitY, 0.5f, pair.Item2, 8f, Layers.Closed | (1 << Layers.Prop), out _));
            return found.One != null;
        });
        (Vector3 stood, Vector3 way) = (found.One!.Transform.Position, found.Way);
        Player.Teleport(stood - way * 3f, Maths.Turn(Maths.Yaw(way)));
        _game.Seconds(0.2);
        Assert.True(ride.TryMount(_game.Host.Assets.Get<MotorcycleDataSO>("embah")!));
        _game.Seconds(1.0);
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(2.5);
        _game.Host.Devices.Set(Key.W, false);
        Assert.InRange(Vector3.Dot(Player.Transform.Position - stood, way), 2f, 40f);
    }

    /// <summary>Cars are parked beside the street, and stalls stand there: whoever only gives gas goes round them and on, not back.</summary>
    [Theory]
    [InlineData("merdeka", 27.6f, 2.9f, 15f)]
    [InlineData("merdeka", 135.5f, 4.9f, 25f)]
    public void WithGasAloneAMotorcycleGoesOnAlongItsStreet(string name, float along, float aside, float askew)
    {
        MotorcycleManager ride = Drive("embah", name, along, aside, askew);
        Vector3 from = Player.Transform.Position, way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(Player.Transform.Yaw - askew));
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(6.0);
        _game.Host.Devices.Set(Key.W, false);
        Assert.True(ride.IsMounted);
        Assert.InRange(Vector3.Dot(Player.Transform.Position - from, way), 15f, 90f);
    }

    /// <summary>Past the mouths of alleys, and where a lane ends at a house: whoever never steers is turned into no other street, nor back.</summary>
    [Theory]
    [InlineData("koin", 40f, 172f)]
    [InlineData("teh", 8f, 8f)]
    [InlineData("neon", 10f, 8f)]
    [InlineData("bintang", 27f, 172f)]
    [InlineData("harapan", 28f, 172f)]
    public void WithGasAloneNobodyLeavesHisWay(string name, float along, float askew)
    {
        MotorcycleManager ride = Drive("embah", name, along, 0f, askew);
        Assert.InRange(FarthestTurn(5f), 0f, 60f);
        Assert.True(ride.IsMounted);
    }

    /// <summary>On the bridge he turns right, against its chain, and lets go: he isn't turned on into the lane from which he has come.</summary>
    [Fact]
    public void WhatHisHandHasBegunEndsWithIt()
    {
        Drive("embah", "pompa", 47f, 0f, 180f);
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(1.9);
        _game.Host.Devices.Set(Key.D, true);
        _game.Seconds(0.5);
        _game.Host.Devices.Set(Key.D, false);
        Assert.InRange(FarthestTurn(2f), 0f, 60f);
    }

    /// <summary>What lies in the dark trips whoever walks there. A rider has a lamp.</summary>
    [Fact]
    public void NothingInTheDarkTurnsARiderRound()
    {
        QuestManager quests = _game.Service<QuestManager>();
        quests.StartQuest("M19");
        quests.SetTrackedQuest("M19");
        foreach (string step in (string[])["moths", "intan", "plate"])
        {
            quests.SetObjectiveCompleted("M19", step);
            _game.Seconds(1.0);
        }

        Drive("embah", "timur", 10f, 0f, 0f);
        Assert.InRange(FarthestTurn(5f), 0f, 30f);
    }

    /// <summary>He gives gas for two seconds, lets go for half a second, and never steers: how far he is turned from where he was heading.</summary>
    private float FarthestTurn(float seconds)
    {
        float first = Player.Transform.Yaw, farthest = 0f;
        for (int tenth = 0; tenth < seconds * 10f; tenth++)
        {
            _game.Host.Devices.Set(Key.W, tenth % 25 < 20);
            _game.Seconds(0.1);
            farthest = MathF.Max(farthest, MathF.Abs(Maths.DeltaAngle(first, Player.Transform.Yaw)));
        }

        _game.Host.Devices.Set(Key.W, false);
        return farthest;
    }

    /// <summary>Somebody who turns the wheel too late, too far and to the wrong side gets on all the same, and is never held up for long.</summary>
    [Theory]
    [InlineData("harapan", 1)]
    [InlineData("timur", 2)]
    [InlineData("pasar", 3)]
    [InlineData("cempaka", 4)]
    public void NobodyGetsStuckHoweverHeDrives(string name, int seed)
    {
        MotorcycleManager ride = DriveVan(name, 4f, 30f);
        const int LongestStand = 15;
        var dice = new Random(seed);
        Vector3 last = Player.Transform.Position;
        float driven = 0f;
        int stood = 0, longest = 0;
        _game.Host.Devices.Set(Key.W, true);
        for (int tenth = 0; tenth < 400; tenth++)
        {
            if (tenth % 5 == 0)
            {
                int turn = dice.Next(4);
                _game.Host.Devices.Set(Key.A, turn == 0);
                _game.Host.Devices.Set(Key.D, turn == 1);
            }

            _game.Seconds(0.1);
            float step = Maths.Level(Player.Transform.Position - last).Length();
            last = Player.Transform.Position;
            driven += step;
            stood = step < 0.05f ? stood + 1 : 0;
            longest = Math.Max(longest, stood);
        }

        Assert.True(ride.IsMounted);
        Assert.InRange(longest, 0, LongestStand);
        Assert.InRange(driven, 150f, 500f);
    }

    /// <summary>The path beside the canal is narrower than a motorcycle's circle, with pillars and lamps at its walls: whoever holds the key comes round all the same.</summary>
    [Theory]
    [InlineData(Key.D, 20f)]
    [InlineData(Key.A, 20f)]
    [InlineData(Key.D, 45f)]
    [InlineData(Key.A, 70f)]
    public void OnTheCanalPathOneHeldKeyTurnsHimRound(Key side, float along)
    {
        MotorcycleManager ride = Drive("embah", "kalis", along, 0f, 0f);
        _game.Host.Devices.Set(Key.W, true);
        _game.Seconds(1.2);
        float before = Player.Transform.Yaw;
        _game.Host.Devices.Set(side, true);
        int tenths = 0;
        for (; tenths < 60 && MathF.Abs(Maths.DeltaAngle(before, Player.Transform.Yaw)) < 140f; tenths++)
        {
            _game.Seconds(0.1);
        }

        _game.Host.Devices.Set(side, false);
        _game.Host.Devices.Set(Key.W, false);
        Assert.True(ride.IsMounted);
        Assert.InRange(tenths, 3, 35);
    }

    /// <summary>Twelve metres and more into a street, so far to the right of its middle and so many degrees askew.</summary>
    private MotorcycleManager DriveVan(string name, float aside, float askew) => Drive("kirim", name, 14f, aside, askew);

    private MotorcycleManager Drive(string vehicle, string name, float along, float aside, float askew)
    {
        TownPlaces.Street street = _game.Service<TownScenes>().Places.streets.Single(street => street.name == name);
        Vector3 start = street.points[0], way = Maths.Normalize(Maths.Level(street.points[1] - start));
        _game.The<TimeManager>().SetTimeAndDay(12f, 3);
        Player.Teleport(start + way * along + new Vector3(way.Z, 0f, -way.X) * aside + Vector3.UnitY * 0.3f, Maths.Turn(Maths.Yaw(way) + askew));
        _game.Seconds(4.0);
        MotorcycleManager ride = _game.The<MotorcycleManager>();
        Assert.True(ride.TryMount(_game.Host.Assets.Get<MotorcycleDataSO>(vehicle)!));
        _game.Seconds(1.0);
        return ride;
    }

    /// <summary>How far it is to the middle of the nearest street for cars.</summary>
    private float FromStreets(Vector3 place)
    {
        float least = float.PositiveInfinity;
        foreach (TownPlaces.Street street in _game.Service<TownScenes>().Places.streets.Where(static street => street.drive))
        {
            for (int i = 1; i < street.points.Length; i++)
            {
                Vector3 from = Maths.Level(street.points[i - 1]), along = Maths.Level(street.points[i]) - from, to = Maths.Level(place) - from;
                least = MathF.Min(least, (to - along * Math.Clamp(Vector3.Dot(to, along) / along.LengthSquared(), 0f, 1f)).Length());
            }
        }

        return least;
    }

    /// <summary>Cars, stalls and lamp posts stand in every street.</summary>
    [Theory]
    [InlineData("quests/world/politethief", "warung", -8f, -34.6f, 180f)]
    [InlineData("quests/world/taillight", "warung", -90f, -6.4f, 90f)]
    public void WhoeverRidesAheadRidesThroughNothing(string rider, string near, float right, float ahead, float yaw)
    {
        QuestPlaces.Spot spot = _game.Service<QuestPlaces>().Find(near, new Vector3(right, 0f, ahead), yaw)!.Value;
        _game.Host.Navigation.Nearest(spot.Position, 4f, out Vector3 ground);
        RidesAhead way = _game.Host.World.Copy(_game.Host.Assets.Get<Template>(rider)!, null, ground, Maths.Turn(spot.Yaw)).Get<RidesAhead>()!;
        _game.Frames(1);
        Assert.Equal("", string.Join(" ", way.Points.Where(point => _game.Host.Physics.TouchesSphere(point + Vector3.UnitY * 0.9f, 0.3f, Layers.Closed))));
    }

    /// <summary>The player stands in his way, or right beside it: he steers past.</summary>
    [Theory]
    [InlineData(0f)]
    [InlineData(-0.8f)]
    public void WhoeverRidesAheadRidesPastThePlayer(float aside)
    {
        const int Before = 14;
        QuestManager quests = _game.Service<QuestManager>();
        quests.ClearAllQuests();
        _game.CompleteQuests("M01", "M02", "M03", "M04", "M05", "M06", "M07", "M08", "M09");
        quests.StartQuest("M10");
        _game.The<TimeManager>().SetTime(13f);
        quests.SetObjectiveCompleted("M10", "box");
        QuestPlaces.Spot spot = _game.Service<QuestPlaces>().Find("warung", new Vector3(-8f, 0f, -30f), 180f)!.Value;
        Player.Teleport(spot.Position, Quaternion.Identity);
        _game.Until(() => _game.Host.World.Find<RidesAhead>() is { IsWaiting: false }, 20.0);
        RidesAhead rider = _game.The<RidesAhead>();
        int at = Enumerable.Range(0, rider.Points.Count).MinBy(i => Vector3.Distance(rider.Points[i], rider.Transform.Position)) + Before;
        Vector3 along = Maths.Normalize(Maths.Level(rider.Points[at + 1] - rider.Points[at])), stands = rider.Points[at] + Vector3.Cross(Vector3.UnitY, along) * aside;
        Player.Teleport(stands, Quaternion.Identity);
        float nearest = float.PositiveInfinity;
        for (int i = 0; i < 240; i++)
        {
            _game.Frames(1);
            nearest = MathF.Min(nearest, Maths.Level(rider.Transform.Position - Player.Transform.Position).Length());
        }

        Assert.InRange(nearest, 1.2f, 4f);
    }

    private QuestVehicleInteractable Lend()
    {
        _game.The<TimeManager>().SetTimeAndDay(21f, 3);
        _game.The<DailyQuestManager>().Bring(Quest, 1);
        _game.Service<QuestManager>().SetObjectiveCompleted(Quest, "ask");
        _game.Until(() => All().Count == 1);
        return All()[0];
    }

    private List<QuestVehicleInteractable> All()
    {
        var all = new List<QuestVehicleInteractable>();
        _game.Host.World.FindAll(all);
        return all;
    }
}
