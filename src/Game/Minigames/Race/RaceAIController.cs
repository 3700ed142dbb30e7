/*
 * Drives the opponent's runner by striking for it at random intervals. RunningRaceManager calls
 * Initialize before the countdown and StartAI after it; from then on Advance strikes each time a
 * pause has run out, until StopAI or the finish.
 */
using Corvane.Engine;

namespace Corvane.Game.Minigames.Race;

/// <summary>The opponent's strokes. Now and then he tires for a moment.</summary>
public sealed class RaceAIController : Component
{
    private const float TiredLeast = 1.5f, TiredMost = 3f;

    private RaceRunner _runner = null!;
    private RunningRaceSO _settings = null!;
    private bool _isActive, _isSlowing;
    private double _nextTapAt, _slowUntil;

    public void Initialize(RaceRunner runner, RunningRaceSO settings)
    {
        (_runner, _settings) = (runner, settings);
        _isActive = _isSlowing = false;
    }

    public void StartAI(double now)
    {
        _isActive = true;
        _nextTapAt = now + Pause();
    }

    public void StopAI() => _isActive = false;

    public void Advance(double now)
    {
        if (!_isActive || _runner.IsFinished)
        {
            return;
        }

        if (_isSlowing && now >= _slowUntil)
        {
            _isSlowing = false;
            _nextTapAt = now + Pause();
        }
        else if (now >= _nextTapAt)
        {
            _runner.OnTap();
            // While he is tired the pause is stretched: with a longest interval of 0.4 s it lies
            // between 0.6 and 1.2 s.
            _nextTapAt = now + (_isSlowing ? Host.Chance.Between(TiredLeast * _settings.aiMaxTapInterval, TiredMost * _settings.aiMaxTapInterval) : Pause());
            if (!_isSlowing && Host.Chance.Happens(_settings.aiSlowdownChance))
            {
                _isSlowing = true;
                _slowUntil = now + _settings.aiSlowdownDuration;
                // Lays him down only where steps count (stepSeconds above 0); elsewhere the
                // slowdown shows in the longer pauses alone.
                _runner.Fall();
            }
        }
    }

    protected override void OnFrame() => Advance(Time.Now);

    private float Pause() => Host.Chance.Between(_settings.aiMinTapInterval, _settings.aiMaxTapInterval);
}
