/*
 * Tries the allocator of ranges against a plain list of what is taken. One test takes and gives at
 * random and compares each answer with that list, the other looks at which gap is chosen.
 */
using Corvane.Desktop.Drawing;

namespace Corvane.Game.Tests.Drawing;

public sealed class FreeRoomTests
{
    [Fact]
    public void Nobody_gets_what_another_one_has_and_all_of_it_is_whole_again_in_the_end()
    {
        // A start other than 0 shows whether places are counted from the start of the room or from
        // 0.
        const int Start = 2048, Length = 10_000;
        var chance = new Random(7);
        var room = new FreeRoom(Start, Length);
        var taken = new List<(int Start, int Length)>();
        int refused = 0;
        for (int step = 0; step < 5_000; step++)
        {
            int length = chance.Next(1, 900);
            if (chance.Next(2) == 0 && taken.Count > 0)
            {
                int which = chance.Next(taken.Count);
                room.Give(taken[which].Start, taken[which].Length);
                taken.RemoveAt(which);
            }
            else if (room.Take(length) is >= 0 and var start)
            {
                Assert.InRange(start, Start, Start + Length - length);
                // Ranges end before start plus length, so two that only touch do not overlap.
                Assert.DoesNotContain(taken, other => start < other.Start + other.Length && other.Start < start + length);
                taken.Add((start, length));
            }
            else
            {
                refused++;
                // A refusal is right only if no single gap is long enough, however much is free in
                // all.
                Assert.True(LargestGap() < length);
            }
        }

        Assert.InRange(refused, 1, 4_000);
        Assert.False(room.IsWhole);
        taken.ForEach(one => room.Give(one.Start, one.Length));
        Assert.True(room.IsWhole);
        // The left call runs first and takes everything, so the right one must be refused with -1.
        Assert.Equal((Start, -1), (room.Take(Length), room.Take(1)));

        int LargestGap()
        {
            int largest = 0, end = Start;
            // The empty range at the end makes the gap behind the last piece count too.
            foreach ((int start, int length) in taken.Order().Append((Start + Length, 0)))
            {
                largest = Math.Max(largest, start - end);
                end = start + length;
            }

            return largest;
        }
    }

    [Fact]
    public void Small_things_leave_the_large_gaps_alone()
    {
        var room = new FreeRoom(0, 1000);
        int large = room.Take(600);
        _ = room.Take(100);
        int small = room.Take(50);
        _ = room.Take(250);
        room.Give(large, 600);
        room.Give(small, 50);
        // The four pieces fill all 1000, so the gaps are now 600 and 50. Fit names the smallest
        // gap that is long enough, and nothing holds 601 because the two gaps don't touch.
        Assert.Equal((50, 600, null), (room.Fit(40), room.Fit(51), room.Fit(601)));
        Assert.Equal((small, large), (room.Take(40), room.Take(600)));
    }
}
