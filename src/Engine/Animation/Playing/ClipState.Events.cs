namespace Corvane.Engine.Animation;

public sealed partial class ClipState
{
    /// <summary>At one moment the end of a pass comes after what belongs to it, and the start of the next one last.</summary>
    private const int InPass = 0, EndOfPass = 1, StartOfPass = 2, AfterAll = 3;

    private double _from;
    private double _to;
    private int _timeVersion;
    private bool _hasStepped;
    private bool _includesStart = true;
    private bool _isEndDone;

    /// <summary>A place in the order of events.</summary>
    private readonly record struct Moment(double At, int Rank, long Number)
    {
        public bool IsBefore(in Moment other) =>
            At != other.At ? At < other.At : Rank != other.Rank ? Rank < other.Rank : Number < other.Number;
    }

    /// <summary>Calls for everything that the last step has passed. Whoever is called may change the events or play another clip.</summary>
    internal void FireEvents()
    {
        if (!_hasStepped)
        {
            return;
        }

        _hasStepped = false;
        var done = new Moment(_from, _includesStart ? -1 : AfterAll, long.MinValue);
        // Without any length all comes at once, but a loop comes round only once.
        double to = Length > 0f ? _to : IsLooping ? 1.0 : double.MaxValue;
        if (to > _from)
        {
            _includesStart = false;
        }

        int version = _timeVersion;
        while (IsCurrent && version == _timeVersion && FindNext(done, to, out Moment next, out Action? call, out MotionClip? clip, out int mark))
        {
            done = next;
            if (next.Rank == EndOfPass)
            {
                _isEndDone = true;
            }

            Layer.Player.Tell(this, call, clip, mark);
        }
    }

    private bool FindNext(in Moment done, double to, out Moment next, out Action? call, out MotionClip? clip, out int mark)
    {
        next = new Moment(double.MaxValue, AfterAll, 0);
        (call, clip, mark) = (null, null, -1);
        if (Events.End != null && EndAfter(done, to) is { } end)
        {
            (next, call) = (end, Events.End);
        }

        // Played backwards a clip has an end, but nothing that happens on the way.
        if (to < _from)
        {
            return call != null;
        }

        for (int i = 0; i < Events.Count; i++)
        {
            ClipEvents.Entry entry = Events[i];
            Moment moment = After(done, entry.At, entry.Number);
            if (moment.At <= to && moment.IsBefore(next))
            {
                (next, call) = (moment, entry.Call);
            }
        }

        if (Layer.Player.HasMarkListeners)
        {
            FindMark(done, to, ref next, ref call, ref clip, ref mark);
        }

        return next.At <= to && next.At < double.MaxValue;
    }

    private void FindMark(in Moment done, double to, ref Moment next, ref Action? call, ref MotionClip? clip, ref int mark)
    {
        int count = _mixer?.Clips.Count ?? 1;
        for (int c = 0; c < count; c++)
        {
            MotionClip? candidate = _mixer == null ? Clip : _mixer.Clips[c].Clip;
            if (candidate == null || (_mixer != null && (_shares[c] <= 0f || candidate.GroundSpeed <= 0f)))
            {
                continue;
            }

            for (int i = 0; i < candidate.Marks.Count; i++)
            {
                double at = candidate.Length > 0f ? candidate.Marks[i].Time / (double)candidate.Length : 0.0;
                Moment moment = After(done, at, (c * 1000) + i - 1_000_000);
                if (moment.At <= to && moment.IsBefore(next))
                {
                    (next, call, clip, mark) = (moment, null, candidate, i);
                }
            }
        }
    }

    /// <summary>The next time that something at a share of the length comes round.</summary>
    private Moment After(in Moment done, double at, long number)
    {
        int rank = at <= 0.0 ? StartOfPass : InPass;
        if (!IsLooping || at > 1.0)
        {
            var once = new Moment(at, rank, number);
            return done.IsBefore(once) ? once : new Moment(double.MaxValue, AfterAll, 0);
        }

        double pass = Math.Max(0.0, Math.Floor(done.At - at));
        var moment = new Moment(pass + at, rank, number);
        while (!done.IsBefore(moment))
        {
            moment = moment with { At = ++pass + at };
        }

        return moment;
    }

    private Moment? EndAfter(in Moment done, double to)
    {
        if (IsLooping)
        {
            if (to < _from)
            {
                return null;
            }

            double pass = Math.Max(1.0, Math.Floor(done.At));
            var moment = new Moment(pass, EndOfPass, 0);
            if (!done.IsBefore(moment))
            {
                moment = moment with { At = pass + 1.0 };
            }

            return moment.At <= to ? moment : null;
        }

        if (_isEndDone || (Speed >= 0f ? to < 1.0 : to > 0.0))
        {
            return null;
        }

        return new Moment(Speed >= 0f ? Math.Max(1.0, _from) : to, EndOfPass, 0);
    }

    /// <summary>How much of the pose a clip makes that plays here.</summary>
    internal float WeightOf(MotionClip clip)
    {
        if (_mixer == null)
        {
            return EffectiveWeight;
        }

        float share = 0f;
        for (int i = 0; i < _shares.Length; i++)
        {
            share += _mixer.Clips[i].Clip == clip ? _shares[i] : 0f;
        }

        return share * EffectiveWeight;
    }
}
