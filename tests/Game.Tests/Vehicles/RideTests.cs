/*
 * Rides motorcycles through simulated key presses and measures what the body does: speed, turning,
 * braking, walls, getting on and off. Each test puts its obstacles on the floor, calls Mount,
 * holds keys while frames run, and compares positions, yaw and speed with ranges. PlayerCourse
 * supplies the player, the physics and the frames, and MotorcycleManager carries the ride; both
 * are made anew for each test case. Every ride begins facing +Z with yaw 0, where steering right
 * raises the yaw and steering left lowers it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;
using Corvane.Game.Tests.Player;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Tests.Vehicles;

/// <summary>Rides of the real player on an empty floor.</summary>
public sealed class RideTests : IDisposable
{
    private readonly PlayerCourse _course = new();
    private readonly MotorcycleManager _ride;

    public RideTests()
    {
        _course.Host.Services.Resolve<GameManager>()!.UpdateCurrentSceneForStreaming(_course.Host.Assets.Get<SceneSO>("City"));
        _ride = _course.Host.World.Create("Motorcycles").Add<MotorcycleManager>();
    }

    public void Dispose() => _course.Dispose();

    /// <summary>What the six are told apart by: seconds to 10 m/s, and metres to a stop from full speed.</summary>
    [Theory]
    [InlineData("capung", 23f, 1.1f, 17f)]
    [InlineData("kurir", 22f, 1.2f, 17f)]
    [InlineData("elang", 26f, 1.0f, 18f)]
    [InlineData("embah", 21f, 1.4f, 18f)]
    [InlineData("lumpur", 23f, 1.0f, 18f)]
    [InlineData("kilat", 30f, 0.8f, 22f)]
    public void EachHasItsOwnWay(string key, float top, float secondsToTen, float metresToStop)
    {
        Mount(key, new Vector3(0f, 0f, -95f));
        _course.Hold(Key.W);
        float seconds = 0f;
        // Counts sixtieths of a second until 10 m/s. The limit of 5 seconds ends the loop for one
        // that never gets there, and the comparison below then fails.
        for (; _ride.Speed < 10f && seconds < 5f; seconds += 1f / 60f)
        {
            _course.Frame();
        }

        Assert.Equal(secondsToTen, seconds, 0.2f);
        _course.Wait(5f);
        _course.Release(Key.W);
        // After five more seconds he must have at least 85 % of the top speed, for kilat 25.5 to
        // 30 m/s.
        Assert.InRange(_ride.Speed, top * 0.85f, top);
        float from = _course.Body.Position.Z, share = _ride.Speed / top;
        _course.Hold(Key.S);
        // It stops counting just above zero, because S held any longer would drive him backwards.
        for (int i = 0; i < 300 && _ride.Speed > 0.2f; i++)
        {
            _course.Frame();
        }

        _course.Release(Key.S);
        // The way to a stop grows with the square of the speed, so the metres for full speed are
        // scaled by the share he really reached. With elang at 23.4 of 26 m/s the share is 0.9,
        // and 18 m becomes about 14.6 m, give or take 2.
        Assert.Equal(metresToStop * share * share, _course.Body.Position.Z - from, 2f);
    }

    /// <summary>Whoever still rolls back a little when he opens the throttle goes ahead.</summary>
    [Theory]
    [InlineData(-0.05f)]
    [InlineData(0f)]
    [InlineData(5f)]
    public void ThrottleAlwaysLeadsAhead(float speed)
    {
        MotorcycleDataSO bike = _course.Host.Assets.Get<MotorcycleDataSO>("embah")!;
        // Asks the throttle for one step without a ride. From -0.05 the new speed must lie between
        // -0.04 and 0.95, so it grows even while he rolls back, but not by a leap.
        Assert.InRange(new RidersHands(_course.Host.Physics, _course.Host.Services.Resolve<SettingManager>()!).Drive(1f, speed, bike, 50f, 0.02f), speed + 0.01f, speed + 1f);
    }

    [Theory]
    [InlineData("elang", 26f)]
    [InlineData("embah", 23f)]
    [InlineData("kilat", 29f)]
    public void ACornerIsAsTightAsTheTyresHoldAndATapIsSmall(string key, float grip)
    {
        Mount(key, new Vector3(0f, 0f, -90f));
        _course.Hold(Key.W);
        for (int i = 0; i < 300 && _ride.Speed < 15f; i++)
        {
            _course.Frame();
        }

        float yaw = _course.Body.Yaw;
        _course.Hold(Key.A, 0.1f);
        _course.Wait(0.4f);
        // The yaw before is measured from the yaw now, so a turn to the left comes out positive.
        // The wait lets the whole effect of the tap show.
        Assert.InRange(Maths.DeltaAngle(_course.Body.Yaw, yaw), 2f, 8f);
        _course.Hold(Key.D);
        _course.Wait(0.3f);
        yaw = _course.Body.Yaw;
        float speed = _ride.Speed;
        _course.Frame();
        // Turn per second in radians times speed is the sideways acceleration. At 15 m/s a grip of
        // 26 means about 1.73 radians a second, or 1.65 degrees in this one frame.
        Assert.Equal(grip, Maths.DeltaAngle(yaw, _course.Body.Yaw) * 60f * Maths.DegreesToRadians * speed, 1.5f);
        _course.Release(Key.D);
        _course.Release(Key.W);
    }

    /// <summary>Nobody rolls on behind a map that covers the street, and he goes on as he was.</summary>
    [Fact]
    public void A_ride_waits_behind_a_screen()
    {
        Mount("embah", Vector3.Zero);
        _course.Hold(Key.W);
        _course.Wait(2f);
        _course.Release(Key.W);
        float speed = _ride.Speed;
        SceneObject map = _course.Host.World.AddCanvas("Map", 10, active: false).Object;
        map.Add<Screen>();
        map.SetActive(true);
        // One frame passes with the screen open before the place is marked, so only what he rolls
        // after that counts.
        _course.Frame();
        Vector3 place = _course.Body.Position;
        _course.Wait(2f);
        Assert.Equal(0f, Maths.Level(_course.Body.Position - place).Length(), 0.01f);
        map.SetActive(false);
        _course.Wait(0.2f);
        // The throttle is closed, so he may lose a little, but a speed set to zero by the screen
        // would fall below the 70 %.
        Assert.InRange(_ride.Speed, speed * 0.7f, speed);
    }

    [Fact]
    public void HandsStayOnTheGripsAndWheelsRollForward()
    {
        Mount("embah", Vector3.Zero);
        MotorcycleRig rig = _course.Player.Object.GetBelow<MotorcycleRig>()!;
        ClipPlayer clips = _course.Player.Get<ClipPlayer>()!;
        _course.Hold(Key.W);
        _course.Wait(1f);
        foreach (Key key in (Key[])[Key.A, Key.D, Key.A])
        {
            _course.Hold(key);
            for (int i = 0; i < 40; i++)
            {
                // The pivot's own position is taken off, so what remains between two frames is the
                // turning of the wheel and not the ride.
                Vector3 mark = rig.frontWheelPivot!.PointToWorld(Vector3.UnitY * 0.2f) - rig.frontWheelPivot.Position;
                _course.Frame();
                Vector3 moved = rig.frontWheelPivot.PointToWorld(Vector3.UnitY * 0.2f) - rig.frontWheelPivot.Position - mark;
                // Only a mark at least 0.12 above the axle is judged, out of 0.2 at the very top.
                // On the lower half of a wheel that rolls ahead, the mark rightly goes back.
                Assert.True(mark.Y < 0.12f || Vector3.Dot(moved, _course.Body.Forward) > 0f, "the top of a wheel goes ahead");
                Assert.InRange(Gap(Bone.RightHand, rig.rightHandGrip!), 0f, 0.03f);
                Assert.InRange(Gap(Bone.LeftHand, rig.leftHandGrip!), 0f, 0.03f);
                Assert.InRange(Gap(Bone.RightFoot, rig.rightFootrest!), 0f, 0.04f);
            }

            _course.Release(key);
        }

        // The person is drawn where he would be upright, and turned with his vehicle.
        float Gap(Bone bone, Transform grip) =>
            Vector3.Distance(_course.Player.model!.Transform.PointToWorld(_course.Body.PointToLocal(clips.SocketOf(bone).Transform.Position)), grip.Position);
    }

    /// <summary>Before one that lies right across his way he stands for two seconds, in case he wants to steer.</summary>
    [Theory]
    [InlineData(0f, 2.2f)]
    [InlineData(50f, 0.6f)]
    [InlineData(-75f, 0.6f)]
    public void AWallIsHeardOnceAndLetsGo(float aslant, float longest)
    {
        _course.Box(new Vector3(0f, 2f, 40f), new Vector3(60f, 4f, 0.5f), Maths.Turn(aslant), Layers.Obstacle);
        Mount("elang", Vector3.Zero);
        int crashes = 0;
        _course.Host.Sound.Mixer.Started = sound => crashes += sound.Clip.Name.StartsWith("MotorCrash", StringComparison.Ordinal) ? 1 : 0;
        _course.Hold(Key.W);
        float stuck = 0f;
        for (int i = 0; i < 420; i++)
        {
            _course.Frame();
            // Counts one unbroken stretch below 1 m/s and starts again at zero as soon as he
            // moves. The first second is left out, since he is only just setting off.
            stuck = i > 60 && _ride.Speed < 1f ? stuck + 1f / 60f : 0f;
            Assert.InRange(stuck, 0f, longest);
            // A point 0.95 m ahead of him and 1 m up stands for the front wheel; it may not touch
            // the wall in any frame.
            Vector3 nose = _course.Body.Position + _course.Body.Forward * 0.95f + Vector3.UnitY;
            Assert.False(_course.Host.Physics.TouchesSphere(nose, 0.02f, 1 << Layers.Obstacle), $"the wheel is in the wall at {nose}");
        }

        _course.Release(Key.W);
        Assert.InRange(crashes, 0, 1);
    }

    /// <summary>Nobody is sent back: he stands before the wall as he came, and turns to the side to which he steers.</summary>
    [Theory]
    [InlineData(Key.A, -1f)]
    [InlineData(Key.D, 1f)]
    public void AWallAcrossHisWayWaitsForHisHand(Key key, float side)
    {
        const float Wall = 40f;
        _course.Box(new Vector3(0f, 2f, Wall), new Vector3(120f, 4f, 0.5f), layer: Layers.Obstacle);
        Mount("embah", Vector3.Zero);
        _course.Hold(Key.W);
        for (int i = 0; i < 600 && !_ride.IsTouchingWall; i++)
        {
            _course.Frame();
        }

        // With W still held he must stand and wait. Had he turned away by himself in this time,
        // the yaw would leave the 20 degrees.
        _course.Wait(1.5f);
        Assert.InRange(Maths.DeltaAngle(0f, _course.Body.Yaw), -20f, 20f);
        Assert.InRange(_course.Body.Position.Z, Wall - 4f, Wall);
        _course.Hold(key, 0.6f);
        // The side makes both cases positive: A lowers the yaw to, say, -90, and times -1 that is
        // 90.
        Assert.InRange(Maths.DeltaAngle(0f, _course.Body.Yaw) * side, 40f, 170f);
        _course.Wait(1f);
        _course.Release(Key.W);
        // The throttle was open all the while, so after turning he must also have ridden off to
        // the side he chose.
        Assert.True(_course.Body.Position.X * side > 3f, $"he got as far as {_course.Body.Position}");
    }

    /// <summary>A house, and a trunk: he stands with the front wheel at it and only opens the throttle.</summary>
    [Theory]
    [InlineData(60f, Layers.Obstacle)]
    [InlineData(0.3f, Layers.Furniture)]
    public void FromRestBeforeAWallTheThrottleAloneGetsHimAway(float wide, int layer)
    {
        // The near face stands at 1.15 m, only 0.2 m beyond the point at 0.95 m that the wall test
        // above takes for the front wheel.
        _course.Box(new Vector3(0f, 2f, 1.3f), new Vector3(wide, 4f, 0.3f), layer: layer);
        Mount("embah", Vector3.Zero);
        _course.Hold(Key.W, 4f);
        // The direction is left open; only the distance from the start counts.
        Assert.True(Maths.Level(_course.Body.Position).Length() > 6f, $"he got as far as {_course.Body.Position}");
    }

    [Fact]
    public void OneGetsOffBesideItWhereThereIsRoomAndHasHisOwnBodyBack()
    {
        // Taken before mounting, because the ride gives the body a radius of its own, and getting
        // off must bring these back.
        CharacterBody body = _course.Player.Get<CharacterBody>()!;
        (float radius, float height) = (body.Radius, body.Height);
        Mount("elang", Vector3.Zero);
        Assert.Equal((VehicleKind.Motorcycle, 0.45f), (_ride.MountedVehicleKind, body.Radius));
        _course.Hold(Key.W, 1f);
        Assert.False(_ride.TryDismount(), "too fast");

        // The key stops first.
        _course.Hold(Key.E, 0.05f);
        _course.Wait(2f);
        Assert.Equal((false, radius, height, true), (_ride.IsMounted, body.Radius, body.Height, _course.Player.IsMovementEnabled));
        Assert.True(Vector3.Dot(_course.Body.Position - _ride.LastVehiclePose.Position, _course.Body.Right) > 1f, "to the right");
        // Reading the kind also clears it, so the second call finds None.
        Assert.Equal((VehicleKind.Motorcycle, VehicleKind.None), (_ride.ConsumeTransitionVehicleKind(), _ride.ConsumeTransitionVehicleKind()));

        Vector3 place = new(40f, 0f, 0f);
        // The box fills 1.0 to 1.4 m on his right, the side he took above, so he has to get off on
        // the left.
        _course.Box(place + new Vector3(1.2f, 1f, 0f), new Vector3(0.4f, 2f, 6f), layer: Layers.Obstacle);
        Mount("elang", place);
        _ride.Dismount();
        Assert.True(_course.Body.Position.X < place.X - 1f, "to the left");

        // Whoever has to fight is off at once.
        Mount("elang", new Vector3(-40f, 0f, 0f));
        var fight = new StagedFight();
        _course.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        _course.Hold(Key.W, 1f);
        fight.Begin();
        // Checked without a frame in between, and while he rolls at a speed at which TryDismount
        // refuses: the start of a fight itself takes him off.
        Assert.False(_ride.IsMounted);
        Assert.False(_ride.CanMountVehicle(Data("elang")));
    }

    /// <summary>How far a tap turns him at 15 m/s, and how fast he still is six metres before a wall.</summary>
    [Theory]
    [InlineData(RidingHelp.Off, 8f, 14f, 14f, 26f)]
    [InlineData(RidingHelp.Corners, 2f, 8f, 14f, 26f)]
    [InlineData(RidingHelp.Full, 2f, 8f, 6f, 11f)]
    public void OneChoosesHowMuchTheRiderDoesByHimself(RidingHelp help, float leastTurn, float mostTurn, float slowest, float fastest)
    {
        _course.Host.Services.Resolve<SettingManager>()!.RidingHelp = help;
        _course.Box(new Vector3(0f, 2f, 60f), new Vector3(120f, 4f, 0.5f), layer: Layers.Obstacle);
        Mount("elang", new Vector3(0f, 0f, -90f));
        _course.Hold(Key.W);
        for (int i = 0; i < 300 && _ride.Speed < 15f; i++)
        {
            _course.Frame();
        }

        float yaw = _course.Body.Yaw;
        _course.Hold(Key.A, 0.1f);
        _course.Wait(0.3f);
        Assert.InRange(Maths.DeltaAngle(_course.Body.Yaw, yaw), leastTurn, mostTurn);
        // W stays down up to 54, six metres before the wall at 60, so a lower speed there comes
        // from the help and not from his hand.
        for (int i = 0; i < 900 && _course.Body.Position.Z < 54f; i++)
        {
            _course.Frame();
        }

        Assert.InRange(_ride.Speed, slowest, fastest);
        _course.Release(Key.W);
    }

    [Theory]
    [InlineData("capung")]
    [InlineData("elang")]
    [InlineData("kilat")]
    public void WithNoHandOnTheKeysHePassesAParkedCarAndRidesOnAsBefore(string key)
    {
        _course.Box(new Vector3(0.2f, 1f, -20f), new Vector3(1.8f, 2f, 4f), layer: Layers.Furniture);
        Mount(key, new Vector3(0f, 0f, -85f));
        _course.Hold(Key.W);
        float slowest = float.MaxValue;
        for (int i = 0; i < 900 && _course.Body.Position.Z < 40f; i++)
        {
            _course.Frame();
            // Only what comes after -30 counts, eight metres before the near end of the car, so
            // the start from rest is left out. If he never got so far, the value would stay at its
            // maximum and fail the upper bound.
            slowest = _course.Body.Position.Z > -30f ? MathF.Min(slowest, _ride.Speed) : slowest;
        }

        _course.Release(Key.W);
        Assert.InRange(slowest, 6f, 30f);
        // Having passed the car, he must be back near his old heading and not far from his old
        // line.
        Assert.InRange(Maths.DeltaAngle(0f, _course.Body.Yaw), -12f, 12f);
        Assert.InRange(_course.Body.Position.X, -12f, 12f);
    }

    [Fact]
    public void AHelmetStaysOnTheHeadInEveryCornerAndTheHairComesBack()
    {
        CharacterSkin skin = _course.Player.Object.GetBelow<CharacterSkin>()!;
        string hair = skin.Hair!.Mesh;
        Mount("elang", Vector3.Zero);
        Transform helmet = _course.Player.Object.GetBelow<RidersHelmet>()!.Transform;
        _course.Hold(Key.W, 1.2f);
        _course.Hold(Key.D, 0.6f);
        Transform head = _course.Player.Get<ClipPlayer>()!.SocketOf(Bone.Head).Transform;
        // The bone stays where it would be upright while the helmet leans with the model, so the
        // two must lie apart in a corner. The next check carries the bone over into the leaning
        // model, where both must meet within 3 cm.
        Assert.True(Vector3.Distance(head.Position, helmet.Position) > 0.2f, "he leans");
        Assert.Equal(0f, Vector3.Distance(_course.Player.model!.Transform.PointToWorld(_course.Body.PointToLocal(head.Position)), helmet.Position), 0.03f);
        Assert.NotEqual(hair, skin.Hair.Mesh);
        _course.Release(Key.W);
        _ride.Dismount();
        // The hair was changed for the helmet, and getting off must bring back the very mesh noted
        // before the ride.
        Assert.Equal(hair, skin.Hair.Mesh);
    }

    /// <summary>A pole, a parked car or a slanting wall on the side to which he steers: he may be braked and slide along it, but never turns to the other side.</summary>
    [Theory]
    [InlineData("embah", 0.3f, 0.6f, 0f, Layers.Furniture)]
    [InlineData("embah", 1.8f, 0.9f, 0f, Layers.Furniture)]
    [InlineData("embah", 30f, 14f, 30f, Layers.Obstacle)]
    [InlineData("kilat", 1.8f, 0.9f, 0f, Layers.Furniture)]
    [InlineData("kilat", 30f, 14f, 30f, Layers.Obstacle)]
    [InlineData("kirim", 0.3f, 0.9f, 0f, Layers.Furniture)]
    [InlineData("kirim", 30f, 14f, 30f, Layers.Obstacle)]
    public void NothingInTheWayTurnsHimAgainstHisKey(string key, float wide, float aside, float aslant, int layer)
    {
        // Runs once to the right with D and once to the left with A, with the obstacle mirrored,
        // so it always lies on the side he steers to.
        foreach (int side in (int[])[1, -1])
        {
            SceneObject thing = _course.Box(new Vector3(aside * side, 1f, -60f), new Vector3(wide, 2f, 1f), Maths.Turn(aslant * side), layer);
            Mount(key, new Vector3(0f, 0f, -90f));
            _course.Hold(Key.W, 1.6f);
            _course.Hold(Key.W);
            _course.Hold(side > 0 ? Key.D : Key.A);
            float farthest = 0f, before = _course.Body.Yaw;
            for (int i = 0; i < 150; i++)
            {
                _course.Frame();
                // Keeps the largest turn against the key within a single frame, not the sum. With
                // D, a yaw going from 30 to 29.9 counts as 0.1 and passes, while 29.7 would fail;
                // turns to the right side leave it as it was.
                farthest = MathF.Max(farthest, -side * Maths.DeltaAngle(before, _course.Body.Yaw));
                before = _course.Body.Yaw;
            }

            _course.Release(side > 0 ? Key.D : Key.A);
            _course.Release(Key.W);
            // He gets off and the thing is removed before the check, so the second side begins on
            // an empty floor.
            _ride.Dismount();
            thing.Destroy();
            Assert.InRange(farthest, 0f, 0.2f);
        }
    }

    /// <summary>Also where he has just been turned along a wall.</summary>
    [Theory]
    [InlineData("embah")]
    [InlineData("kirim")]
    public void BackwardsEachKeyTurnsToItsOwnSide(string key)
    {
        _course.Box(new Vector3(0f, 2f, -60f), new Vector3(60f, 4f, 0.5f), Maths.Turn(50f), Layers.Obstacle);
        // Two whole rides, A first and then D: up to the wall, back until he really rolls
        // backwards, then one second of steering.
        float[] turned = [.. ((Key[])[Key.A, Key.D]).Select(side =>
        {
            Mount(key, new Vector3(0f, 0f, -90f));
            for (int i = 0; i < 300 && !_ride.IsTouchingWall; i++)
            {
                _course.Hold(Key.W);
                _course.Frame();
            }

            _course.Release(Key.W);
            _course.Hold(Key.S);
            // A negative speed means backwards. Steering begins only below -0.5 m/s, so no turn
            // from the way forward gets into the measure.
            for (int i = 0; i < 300 && _ride.Speed > -0.5f; i++)
            {
                _course.Frame();
            }

            float yaw = _course.Body.Yaw;
            _course.Hold(side, 1f);
            _course.Release(Key.S);
            _ride.Dismount();
            return Maths.DeltaAngle(yaw, _course.Body.Yaw);
        })];
        // Backwards the signs are the reverse of those ahead: A raises the yaw and D lowers it, so
        // his tail swings to the side of the key.
        Assert.True(turned[0] > 5f && turned[1] < -5f, string.Join(" and ", turned));
    }

    private MotorcycleDataSO Data(string key) => _course.Host.Assets.Get<MotorcycleDataSO>(key)!;

    /// <summary>
    /// Sets him down at the place with yaw 0, which the angle checks rely on, and gets him on. A
    /// refused mount fails here and not in some later measurement. Frames run before and after, so
    /// no test measures in the very frame in which he gets on.
    /// </summary>
    private void Mount(string key, Vector3 place)
    {
        _course.Wait(1f);
        _course.Player.Teleport(place, Quaternion.Identity);
        Assert.True(_ride.TryMount(Data(key)));
        _course.Wait(0.6f);
    }
}
