using Corvane.Engine;

namespace Corvane.Game.Minigames.Till;

/// <summary>The sums of one shift at the till, in rupiah: who buys for how much, what he must get back, and what it earns.</summary>
public sealed class CashierShift(Chance chance)
{
    public const int LeastPrice = 1_000, MostPrice = 98_900;
    private const int Step = 100, MostGiven = 999_900;

    /// <summary>Nobody breaks a large note for a box of matches, or waits for a whole handful of coins.</summary>
    private const int MostChange = 3, MostPieces = 7;

    /// <summary>What people round up to when they look into their purse.</summary>
    private static readonly int[] s_roundSums = [500, 1_000, 2_000, 5_000, 10_000, 20_000, 50_000, 100_000];

    /// <summary>Small money they add, to get back a note instead of a handful of coins.</summary>
    private static readonly int[] s_smallMoney = [1, 1_000, 5_000, 10_000];

    /// <summary>Most people buy little. Together with the pace this decides what an hour at the till earns.</summary>
    private const double ManySmall = 4.0;

    /// <summary>The notes and coins in the till.</summary>
    public static IReadOnlyList<int> Notes { get; } = [100, 500, 1_000, 10_000, 50_000];

    /// <summary>What the customer pays for, and what he must get back.</summary>
    public int Price { get; private set; }

    public int Change { get; private set; }

    public int Payment => Price + Change;

    /// <summary>What lies in the dish.</summary>
    public int Given { get; private set; }

    public int Revenue { get; private set; }

    /// <summary>All wrong change together: too little for one customer doesn't make up for too much for another, whatever there was to take it from.</summary>
    public int Lost { get; private set; }

    /// <summary>How many have come, with the one who stands there.</summary>
    public int Customers { get; private set; }

    public int Rights { get; private set; }

    /// <summary>Whether somebody waits for his change. Each is served once.</summary>
    public bool IsServing { get; private set; }

    public int Served => IsServing ? Customers - 1 : Customers;

    /// <summary>One in a hundred, in whole hundreds.</summary>
    public int Wage => (int)Math.Round(Revenue / 100m, MidpointRounding.ToEven) / Step * Step;

    /// <summary>The next one pays. What he buys may say between which prices it lies.</summary>
    public void Call(int least = LeastPrice, int most = MostPrice)
    {
        Customers++;
        Given = 0;
        Price = least + Step * (int)(((most - least) / Step + 1) * Math.Pow(chance.Value, ManySmall));
        Change = chance.Pick(FindChanges(Price));
        IsServing = true;
    }

    /// <returns>Whether it went into the dish.</returns>
    public bool Add(int note)
    {
        if (!IsServing || Given + note > MostGiven)
        {
            return false;
        }

        Given += note;
        return true;
    }

    public void TakeBack() => Given = IsServing ? 0 : Given;

    /// <summary>Hands over what lies in the dish.</summary>
    /// <returns>Whether it was right; nothing when nobody waits.</returns>
    public bool? Submit()
    {
        if (!IsServing)
        {
            return null;
        }

        IsServing = false;
        bool isRight = Given == Change;
        Rights += isRight ? 1 : 0;
        int wrong = Math.Abs(Given - Change);
        Lost += wrong;
        Revenue = isRight ? Revenue + Price : Math.Max(0, Revenue - wrong);
        return isRight;
    }

    /// <summary>What somebody may get back who pays like people do: with one round sum, and perhaps the small money to go with it.</summary>
    private static List<int> FindChanges(int price)
    {
        List<int> changes = [];
        foreach (int small in s_smallMoney)
        {
            int rest = price - price % small;
            foreach (int round in s_roundSums)
            {
                int change = (rest + round - 1) / round * round - rest;
                if (change > 0 && change <= (small == 1 ? MostChange : 1) * price && CountPieces(change) <= MostPieces && !changes.Contains(change))
                {
                    changes.Add(change);
                }
            }
        }

        return changes;
    }

    private static int CountPieces(int sum)
    {
        int pieces = 0;
        for (int i = Notes.Count - 1; i >= 0; sum %= Notes[i--])
        {
            pieces += sum / Notes[i];
        }

        return pieces;
    }
}
