/*
 * Checks when a volume reports that colliders enter and leave it. Door builds a volume with a
 * Doorman that writes each report down as text; the tests then move, disable or destroy visitors,
 * run frames and compare the list. Reports come only while frames run, so a change shows after the
 * next Frames call and not at once.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class VolumeTests
{
    /// <summary>
    /// A layer number, not a mask; Door shifts it into one.
    /// </summary>
    private const int Player = 6;

    private sealed class Doorman : Component, IVisited
    {
        public List<string> Calls { get; init; } = [];

        public Action? Reaction { get; set; }

        public void OnVisitorEntered(Collider visitor) => Note("enter", visitor);

        public void OnVisitorLeft(Collider visitor) => Note("exit", visitor);

        private void Note(string what, Collider visitor)
        {
            // Holds for exits too: a visitor that was destroyed must still be usable while its
            // leaving is told.
            Assert.False(visitor.IsDestroyed);
            Calls.Add($"{what} {visitor.Name}");
            // Runs inside the report, so a test can change the world in the middle of a round.
            Reaction?.Invoke();
        }
    }

    /// <summary>
    /// A cube of 2 m that reacts only to the Player layer. The mask and the Doorman are in place
    /// before the object is switched on.
    /// </summary>
    private static Doorman Door(Course course, Vector3 center, string name = "door")
    {
        SceneObject thing = course.Game.World.Create(name, active: false);
        thing.Transform.Position = center;
        BoxCollider box = thing.Add<BoxCollider>();
        box.Size = new Vector3(2f);
        box.IsVolume = true;
        box.VisitorMask = 1 << Player;
        Doorman doorman = thing.Add<Doorman>();
        thing.SetActive(true);
        return doorman;
    }

    /// <summary>
    /// One visitor goes through a chain of changes, and each stage builds on the state that the one
    /// before has left.
    /// </summary>
    [Fact]
    public void Visits_are_told_as_the_table_says()
    {
        using var course = new Course();
        course.Floor();
        Doorman door = Door(course, new Vector3(0f, 1f, 3f));
        CharacterBody visitor = course.Walker(Vector3.Zero, "visitor", Player);
        CharacterBody stranger = course.Walker(new Vector3(0f, 0f, 3f), "stranger", 8);
        // Clears the list after comparing, so each call covers only what has happened since the
        // last one. Without arguments it demands silence.
        void Expect(params string[] calls)
        {
            course.Game.Frames(3);
            Assert.Equal(calls, door.Calls);
            door.Calls.Clear();
        }

        // The stranger stands in the door, but layer 8 is not in its mask.
        Expect();
        stranger.Object.Destroy();
        course.Walk(visitor, new Vector3(0f, 0f, 3f), 1f);
        Expect("enter visitor");
        visitor.Transform.Position = new Vector3(20f, 0f, 0f);
        Expect("exit visitor");
        visitor.Transform.Position = new Vector3(0f, 0f, 3f);
        Expect("enter visitor");
        // Disabling a visitor is no exit, and enabling it in the same place is no second enter.
        visitor.Enabled = false;
        course.Game.Frames(60);
        Expect();
        visitor.Enabled = true;
        Expect();
        // A door that is switched off forgets its visitors without an exit, so it reports an enter
        // again when it comes back.
        door.Object.SetActive(false);
        Expect();
        door.Object.SetActive(true);
        Expect("enter visitor");
        course.Game.World.MoveToScene(visitor.Object, course.Game.World.Persistent);
        Expect();
        visitor.Object.Destroy();
        Expect("exit visitor");

        CharacterBody second = course.Walker(new Vector3(0f, 0f, 3f), "second", Player);
        Expect("enter second");
        // It leaves while disabled, so the exit is held back until it is enabled again.
        second.Enabled = false;
        second.Transform.Position = Vector3.Zero;
        Expect();
        second.Enabled = true;
        Expect("exit second");
    }

    [Fact]
    public void Loose_bodies_are_visitors_too()
    {
        using var course = new Course();
        course.Floor();
        Doorman door = Door(course, new Vector3(0f, 1f, 0f));
        Body crate = course.Box(new Vector3(0f, 5f, 0f), new Vector3(0.5f), layer: Player, name: "crate").Object.Add<Body>();
        course.Game.Frames(20);
        // The crate's underside starts at 4.75 and the door's top is at 2, so it is still falling
        // after 20 frames.
        Assert.Empty(door.Calls);
        course.Game.Frames(90);
        Assert.Equal(["enter crate"], door.Calls);
        crate.Velocity = new Vector3(8f, 0f, 0f);
        course.Game.Frames(60);
        Assert.Equal(["enter crate", "exit crate"], door.Calls);
    }

    /// <summary>
    /// In one step exits are told before enters, and what a callback moves is looked at only in the
    /// next step.
    /// </summary>
    [Fact]
    public void Exits_come_before_enters_and_callbacks_count_from_the_next_step()
    {
        using var course = new Course();
        course.Floor();
        var calls = new List<string>();
        // Puts two Doormen on one object. The first writes the door's name for enters and exits
        // alike, and the second is returned so that a test can give it a reaction of its own.
        Doorman DoorOf(string name, float z)
        {
            Doorman door = Door(course, new Vector3(0f, 1f, z), name);
            Doorman listener = door.Object.Add<Doorman>();
            door.Reaction = () => { calls.Add(name); };
            return listener;
        }

        Doorman first = DoorOf("first", 10f);
        DoorOf("second", 10f);
        DoorOf("old", 0f);
        CharacterBody visitor = course.Walker(Vector3.Zero, "visitor", Player);
        course.Game.Frames(3);
        Assert.Equal(["old"], calls);
        // Takes the visitor away while the enters are being told.
        first.Reaction = () => visitor.Transform.Position = new Vector3(50f, 0f, 0f);
        visitor.Transform.Position = new Vector3(0f, 0f, 10f);
        course.Game.Frames(1, 0.02);
        // The second "old" is the exit. "second" is still told of its enter, although the visitor
        // has already been moved off by then.
        Assert.Equal(["old", "old", "first", "second"], calls);
        first.Reaction = null;
        course.Game.Frames(1, 0.02);
        // Only now do both doors report the exit, in the order in which they were made.
        Assert.Equal(["old", "old", "first", "second", "first", "second"], calls);
    }
}
