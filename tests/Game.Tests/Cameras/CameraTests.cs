/*
 * Checks where the player's camera stands and what it shows: in the open, before walls and posts,
 * in rooms, beside other people, in fights and under the pose stack. A test sets up boxes or
 * persons on a PlayerCourse, moves the player or the view, and lets game time pass until the
 * camera has settled. It then compares the camera's position with a range, or asks through
 * WorldToShare where a point lies in the picture. Shares run from 0 to 1, with Y growing upwards.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Tests.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Cameras;

public sealed class CameraTests : IDisposable
{
    private readonly PlayerCourse _course = new();

    /// <summary>
    /// Eye, Rig and Look are looked up at each use, so they follow whatever the game has at that
    /// moment.
    /// </summary>
    private SceneCamera Eye => _course.Host.Cameras.Main!;

    private CombatCenteredCamera Rig => _course.Host.World.Find<CombatCenteredCamera>()!;

    private PlayerCameraController Look => _course.Player.Get<PlayerCameraController>()!;

    public void Dispose() => _course.Dispose();

    [Fact]
    public void TheStreetIsSeenFromWhereItWasPainted()
    {
        // This is the view with nothing in the way; the tests with walls measure against its
        // distance of about 5 m.
        Assert.InRange(Eye.Transform.Position.Y, 1.6f, 1.9f);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, _course.Body.Position), 4.8f, 5.8f);
        Assert.InRange(Maths.Pitch(Eye.View.Forward), -5f, -3f);
    }

    [Theory]
    [InlineData(-10f)]
    [InlineData(0f)]
    [InlineData(30f)]
    [InlineData(60f)]
    public void ThePlayerIsWhollyInThePictureHoweverOneLooks(float pitch)
    {
        Look.SetPitch(pitch);
        _course.Wait(1f);
        foreach (Bone bone in new[] { Bone.Head, Bone.LeftToes, Bone.RightToes, Bone.LeftHand, Bone.RightHand })
        {
            // Takes the bones from the pose being played, so hands and feet count where the
            // animation has put them. A Z above 0 means before the camera, without which X and Y
            // would say nothing.
            Vector3 share = Eye.WorldToShare(_course.Player.Animator!.Playback!.SocketOf(bone).Transform.Position);
            Assert.True(share is { X: > 0.25f and < 0.75f, Y: > 0.02f and < 0.95f, Z: > 0f }, $"{bone} at {share}");
        }
    }

    [Fact]
    public void WithHisBackToAWallTheCameraComesNearerAndTheKeysLeadWhereTheyLed()
    {
        // The near face of the wall lies at z = -1.3, far closer than the camera's usual distance.
        SceneObject wall = _course.Box(new Vector3(0f, 2f, -1.5f), new Vector3(20f, 4f, 0.4f), layer: Layers.Obstacle);
        float before = Look.GetYaw();
        _course.Wait(3f);
        // The camera may come nearer but not turn by itself, or the walking keys would suddenly
        // lead elsewhere.
        Assert.Equal(before, Look.GetYaw(), 3);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, _course.Body.Position), 1.2f, 3.6f);
        Assert.InRange(Eye.WorldToShare(_course.Player.Transform.Position + Vector3.UnitY * 1.85f).Y, 0.65f, 0.95f);

        Look.SetYaw(10f);
        for (int i = 0; i < 20; i++)
        {
            _course.Host.Devices.MoveMouse(new Vector2(-10f, 0f));
            _course.Frame();
        }

        float turned = Look.GetYaw();
        _course.Wait(3f);
        // The same holds for a view the player has turned himself: once the mouse rests, the wall
        // doesn't turn it further or back.
        Assert.Equal(turned, Look.GetYaw(), 3);
        Vector3 share = Eye.WorldToShare(_course.Player.Animator!.Playback!.SocketOf(Bone.Head).Transform.Position);
        Assert.True(share is { X: > 0.25f and < 0.75f, Y: > 0.4f and < 0.95f, Z: > 0f }, $"his head is at {share}");
        wall.Destroy();
        _course.Wait(3f);
        // With the wall gone the camera has to go back to its full distance by itself.
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, _course.Body.Position), 5f, 6f);
    }

    [Fact]
    public void WhoHasComeOutOfADoorIsSeenFromHeadToFeet()
    {
        // The near face lies at z = -2.9: closer than the free camera would stand, but with enough
        // room to keep the whole figure in the picture.
        _course.Box(new Vector3(0f, 2f, -3.1f), new Vector3(20f, 4f, 0.4f), layer: Layers.Obstacle);
        _course.Wait(3f);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, _course.Body.Position), 2f, 4f);
        Assert.InRange(Eye.WorldToShare(_course.Body.Position).Y, 0.02f, 0.2f);
        Assert.InRange(Eye.WorldToShare(_course.Body.Position + Vector3.UnitY * 1.8f).Y, 0.6f, 0.98f);
    }

    [Fact]
    public void WhoWalksUpToSomebodyLooksOverTheShoulderBesideWhichHeIsSeen()
    {
        Quaternion view = Maths.Turn(Look.GetYaw());
        // Turned by the yaw, the offset means 0.9 m to the left and 8 m ahead as the player sees
        // it, whichever way he faces at the start.
        Vector3 other = _course.Body.Position + Vector3.Transform(new Vector3(-0.9f, 0f, 8f), view);
        Interactable.Place<Somebody>(_course.Host.World.Active!, "Somebody", other, 180f, static person => person.interactionType = InteractionType.DIALOGUE);
        _course.Hold(Engine.Input.Key.W);
        _course.Wait(1.5f);
        _course.Release(Engine.Input.Key.W);
        _course.Wait(1f);
        Vector3 him = Eye.WorldToShare(_course.Body.Position + Vector3.UnitY), whom = Eye.WorldToShare(other + Vector3.UnitY);
        // The player has to appear to the right of the other person by at least 0.06 of the
        // picture's width, so that he doesn't hide him.
        Assert.InRange(him.X - whom.X, 0.06f, 0.4f);
    }

    [Fact]
    public void WhoeverStopsBesideHimMovesNobodysView()
    {
        _course.Wait(1f);
        Vector3 stopped = Eye.Transform.Position;
        SceneObject other = _course.Host.World.Create("Passer-by");
        // This person appears while the player stands still, unlike the one he walks up to in the
        // test above; the view that has settled may then move by 3 cm at most.
        other.Transform.Position = _course.Body.Position + Vector3.Transform(new Vector3(-0.48f, 0f, 2f), Maths.Turn(Look.GetYaw()));
        other.Add<PersonFigure>();
        Interactable.Place<Somebody>(_course.Host.World.Active!, "Somebody", other.Transform.Position, 180f, static person => person.interactionType = InteractionType.DIALOGUE);
        _course.Wait(3f);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, stopped), 0f, 0.03f);
    }

    /// <summary>After a talk the view is free to begin where most is seen; whoever comes out of a door looks ahead, its wall at his back.</summary>
    [Theory]
    [InlineData(-1.5f, true, true)]
    [InlineData(-1.5f, false, false)]
    [InlineData(1.2f, true, true)] // nothing but a wall before him
    [InlineData(-12f, true, false)]
    public void TheFirstViewShowsMoreThanAWall(float wallAt, bool isFree, bool turns)
    {
        float yaw = Look.GetYaw();
        // The wall stands across the line of sight: a negative wallAt puts it at his back, a
        // positive one before him. At -12 it lies far behind the camera's place, so there is no
        // reason to turn even when the view is free.
        _course.Box(_course.Body.Position + Vector3.Transform(new Vector3(0f, 2f, wallAt), Maths.Turn(yaw)), new Vector3(6f, 4f, 0.4f), Maths.Turn(yaw), Layers.Obstacle);
        _course.Wait(0.1f);
        Look.LookAhead(_course.Body.Position, yaw, isFree);
        // A change of more than 10° counts as a turn, so that small corrections don't.
        Assert.Equal(turns, MathF.Abs(Maths.DeltaAngle(yaw, Look.GetYaw())) > 10f);
    }

    [Fact]
    public void FromBesideHousesOneSeesTheStreetAndFromTheMiddleOfAnAlleyBothSides()
    {
        const float Front = 1.3f;
        // The centre lies half the box's width beyond Front, so its face stands at x = 1.3.
        _course.Box(new Vector3(Front + 2f, 2f, 0f), new Vector3(4f, 4f, 40f), layer: Layers.Obstacle);
        _course.Hold(Engine.Input.Key.W);
        _course.Wait(2f);
        _course.Release(Engine.Input.Key.W);
        _course.Wait(1f);
        float stopped = Eye.Transform.Position.X;
        // The camera lies between x = -1.6 and -0.1, on the side away from the houses. The player
        // therefore appears right of the middle, and the view is turned slightly to the left.
        Assert.InRange(Front - stopped, 1.4f, 2.9f);
        _course.Wait(2f);
        // Once it has stopped, the camera may not drift on by itself.
        Assert.InRange(Eye.Transform.Position.X, stopped - 0.02f, stopped + 0.02f);
        Assert.InRange(Eye.WorldToShare(_course.Body.Position).X, 0.5f, 0.75f);
        Assert.InRange(Maths.Yaw(Eye.View.Forward), -15f, -5f);

        // The mirrored box makes an alley 2.6 m wide. With walls on both sides neither may win, so
        // the camera goes back to the middle and looks straight ahead.
        _course.Box(new Vector3(-Front - 2f, 2f, 0f), new Vector3(4f, 4f, 40f), layer: Layers.Obstacle);
        _course.Hold(Engine.Input.Key.W);
        _course.Wait(2.5f);
        _course.Release(Engine.Input.Key.W);
        _course.Wait(2f);
        Assert.InRange(Eye.Transform.Position.X, -0.4f, 0.4f);
        Assert.InRange(Maths.Yaw(Eye.View.Forward), -1f, 1f);
    }

    /// <summary>A cart that is pushed to and fro before the lens, or a friend with a bucket.</summary>
    [Fact]
    public void WhateverMovesBeforeHimNobodysViewSwingsToAndFroWhileHeStands()
    {
        Transform cart = _course.Box(new Vector3(-1f, 1f, -2.5f), new Vector3(1.2f, 2f, 0.6f), layer: Layers.Furniture).Transform;
        // The ninth round, i == 8, sets both anew, so the first eight are time to settle and only
        // the last six are measured.
        float least = 0f, most = 0f;
        for (int i = 0; i < 14; i++)
        {
            cart.Position = cart.Position with { X = i % 2 == 0 ? 1.4f : -1.4f };
            _course.Wait(1f);
            (least, most) = i == 8 ? (Eye.Transform.Position.X, Eye.Transform.Position.X) : (MathF.Min(least, Eye.Transform.Position.X), MathF.Max(most, Eye.Transform.Position.X));
        }

        Assert.InRange(most - least, 0f, 0.1f);
    }

    /// <summary>Over which shoulder it looks depends on where that person is, and that may change without end.</summary>
    [Fact]
    public void WhomHeFacesMaySwayAsOftenAsHeLikesAndTheViewRests()
    {
        Transform friend = Interactable.Place<Somebody>(_course.Host.World.Active!, "Somebody", new Vector3(-0.9f, 0f, 1.6f), 180f, static person => person.interactionType = InteractionType.DIALOGUE).Transform;
        // Measured as for the cart: eight rounds to settle, then the span over the last six.
        // Changing shoulders with each move of the friend would make it too wide.
        float least = 0f, most = 0f;
        for (int i = 0; i < 14; i++)
        {
            friend.Position = friend.Position with { X = i % 2 == 0 ? -0.9f : 0.9f };
            _course.Wait(1.5f);
            (least, most) = i == 8 ? (Eye.Transform.Position.X, Eye.Transform.Position.X) : (MathF.Min(least, Eye.Transform.Position.X), MathF.Max(most, Eye.Transform.Position.X));
        }

        Assert.InRange(most - least, 0f, 0.6f);
    }

    [Fact]
    public void NeitherAPostThatOneRunsPastNorOneBehindWhichOneStandsPullsTheCameraInOrHidesThePlayer()
    {
        _course.Box(new Vector3(3f, 2f, -2f), new Vector3(0.15f, 4f, 0.15f), layer: Layers.Obstacle);
        float nearest = float.MaxValue;
        _course.Hold(Engine.Input.Key.D);
        for (int i = 0; i < 90; i++)
        {
            _course.Frame();
            // Keeps the smallest distance along z over the whole run, so a brief pull towards the
            // player while the post goes by isn't missed.
            nearest = MathF.Min(nearest, _course.Body.Position.Z - Eye.Transform.Position.Z);
        }

        _course.Release(Engine.Input.Key.D);
        Assert.True(nearest > 4.5f, $"{nearest}");
        _course.Wait(1f);
        // Puts him almost in line with the post, which stands at x = 3 and z = -2, between him and
        // the camera's usual place.
        _course.Body.Position = new Vector3(2.6f, 0f, 0f);
        _course.Wait(1.5f);
        Vector3 eye = Eye.Transform.Position, head = _course.Body.Position + Vector3.UnitY * 1.6f;
        Assert.True(_course.Body.Position.Z - eye.Z > 4.5f, $"{eye}");
        // Staying far away isn't enough: the line from his head to the camera must be free too, so
        // the camera has to look past the post.
        Assert.False(_course.Host.Physics.Ray(head, eye - head, Vector3.Distance(head, eye), Layers.Cover, out _));
    }

    [Fact]
    public void ACartBehindLeavesTheCameraWhereItIs()
    {
        // The box is as wide as a small wall and stands between player and camera, but on the
        // Furniture layer, which must not draw the camera in as Obstacle does.
        _course.Box(new Vector3(0f, 1f, -2f), new Vector3(3f, 2f, 1f), layer: Layers.Furniture);
        _course.Wait(1f);
        Assert.InRange(Eye.Transform.Position.Z, -5.3f, -5.0f);
    }

    [Fact]
    public void BetweenShelvesTheCameraStandsWhereItDoesInAnEmptyRoom()
    {
        // Standing on a floor whose Scenery has open walls is what makes the rig take the place
        // for a room.
        _course.Box(new Vector3(0f, 0.01f, 0f), new Vector3(20f, 0.02f, 20f)).Add<Scenery>().hasOpenWalls = true;
        _course.Wait(5f);
        // Taken after five seconds, when the camera rests, since the shelves may change it by 5 cm
        // at most.
        Vector3 free = Eye.Transform.Position;
        Assert.True(Rig.IsInRoom);
        foreach (float z in (ReadOnlySpan<float>)[-0.9f, -2.4f])
        {
            SceneObject shelf = _course.Box(new Vector3(0f, 0.7f, z), new Vector3(3f, 1.4f, 0.5f), layer: Layers.Obstacle);
            // The shelves are obstacles right behind the player; being marked like the room's
            // walls, they may not draw the camera in.
            shelf.Add<Scenery>().hasOpenWalls = true;
            shelf.Get<BoxCollider>()!.Ground = GroundKind.Wood;
        }

        _course.Wait(1.5f);
        Assert.InRange(Vector3.Distance(free, Eye.Transform.Position), 0f, 0.05f);
    }

    /// <summary>The player stands off the corner of a stall: where the camera comes nearer, it must not come in at its side.</summary>
    [Fact]
    public void WhateverPushesTheCameraInDoesNotPushItIntoTheWallBesideIt()
    {
        Vector3 middle = new(4f, 1.25f, -1.85f), half = new(3f, 1.25f, 1.05f);
        _course.Box(middle, half * 2f, layer: Layers.Obstacle);
        CameraObstacleHandler handler = _course.Host.World.Find<CameraObstacleHandler>()!;
        for (float yaw = 0f; yaw < 360f; yaw += 15f)
        {
            Look.SetYaw(yaw);
            _course.Wait(2f);
            // Gives for each axis how far the camera lies outside the box, negative within its
            // extent. At x = 0.8 it is |0.8 - 4| - 3 = 0.2 m. The larger of X and Z tells the
            // distance from the walls, and a Y above 0 means over the top.
            Vector3 off = Vector3.Abs(Eye.Transform.Position - middle) - half;
            // Views in which handler.Opened is above one half are exempt from the distance.
            Assert.True(handler.Opened > 0.5f || MathF.Max(off.X, off.Z) > 0.12f || off.Y > 0f, $"at yaw {yaw} the camera is {MathF.Max(off.X, off.Z)} m off the wall");
        }
    }

    [Fact]
    public void HoweverNarrowItIsTheCameraStaysBetweenFloorAndCeiling()
    {
        const float half = 1.5f, height = 3f;
        for (int i = 0; i < 4; i++)
        {
            Vector3 side = Vector3.Transform(Vector3.UnitZ, Maths.Turn(i * 90f));
            // The four walls have their inner faces 1.5 m from the middle, much nearer than the
            // camera would like to stand.
            _course.Box(side * (half + 0.2f) + Vector3.UnitY * 1.5f, new Vector3(4f, height, 0.4f), Maths.Turn(i * 90f), Layers.Obstacle);
        }

        // The centre is raised by half the thickness, so the underside lies exactly at height.
        _course.Box(new Vector3(0f, height + 0.2f, 0f), new Vector3(4f, 0.4f, 4f));
        _course.Wait(1f);
        for (int i = 0; i < 72; i++)
        {
            // Steps of 35° meet each multiple of 5° once in 72 rounds, while the pitch jumps about
            // between -20 and 59, so that steep and level views alternate in many directions.
            Look.SetYaw(i * 35f);
            Look.SetPitch(i * 7 % 80 - 20);
            _course.Wait(0.5f);
            Vector3 eye = Eye.Transform.Position;
            Assert.True(eye.Y is > 0f and < height, $"{eye} at yaw {i * 35}");
        }
    }

    [Theory]
    [InlineData(0f)]
    [InlineData(30f)]
    public void TheCameraLooksThroughTheWallOfAFurnishedRoomButNotThroughItsCeiling(float pitch)
    {
        const float height = 3f;
        // Only the wall has open walls; the ceiling below is a plain box, so the camera may pass
        // the one and not the other.
        _course.Box(new Vector3(0f, 1.5f, -1.5f), new Vector3(20f, height, 0.4f), layer: Layers.Obstacle).Add<Scenery>().hasOpenWalls = true;
        _course.Box(new Vector3(0f, height + 0.2f, 0f), new Vector3(20f, 0.4f, 20f));
        Look.SetPitch(pitch);
        _course.Wait(2f);
        // Z beyond -1.5 shows that the camera went through the wall instead of coming nearer.
        Assert.True(Eye.Transform.Position is { Z: < -1.5f, Y: > 0f and < height }, $"{Eye.Transform.Position}");
    }

    /// <summary>The walls behind him may be passed, also in a corner. Whoever looks along a wall keeps it in the picture, and the camera before it.</summary>
    [Theory]
    [InlineData(0f, -2.6f, 0f, true)]
    [InlineData(2.6f, 1f, 0f, false)]
    [InlineData(-2.6f, -2.6f, 45f, true)]
    [InlineData(2.6f, -2.6f, -45f, true)]
    [InlineData(1f, -2.6f, 75f, false)]
    [InlineData(-1f, -2.6f, -75f, false)]
    public void InARoomTheCameraStandsBackThroughTheWallBehindThePlayerAndNotThroughTheOneBesideHim(float x, float z, float yaw, bool passes)
    {
        const float half = 3f, height = 3f;
        for (int i = 0; i < 4; i++)
        {
            _course.Box(Vector3.Transform(Vector3.UnitZ, Maths.Turn(i * 90f)) * (half + 0.2f) + Vector3.UnitY * 1.5f, new Vector3(2f * half + 0.8f, height, 0.4f), Maths.Turn(i * 90f), Layers.Obstacle).Add<Scenery>().hasOpenWalls = true;
        }

        // The floor makes this a room for the rig; the walls alone are not relied on for it.
        _course.Box(new Vector3(0f, 0.01f, 0f), new Vector3(2f * half, 0.02f, 2f * half)).Add<Scenery>().hasOpenWalls = true;
        _course.Body.Position = new Vector3(x, 0.05f, z);
        Look.SetYaw(yaw);
        _course.Wait(2f);
        Vector3 eye = Eye.Transform.Position;
        Assert.True(Rig.IsInRoom);
        // Measured on the level, so that the camera's height doesn't count. Whether or not it
        // passes a wall, it must keep its distance in a room.
        Assert.InRange(Maths.Level(eye - _course.Body.Position).Length(), 2.4f, 4f);
        // Beyond 3 m on either axis means outside. At z = -2.6 and yaw 75, a place 3 m straight
        // behind him would lie at z = -2.6 - 3 × cos 75° ≈ -3.4, but this wall runs beside his
        // view, so the camera has to stay within.
        Assert.Equal(passes, MathF.Abs(eye.X) > half || MathF.Abs(eye.Z) > half);
        Assert.InRange(Eye.WorldToShare(_course.Body.Position + Vector3.UnitY).X, 0.15f, 0.85f);
    }

    [Fact]
    public void AFightIsFramedFromTheSideAndLeavesTheViewAsItWas()
    {
        var fight = new StagedFight();
        // The rig learns of a fight through this registry; from here on the test starts and ends
        // it by setting State.
        _course.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(fight);
        Look.SetPitch(12f);
        _course.Wait(0.5f);
        float field = Eye.FieldOfView;
        fight.State = CombatModeState.InCombat;
        _course.Wait(1.5f);
        Assert.True(Rig.IsInCombatMode);
        Assert.InRange(Eye.Transform.Position.Y, 1.6f, 1.95f);
        for (int i = 0; i < 4; i++)
        {
            // Blows that follow each other quickly must not add up.
            Rig.ApplyCinematicOffset(-10f, -1f, 0.25f);
            // The offset is cleared after 0.1 of its 0.25 seconds, and the next one comes after
            // 0.05 of the 0.2 seconds of clearing, so the movements overlap four times.
            _course.Wait(0.1f);
            Rig.ClearCinematicOffset(0.2f);
            _course.Wait(0.05f);
        }

        _course.Wait(0.3f);
        // If an offset started from the field of view of the moment and kept it as the one to
        // return to, a remainder would be left here.
        Assert.Equal(Rig.combatFieldOfView, Eye.FieldOfView, 3);
        fight.State = CombatModeState.Normal;
        _course.Wait(1f);
        // The view of the fight outlasts the fight: still there after one second, gone after
        // three.
        Assert.True(Rig.IsInCombatMode, "who has fallen is no longer in the picture");
        _course.Wait(2f);
        // Pitch and field of view return to what they were before the fight, not to fixed values.
        Assert.Equal((false, 12f, field), (Rig.IsInCombatMode, MathF.Round(Look.GetPitch(), 3), MathF.Round(Eye.FieldOfView, 3)));
    }

    /// <summary>Behind the player stands a wall; along it the camera has room.</summary>
    [Fact]
    public void AWallTurnsTheViewOfAFightOnlyWhileThePlayersHandRests()
    {
        _course.Box(new Vector3(0f, 2f, -1.5f), new Vector3(40f, 4f, 0.4f), layer: Layers.Obstacle);
        // The fight is already on when it is registered, so the rig frames it from the start.
        _course.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(new StagedFight { State = CombatModeState.InCombat });
        Look.SetYaw(90f);
        _course.Wait(1.5f);

        // The first movement after the mouse is caught doesn't count.
        _course.Host.Devices.MoveMouse(new Vector2(-10f, 0f));
        _course.Frame();
        float seen = Look.GetYaw();
        for (int i = 0; i < 90; i++)
        {
            _course.Host.Devices.MoveMouse(new Vector2(-10f, 0f));
            _course.Frame();
            // Checked in each frame, because a camera that turns against the mouse for even one
            // frame would be felt as a hand on the view.
            Assert.True(Look.GetYaw() < seen, $"after {i} frames the mouse turns nothing at {seen}°");
            seen = Look.GetYaw();
        }

        // The mouse has led the view from 90° to about 0°, where the wall lies right behind the
        // player and the camera has least room.
        Assert.InRange(seen, -10f, 10f);
        _course.Wait(0.4f);
        // The camera waits a while after the last movement before it turns by itself: nothing
        // after 0.4 seconds, more than 30° two seconds later.
        Assert.Equal(seen, Look.GetYaw(), 3);
        _course.Wait(2f);
        Assert.True(MathF.Abs(Look.GetYaw()) > 30f, $"the camera stays at the wall, at {Look.GetYaw()}°");
    }

    [Fact]
    public void TheLastHitSlowsTimeForAMomentOnceInThreeSeconds()
    {
        LastHitCameraEffect hits = _course.Host.Services.Resolve<LastHitCameraEffect>()!;
        Transform enemy = _course.Host.World.Create("Enemy").Transform;
        enemy.Position = new Vector3(0f, 0f, 2f);
        int completed = 0;
        hits.OnEffectComplete += () => completed++;
        float field = Eye.FieldOfView;
        hits.TriggerLastHitEffect(_course.Body, enemy);
        _course.Wait(0.35f);
        Assert.True(hits.IsPendingOrActive && _course.Host.Time.Scale < 0.3f && Eye.FieldOfView < field - 5f);
        // Cancelling sets the time scale back at once and doesn't count as completion, so the
        // event isn't raised.
        hits.CancelEffect();
        Assert.Equal((false, 1f, 0), (hits.IsPendingOrActive, _course.Host.Time.Scale, completed));
        hits.TriggerLastHitEffect(_course.Body, enemy);
        // The pause of three seconds counts from the first trigger although that effect was
        // cancelled, so this one, 0.35 seconds later, is ignored.
        Assert.False(hits.IsPendingOrActive);
        _course.Wait(3f);
        hits.TriggerLastHitEffect(_course.Body, enemy);
        _course.Wait(0.8f);
        // The third trigger is accepted and runs to its end, which raises the event once and
        // restores time and field of view exactly.
        Assert.Equal((false, 1f, 1, field), (hits.IsPendingOrActive, _course.Host.Time.Scale, completed, Eye.FieldOfView));
    }

    [Fact]
    public void ThePoseStackTakesTheCameraAwayAndGivesItBack()
    {
        ICameraService poses = _course.Host.Services.Resolve<ICameraService>()!;
        // The camera has to be fully at rest, since its return is compared within 1 cm.
        _course.Wait(6f);
        Vector3 home = Eye.Transform.Position;
        Transform focus = _course.Host.World.Create("Focus").Transform;
        focus.Place(new Vector3(10f, 1f, 10f), Maths.Turn(90f));
        poses.PushCombatMode(focus);
        _course.Wait(0.5f);
        // A focus turned by 90° faces along x, so the pose lies 5 m behind it and 2 m above: 10 -
        // 5 and 1 + 2.
        Assert.True(Vector3.Distance(new Vector3(5f, 3f, 10f), Eye.Transform.Position) < 0.01f);
        poses.PopCombatMode();
        _course.Wait(1f);
        Assert.True(Vector3.Distance(home, Eye.Transform.Position) < 0.01f);
        // One pop more than there were pushes must do no harm.
        poses.PopCombatMode();
    }

    /// <summary>
    /// Does nothing when used; the camera tests need only its place and its kind of interaction.
    /// </summary>
    private sealed class Somebody : Interactable
    {
        protected override bool Act() => false;
    }
}
