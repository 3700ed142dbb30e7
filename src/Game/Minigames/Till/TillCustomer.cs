using Corvane.Engine;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Minigames.Till;

/// <summary>Somebody who buys at the minimarket: his body, and what he says while he pays and when he has his change.</summary>
/// <param name="Who">His name in the talks.</param>
public sealed record TillCustomer(string Who, TalkRow? Pays, TalkRow? IsPleased, TalkRow? IsCheated)
{
    private const string Block = "customers";

    /// <summary>Everybody of the talks' block "customers", in an order of chance.</summary>
    public static Queue<TillCustomer> Gather(Talks talks, Chance chance)
    {
        List<TillCustomer> all = [.. (talks.Find(Block)?.Rows ?? []).GroupBy(static row => row.Who).Select(static rows => new TillCustomer(rows.Key, Of(rows, "hi"), Of(rows, "ok"), Of(rows, "no")))];
        for (int i = all.Count - 1; i > 0; i--)
        {
            int other = chance.WholeThrough(0, i);
            (all[i], all[other]) = (all[other], all[i]);
        }

        return new Queue<TillCustomer>(all);
    }

    private static TalkRow? Of(IEnumerable<TalkRow> rows, string moment) => rows.FirstOrDefault(row => row.When == moment);
}
