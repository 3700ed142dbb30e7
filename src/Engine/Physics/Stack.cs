namespace Corvane.Engine.Physics;

internal static class Stack
{
    /// <summary>Makes room for two more. Only badly lopsided trees ever need it.</summary>
    public static Span<int> Room(Span<int> waiting, int count)
    {
        if (count + 2 <= waiting.Length)
        {
            return waiting;
        }

        int[] larger = new int[waiting.Length * 2];
        waiting.CopyTo(larger);
        return larger;
    }
}
