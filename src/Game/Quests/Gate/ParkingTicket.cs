using Corvane.Engine;

namespace Corvane.Game.Quests.Gate;

/// <summary>A parking ticket for shoes.</summary>
public readonly record struct ParkingTicket(int Number, int Feet)
{
    /// <summary>The player's own. The book has only come so far, and the girl in the queue holds the same.</summary>
    public const int Last = 417;

    private const int PriceOfFoot = 15;

    /// <summary>Numbers that stay what they are when somebody holds them upside down.</summary>
    private static readonly int[] s_turnable = [609, 619, 689, 818, 888, 906, 916, 986];

    public int Price => Feet * PriceOfFoot;

    /// <summary>
    /// Tickets for a queue, from its front on. They rise by one and cost what stands there, but for two: somebody on one leg
    /// has paid for both, and somebody else's number hasn't been printed yet.
    /// </summary>
    /// <param name="isHopping">Who of them stands on one leg.</param>
    public static ParkingTicket[] Deal(IReadOnlyList<bool> isHopping, Chance chance)
    {
        int[] hoppers = [.. Enumerable.Range(0, isHopping.Count).Where(i => isHopping[i])];
        int generous = chance.Pick(hoppers), early = chance.Pick([.. Enumerable.Range(0, isHopping.Count).Where(i => i != generous)]);
        return [.. isHopping.Select((hops, i) => new ParkingTicket(i == early ? chance.Pick(s_turnable) : Last - isHopping.Count + i, hops && i != generous ? 1 : 2))];
    }

    /// <summary>Whether it shows what the guard with that number is sure can't be.</summary>
    public bool Refutes(int guard, bool isHopping) => guard switch
    {
        0 => Number == Last,
        1 => isHopping && Feet > 1,
        _ => Number > Last,
    };
}
