/*
 * Tests the signs that float in the world: InteractionMarker, which turns to the camera, breathes
 * and hides during talk, and QuietSign, which fades by distance and by its neighbours. The
 * constructor builds a fresh host for each test, with a marker, its sign and a main camera, and
 * Dispose takes it down again. Time passes only in Frames, at a sixtieth of a second each, so
 * tests can count frames exactly and send dialogue notices between them.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Start;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class InteractionMarkerTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-marker-").FullName;
    private readonly Host _host;
    private readonly DialogueNotices _dialogue = new();
    private readonly InteractionMarker _marker;
    private readonly Canvas _sign;

    public InteractionMarkerTests()
    {
        _host = new Host(new HostOptions { SavesFolder = _folder, ContentFolder = ContentFolder.Find(), IsDeterministic = true, Seed = 1 });
        new GameInstaller(_host).InstallBindings(_host.Services);
        // Bound after the installer and before the marker exists, so that the marker listens to
        // the very instance the tests notify.
        _host.Services.Bind(_dialogue);
        // Kept inactive until the sign hangs below it, so the marker wakes with its child in
        // place.
        SceneObject thing = _host.World.Create("Marker", active: false);
        _marker = thing.Add<InteractionMarker>();
        _sign = _host.World.Create("Sign", thing.Transform).Add<Canvas>();
        thing.SetActive(true);
        SceneObject camera = _host.World.Create("Camera");
        camera.Tag = CameraRoom.MainTag;
        camera.Add<SceneCamera>();
        camera.Transform.Position = new Vector3(5f, 3f, 0f);
    }

    public void Dispose()
    {
        // The host goes before the folder it was given for its saves.
        _host.Dispose();
        Directory.Delete(_folder, true);
    }

    private void Frames(int count)
    {
        for (int i = 0; i < count; i++)
        {
            _host.Frame(1.0 / 60.0);
        }
    }

    [Fact]
    public void It_turns_to_the_camera_in_every_third_frame()
    {
        Frames(4);
        // The camera stands at +X of a marker at the origin, which is a yaw of 90.
        Assert.Equal(90f, _marker.Transform.Yaw, 0.1f);
        _host.Cameras.Main!.Transform.Position = new Vector3(0f, 3f, -5f);
        int turned = 0;
        for (int i = 0; i < 9; i++)
        {
            // Turned back before every frame, so a large yaw afterwards means that this very frame
            // turned it. The camera is now at -Z, where the yaw may read 180 or -180, hence the
            // Abs below.
            _marker.Transform.Rotation = Quaternion.Identity;
            Frames(1);
            turned += MathF.Abs(_marker.Transform.Yaw) > 90f ? 1 : 0;
        }

        Assert.Equal(3, turned);
        // Almost straight overhead there is no sensible direction to turn to, so the marker has to
        // keep the 30 degrees it has. Three frames are sure to contain one in which it would turn.
        _host.Cameras.Main.Transform.Position = new Vector3(0.01f, 9f, 0f);
        _marker.Transform.Rotation = Maths.Turn(30f);
        Frames(3);
        Assert.Equal(30f, _marker.Transform.Yaw, 0.1f);
    }

    [Fact]
    public void It_breathes_except_while_somebody_talks()
    {
        Frames(15);
        Assert.True(_marker.Transform.LocalScale.X > 1.05f);
        _dialogue.NotifyStarted();
        float held = _marker.Transform.LocalScale.X;
        Frames(15);
        Assert.False(_sign.Enabled);
        Assert.Equal(held, _marker.Transform.LocalScale.X);
        _dialogue.NotifyFinished();
        // A second finish must change nothing: the scale starts again from 1, and the count below
        // finds a single tween rather than two.
        _dialogue.NotifyFinished();
        Assert.True(_sign.Enabled);
        Assert.Equal(1f, _marker.Transform.LocalScale.X);
        Frames(60);
        Assert.InRange(_marker.Transform.LocalScale.X, 0.95f, 1.4f);
        Assert.Equal(1, _host.Tweens.Count);
    }

    [Fact]
    public void A_fight_that_ends_while_somebody_talks_brings_it_back_only_afterwards()
    {
        Frames(1);
        _dialogue.NotifyStarted(new DialogueTree());
        // Show during a talk only takes effect when the talk is over.
        _marker.Show();
        Assert.False(_sign.Enabled);
        _dialogue.NotifyFinished();
        Assert.True(_sign.Enabled);
    }

    [Theory]
    [InlineData(1f, 0f, 0f)]
    [InlineData(5f, 24f, 40f)]
    [InlineData(40f, 24f, 40f)]
    [InlineData(90f, 0f, 0f)]
    public void A_sign_over_a_door_is_small_when_near_readable_from_afar_and_gone_at_the_lens(float metres, float least, float most)
    {
        Rectangle canvas = _host.World.AddCanvas("Sign", 0);
        canvas.Object.Get<Canvas>()!.IsInWorld = true;
        Group group = canvas.Object.Add<Group>();
        // Starts unseen, so whatever alpha is measured later was brought about by the sign itself
        // in those 60 frames.
        group.Alpha = 0f;
        QuietSign sign = canvas.Object.Add<QuietSign>();
        canvas.Position = new Vector3(0f, 3f, 0f);
        _host.Cameras.Main!.Transform.Place(new Vector3(0f, 3f, -metres), Quaternion.Identity);
        Frames(60);
        // Alpha is part of the height, so a sign that has faded out measures 0 however large it
        // is.
        float high = sign.size * Canvas.UnitInWorld * canvas.LocalScale.Y * group.Alpha;
        // Height as a share of what the lens sees at that distance, in a picture 1080 units high.
        // With a field of 60 degrees, 10 m away, 11.55 m are visible, so a sign of 0.3 m would
        // measure about 28.
        float units = high / (2f * metres * MathF.Tan(_host.Cameras.Main.View.FieldOfView * Maths.DegreesToRadians * 0.5f)) * 1080f;
        Assert.InRange(units, least, most);
    }

    /// <summary>Of doors side by side one sign tells enough; whoever can be spoken to there keeps his own.</summary>
    [Theory]
    [InlineData(0.1f, true, "10")]
    [InlineData(0.1f, false, "01")]
    [InlineData(3f, true, "11")]
    public void Signs_that_would_touch_in_the_picture_are_one(float apart, bool bothAreDoors, string seen)
    {
        _host.Cameras.Main!.Transform.Place(new Vector3(0f, 3f, -10f), Quaternion.Identity);
        // The first sign is always a door, and the second stands 0.2 m farther from the camera.
        // Between two doors the nearer stays, giving "10"; if the second is no door it wins
        // although it is farther, giving "01". At 3 m apart both remain.
        Group[] signs = [.. new[] { true, bothAreDoors }.Select((makesWay, i) =>
        {
            Rectangle canvas = _host.World.AddCanvas("Sign", 0);
            canvas.Object.Get<Canvas>()!.IsInWorld = true;
            Group group = canvas.Object.Add<Group>();
            group.Alpha = 0f;
            canvas.Object.Add<QuietSign>().makesWay = makesWay;
            canvas.Position = new Vector3(apart * i, 3f, 0.2f * i);
            return group;
        })];
        Frames(90);
        Assert.Equal(seen, string.Concat(signs.Select(static sign => sign.Alpha > 0.9f ? '1' : '0')));
    }
}
