using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Goes before all others, which bake for minutes: within seconds every mistake in the text files is told at once.</summary>
internal sealed class TextFilesBaker : Baker
{
    public override string Output => "check/texts";

    public override IReadOnlyList<string> Inputs => [.. TextFilesCheck.Folders];

    public override IReadOnlyList<string> Sources => ["ContentBuilder", "Engine/Effects/EffectFile.cs"];

    public override void Bake(BakeContext context)
    {
        IReadOnlyList<ContentProblem> problems = TextFilesCheck.Run(context.Content);
        if (problems.Count > 0)
        {
            throw new ContentCheckException(problems);
        }
    }
}
