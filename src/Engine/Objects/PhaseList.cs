/*
 * Keeps the components of one phase in a sorted array and hands it out as a span. Add only queues
 * a newcomer and MarkGap only raises a flag, so neither disturbs a span that is being stepped
 * through. Settle does the pending work, first dropping whoever is off, then merging the queue.
 */
namespace Corvane.Engine;

/// <summary>The components that take one kind of step, in their order. Who joins during a phase steps from the next one on.</summary>
internal sealed class PhaseList
{
    private readonly Comparison<Component> _compare;
    private readonly List<Component> _joining = [];
    private Component[] _members = new Component[256];
    private int _count;
    private bool _hasGaps;

    public PhaseList(int phase)
    {
        Phase = phase;
        _compare = Compare;
    }

    public int Phase { get; }

    public void Add(Component component)
    {
        // The flag stays set until RemoveGaps clears it, so a component switched off and on again
        // before that keeps its place and isn't listed twice.
        if (!component.InPhase[Phase])
        {
            component.InPhase[Phase] = true;
            _joining.Add(component);
        }
    }

    public void MarkGap() => _hasGaps = true;

    /// <summary>The members as they stand now; steps may change who is on, never this list.</summary>
    public ReadOnlySpan<Component> Settle()
    {
        if (_hasGaps)
        {
            RemoveGaps();
        }

        if (_joining.Count > 0)
        {
            Merge();
        }

        return _members.AsSpan(0, _count);
    }

    private void RemoveGaps()
    {
        int kept = 0;
        for (int i = 0; i < _count; i++)
        {
            Component component = _members[i];
            if (component.IsOn)
            {
                _members[kept++] = component;
            }
            else
            {
                component.InPhase[Phase] = false;
            }
        }

        // Lets go of the references left in the tail, which would keep removed components in
        // memory.
        Array.Clear(_members, kept, _count - kept);
        _count = kept;
        for (int i = _joining.Count - 1; i >= 0; i--)
        {
            if (!_joining[i].IsOn)
            {
                _joining[i].InPhase[Phase] = false;
                _joining.RemoveAt(i);
            }
        }

        _hasGaps = false;
    }

    private void Merge()
    {
        _joining.Sort(_compare);
        int total = _count + _joining.Count;
        if (total > _members.Length)
        {
            Array.Resize(ref _members, Math.Max(total, _members.Length * 2));
        }

        int old = _count - 1;
        int joining = _joining.Count - 1;
        // Fills from the back, so no unread member is overwritten: orders 1 and 5 joined by 3
        // write 5, then 3, and 1 already stands right.
        for (int to = total - 1; joining >= 0; to--)
        {
            _members[to] = old >= 0 && Compare(_members[old], _joining[joining]) > 0 ? _members[old--] : _joining[joining--];
        }

        _count = total;
        _joining.Clear();
    }

    private int Compare(Component a, Component b)
    {
        int order = a.Class.Orders[Phase].CompareTo(b.Class.Orders[Phase]);
        // The sort isn't stable, so the Id has to settle equal orders.
        return order != 0 ? order : a.Id.CompareTo(b.Id);
    }
}
