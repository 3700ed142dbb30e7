using System.Text.RegularExpressions;

namespace Corvane.Engine;

/// <summary>What the game tells its makers. A line that comes again every frame is written once, with a count at its end.</summary>
public sealed partial class Log
{
    private const int KeptLines = 2000;

    private readonly Lock _gate = new();
    private readonly Dictionary<string, Repetition> _repeated = [];
    private readonly Queue<LogLine> _lines = [];
    private long _frame;

    private sealed class Repetition
    {
        public long LastFrame;
        public int Unwritten;
        public LogLevel Level;
    }

    /// <summary>Raised for each written line, on the thread that wrote it; colour tags are gone by then.</summary>
    public event Action<LogLine>? Written;

    public int ErrorCount { get; private set; }

    public LogLine[] Lines
    {
        get
        {
            lock (_gate)
            {
                return [.. _lines];
            }
        }
    }

    public void Info(string text) => Write(LogLevel.Info, text);

    public void Warning(string text) => Write(LogLevel.Warning, text);

    public void Error(string text) => Write(LogLevel.Error, text);

    internal void BeginFrame(long frame)
    {
        _frame = frame;
        if (frame % 60 == 0)
        {
            Flush(false);
        }
    }

    /// <summary>Writes how often silenced lines came, once they stopped coming.</summary>
    public void Flush(bool all)
    {
        lock (_gate)
        {
            if (_repeated.Count == 0)
            {
                return;
            }

            foreach ((string text, Repetition repetition) in _repeated)
            {
                if (all || repetition.LastFrame < _frame - 1)
                {
                    if (repetition.Unwritten > 0)
                    {
                        Put(new LogLine(repetition.Level, $"{text} ({repetition.Unwritten} times more)", _frame));
                    }

                    _repeated.Remove(text);
                }
            }
        }
    }

    private void Write(LogLevel level, string text)
    {
        lock (_gate)
        {
            // Within one frame a line may well be about several things; only what goes on in the next one is a repetition.
            if (_repeated.TryGetValue(text, out Repetition? repetition)
                && (repetition.LastFrame == _frame - 1 || (repetition.LastFrame == _frame && repetition.Unwritten > 0)))
            {
                repetition.LastFrame = _frame;
                repetition.Unwritten++;
                return;
            }

            _repeated[text] = new Repetition { LastFrame = _frame, Level = level };
            Put(new LogLine(level, text, _frame));
        }
    }

    private void Put(LogLine line)
    {
        line = line with { Text = line.Text.Contains('<') ? ColorTag().Replace(line.Text, "") : line.Text };
        if (line.Level == LogLevel.Error)
        {
            ErrorCount++;
        }

        _lines.Enqueue(line);
        if (_lines.Count > KeptLines)
        {
            _lines.Dequeue();
        }

        foreach (Action<LogLine> listener in Delegate.EnumerateInvocationList(Written))
        {
            try
            {
                listener(line);
            }
            catch (Exception failure)
            {
                // Whoever logs has a trouble of his own to tell; the console is all that is left for this one.
                Console.Error.WriteLine($"[Log] A line could not be passed on: {failure.Message}{Environment.NewLine}{line.Text}");
            }
        }
    }

    [GeneratedRegex("</?color[^>]*>")]
    private static partial Regex ColorTag();
}
