namespace Corvane.Game.Combat.Attacks;

/// <content>What others have seen of him: whoever always strings his blows together in the same way is easily read.</content>
public sealed partial class PlayerCombat
{
    /// <summary>Fewer blows are no string, more are told apart by their beginning, and after so many seconds nobody remembers one.</summary>
    private const int LeastBlows = 3, MostBlows = 12;
    private const double RememberedFor = 15.0;

    /// <summary>From the second blow of a string on one recognizes it.</summary>
    private const int ToldBy = 2;

    private readonly ComboTiming[] _string = new ComboTiming[MostBlows], _before = new ComboTiming[MostBlows];
    private int _length, _lengthBefore, _shown, _specials;
    private double _specialAt = double.NegativeInfinity;
    private double _shownSince, _shownAt = double.NegativeInfinity;

    /// <summary>
    /// Whether the string that he is in is the same as the last two, so that somebody knows it who has been there since; or he comes out of
    /// one of the rolls that he does all the time.
    /// </summary>
    public bool IsKnownTo(double presentSince) => _dodge is { IsPredictable: true } || (_shown >= 2 && _length >= ToldBy && presentSince <= _shownSince && Time.Now - _shownAt < RememberedFor && IsSameAsBefore(_length));

    /// <summary>Whether he rolls as others breathe: whoever misses him wasn't surprised.</summary>
    public bool RollsAllTheTime => _dodge is { IsHabit: true };

    /// <summary>How often in a row he has opened with his special button: those who look on learn from it too.</summary>
    public int SpecialsInARow => Time.Now - _specialAt < RememberedFor ? _specials : 0;

    /// <summary>Somebody has caught him at it. That was a lesson, and he gets the time to learn it: it isn't caught again before he has shown it once more.</summary>
    public void TellCaught() => _shown = Math.Min(_shown, 1);

    private void CountOpening(ComboTiming press) => (_specials, _specialAt) = (press == ComboTiming.Delayed ? SpecialsInARow + 1 : 0, Time.Now);

    private void AddToString(ComboTiming press)
    {
        if (_length < MostBlows)
        {
            _string[_length++] = press;
        }
    }

    /// <summary>A string that was cut short tells nothing, unless it had already shown itself.</summary>
    private void EndString()
    {
        if (_length >= LeastBlows)
        {
            bool isSame = _shown > 0 && Time.Now - _shownAt < RememberedFor && IsSameAsBefore(Math.Min(_length, _lengthBefore));
            (_shown, _shownSince) = isSame ? (_shown + 1, _shownSince) : (1, Time.Now);
            if (!isSame || _length > _lengthBefore)
            {
                Array.Copy(_string, _before, _length);
                _lengthBefore = _length;
            }

            _shownAt = Time.Now;
        }

        else if (_length >= ToldBy && IsSameAsBefore(_length))
        {
            // He has begun with it again: nobody forgets it.
            _shownAt = Time.Now;
        }

        _length = 0;
    }

    private bool IsSameAsBefore(int blows) => blows <= _lengthBefore && _string.AsSpan(0, blows).SequenceEqual(_before.AsSpan(0, blows));
}
