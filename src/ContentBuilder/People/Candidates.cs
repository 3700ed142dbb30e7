/*
 * Keeps edges in a queue that gives back the cheapest first. Add stores the edge in a numbered
 * slot and sifts only its cost and number up a heap, and TryTake removes the root and frees its
 * slot for the next Add. Equal costs come out in no set order.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>Edges that may be taken away, the cheapest first. Only costs and numbers move about in it, because there are hundreds of thousands.</summary>
/// <param name="capacity">How many there may be before it has to grow.</param>
internal sealed class Candidates(int capacity)
{
    /// <summary>
    /// Four children make a flat heap: those of entry 0 are entries 1 to 4, and entry 7 has the
    /// parent (7 - 1) / 4 = 1.
    /// </summary>
    private const int Children = 4;

    private Edge[] _edges = new Edge[capacity + 16];
    private (double Cost, int Edge)[] _heap = new (double, int)[capacity + 16];
    private int[] _free = new int[capacity + 16];
    private int _count;
    private int _made;
    private int _freed;

    public readonly record struct Edge(int A, int B, int Versions, Vector3 Place);

    public void Add(in Edge edge, double cost)
    {
        int number = _freed > 0 ? _free[--_freed] : _made++;
        // A new number reaches the end only when no slot is free. The three arrays grow together,
        // and before the heap is read into a local, or the entry would land in the old array.
        if (number == _edges.Length)
        {
            Array.Resize(ref _edges, number * 2);
            Array.Resize(ref _heap, number * 2);
            Array.Resize(ref _free, number * 2);
        }

        _edges[number] = edge;
        (double Cost, int Edge)[] heap = _heap;
        int at = _count++;
        while (at > 0)
        {
            int parent = (at - 1) / Children;
            if (cost >= heap[parent].Cost)
            {
                break;
            }

            heap[at] = heap[parent];
            at = parent;
        }

        heap[at] = (cost, number);
    }

    public bool TryTake(out Edge edge)
    {
        if (_count == 0)
        {
            edge = default;
            return false;
        }

        (double Cost, int Edge)[] heap = _heap;
        edge = _edges[heap[0].Edge];
        _free[_freed++] = heap[0].Edge;
        (double Cost, int Edge) last = heap[--_count];
        int at = 0;
        while (true)
        {
            int first = at * Children + 1;
            if (first >= _count)
            {
                break;
            }

            int least = first;
            for (int child = first + 1; child < Math.Min(first + Children, _count); child++)
            {
                least = heap[child].Cost < heap[least].Cost ? child : least;
            }

            if (heap[least].Cost >= last.Cost)
            {
                break;
            }

            heap[at] = heap[least];
            at = least;
        }

        heap[at] = last;
        return true;
    }
}
