/*
 * Writes the font files into the output, together with two lists that give each icon and sign its
 * number. The fonts come from InterFont and IconFont, the names of the signs from their shape
 * file; the files in the content's fonts folder are copied along.
 */
using System.Globalization;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Fonts;

namespace Corvane.ContentBuilder.Interface;

/// <summary>Takes the typefaces out of their packages and lists the names of icons and signs.</summary>
public sealed class FontBaker : Baker
{
    /// <summary>
    /// LetterBaker picks from this by the value of a TextFace, so the order has to follow that
    /// enum.
    /// </summary>
    public static readonly string[] Weights = ["Regular", "Medium", "SemiBold", "Bold"];

    public override string Output => "fonts";

    public override IReadOnlyList<string> Inputs => ["fonts", "interface/signs.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Fonts", "ContentBuilder/Interface/FontBaker.cs"];

    /// <summary>It takes a moment, and whoever waits for all the others wants to read.</summary>
    public override bool TakesAllCores => false;

    public override void Bake(BakeContext context)
    {
        foreach (string weight in Weights)
        {
            File.WriteAllBytes(Path.Combine(context.Output, $"Inter-{weight}.ttf"), InterFont.Read(weight));
        }

        byte[] icons = IconFont.Read();
        File.WriteAllBytes(Path.Combine(context.Output, "icons.ttf"), icons);
        WriteNumbers(Path.Combine(context.Output, "icons.txt"), IconFont.Names(icons));
        // Signs count from 1 in the order of their file, just as LetterBaker numbers their glyphs;
        // both have to change together.
        WriteNumbers(Path.Combine(context.Output, "signs.txt"), ShapeFile.Read(context.Content, "interface/signs.txt").Select((sign, i) => KeyValuePair.Create(sign.Name, i + 1)));
        foreach (string licence in Directory.EnumerateFiles(Path.Combine(context.Content, "fonts")))
        {
            // Doesn't overwrite: a file that is already there makes the bake fail.
            File.Copy(licence, Path.Combine(context.Output, Path.GetFileName(licence)));
        }
    }

    private static void WriteNumbers(string file, IEnumerable<KeyValuePair<string, int>> numbers) =>
        File.WriteAllLines(file, numbers.Select(pair => string.Create(CultureInfo.InvariantCulture, $"{pair.Key} {pair.Value}")));
}
