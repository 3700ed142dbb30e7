namespace Corvane.Engine.Input;

/// <summary>The buttons of one device. Reports wait in order until a frame takes them, one change a button and frame.</summary>
internal sealed class ButtonRow(int count)
{
    private readonly bool[] _reported = new bool[count];
    private readonly bool[] _isDown = new bool[count];
    private readonly bool[] _hasChanged = new bool[count];
    private readonly bool[] _isTaken = new bool[count];
    private readonly List<(int Button, bool IsDown)> _waiting = [];

    /// <summary>Takes a report; false when it says nothing new.</summary>
    public bool Report(int button, bool isDown)
    {
        if (_reported[button] == isDown)
        {
            return false;
        }

        _reported[button] = isDown;
        _waiting.Add((button, isDown));
        return true;
    }

    public bool IsDown(int button) => _isDown[button] && !_isTaken[button];

    public bool WasPressed(int button) => _hasChanged[button] && _isDown[button] && !_isTaken[button];

    public bool WasReleased(int button) => _hasChanged[button] && !_isDown[button] && !_isTaken[button];

    public bool IsRawDown(int button) => _isDown[button];

    public bool WasRawPressed(int button) => _hasChanged[button] && _isDown[button];

    public bool WasAnyRawPressed { get; private set; }

    /// <summary>Hides a button that is down until it goes down anew.</summary>
    public void Take(int button) => _isTaken[button] |= _isDown[button];

    /// <summary>Forgets waiting presses and lets go of everything held.</summary>
    public void ReleaseAll()
    {
        _waiting.Clear();
        for (int i = 0; i < _isDown.Length; i++)
        {
            _reported[i] = false;
            if (_isDown[i])
            {
                _waiting.Add((i, false));
            }
        }
    }

    public void Advance()
    {
        Array.Clear(_hasChanged);
        WasAnyRawPressed = false;
        int kept = 0;
        for (int i = 0; i < _waiting.Count; i++)
        {
            (int button, bool isDown) = _waiting[i];
            if (_hasChanged[button])
            {
                _waiting[kept++] = _waiting[i];
            }
            else
            {
                _isDown[button] = isDown;
                _isTaken[button] &= !isDown;
                WasAnyRawPressed |= isDown;
                _hasChanged[button] = true;
            }
        }

        _waiting.RemoveRange(kept, _waiting.Count - kept);
    }
}
