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
