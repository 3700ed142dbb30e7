/*
 * Exercises the life cycle callbacks of components, searches through the object tree, containment
 * of failing callbacks, allocation in running frames and reparenting, all against a TestGame. The
 * life cycle tests build inactive objects through Write, whose Diary appends "name.callback" to
 * the list _calls, then switch objects on or off, run frames and compare the list in order. A
 * Diary can also run a reaction inside its callback, which is how a test destroys, disables or
 * throws at an awkward moment.
 */
using System.Collections;

namespace Corvane.Engine.Tests;

public class ObjectLifeTests
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so this starts empty; within a test the
    /// diaries made by Write share it, which makes the order between objects visible.
    /// </summary>
    private readonly List<string> _calls = [];

    private class Diary : Component
    {
        /// <summary>
        /// Has to be set before the object becomes active, because the wake callback already writes
        /// to it.
        /// </summary>
        public List<string> Calls = null!;
        public Action<Diary, string>? Reaction;

        protected internal override void OnWake() => Note("wake");
        protected internal override void OnEnable() => Note("enable");
        protected internal override void OnStart() => Note("start");
        protected internal override void OnFrame() => Note("frame");
        protected internal override void OnDisable() => Note("disable");
        protected internal override void OnDestroy() => Note("destroy");

        private void Note(string what)
        {
            // The entry is added before the reaction runs, so it survives a reaction that throws,
            // and callbacks set off by the reaction are listed after it.
            Calls.Add($"{Name}.{what}");
            Reaction?.Invoke(this, what);
        }
    }

    private Diary Write(TestGame game, string name, Transform? parent = null, Action<Diary, string>? reaction = null)
    {
        // Created inactive so that Add does not wake the diary before its list and reaction are in
        // place.
        SceneObject thing = game.World.Create(name, parent, active: false);
        Diary diary = thing.Add<Diary>();
        diary.Calls = _calls;
        diary.Reaction = reaction;
        return diary;
    }

    [Fact]
    public void One_activation_is_one_batch_parents_first()
    {
        using var game = new TestGame();
        Diary top = Write(game, "top");
        Diary below = Write(game, "below", top.Transform);
        // Switched on itself, but its parent is still off, so no callback may run yet.
        below.Object.SetActive(true);
        Assert.Empty(_calls);
        top.Object.SetActive(true);
        Assert.Equal(["top.wake", "below.wake", "top.enable", "below.enable"], _calls);
        game.Frames(1);
        // Skips the four entries of the activation. Both starts come before the first frame
        // callback of either object.
        Assert.Equal(["top.start", "below.start", "top.frame", "below.frame"], _calls[4..]);
        _calls.Clear();
        top.Object.Destroy();
        Assert.Equal(["top.disable", "below.disable", "top.destroy", "below.destroy"], _calls);
        Assert.False(below.IsAlive());
        Assert.Null(game.World.Find<Diary>(true));
    }

    [Fact]
    public void Destroyed_or_switched_off_while_waking_it_is_never_enabled()
    {
        using var game = new TestGame();
        // Destroyed during wake, it gets destroy but no disable, as it was never enabled.
        Diary second = Write(game, "second", null, (d, what) => { if (what == "wake") { d.Object.Destroy(); } });
        second.Object.SetActive(true);
        Diary shy = Write(game, "shy", null, (d, what) => { if (what == "wake") { d.Object.SetActive(false); } });
        shy.Object.SetActive(true);
        game.Frames(2);
        Assert.Equal(["second.wake", "second.destroy", "shy.wake"], _calls);
        shy.Object.SetActive(true);
        Assert.Equal("shy.enable", _calls[^1]);
    }

    [Theory]
    [InlineData("disable")]
    [InlineData("destroy")]
    public void Destroyed_again_on_the_way_out_it_ends_once(string moment)
    {
        using var game = new TestGame();
        Transform above = game.World.Create("above").Transform;
        // Runs inside the Destroy call made below and asks again for the component, its object and
        // its parent. Each callback must still appear once, and the parent must be gone too.
        Diary twice = Write(game, "twice", above, (diary, what) =>
        {
            if (what == moment)
            {
                diary.Destroy();
                diary.Object.Destroy();
                above.Object.Destroy();
            }
        });
        twice.Object.SetActive(true);
        twice.Object.Destroy();
        Assert.Equal(["twice.wake", "twice.enable", "twice.disable", "twice.destroy"], _calls);
        Assert.False(twice.IsAlive() || twice.Object.IsAlive() || above.Object.IsAlive());
    }

    private interface ILit;

    private sealed class Lamp : Component, ILit;

    [Fact]
    public void Searches_follow_the_tree_and_leave_no_garbage()
    {
        using var game = new TestGame();
        SceneObject Light(string name, Transform? parent = null)
        {
            SceneObject lamp = game.World.Create(name, parent);
            lamp.Tag = "Light";
            lamp.Add<Lamp>();
            return lamp;
        }

        Transform street = game.World.Create("street").Transform;
        Light("third");
        Light("second", street);
        Transform house = game.World.Create("house", street).Transform;
        // House was created after "second", so moving it to the front puts "first" ahead by tree
        // order, against the order of creation.
        house.SiblingIndex = 0;
        SceneObject first = Light("first", house);
        // This lamp is inactive, the next is destroyed and the last loses both tag and component,
        // so none of the three may turn up.
        Light("dark", house).SetActive(false);
        Light("gone").Destroy();
        Light("painted over").Tag = "";
        game.World.FindByName("painted over")!.Get<Lamp>()!.Destroy();

        // Room for eight holds the three expected lamps without growing, which would count as
        // allocation.
        var found = new List<ILit>(8);
        // Each search runs once before the measurement, so one-time costs fall outside it.
        var seen = (Component: game.World.Find<ILit>(), Tagged: game.World.FindByTag("Light"), Missing: game.World.FindByTag("Player"));
        game.World.FindAll(found);
        Assert.Equal(0, Allocation.Of(() =>
        {
            for (int i = 0; i < 100; i++)
            {
                found.Clear();
                game.World.FindAll(found);
                seen = (game.World.Find<ILit>(), game.World.FindByTag("Light"), game.World.FindByTag("Player"));
            }
        }));
        Assert.Equal(["first", "second", "third"], found.Select(lamp => ((Component)lamp).Name));
        Assert.Equal((first.Get<Lamp>(), first, null), (seen.Component, seen.Tagged, seen.Missing));
    }

    [Fact]
    public void A_failing_component_stops_nobody()
    {
        using var game = new TestGame();
        // Throws in each callback, starting with wake inside SetActive. The exception must not
        // reach the test, but end as an error line naming the object.
        Write(game, "bad", null, (_, what) => throw new InvalidOperationException(what)).Object.SetActive(true);
        Write(game, "good").Object.SetActive(true);
        game.Frames(1);
        Assert.Contains("good.frame", _calls);
        Assert.Contains(game.Host.Log.Lines, line => line.Level == LogLevel.Error && line.Text.Contains("'bad'"));
    }

    [Fact]
    public void Four_thousand_lives_within_one_callback()
    {
        using var game = new TestGame();
        Transform parent = game.World.Create("parent").Transform;
        for (int copy = 0; copy < 100; copy++)
        {
            // The root stays off while its forty parts are added, so their lists are set before
            // SetActive wakes them together; 100 roots of 40 parts make 4000 lives.
            Transform root = game.World.Create("copy", parent, active: false).Transform;
            for (int i = 0; i < 40; i++)
            {
                game.World.Create("part", root).Add<Diary>().Calls = _calls;
            }

            root.Object.SetActive(true);
        }

        // Ends only because Destroy takes the object out of Children at once, without waiting for
        // a frame.
        while (parent.ChildCount > 0)
        {
            parent.Children[0].Object.Destroy();
        }

        game.Frames(1);
        foreach (string what in new[] { "wake", "enable", "disable", "destroy" })
        {
            Assert.Equal(4000, _calls.Count(call => call == "part." + what));
        }

        // No frame ran between activation and destruction, so start was never due.
        Assert.DoesNotContain("part.start", _calls);
    }

    private sealed class Stepper : Component
    {
        public int Steps;

        protected internal override void OnFrame() => Steps++;
    }

    private static IEnumerator WaitForever()
    {
        while (true)
        {
            yield return null;
        }
    }

    [Fact]
    public void Running_frames_allocate_nothing()
    {
        using var game = new TestGame();
        for (int i = 0; i < 5000; i++)
        {
            game.World.Create("stepper").Add<Stepper>();
        }

        SceneObject owner = game.World.Create("owner");
        for (int i = 0; i < 1000; i++)
        {
            game.Host.Routines.Run(owner, WaitForever());
        }

        int frames = 200;
        // Two hundred frames of warm-up get the start callbacks and other first-time work done
        // before allocation is measured.
        game.Frames(frames);
        Assert.Equal(0, Allocation.Of(() =>
        {
            game.Frames(1000);
            // Counted inside the measured action, so the expected number of steps holds however
            // often Allocation.Of runs it.
            frames += 1000;
        }));
        Assert.Equal(frames, game.World.Find<Stepper>()!.Steps);
    }

    [Fact]
    public void Moving_below_another_keeps_the_pose_when_asked()
    {
        using var game = new TestGame();
        Transform parent = game.World.Create("parent").Transform;
        parent.Place(new(3f, 0f, 1f), Maths.Turn(90f));
        Transform child = game.World.Create("child").Transform;
        child.Place(new(0f, 2f, 0f), Maths.Turn(30f));
        // By default the world pose is kept and the local one adapts; with false, further down,
        // the local position is taken as relative to the new parent.
        child.SetParent(parent);
        Assert.True((child.Position - new System.Numerics.Vector3(0f, 2f, 0f)).Length() < 1e-4f);
        Assert.Equal(30f, child.Yaw, 3);
        child.SetParent(null);
        child.SetParent(parent, false);
        Assert.True((child.Position - parent.PointToWorld(child.LocalPosition)).Length() < 1e-4f);
    }
}
