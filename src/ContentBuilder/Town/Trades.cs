/*
 * Reads shops.txt line by line into trades, each followed by the parts and people that belong to
 * it. The goods are read first, because each Trade keeps the list to look up strips and count
 * variants. A line that isn't a trade goes to the last trade begun, so the order of the lines
 * matters. Find and Of then search the finished list, and the first match in file order wins.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town;

/// <summary>All trades of the town and the goods they sell.</summary>
public sealed class Trades
{
    /// <summary>
    /// Has neither trades nor goods, so Find and Of give null for whatever they are asked.
    /// </summary>
    public static readonly Trades None = new();

    private readonly List<Trade> _all = [];
    private IReadOnlyList<Goods> _goods = [];

    private Trades()
    {
    }

    public IReadOnlyList<Trade> All => _all;

    /// <param name="folder">Where shops.txt and goods.txt lie.</param>
    public static Trades Read(string folder)
    {
        var trades = new Trades { _goods = Goods.Read(Path.Combine(folder, "goods.txt")) };
        string path = Path.Combine(folder, "shops.txt"), file = Path.GetFileName(path);
        int number = 0;
        foreach (string text in TextLines.Read(path))
        {
            // Blank lines and comments count too, so that a fault names the line as an editor
            // shows it.
            number++;
            string[] words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0 || words[0].StartsWith('#'))
            {
                continue;
            }

            if (words[0] == "trade")
            {
                trades._all.Add(new Trade(PlanLine.Parse(file, number, text)!, trades._goods));
                continue;
            }

            var part = new RoomThings.Part(words, file, number);
            Trade trade = trades._all.Count > 0 ? trades._all[^1] : throw part.Fault("a part belongs below a trade.");
            if (part.Word is "keeper" or "guest")
            {
                // The first three numbers are x, depth and turn, and the first name is the clip;
                // without a name the line is refused.
                trade.People.Add(new Trade.Worker(part.Word == "keeper", new Vector2(part[0], part[1]), part[2], part.Names.Count > 0 ? part.Names[0] : throw part.Fault("what does he do here?")));
            }
            else if (part is { Word: "picture", Repeat: > 1 } && trade.Varies(part.Names[0]))
            {
                // A shelf is one picture after the other: each shows something else, and the next shelf begins with another.
                int first = trade.Parts.Count(static other => other.Word == "picture") / part.Repeat * (part.Repeat + 1);
                // With four pictures to a shelf, the first shelf takes turns 0 to 3; four pictures
                // then stand there, so the second begins at 4 / 4 * 5 = 5 and takes 5 to 8. With
                // three variants that makes the shelves begin with the first and the third
                // picture.
                for (int i = 0; i < part.Repeat; i++)
                {
                    string[] place = [.. Enumerable.Range(0, 3).Select(axis => (part[axis] + part.Step[axis] * i).ToString(CultureInfo.InvariantCulture))];
                    // Each copy gets its own place and name. Words that begin with x are dropped,
                    // and the others after the place go along unchanged.
                    trade.Parts.Add(new RoomThings.Part(["picture", trade.Variant(part.Names[0], first + i), .. place, .. words.Skip(5).Where(static word => word[0] != 'x')], file, number));
                }
            }
            else
            {
                trade.Parts.Add(part);
            }
        }

        return trades;
    }

    public Trade? Find(string name) => _all.Find(trade => trade.Name == name);

    /// <summary>The trade of the shop with this name on its sign.</summary>
    public Trade? Of(string sign) => _all.Find(trade => trade.Signs.Contains(sign, StringComparer.OrdinalIgnoreCase));
}
