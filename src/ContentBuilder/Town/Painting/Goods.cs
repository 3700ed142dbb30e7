/*
 * Reads a text file of small pictures and paints each into its cell of a larger sheet. A line
 * beginning with the word goods opens a picture, and the lines below it are its shapes, which Read
 * hands to Layer.Parse and hangs on the picture opened last. Paint later fills the ground and lays
 * the shapes over it in the order of the file, so a later line covers an earlier one.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Drawing;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>A shelf's worth of what a trade sells, painted from its lines in goods.txt.</summary>
public sealed class Goods(string name, Color ground)
{
    private readonly List<Layer> _layers = [];

    public string Name { get; } = name;

    public static IReadOnlyList<Goods> Read(string path)
    {
        var all = new List<Goods>();
        int number = 0;
        foreach (string text in TextLines.Read(path))
        {
            // Counted before blank lines and remarks are passed over, so the number in place takes
            // them in, too. As a first word with # makes a remark, a layer's first colour is
            // written without one.
            number++;
            string[] words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || words[0].StartsWith('#'))
            {
                continue;
            }

            string place = $"{Path.GetFileName(path)}:{number}";
            if (words[0] == "goods")
            {
                all.Add(words.Length == 3 && Color.TryParse(words[2], out Color ground) ? new Goods(words[1], ground) : throw new InvalidDataException($"{place}: goods have a name and a ground colour."));
            }
            else
            {
                (all.Count > 0 ? all[^1] : throw new InvalidDataException($"{place}: a layer belongs below its goods."))._layers.Add(Layer.Parse(words, place));
            }
        }

        // The sheet has room for a fixed count of strips; checking here stops a file that is too
        // long before anything is painted. A file without goods gives an empty list.
        return all.Count <= Sheet.GoodsStrips ? all : throw new InvalidDataException($"{Path.GetFileName(path)}: {all.Count} kinds of goods, but there is room for {Sheet.GoodsStrips}.");
    }

    /// <summary>Paints on a canvas of its own, so that nothing runs over into the neighbours.</summary>
    public void Paint(Canvas sheet, SheetCell cell)
    {
        var canvas = new Canvas(cell.Width, cell.Height);
        canvas.Rectangle(0f, 0f, cell.Width, cell.Height, ground);
        _layers.ForEach(layer => layer.Paint(canvas));
        for (int y = 0; y < cell.Height; y++)
        {
            for (int x = 0; x < cell.Width; x++)
            {
                sheet[cell.X + x, cell.Y + y] = canvas[x, y];
            }
        }
    }

    /// <summary>A shape, repeated with a step; its colours take turns.</summary>
    private sealed record Layer(Color[] Colors, char Shape, float[] At, int Repeat, Vector2 Step)
    {
        /// <summary>
        /// The fewest numbers a shape can do with, and at once the list of shapes there are: Parse
        /// refuses a letter missing here, so Paint's default case only ever sees M.
        /// </summary>
        private static readonly Dictionary<char, int> Least = new() { ['r'] = 4, ['o'] = 3, ['l'] = 5, ['M'] = 6 };

        public static Layer Parse(string[] words, string place)
        {
            // In C8443A/50|5F9A4E the first colour covers half; the second, having no number,
            // covers fully.
            Color[] colors = [.. words[0].Split('|').Select(text => text.Split('/')).Select(tone =>
                Color.TryParse(tone[0], out Color color) ? color.WithAlpha(tone.Length > 1 ? Number(tone[1]) / 100f : 1f) : throw new InvalidDataException($"{place}: '{tone[0]}' is no colour."))];
            (int repeat, Vector2 step) = (1, Vector2.Zero);
            string[] rest = words[2..];
            // A last word like x4=10,0 gives four copies, each 10 further right. If it does not
            // split into three parts it stays among the numbers, and Number refuses it.
            if (rest[^1].StartsWith('x') && rest[^1].Split('=', ',') is [string count, string right, string down])
            {
                (repeat, step, rest) = ((int)Number(count[1..]), new Vector2(Number(right), Number(down)), rest[..^1]);
            }

            float[] numbers = [.. rest.Select(Number)];
            return Least.TryGetValue(words[1][0], out int least) && numbers.Length >= least ? new Layer(colors, words[1][0], numbers, repeat, step)
                : throw new InvalidDataException($"{place}: '{words[1]}' is no shape, or has too few numbers.");

            float Number(string text) => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : throw new InvalidDataException($"{place}: '{text}' is no number.");
        }

        public void Paint(Canvas canvas)
        {
            for (int i = 0; i < Repeat; i++)
            {
                Color color = Colors[i % Colors.Length];
                float x = At[0] + Step.X * i, y = At[1] + Step.Y * i;
                switch (Shape)
                {
                    case 'r' when At.Length > 4:
                        canvas.RoundRectangle(x, y, At[2], At[3], At[4], color);
                        break;
                    case 'r':
                        canvas.Rectangle(x, y, At[2], At[3], color);
                        break;
                    case 'o':
                        canvas.Ellipse(x, y, At[2], At.Length > 3 ? At[3] : At[2], color);
                        break;
                    // Both ends move by the step, so each copy keeps its length and slope.
                    case 'l':
                        canvas.Line(new Vector2(x, y), new Vector2(At[2], At[3]) + Step * i, At[4], color);
                        break;
                    default:
                        canvas.Fill([[.. Enumerable.Range(0, At.Length / 2).Select(corner => new Vector2(At[corner * 2], At[corner * 2 + 1]) + Step * i)]], color);
                        break;
                }
            }
        }
    }
}
