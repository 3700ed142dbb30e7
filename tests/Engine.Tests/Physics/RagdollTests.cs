/*
 * Tests how a character passes from played clips to a simulated fall and back again. Man builds a
 * game with a floor, optional obstacles and a figure in its idle clip; the tests start a fall on
 * it, run frames and look at where the body ends. They ask whether it comes to rest, holds
 * together, stays out of things and moves others, and whether the result is the same at another
 * frame rate. The order matters throughout: obstacles and stance come first, then the fall, and
 * only then the measuring.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

public class RagdollTests
{
    /// <summary>
    /// Every fall hands this same value to Follow, whichever clip is used.
    /// </summary>
    private const float Landing = 0.69f;

    /// <summary>The fall, what stands there, and how high the floor is on which he stands.</summary>
    public static TheoryData<string, string, float> Falls => new()
    {
        { "fall_back", "open ground", 0f }, { "fall_front", "open ground", 0f }, { "fall_left", "open ground", 0f }, { "fall_right", "open ground", 0f }, { "ko", "open ground", 0f },
        { "fall_back", "wall behind", 0f }, { "fall_front", "wall ahead", 0f }, { "fall_back", "car behind", 0f }, { "fall_back", "bench behind", 0f }, { "fall_front", "bench ahead", 0f },
        { "fall_back", "chairs", 0f }, { "fall_right", "chairs", 0f }, { "fall_back", "stairs up", 0f }, { "fall_back", "stairs down", 1.02f }, { "fall_front", "crate", 0.9f },
        { "fall_back", "thin wall behind", 0f }, { "fall_back", "hands in the wall", 0f }, { "fall_right", "hands in the wall", 0f }, { "fall_back", "somebody behind", 0f },
    };

    /// <summary>Somebody who can fall, in a fighting stance.</summary>
    private sealed class Man : IDisposable
    {
        private readonly TestGame _game = new(contentFolder: ContentFolder.Find());
        /// <summary>
        /// Holds every box that Add has made, in that order. Loosen takes the last one and Deepest
        /// goes through them all.
        /// </summary>
        private readonly List<BoxCollider> _things = [];

        public Man(string things = "", float height = 0f)
        {
            // The floor is always there, with its top at 0. A text without a case below, such as
            // "open ground", adds nothing to it.
            Add(new(0f, -0.5f, 0f), new(40f, 1f, 40f));
            switch (things)
            {
                case "wall behind": Add(new(0f, 1f, -1.1f), new(4f, 2f, 0.2f)); break;
                case "wall ahead": Add(new(0f, 1f, 1.1f), new(4f, 2f, 0.2f)); break;
                case "thin wall behind": Add(new(0f, 1f, -0.5f), new(4f, 2f, 0.02f)); break;
                case "hands in the wall": Add(new(0f, 1f, 0.34f), new(4f, 2f, 0.06f)); break;
                case "car behind": Add(new(0f, 0.7f, -1.9f), new(4f, 1.4f, 1.8f)); break;
                case "bench behind": Add(new(0f, 0.22f, -1f), new(1.6f, 0.44f, 0.4f)); break;
                case "bench ahead": Add(new(0f, 0.22f, 1f), new(1.6f, 0.44f, 0.4f)); break;
                case "crate": Add(new(0f, 0.45f, 0f), new(1f, 0.9f, 1f)); break;
                case "chairs":
                    for (int i = 0; i < 9; i++)
                    {
                        // Three rows of three, going backwards: i = 4 is the middle one, at x = 0
                        // and z = -1.5.
                        Vector3 place = new(i % 3 * 0.9f - 0.9f, 0f, i / 3 * -0.8f - 0.7f);
                        Add(place + new Vector3(0f, 0.22f, 0f), new(0.42f, 0.44f, 0.42f));
                        Add(place + new Vector3(0f, 0.65f, -0.2f), new(0.42f, 0.42f, 0.05f));
                    }

                    break;
                case "stairs up" or "stairs down":
                    float rise = things == "stairs up" ? 0.17f : -0.17f;
                    for (int i = 0; i < 6; i++)
                    {
                        // Six steps of 0.17 each. Going down from 1.02 the tops are at 0.85, 0.68
                        // and so on to 0, level with the floor; going up from 0 they end at 1.02.
                        float top = height + rise * (i + 1);
                        Add(new(0f, top - 0.5f, -0.6f - 0.3f * i), new(3f, 1f, 0.3f));
                    }

                    // The landing he stands on. Its top comes out at exactly height, and its back
                    // edge at z = -0.45 meets the first step.
                    Add(new(0f, height * 0.5f - 0.25f, 0.55f), new(3f, height + 0.5f, 2f));
                    break;
            }

            // The other one is made and felled first and gets 150 frames to go down, before the
            // figure under test stands up.
            if (things == "somebody behind")
            {
                Other = Stand(new(0.2f, 0f, -0.5f));
                Fall(Other, "fall_right");
                _game.Frames(150);
            }

            Ragdoll = Stand(new(0f, height, 0f));
            // Cannot be null, as Stand adds a player to everybody it makes.
            Player = Ragdoll.Get<ClipPlayer>()!;
        }

        /// <summary>
        /// Null unless the scene is "somebody behind".
        /// </summary>
        public Ragdoll? Other { get; }

        public ClipPlayer Player { get; }

        public Ragdoll Ragdoll { get; }

        public void Frames(int count, double seconds = 1.0 / 60.0) => _game.Frames(count, seconds);

        public MotionClip Clip(string name) => _game.Host.Animation.ClipOf(name);

        public void Fall(string clip) => Fall(Ragdoll, clip);

        /// <summary>Lets something loose lie where he will fall.</summary>
        public Body Loosen(Vector3 center, Vector3 size)
        {
            Add(center, size);
            // The box that Add has just put at the end of the list. It stays there, so Deepest
            // measures loose things too.
            Body body = _things[^1].Object.Add<Body>();
            body.Mass = 8f;
            return body;
        }

        /// <summary>
        /// Begin hands the pose over to the simulation, so it comes before Follow and FadeMuscles.
        /// Only the fall to the front gets a positive Z; the falls to the side and the knockout get
        /// the same -0.4 as the one to the back.
        /// </summary>
        private void Fall(Ragdoll ragdoll, string clip)
        {
            ragdoll.Begin(Vector3.Zero, 1f);
            ragdoll.Follow(Clip(clip), 0f, Landing, new Vector3(0f, 0.15f, clip == "fall_front" ? 0.4f : -0.4f));
            ragdoll.FadeMuscles(0.15f, 0.4f);
        }

        private Ragdoll Stand(Vector3 place)
        {
            SceneObject man = _game.World.Create("Man", active: false);
            man.Transform.Position = place;
            ClipPlayer player = man.Add<ClipPlayer>();
            Ragdoll ragdoll = man.Add<Ragdoll>();
            man.SetActive(true);
            // Plays the idle clip for a few frames, so that there is a real stance for a fall to
            // start from.
            player.Play(_game.Host.Animation.ClipOf("street_idle"), 0f);
            _game.Frames(5);
            return ragdoll;
        }

        /// <summary>How deep a part of the body is in anything, in metres.</summary>
        public float Deepest(out string where)
        {
            (float deepest, where) = (0f, "");
            ReadOnlySpan<RagdollPart> parts = Ragdoll.Parts;
            foreach (BoxCollider thing in _things)
            {
                // The parts' points are relative to the ragdoll's origin, so the box is brought
                // into the same frame before measuring.
                Solid solid = thing.Solid.SeenFrom(Ragdoll.Origin);
                for (int i = 0; i < parts.Length; i++)
                {
                    // A part is a line with a radius: with a radius of 0.08 and a gap of 0.06 from
                    // line to box it is 0.02 deep. Without contact the value is negative and the 0
                    // from the start stays.
                    float depth = parts[i].Radius - solid.Gap(parts[i].PointOf(parts[i].From), parts[i].PointOf(parts[i].To), out _, out _);
                    (deepest, where) = depth > deepest ? (depth, $"{RagdollBuild.Parts[i].Bone} in {thing.Size}") : (deepest, where);
                }
            }

            return deepest;
        }

        public void Dispose() => _game.Dispose();

        private void Add(Vector3 center, Vector3 size)
        {
            SceneObject thing = _game.World.Create("Thing", active: false);
            thing.Transform.Position = center;
            BoxCollider box = thing.Add<BoxCollider>();
            box.Size = size;
            thing.SetActive(true);
            _things.Add(box);
        }
    }

    /// <summary>
    /// The widest joint gap and the farthest bend are gathered over the whole fall, since a joint
    /// that tears and closes again would not show at the end. Depth and place are checked only once
    /// he is at rest.
    /// </summary>
    [Theory]
    [MemberData(nameof(Falls))]
    public void Every_fall_ends_at_rest_whole_and_outside_of_things(string clip, string things, float height)
    {
        using var man = new Man(things, height);
        man.Fall(clip);
        float apart = 0f, beyond = 0f;
        // Ends early when he falls asleep; 420 frames are 7 s.
        for (int i = 0; i < 420 && !man.Ragdoll.IsAsleep; i++)
        {
            man.Frames(1);
            apart = MathF.Max(apart, man.Ragdoll.WidestGap);
            // Bends in the first half second are not counted, while gaps count from the first
            // frame.
            beyond = MathF.Max(beyond, i > 30 ? man.Ragdoll.FarthestBend : 0f);
        }

        Assert.True(man.Ragdoll.IsAsleep, $"still at {man.Ragdoll.Velocity} after 7 s");
        Assert.True(apart < 0.03f, $"a joint comes {apart} m apart");
        Assert.True(beyond < 12f, $"a joint bends {beyond}° too far");
        float depth = man.Deepest(out string where);
        Assert.True(depth < 0.025f, $"{where} by {depth} m");
        // Not sunk into the floor, and not standing: the upper limit goes with the height he fell
        // from.
        Assert.InRange(man.Ragdoll.Hips.Y, 0.08f, height + 0.75f);
        // He started at the middle, so this is how far he got: not fallen on the spot, and not
        // flung away.
        Assert.InRange(Maths.Level(man.Ragdoll.Hips).Length(), 0.1f, 2.6f);
    }

    [Fact]
    public void Loose_things_are_knocked_away()
    {
        using var man = new Man();
        Body stool = man.Loosen(new(0.1f, 0.45f, -0.55f), new(0.3f, 0.9f, 0.3f));
        // Lets the stool settle first, so that only what the fall does to it is measured.
        man.Frames(30);
        Vector3 place = stool.Transform.Position;
        man.Fall("fall_back");
        man.Frames(300);
        Assert.True(Vector3.Distance(place, stool.Transform.Position) > 0.1f, $"the stool only went from {place} to {stool.Transform.Position}");
        Assert.True(man.Ragdoll.IsAsleep);
    }

    /// <summary>
    /// A sleeping body must wake when its support is destroyed, though nothing touches or moves it.
    /// </summary>
    [Fact]
    public void Whoever_lies_on_something_falls_when_it_goes()
    {
        using var man = new Man();
        Body table = man.Loosen(new(0f, 0.3f, -1.1f), new(2f, 0.6f, 1.2f));
        // Kinematic, so the table holds its place when he lands on it.
        table.IsKinematic = true;
        man.Fall("fall_back");
        man.Frames(300);
        // The table's top is at 0.6, so hips above 0.5 mean that he lies on it and not beside it.
        Assert.True(man.Ragdoll.IsAsleep && man.Ragdoll.Hips.Y > 0.5f, $"he lies at {man.Ragdoll.Hips}");
        table.Object.Destroy();
        man.Frames(180);
        Assert.True(man.Ragdoll.IsAsleep && man.Ragdoll.Hips.Y < 0.3f, $"he still lies at {man.Ragdoll.Hips}");
    }

    [Fact]
    public void The_same_fall_goes_the_same_way_however_fast_the_pictures_come()
    {
        Vector3 End(double frame)
        {
            using var man = new Man("bench behind");
            man.Fall("fall_back");
            // Always 3 s of play: 180 frames at 1/60 s or 60 frames at 1/20 s.
            man.Frames((int)Math.Round(3.0 / frame), frame);
            return man.Ragdoll.Hips;
        }

        Vector3 smooth = End(1.0 / 60.0);
        // The first check shows that a run repeats itself at all, without which the second would
        // mean nothing. Both compare exactly, so the simulation must take the same steps however
        // the time is cut into frames.
        Assert.Equal(smooth, End(1.0 / 60.0));
        Assert.Equal(smooth, End(1.0 / 20.0));
    }

    /// <summary>
    /// Follows the head through both changes of control. Each one is checked right after the calls,
    /// with no frame in between, so a jump cannot hide in ordinary movement.
    /// </summary>
    [Fact]
    public void He_is_taken_from_the_clips_and_given_back_without_a_jump()
    {
        using var man = new Man();
        // Adds only the object's position, which is right as long as the object is not turned.
        // After the turn below, ToWorld is used instead.
        Vector3 Head() => man.Player.Pose.JointOf(Bone.Head) + man.Player.Transform.Position;
        Vector3 before = Head();
        man.Fall("fall_back");
        Assert.True(Vector3.Distance(before, Head()) < 0.002f, "he starts as he stood");
        float fastest = 0f;
        void Watch(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                before = Head();
                man.Frames(1);
                // Metres per frame times 60: a step of 0.15 m is the limit of 9 m/s.
                fastest = MathF.Max(fastest, Vector3.Distance(before, Head()) * 60f);
            }
        }

        Watch(150);
        MotionClip rise = man.Clip("rise_back");
        man.Ragdoll.Gather(rise);
        man.Ragdoll.FadeMuscles(0.8f, 0.2f);
        Watch(24);
        // StartOf says where the object has to stand for the clip to begin where he lies. It is
        // asked while the ragdoll is still in control, and the head is noted before Place moves
        // the object under it.
        Vector3 place = man.Ragdoll.StartOf(rise, out float yaw);
        Vector3 lying = Head();
        man.Player.Transform.Place(place with { Y = 0f }, Maths.Turn(yaw));
        // Fades out over 0.3 s while the clip plays from its start, so at this moment the pose
        // must still be the lying one.
        man.Ragdoll.End(0.3f);
        man.Player.Play(rise, 0f, fromStart: true);
        Assert.True(Vector3.Distance(lying, Vector3.Transform(man.Player.Pose.JointOf(Bone.Head), man.Player.Transform.ToWorld)) < 0.01f, "he begins to rise as he lay");
        man.Frames(90);
        Assert.True(fastest < 9f, $"his head goes at {fastest} m/s");
        Assert.True(man.Player.Pose.JointOf(Bone.Head).Y > 1.2f, "he stands");
        // The 90 frames are far longer than the fade of 0.3 s, so nothing of the ragdoll may be
        // left in the pose.
        Assert.Equal(0f, man.Ragdoll.Blend);
    }
}
