using Corvane.Engine;
using Corvane.Game.Quests.Gate;

namespace Corvane.Game.Tests.Quests;

public sealed class ParkingTicketTests
{
    /// <summary>However a game deals them: nobody has to guess, and no guard is convinced by accident.</summary>
    [Fact]
    public void Each_guard_is_refuted_by_one_ticket_of_its_own()
    {
        bool[] isHopping = [true, false, true, false, true];
        var deals = new HashSet<string>();
        for (ulong game = 0; game < 300; game++)
        {
            ParkingTicket[] queue = [.. ParkingTicket.Deal(isHopping, new Chance(game)), new ParkingTicket(ParkingTicket.Last, 2)];
            int[] proofs = [.. Enumerable.Range(0, 3).Select(guard => Enumerable.Range(0, queue.Length).Single(i => queue[i].Refutes(guard, i < isHopping.Length && isHopping[i])))];
            Assert.Equal(3, proofs.Distinct().Count());
            Assert.Equal(queue.Length, queue.Select(ticket => ticket.Number).Distinct().Count());

            // What Bondan is told in the end: four paid for both feet, two for one.
            Assert.Equal(150, queue.Sum(ticket => ticket.Price));
            deals.Add(string.Join(" ", queue));
        }

        Assert.True(deals.Count > 20);
    }
}
