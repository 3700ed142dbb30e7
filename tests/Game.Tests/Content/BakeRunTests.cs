/*
 * Checks BakeRun with small bakers in a fresh temporary repository for each test. FirstBaker
 * copies content/plan to a file called made in its own output folder; the other bakers derive from
 * it and change a few traits, such as order, work put off, memory needed or a first failure. A
 * test hands instances to Run, then looks at the count it returns and at
 * artifacts/content/content.list, which names what was made as folder/file. Runs within a test
 * share the repository, so a later one builds on what an earlier one left on disk.
 */
using Corvane.ContentBuilder.Baking;

namespace Corvane.Game.Tests.Content;

public class BakeRunTests
{
    /// <summary>
    /// Three runs over one repository: with Postpone set only FirstBaker works (1), without it the
    /// two left over are made (2), and then nothing is left to do (0).
    /// </summary>
    [Fact]
    public void A_first_start_makes_only_what_it_needs_and_says_what_comes_later()
    {
        string repository = Directory.CreateTempSubdirectory().FullName;
        try
        {
            Directory.CreateDirectory(Path.Combine(repository, "content"));
            File.WriteAllText(Path.Combine(repository, "content", "plan"), "a house");
            string built = Path.Combine(repository, "artifacts", "content");
            // CheckedBaker stands first though its After names the other two, so a run that just
            // followed the array would bake it too early.
            Baker[] bakers = [new CheckedBaker(), new LaterBaker(), new FirstBaker()];
            List<string> later = [];
            var first = new BakeRun(repository, TextWriter.Null) { Postpone = later.Add };
            Assert.Equal(1, first.Run(bakers));
            // Only LaterBaker's file is reported. CheckedBaker has to come after it and so isn't
            // made either, but it names nothing of its own to put off.
            Assert.Equal([Path.Combine(built, "later", "made")], later);
            Assert.Equal(["first/made"], File.ReadAllLines(Path.Combine(built, "content.list")));

            Assert.Equal(2, new BakeRun(repository, TextWriter.Null).Run(bakers));
            // The list is sorted by name and doesn't follow the array, which begins with checked
            // and ends with first.
            Assert.Equal(["checked/made", "first/made", "later/made"], File.ReadAllLines(Path.Combine(built, "content.list")));

            later.Clear();
            Assert.Equal(0, new BakeRun(repository, TextWriter.Null) { Postpone = later.Add }.Run(bakers));
            Assert.Empty(later);
        }
        finally
        {
            Directory.Delete(repository, true);
        }
    }

    [Fact]
    public void What_is_made_in_two_parts_is_gone_on_with_and_never_passes_for_whole()
    {
        string repository = Directory.CreateTempSubdirectory().FullName;
        try
        {
            string content = Path.Combine(repository, "content"), built = Path.Combine(repository, "artifacts", "content");
            Directory.CreateDirectory(content);
            File.WriteAllText(Path.Combine(content, "plan"), "a house");
            Baker[] bakers = [new TwoPartBaker()];
            List<string> later = [];
            List<int> percents = [];
            // Makes a new BakeRun for each start, so that what was done before can only be known
            // from the disk, while later and percents gather what the starts report.
            BakeRun AtStart() => new(repository, TextWriter.Null) { Postpone = later.Add, Progress = percents.Add };
            AtStart().Run(bakers);
            Assert.Equal([Path.Combine(built, "in-two-parts", "second")], later);
            Assert.Equal(["in-two-parts/first"], File.ReadAllLines(Path.Combine(built, "content.list")));
            Assert.Equal([0, 100], percents);

            // Whoever ended the game before the rest was there waits for nothing at the next start, but the rest is still to come.
            percents.Clear();
            later.Clear();
            AtStart().Run(bakers);
            Assert.Single(later);
            Assert.Empty(percents);

            // No Postpone here: the baker isn't hurried and writes second itself. The start after
            // this one finds both parts and makes nothing.
            new BakeRun(repository, TextWriter.Null) { IsBehindGame = true }.Run(bakers);
            Assert.Equal(["in-two-parts/first", "in-two-parts/second"], File.ReadAllLines(Path.Combine(built, "content.list")));
            later.Clear();
            Assert.Equal(0, AtStart().Run(bakers));
            Assert.Empty(later);
        }
        finally
        {
            Directory.Delete(repository, true);
        }
    }

    [Fact]
    public void Who_needs_much_memory_waits_for_others_of_his_kind_and_small_work_goes_on_beside_him()
    {
        string repository = Directory.CreateTempSubdirectory().FullName;
        try
        {
            Directory.CreateDirectory(Path.Combine(repository, "content"));
            File.WriteAllText(Path.Combine(repository, "content", "plan"), "a house");
            var small = new SmallBaker();
            // The large bakers wait inside Bake for the small one, which stands last. Baking one
            // after the other in this order would leave the first waiting until its time is up.
            new BakeRun(repository, TextWriter.Null) { Postpone = static _ => { } }.Run([new LargeBaker(small.Done), new OtherLargeBaker(small.Done), small]);
            // A large baker writes its file only after its assertions hold, so three lines mean
            // that all three came through.
            Assert.Equal(3, File.ReadAllLines(Path.Combine(repository, "artifacts", "content", "content.list")).Length);
        }
        finally
        {
            Directory.Delete(repository, true);
        }
    }

    [Fact]
    public void Who_runs_out_of_memory_beside_others_tries_again_alone()
    {
        string repository = Directory.CreateTempSubdirectory().FullName;
        try
        {
            Directory.CreateDirectory(Path.Combine(repository, "content"));
            File.WriteAllText(Path.Combine(repository, "content", "plan"), "a house");
            // The count is 2 although GreedyBaker is called twice: the attempt that failed doesn't
            // count.
            Assert.Equal(2, new BakeRun(repository, TextWriter.Null).Run([new GreedyBaker(), new SmallBaker()]));
            Assert.Equal(["greedy/made", "small/made"], File.ReadAllLines(Path.Combine(repository, "artifacts", "content", "content.list")));
        }
        finally
        {
            Directory.Delete(repository, true);
        }
    }

    private sealed class GreedyBaker : FirstBaker
    {
        /// <summary>
        /// Kept in the instance, so only the first Bake of this object throws and the second try
        /// goes through.
        /// </summary>
        private bool _hasFailed;

        public override string Output => "greedy";

        public override void Bake(BakeContext context)
        {
            if (!_hasFailed)
            {
                _hasFailed = true;
                // Wrapped as parallel loops wrap what their bodies throw, so the run has to look
                // inside to find that memory ran out.
                throw new AggregateException(new OutOfMemoryException());
            }

            base.Bake(context);
        }
    }

    private class LargeBaker(ManualResetEventSlim small) : FirstBaker
    {
        /// <summary>
        /// One counter for LargeBaker and OtherLargeBaker together, as a static field is shared
        /// with derived classes. Increment gives 1 only if nobody else is inside Bake; a second
        /// large baker beside the first would get 2 and fail.
        /// </summary>
        private static int s_running;

        public override string Output => "large";

        public override int Megabytes => 1000;

        public override bool TakesAllCores => false;

        public override void Bake(BakeContext context)
        {
            Assert.Equal(1, Interlocked.Increment(ref s_running));
            // The limit turns a standstill into a failed test instead of one that hangs.
            Assert.True(small.Wait(TimeSpan.FromSeconds(60)));
            base.Bake(context);
            Interlocked.Decrement(ref s_running);
        }
    }

    private sealed class OtherLargeBaker(ManualResetEventSlim small) : LargeBaker(small)
    {
        public override string Output => "other-large";
    }

    private sealed class SmallBaker : FirstBaker
    {
        /// <summary>
        /// Set once the file is written and not reset, so the large baker whose turn comes second
        /// passes its wait at once.
        /// </summary>
        public ManualResetEventSlim Done { get; } = new();

        public override string Output => "small";

        public override void Bake(BakeContext context)
        {
            base.Bake(context);
            Done.Set();
        }
    }

    private sealed class TwoPartBaker : FirstBaker
    {
        public override string Output => "in-two-parts";

        public override bool KeepsOutput => true;

        public override float FirstEffort => 1f;

        public override void Bake(BakeContext context)
        {
            // WriteAllText replaces a file that is there, so Bake can be called again on a folder
            // that still holds first; the base's File.Copy would throw.
            File.WriteAllText(Path.Combine(context.Output, "first"), "");
            string second = Path.Combine(context.Output, "second");
            if (context.IsHurried)
            {
                context.Postpone(second);
            }
            else
            {
                File.WriteAllText(second, "");
            }
        }
    }

    private class FirstBaker : Baker
    {
        public override string Output => "first";

        public override IReadOnlyList<string> Inputs => ["plan"];

        public override IReadOnlyList<string> Sources => [];

        /// <summary>
        /// File.Copy throws if made exists already, so the output folder has to be there and must
        /// not hold that file yet.
        /// </summary>
        public override void Bake(BakeContext context) => File.Copy(Path.Combine(context.Content, "plan"), Path.Combine(context.Output, "made"));
    }

    private sealed class LaterBaker : FirstBaker
    {
        public override string Output => "later";

        /// <summary>
        /// Relative to the baker's own output folder: made is reported as
        /// artifacts/content/later/made.
        /// </summary>
        public override IEnumerable<string> Later(string content) => ["made"];
    }

    private sealed class CheckedBaker : FirstBaker
    {
        public override string Output => "checked";

        public override IReadOnlyList<Type> After => [typeof(FirstBaker), typeof(LaterBaker)];
    }
}
