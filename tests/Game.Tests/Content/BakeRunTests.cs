using Corvane.ContentBuilder.Baking;

namespace Corvane.Game.Tests.Content;

public class BakeRunTests
{
    [Fact]
    public void A_first_start_makes_only_what_it_needs_and_says_what_comes_later()
    {
        string repository = Directory.CreateTempSubdirectory().FullName;
        try
        {
            Directory.CreateDirectory(Path.Combine(repository, "content"));
            File.WriteAllText(Path.Combine(repository, "content", "plan"), "a house");
            string built = Path.Combine(repository, "artifacts", "content");
            Baker[] bakers = [new CheckedBaker(), new LaterBaker(), new FirstBaker()];
            List<string> later = [];
            var first = new BakeRun(repository, TextWriter.Null) { Postpone = later.Add };
            Assert.Equal(1, first.Run(bakers));
            Assert.Equal([Path.Combine(built, "later", "made")], later);
            Assert.Equal(["first/made"], File.ReadAllLines(Path.Combine(built, "content.list")));

            Assert.Equal(2, new BakeRun(repository, TextWriter.Null).Run(bakers));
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

    private sealed class TwoPartBaker : FirstBaker
    {
        public override string Output => "in-two-parts";

        public override bool KeepsOutput => true;

        public override float FirstEffort => 1f;

        public override void Bake(BakeContext context)
        {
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

        public override void Bake(BakeContext context) => File.Copy(Path.Combine(context.Content, "plan"), Path.Combine(context.Output, "made"));
    }

    private sealed class LaterBaker : FirstBaker
    {
        public override string Output => "later";

        public override IEnumerable<string> Later(string content) => ["made"];
    }

    private sealed class CheckedBaker : FirstBaker
    {
        public override string Output => "checked";

        public override IReadOnlyList<Type> After => [typeof(FirstBaker), typeof(LaterBaker)];
    }
}
