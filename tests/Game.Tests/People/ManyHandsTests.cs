/*
 * Runs one ManyHands through thousands of rounds of changing size and counts how often each piece
 * is done.
 */
using Corvane.Desktop.People;

namespace Corvane.Game.Tests.People;

public sealed class ManyHandsTests
{
    [Fact]
    public void Every_piece_is_done_once_however_often_there_is_new_work()
    {
        int[] done = new int[40];
        var hands = new ManyHands(piece => Interlocked.Increment(ref done[piece]));
        for (int round = 0; round < 20_000; round++)
        {
            // Goes from 0 to 40 and starts again, so empty and full rounds both occur.
            int count = round % (done.Length + 1);
            // A piece still running after Finish would show up in the next round's counts.
            Array.Clear(done);
            hands.Begin(count);
            hands.Finish();
            Assert.True(done.AsSpan(0, count).IndexOfAnyExcept(1) < 0 && done.AsSpan(count).IndexOfAnyExcept(0) < 0, $"round {round}: {string.Join(' ', done)}");
        }
    }
}
