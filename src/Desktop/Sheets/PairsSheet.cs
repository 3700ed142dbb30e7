/*
 * Lays clothing parts over each other to find places where skin shows through. For each leader,
 * taken from the part ids, it loads that leader's parts and crosses three kinds that meet: top
 * with bottom, bottom with shoes, hair with top. Each crossing is cut into pages, and DrawPage
 * draws a page as a grid in which a pair fills four neighbouring cells, one per entry of
 * s_moments. Each page also gets a line in pairs.txt, made from the same slice of pairs, so the
 * text and the picture must keep the same order.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>
/// Every piece of clothing with every other that touches it, on each of the leaders, from behind, walking and in a blow. Skin is
/// pink, so that one sees at once where it shows through. A line of names tells which pairs are on which page.
/// </summary>
internal sealed class PairsSheet : Sheet
{
    /// <summary>
    /// A page is 10 × 4 × 62 = 2480 wide and 10 × 140 = 1400 high, since each pair takes one cell
    /// per moment.
    /// </summary>
    private const int Columns = 10, Rows = 10, Width = 62, Height = 140;

    /// <summary>
    /// Share is the fraction of the clip's length at which it is frozen, and Turn is in degrees.
    /// </summary>
    private static readonly (string Clip, float Share, float Turn)[] s_moments = [("street_idle", 0.1f, 172f), ("walk", 0.1f, 20f), ("run", 0.62f, 200f), ("street_round", 0.46f, -20f)];

    public override string Name => "pairs";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] ids = cast.PartIds;
        using var list = new StreamWriter(Path.Combine(folder, "pairs.txt"));
        foreach (string leader in ids.Select(id => id[..id.IndexOf('-')]).Distinct().ToArray())
        {
            // Keys lose the leader and the dash, so "x-top-own" becomes "top-own". The dash in the
            // filter keeps out a leader whose name merely begins with this one.
            Dictionary<string, PersonShape> shapes = ids.Where(id => id.StartsWith(leader + "-", StringComparison.Ordinal))
                .ToDictionary(id => id[(leader.Length + 1)..], id => cast.Load(Path.Combine("parts", id)));
            // The two numbers are the heights in metres between which the body is shown, chosen
            // around the seam: hair and top need only 1.2 to 1.95.
            foreach ((string first, string second, float bottom, float top) in ((string, string, float, float)[])[("top-", "bottom-", -0.05f, 1.9f), ("bottom-", "shoes-", -0.05f, 0.75f), ("hair-", "top-", 1.2f, 1.95f)])
            {
                (string, string)[] pairs = [.. shapes.Keys.Where(id => id.StartsWith(first, StringComparison.Ordinal)).Order(StringComparer.Ordinal)
                    .SelectMany(a => shapes.Keys.Where(id => id.StartsWith(second, StringComparison.Ordinal)).Order(StringComparer.Ordinal).Select(b => (a, b)))];
                // 250 pairs give pages of 100, 100 and 50; no pairs give no page.
                for (int page = 0; page * Columns * Rows < pairs.Length; page++)
                {
                    string name = $"{leader}-{first}{second}{page + 1}";
                    DrawPage(cast, shapes, pairs.AsSpan(page * Columns * Rows, Math.Min(Columns * Rows, pairs.Length - page * Columns * Rows)), bottom, top, Path.Combine(folder, name + ".png"));
                    list.WriteLine($"{name} {string.Join(' ', pairs.Skip(page * Columns * Rows).Take(Columns * Rows).Select(pair => pair.Item1 + "+" + pair.Item2))}");
                }
            }

            // Disposed only now, because one shape serves in many pairs and on several pages.
            foreach (PersonShape shape in shapes.Values)
            {
                shape.Dispose();
            }
        }
    }

    private static void DrawPage(Cast cast, Dictionary<string, PersonShape> shapes, ReadOnlySpan<(string, string)> pairs, float bottom, float top, string file)
    {
        using var stage = new Stage(Columns * s_moments.Length * Width, Rows * Height, cast.Renderer);
        for (int i = 0; i < pairs.Length; i++)
        {
            (string first, string second) = pairs[i];
            for (int moment = 0; moment < s_moments.Length; moment++)
            {
                (string clip, float share, float turn) = s_moments[moment];
                MotionClip motion = cast.Clips.All.First(c => c.Name == clip);
                // Pair 13 at moment 2 lies in column 3, so x = (3 × 4 + 2) × 62 = 868 and y = 140.
                int x = (i % Columns * s_moments.Length + moment) * Width, y = i / Columns * Height;
                // A whole person is built from five parts in one rectangle and one pose. The pair
                // replaces its own two kinds; the others stay "-own", which must therefore exist
                // for each leader, or the lookup throws.
                foreach (string part in (ReadOnlySpan<string>)["head-own", "hair-own", "top-own", "bottom-own", "shoes-own"])
                {
                    string kind = part[..(part.IndexOf('-') + 1)];
                    PersonShape shape = shapes[first.StartsWith(kind, StringComparison.Ordinal) ? first : second.StartsWith(kind, StringComparison.Ordinal) ? second : part];
                    // Solves skin × (1 + dye) = (1, 0, 1): a red of 0.5 gives 1, and green gives
                    // -1. The floor of 0.02 prevents a division by zero for very dark channels.
                    Vector3 pink = new Vector3(1f, 0f, 1f) / Vector3.Max(shape.Model.SkinColor.Rgb, new Vector3(0.02f)) - Vector3.One;
                    stage.DrawPerson(shape, PersonModel.Portrait, x, y, Width, Height, bottom * shape.Model.Scale, top * shape.Model.Scale, turn, PersonLight.Morning,
                        new PersonLook(Eyes.Rest, Mouth.Rest) { SkinDye = pink }, cast.PoseOf(shape.Model, clip, motion.Length * share));
                }
            }
        }

        stage.Save(file);
    }
}
