/*
 * Checks which virtual camera is seen, how the main camera gets there, and how it converts between
 * the world and the window. The constructor puts a SceneCamera and a CameraBrain on one object; at
 * each frame the brain moves it to the live shot, or part of the way while it blends. Shots stand
 * at different X, so Seen alone tells which one has won or how far a blend is.
 */
using System.Numerics;
using Corvane.Engine.Cameras;

namespace Corvane.Engine.Tests;

public sealed class CameraTests : IDisposable
{
    private readonly TestGame _game = new();
    private readonly SceneCamera _main;
    private readonly CameraBrain _brain;

    public CameraTests()
    {
        SceneObject eye = _game.World.Create("Main Camera");
        eye.Tag = CameraRoom.MainTag;
        _main = eye.Add<SceneCamera>();
        _brain = eye.Add<CameraBrain>();
    }

    public void Dispose() => _game.Dispose();

    [Fact]
    public void TheHighestPriorityIsSeenAndAmongEqualsTheOneSwitchedOnLast()
    {
        // With 'high' switched off two shots of equal priority are left, and 'equal', added last,
        // wins.
        VirtualCamera low = Shot(new Vector3(1, 0, 0)), equal = Shot(new Vector3(2, 0, 0)), high = Shot(new Vector3(3, 0, 0));
        high.Priority = 1;
        high.Enabled = false;
        _game.Frames(1);
        Assert.Equal(2f, Seen);
        // Switching off and on makes 'low' the latest of the equals.
        low.Enabled = false;
        low.Enabled = true;
        // Without a blend time one frame is enough to arrive, so the exact comparisons below hold.
        low.BlendTime = high.BlendTime = 0f;
        _game.Frames(1);
        Assert.Equal(1f, Seen);
        high.Enabled = true;
        high.ExcludedLayers = 1 << 5;
        _game.Frames(1);
        Assert.Equal(3f, Seen);
        Assert.Equal(1 << 5, _main.HiddenLayers);
        // With its shot gone the camera falls back to 'low' and must also show the layers again
        // that 'high' had hidden.
        high.Object.Destroy();
        _game.Frames(1);
        Assert.Equal(1f, Seen);
        Assert.Equal(0, _main.HiddenLayers);
        Assert.False(equal.IsLive);
    }

    /// <summary>
    /// Four frames of 0.05 s are half of the 0.4 s, so 10 m are seen at 5. At 20 m the distance is
    /// too great and the new place is there at once.
    /// </summary>
    [Theory]
    [InlineData(10f, 5f)]
    [InlineData(20f, 20f)] // too far to fly
    public void AnotherShotIsBlendedInFromWhatIsSeenEvenWhileTimeStands(float away, float halfway)
    {
        Shot(Vector3.Zero);
        _game.Frames(2);
        Shot(new Vector3(away, 0, 0)).BlendTime = 0.4f;
        // Holds the game's time, so the blend has to run on the time of the frames themselves.
        _game.Host.Time.TakeHold("menu");
        _game.Frames(4, 0.05);
        Assert.Equal(halfway, Seen, 3);
        _game.Frames(5, 0.05);
        Assert.Equal(away, Seen);
    }

    [Fact]
    public void ARestingBrainLeavesTheCameraAloneAndGoesOnFromThere()
    {
        Shot(Vector3.Zero);
        _game.Frames(2);
        // Rest and Wake are given the same owner.
        _brain.Rest(this);
        _main.Transform.Position = new Vector3(4, 0, 0);
        _game.Frames(3);
        Assert.Equal(4f, Seen);
        _brain.Wake(this);
        _game.Frames(1, 0.05);
        // One frame after waking the camera has left 4 only a little: the way back begins where it
        // was found, not at the shot's place.
        Assert.InRange(Seen, 3f, 3.99f);
        _game.Frames(20, 0.05);
        Assert.Equal(0f, Seen);
    }

    [Theory]
    [InlineData(0f)]
    [InlineData(70f)]
    [InlineData(-30f)]
    public void TheThirdPersonShotStandsBehindItsPivotAtItsDistance(float pitch)
    {
        VirtualCamera shot = Behind(out Transform pivot, out ThirdPersonStage stage);
        stage.ShoulderOffset = new Vector3(0.5f, 0f, 0f);
        pivot.Rotation = Maths.Turn(90f, pitch);
        _game.Frames(1);
        // The yaw of 90 looks along +X, so the right shoulder lies towards -Z. A pitch turns about
        // that same axis and leaves the shoulder where it is.
        Vector3 shoulder = pivot.Position + new Vector3(0f, 0f, -0.5f);
        // One part up in the world and five parts back along the view, brought to a length of 5.
        // Without pitch that is about 4.90 back and 0.98 up.
        Vector3 away = Vector3.Normalize(Vector3.UnitY - 5f * pivot.Forward);
        Assert.True(Vector3.Distance(shoulder + away * 5f, shot.Transform.Position) < 1e-4f);
        Assert.True(shot.Transform.Position.X < pivot.Position.X);
    }

    [Fact]
    public void TheThirdPersonShotMakesUpNearlyAllOfALagInItsDampingTimeAndJumpsAfterATeleport()
    {
        VirtualCamera shot = Behind(out Transform pivot, out ThirdPersonStage stage);
        stage.Damping = new Vector3(0.5f);
        _game.Frames(1);
        Vector3 start = shot.Transform.Position;
        pivot.Position += new Vector3(1f, 0f, 0f);
        // Ten frames of 0.05 s make up the damping time of 0.5 s, after which 0.99 of the 1 m is
        // covered.
        _game.Frames(10, 0.05);
        Assert.Equal(0.99f, shot.Transform.Position.X - start.X, 3);
        pivot.Position += new Vector3(100f, 0f, 0f);
        _game.Frames(1);
        // The jump of 100 m is taken over in a single frame, along with the last centimetre of the
        // earlier lag.
        Assert.Equal(101f, shot.Transform.Position.X - start.X, 3);
    }

    [Fact]
    public void AShakeMovesThePictureButNeverTheCamera()
    {
        Shot(new Vector3(0, 2, 0));
        _game.Frames(1);
        _game.Host.Cameras.Shake(new Vector3(0.2f, 0f, 0f), 0.3f);
        _game.Frames(1);
        Assert.Equal(0f, Seen);
        Assert.True(MathF.Abs(_main.View.Position.X) > 0.01f);
        _game.Frames(30);
        // Thirty frames are half a second, longer than the shake of 0.3 s, and nothing of it may
        // be left.
        Assert.Equal(0f, _main.View.Position.X);
    }

    [Fact]
    public void PlacesAndPixelsFindEachOtherEvenWithASwitchedOffCamera()
    {
        _game.Host.Cameras.WindowSize = new Vector2(1000, 500);
        _main.Transform.Place(new Vector3(3, 2, 1), Maths.Turn(90f));
        _main.Enabled = false;
        Vector3 ahead = _main.WorldToWindow(new Vector3(8, 2, 1));
        // The middle of the window is (500, 250), and Z is the distance ahead: from X 3 to X 8 it
        // is 5.
        Assert.True(Vector3.Distance(new Vector3(500, 250, 5), ahead) < 1e-3f);
        Vector3 left = _main.WorldToWindow(new Vector3(8, 3, 2)); // looking east, north lies on the left
        Assert.True(left.X < 500 && left.Y > 250);
        Assert.True(Vector3.Distance(new Vector3(8, 3, 2), _main.WindowToWorld(new Vector2(left.X, left.Y), left.Z)) < 1e-3f);
        Assert.True(_main.WorldToWindow(new Vector3(-5, 2, 1)).Z < 0f);

        // The normals point inwards, so a visible point has a positive distance from each plane.
        // The points below lie outside on the left (0), above (3) and behind the near side (4),
        // which pins the order of these planes.
        Span<Plane> sides = stackalloc Plane[6];
        _main.Planes(sides);
        foreach (Plane side in sides)
        {
            Assert.True(Plane.DotCoordinate(side, new Vector3(8, 2, 1)) > 0f);
        }

        Assert.True(Plane.DotCoordinate(sides[0], new Vector3(8, 2, 20)) < 0f);
        Assert.True(Plane.DotCoordinate(sides[3], new Vector3(8, 20, 1)) < 0f);
        Assert.True(Plane.DotCoordinate(sides[4], new Vector3(2, 2, 1)) < 0f);
    }

    private float Seen => _main.Transform.Position.X;

    private VirtualCamera Shot(Vector3 place)
    {
        SceneObject thing = _game.World.Create("Shot");
        thing.Transform.Position = place;
        return thing.Add<VirtualCamera>();
    }

    private VirtualCamera Behind(out Transform pivot, out ThirdPersonStage stage)
    {
        pivot = _game.World.Create("Pivot").Transform;
        pivot.Position = new Vector3(10f, 1.4f, 0f);
        VirtualCamera shot = Shot(Vector3.Zero);
        stage = shot.Object.Add<ThirdPersonStage>();
        shot.Follow = pivot;
        return shot;
    }
}
