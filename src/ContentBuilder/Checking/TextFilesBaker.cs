using Corvane.ContentBuilder.Baking;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Reads all text files while the others begin to bake, and ends the build at their first mistakes.</summary>
internal sealed class TextFilesBaker : Baker
{
    public override string Output => "check/texts";

    public override int Megabytes => 500;

    public override IReadOnlyList<string> Inputs => [.. TextFilesCheck.Folders];

    public override IReadOnlyList<string> Sources => ["ContentBuilder", "Engine/Effects/EffectFile.cs"];

    public override bool TakesAllCores => false;

    public override bool TellsFirst => true;

    public override void Bake(BakeContext context)
    {
        IReadOnlyList<ContentProblem> problems = TextFilesCheck.Run(context.Content);
        if (problems.Count > 0)
        {
            throw new ContentCheckException(problems);
        }
    }
}
