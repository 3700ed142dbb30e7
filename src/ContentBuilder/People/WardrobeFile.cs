/*
 * Reads the whole file in its constructor, line by line, and leaves the result in Leaders and
 * Items. The first word of a line says what it is, and the cast supplies the people, gangs and
 * garments that it names. Order matters: a set may name only items from lines above it, including
 * those that a gangs line has taken from suits. Broken lines found here end the reading with an
 * exception that carries file and line.
 */
using Corvane.ContentBuilder.Checking;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>Reads wardrobe.txt: the parts that the leaders can change, and the sets made of them.</summary>
internal sealed class WardrobeFile
{
    /// <param name="Style">Of hair; empty where everybody keeps his own.</param>
    /// <param name="WomensWear">Gangs have another suit for women.</param>
    public sealed record Item(Part Part, string Id, string Style, Color Color, List<Garment> Wear, List<Garment> WomensWear, string Source);

    public WardrobeFile(string file, CastFile cast)
    {
        int number = 0;
        foreach (string raw in TextLines.Read(file))
        {
            number++;
            // Counting comes before blank lines and comments are skipped, so that errors name the
            // line as it stands in the file.
            string line = raw.Trim();
            if (line.Length == 0 || line[0] == '#')
            {
                continue;
            }

            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            BrokenLineException Wrong(string what) => new(file, number, what);
            if (words.Length < 2)
            {
                throw Wrong($"something is missing behind '{line}'");
            }

            // The search begins behind the first word, or an id that also occurs in that word
            // would be found there: for "top p shirt" the rest is "shirt", not "p shirt".
            string rest = line[(line.IndexOf(words[1], words[0].Length, StringComparison.Ordinal) + words[1].Length)..].Trim();
            switch (words[0])
            {
                case "leaders":
                    foreach (string id in words.AsSpan(1))
                    {
                        Leaders.Add(cast.People.Find(person => person.Id == id) ?? throw Wrong($"there is no person '{id}' in cast.txt"));
                    }

                    break;
                case "hair":
                    // The count is tested first, as the tests behind it read the third and fourth
                    // word.
                    if (words.Length != 4 || !Hair.Styles.Contains(words[2]) || !Color.TryParse(words[3], out Color color))
                    {
                        throw Wrong("hair needs an id, a style of cast.txt and a colour");
                    }

                    Items.Add(new Item(Part.Hair, words[1], words[2], color, [], [], rest));
                    break;
                case "top" or "bottom" or "shoes":
                    try
                    {
                        List<Garment> wear = cast.ReadWear(rest);
                        // Both sexes get the very same list here, so a change to one would show in
                        // the other.
                        Items.Add(new Item(words[0] == "top" ? Part.Top : words[0] == "bottom" ? Part.Bottom : Part.Shoes, words[1], "", default, wear, wear, rest));
                    }
                    catch (BrokenLineException problem)
                    {
                        // The garment reader does not know this file, so its complaint is given
                        // this file's name and line.
                        throw Wrong(problem.What);
                    }

                    break;
                case "gangs":
                    foreach (string id in words.AsSpan(1))
                    {
                        AddSuits(cast, cast.Gangs.Find(gang => gang.Id == id) ?? throw Wrong($"there is no gang '{id}' in cast.txt"));
                    }

                    break;
                case "set":
                    if (words.Length != 6)
                    {
                        throw Wrong("a set needs an id, hair, top, bottom and shoes");
                    }

                    // In the order of the words behind the set's id: part i is word i + 2. "own"
                    // passes unchecked. The line is only checked and adds nothing to Items.
                    Part[] parts = [Part.Hair, Part.Top, Part.Bottom, Part.Shoes];
                    for (int i = 0; i < parts.Length; i++)
                    {
                        if (words[i + 2] != "own" && !Items.Exists(item => item.Part == parts[i] && item.Id == words[i + 2]))
                        {
                            throw Wrong($"there is no {parts[i].ToString().ToLowerInvariant()} '{words[i + 2]}' above this line");
                        }
                    }

                    break;
                default:
                    throw Wrong($"'{words[0]}' means nothing here");
            }
        }
    }

    public List<Person> Leaders { get; } = [];

    public List<Item> Items { get; } = [];

    /// <summary>Takes a gang's suits apart: what they have on their heads, tops, bottoms and shoes, each named after the gang.</summary>
    private void AddSuits(CastFile cast, Gang gang)
    {
        // The first suit is the men's and the last the women's; with a single suit both are the
        // same. A gang needs at least one.
        List<Garment> men = cast.ReadWear(gang.Suits[0]), women = cast.ReadWear(gang.Suits[^1]);
        foreach (Part part in (Part[])[Part.Hair, Part.Top, Part.Bottom, Part.Shoes])
        {
            List<Garment> his = men.FindAll(garment => Tailor.PartOf(garment.Name) == part), hers = women.FindAll(garment => Tailor.PartOf(garment.Name) == part);
            // One side is enough, so either list may be empty: if only the women wear something on
            // their heads, the hair item has no garments for men.
            if (his.Count + hers.Count > 0)
            {
                // All parts of a gang share its id, which works because a set looks for part and
                // id together.
                Items.Add(new Item(part, gang.Id, "", default, his, hers, gang.Suits[0] + gang.Suits[^1]));
            }
        }
    }
}
