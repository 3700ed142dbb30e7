/*
 * Turns the lines of a recipe sheet into recipes, each with its settings and its steps in written
 * order. A line that isn't indented opens a recipe and ReadHead takes its settings, while each
 * indented line below it becomes a RecipeStep. Read hands a recipe out only when the next head or
 * the end of the sheet shows that it is complete. It works lazily, so mistakes are told while the
 * caller goes through the result, and again if it does so twice.
 */
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Sound;

/// <summary>How an effect or a drum is made, layer by layer.</summary>
internal sealed class Recipe
{
    private Recipe(string name, string file, int line) => (Name, File, Line) = (name, file, line);

    public string Name { get; }

    public string File { get; }

    /// <summary>
    /// File and line of the head, so that problems found after reading can still point to the
    /// recipe.
    /// </summary>
    public int Line { get; }

    public bool IsDrum { get; private init; }

    /// <summary>How many recordings there are, each with its own chance.</summary>
    public int Copies { get; private set; } = 1;

    /// <summary>Seconds of a loop, or 0.</summary>
    public float Loop { get; private set; }

    /// <summary>The loudest 0.4 s in LUFS.</summary>
    public float Level { get; private set; } = -24f;

    /// <summary>By how many percent the pitches of one recording move together.</summary>
    public float Vary { get; private set; }

    public float Pan { get; private set; }

    public List<string> OtherNames { get; } = [];

    public List<RecipeStep> Steps { get; } = [];

    /// <summary>All its text, to see whether it changed.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Reads the recipes of a file. A recipe with a mistake is told and left out.</summary>
    public static IEnumerable<Recipe> Read(IReadOnlyList<SheetLine> lines, Action<ContentProblem> tell)
    {
        Recipe? recipe = null;
        bool isBroken = false;
        foreach (SheetLine line in lines)
        {
            if (!line.IsIndented)
            {
                if (recipe != null && !isBroken)
                {
                    yield return recipe;
                }

                // Any other head, or one without a name, sets the recipe to null, and the indented
                // lines below it are passed over without a message.
                recipe = line.Words[0] is "sound" or "drum" && line.Words.Length > 1
                    ? new Recipe(line.Words[1], line.File, line.Number) { IsDrum = line.Words[0] == "drum" }
                    : null;
                isBroken = false;
            }

            // After a mistake the rest of the recipe is skipped, so only its first mistake is
            // told.
            if (recipe == null || isBroken)
            {
                continue;
            }

            // Joined from the words, so other spacing or a changed comment doesn't make the recipe
            // count as changed.
            recipe.Text += string.Join(' ', line.Words) + "\n";
            try
            {
                if (line.IsIndented)
                {
                    recipe.Steps.Add(new RecipeStep(line.Words));
                }
                else
                {
                    recipe.ReadHead(line.Words);
                }
            }
            catch (FormatException mistake)
            {
                isBroken = true;
                tell(new ContentProblem(line.File, line.Number, $"{recipe.Name} stays silent: {mistake.Message}"));
            }
        }

        // No further head follows the last recipe, so it is handed out here.
        if (recipe != null && !isBroken)
        {
            yield return recipe;
        }
    }

    private void ReadHead(string[] words)
    {
        // Settings are pairs after kind and name: in "sound door copies 3 level -20" they start at
        // words 2 and 4. A setting written twice keeps the later value, except "also", which
        // collects names.
        for (int i = 2; i < words.Length; i += 2)
        {
            if (i + 1 == words.Length)
            {
                throw new FormatException($"'{words[i]}' has no value");
            }

            string value = words[i + 1];
            switch (words[i])
            {
                case "copies":
                    // Cut to a whole number and kept from 1 to 32: 2.9 gives 2, 0 gives 1 and 50
                    // gives 32.
                    Copies = Math.Clamp((int)Amount.Read(value).Least, 1, 32);
                    break;
                case "loop":
                    Loop = Amount.Read(value).Least;
                    // The default 0 means no loop and never comes through here; a written 1 is
                    // refused, 1.5 is taken.
                    if (Loop <= 1f)
                    {
                        throw new FormatException("a loop must be longer than a second");
                    }

                    break;
                case "level":
                    Level = Amount.Read(value).Least;
                    break;
                case "vary":
                    Vary = Amount.Read(value).Least;
                    break;
                case "pan":
                    Pan = Amount.Read(value).Least;
                    break;
                case "also":
                    OtherNames.Add(value);
                    break;
                default:
                    throw new FormatException($"'{words[i]}' is no setting of a sound");
            }
        }
    }
}
