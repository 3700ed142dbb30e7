using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Content;
using Corvane.Game.Start;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Lets the build go on only with content that the game can load.</summary>
internal sealed class CheckBaker : Baker
{
    public override string Output => "check";

    public override IReadOnlyList<string> Inputs => [""];

    public override IReadOnlyList<string> Sources => ["Engine", "Game", "ContentBuilder/Checking"];

    /// <summary>All others: some assets exist only once they are baked.</summary>
    public override IReadOnlyList<Type> After => [.. Program.Bakers.Select(baker => baker.GetType()).Where(type => type != typeof(CheckBaker))];

    public override void Bake(BakeContext context)
    {
        IReadOnlyList<ContentProblem> problems = ContentCheck.Run(context.Content, context.Built, typeof(CorvaneGame).Assembly);
        if (problems.Count > 0)
        {
            throw new ContentCheckException(problems);
        }
    }
}
