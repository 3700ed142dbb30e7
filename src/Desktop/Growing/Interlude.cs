using System.Diagnostics;
using Corvane.Engine.Content;

namespace Corvane.Desktop.Growing;

/// <summary>
/// The growing town once more, for whoever gets to something in the middle of play that is still being made. The game stands
/// still until it has come.
/// </summary>
internal sealed class Interlude : IDisposable
{
    /// <summary>A shorter wait is over before anybody has seen what the picture shows.</summary>
    private const double Patience = 0.3;

    /// <summary>Waiting asks several times in this time; a longer pause means that the game went on.</summary>
    private const double Pause = 0.2;

    private readonly GameWindow _window;
    private readonly Func<GrowingTown> _build;
    private readonly int _thread = Environment.CurrentManagedThreadId;
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private GrowingTown? _town;
    private double _since, _asked = double.NegativeInfinity;

    public Interlude(GameWindow window, Func<GrowingTown> build)
    {
        (_window, _build) = (window, build);
        ComingFiles.Meanwhile = Show;
    }

    public void Dispose()
    {
        ComingFiles.Meanwhile = null;
        _town?.Dispose();
    }

    private void Show()
    {
        // Whoever reads in the background holds up nobody, and a picture that is half drawn can't make way.
        if (Environment.CurrentManagedThreadId != _thread || _window.IsDrawing)
        {
            return;
        }

        double now = _clock.Elapsed.TotalSeconds;
        _since = now - _asked > Pause ? now : _since;
        if (now - _since > Patience)
        {
            _town ??= _build();
            _window.ShowLast();
            _town.Draw();
            _window.NoteWish();
        }

        _asked = _clock.Elapsed.TotalSeconds;
    }
}
