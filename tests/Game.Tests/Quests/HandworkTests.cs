/*
 * Tries the washing of the wall, the carried bucket, the men who follow and the steps of quest M05
 * in a street of its own, which is built before each test case and disposed of after it. Coats are
 * created switched off, filled in and then switched on, after which strokes are given to them
 * directly, without a player. Bucket and followers need time to pass, so those tests move somebody
 * a little and let the street play in between. The quest tests take the definition of M05 from the
 * running game and build a fresh quest from it, which is never registered or started.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Washing;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Tests.Town;
using Corvane.Game.UI.Display;
using Corvane.Play;

namespace Corvane.Game.Tests.Quests;

/// <summary>The wall in Wing Court: water, brushes, and the way home afterwards.</summary>
[Collection(nameof(OpenGame))]
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class HandworkTests : IDisposable
{
    private readonly LivingStreet _street = new();

    public void Dispose() => _street.Dispose();

    [Fact]
    public void A_brush_takes_off_what_lies_on_its_way_and_the_rest_can_be_found()
    {
        SceneObject wall = _street.Host.World.Create("Wall", active: false);
        // The wall is still inactive here, so mesh, size and spacing are set before the coat comes
        // to life.
        Coat coat = wall.Add<Coat>();
        (coat.mesh, coat.size, coat.spacing) = ("props/flake", new Vector2(2f, 2f), 0.2f);
        wall.SetActive(true);
        Vector2 left = new(-1f, 1f), right = new(1f, 1f);
        // Rub returns how many pieces fell. One light stroke of 0.1 wears them without loosening
        // any, so it returns 0 while Gone has already left zero and Bare has not.
        Assert.Equal(0, coat.Rub(left, right, 0.25f, 0.1f));

        // Whoever has only begun reads that he has.
        Assert.True(coat.Gone > 0f);
        Assert.Equal(0f, coat.Bare);
        int fallen = 0;
        // Ten times there and back along the upper edge, at five times the first strength. The sum
        // of what Rub returns is compared with the coat's own reckoning below.
        for (int stroke = 0; stroke < 10; stroke++)
        {
            fallen += coat.Rub(left, right, 0.25f, 0.5f) + coat.Rub(right, left, 0.25f, 0.5f);
        }

        // Two or three rows of a dozen.
        Assert.InRange(fallen, 18, 40);
        // The 3 is a number of decimals here, whereas 0.02f further down is a tolerance.
        Assert.Equal(fallen / (float)coat.Count, coat.Gone, 3);
        // Asked from the middle of the stroke, the nearest piece left must lie beyond the brush's
        // reach of 0.25 but within 0.5: the strip is clean, and no wider than it should be.
        Assert.InRange(Vector2.Distance(coat.FindLeft(new Vector2(0f, 1f))!.Value, new Vector2(0f, 1f)), 0.25f, 0.5f);

        // Whatever is gone already counts.
        coat.TakeOff(0.5f);
        // TakeOff is given the share that is to be gone in all, not a further one. The rubbed
        // pieces count towards the half, so Gone comes to about 0.5 and not to 0.5 plus what had
        // fallen.
        Assert.Equal(0.5f, coat.Gone, 0.02f);
        coat.TakeOff(1f);
        // With nothing left, FindLeft returns null, which callers have to expect.
        Assert.Equal((1f, null), (coat.Gone, coat.FindLeft(Vector2.Zero)));
    }

    [Fact]
    public void Places_that_want_light_show_one_after_the_other_and_only_while_it_is_there()
    {
        SceneObject wall = _street.Host.World.Create("Wall", active: false);
        Coat coat = wall.Add<Coat>();
        (coat.mesh, coat.inTurn, coat.pieces) = ("props/flake", true, 1);
        // Two short strokes one metre apart with one piece each, so the position of a visible
        // flake tells whose turn it is.
        coat.strokes = [StrokeAt(0f), StrokeAt(1f)];
        wall.SetActive(true);
        coat.IsSeen = false;
        Assert.Empty(Seen());
        coat.IsSeen = true;
        Assert.Equal([0f], Seen());
        // A strength of 100 brings the piece at 0 down in one go, and with a reach of 0.1 the
        // brush stays far from the one at 1. That one appears because its turn has come.
        coat.Rub(Vector2.UnitY, new Vector2(0.1f, 1f), 0.1f, 100f);
        Assert.Equal([1f], Seen());
        coat.IsSeen = false;
        Assert.Empty(Seen());

        static CoatStroke StrokeAt(float x) => new() { from = new Vector2(x - 0.05f, 1f), over = new Vector2(x, 1f), to = new Vector2(x + 0.05f, 1f) };

        // Whole metres without a sign are compared, so a flake may sit slightly off its stroke or
        // on the mirrored side.
        float[] Seen() => [.. wall.Transform.Children.Where(static flake => flake.Object.ActiveSelf).Select(static flake => MathF.Round(MathF.Abs(flake.LocalPosition.X)))];
    }

    [Theory]
    [InlineData(1.3f, 0.95f, 1f)]
    [InlineData(4f, 0.3f, 0.8f)]
    public void Whoever_runs_arrives_with_less_water(float pace, float least, float most)
    {
        SceneObject carrier = _street.Host.World.Create("Carrier");
        ClipPlayer body = carrier.Add<ClipPlayer>();
        FullBucket bucket = _street.Host.World.Create("Bucket").Add<FullBucket>();
        bucket.Level = 1f;
        bucket.TakeUp(body);
        float speed = 0f;
        // Each call moves him by a sixtieth of a second, so 600 calls are ten seconds. He gains
        // 0.12 m/s per call and is at 1.3 after 11 calls, at 4 after 34: he starts gently, and it
        // is the pace that spills the water.
        _street.Play(600, () =>
        {
            speed = Maths.MoveToward(speed, pace, 0.12f);
            carrier.Transform.Position += Vector3.UnitZ * (speed / 60f);
        });
        Assert.InRange(bucket.Level, least, most);
    }

    /// <summary>Games that were left before the wall was washed by hand.</summary>
    [Theory]
    [InlineData("joko soap", "buckets")]
    [InlineData("joko soap buckets", "water")]
    [InlineData("joko soap buckets bimo", "home")]
    public void A_quest_with_new_steps_goes_on_where_it_was_left(string done, string next)
    {
        RuntimeQuest quest = RuntimeQuest.FromDefinition(_street.Host.Services.Resolve<QuestManager>()!.FindDefinition("M05")!, _street.Host.Texts);
        foreach (string step in done.Split(' '))
        {
            // Marks the step as done with a count of 0, as if it had been read from a saved game.
            quest.GetObjective(step)!.Restore(0, true);
        }

        // With "joko soap buckets" done, "water" comes next. Once "bimo" behind it is done too,
        // "water" was passed before it existed, so the quest must go on to "home" and not back.
        quest.PassNewSteps();
        Assert.Equal(next, quest.GetCurrentObjective(TimeOfDay.Evening)!.objectiveId);
    }

    [Fact]
    public void A_lost_fight_takes_back_nothing_that_was_done()
    {
        RuntimeQuest quest = RuntimeQuest.FromDefinition(_street.Host.Services.Resolve<QuestManager>()!.FindDefinition("M05")!, _street.Host.Texts);
        QuestObjective wash = quest.GetObjective("wash")!, buckets = quest.GetObjective("buckets")!;
        wash.Count(7);
        buckets.Count(2);
        // Both steps are half done at this point, and neither count may fall back to zero.
        quest.ResetProgress();
        Assert.Equal((7, false, 2), (wash.current, wash.isCompleted, buckets.current));

        // One reads how much of it that is, until it is done.
        Assert.EndsWith(">70%</color>", StepText.WithCount(wash, _street.Host.Texts, "#FFFFFF"), StringComparison.Ordinal);
        wash.Complete();
        Assert.DoesNotContain("%", StepText.WithCount(wash, _street.Host.Texts, "#FFFFFF"), StringComparison.Ordinal);
    }

    [Fact]
    public void The_men_behind_him_come_on_only_while_he_does_not_look()
    {
        _street.Find<TimeManager>()!.SetTime(21f);
        Template template = _street.Host.Assets.Get<Template>("quests/world/followers")!;
        SilentFollowers men = _street.Host.World.Copy(template, null, Vector3.Zero, Quaternion.Identity).Get<SilentFollowers>()!;
        var start = new Vector3(-62f, 1.3f, 45f);
        // He walks 24 m towards negative Z, looking the way he goes, so the men are at his back
        // all the time.
        Go(0f, 24f, 180f);
        Assert.True(men.AreThere);
        Assert.InRange(Vector3.Distance(men.Place, _street.Player.Transform.Position), 8f, 14f);

        // He looks back and goes on backwards.
        Vector3 before = men.Place;
        // His body still moves away from them but the camera looks back. Place must stay exactly
        // as it was, and the whole stretch counts as one look, not one for each step.
        Go(24f, 30f, 0f);
        Assert.Equal((before, 1), (men.Place, men.Looks));
        Go(30f, 42f, 180f);
        Assert.True(men.Place.Z < before.Z - 5f);

        void Go(float from, float to, float looks)
        {
            // Each step of 0.4 m gets six frames to play, so the men can react between two jumps.
            for (float way = from; way < to; way += 0.4f)
            {
                _street.Player.Teleport(start - Vector3.UnitZ * way, Maths.Turn(180f));
                _street.Player.Get<PlayerCameraController>()!.SetYaw(looks);
                _street.Play(6);
            }
        }
    }
}
