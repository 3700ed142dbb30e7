/*
 * Mirrors the whole content folder into the baker's own output folder, keeping relative paths.
 */
namespace Corvane.ContentBuilder.Baking;

/// <summary>Takes over authored files that the game reads as they are.</summary>
public sealed class CopyBaker : Baker
{
    public override string Output => "data";

    public override IReadOnlyList<string> Inputs => [""];

    public override IReadOnlyList<string> Sources => [];

    public override void Bake(BakeContext context)
    {
        foreach (string file in Directory.EnumerateFiles(context.Content, "*", SearchOption.AllDirectories))
        {
            string target = Path.Combine(context.Output, Path.GetRelativePath(context.Content, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            // Throws when the target exists, so KeepsOutput must stay false: BakeRun then deletes
            // the old folder before each bake.
            File.Copy(file, target);
        }
    }
}
