namespace Corvane.Engine.Sound;

/// <summary>A gain that reaches its goal over 10 ms, so that no change is heard as a click.</summary>
internal struct Glide
{
    public const int Frames = SoundFormat.Rate / 100;

    private float _goal;
    private float _step;
    private int _left;

    public Glide(float value) => Value = _goal = value;

    public float Value { get; private set; }

    public readonly bool IsMoving => _left > 0;

    public readonly float Goal => _goal;

    public void To(float goal)
    {
        if (goal != _goal)
        {
            _goal = goal;
            _left = Frames;
            _step = (goal - Value) / Frames;
        }
    }

    public void Jump(float value) => this = new Glide(value);

    public float Next()
    {
        if (_left > 0)
        {
            Value = --_left == 0 ? _goal : Value + _step;
        }

        return Value;
    }

    /// <summary>Moves on by many frames at once.</summary>
    public void Skip(int frames)
    {
        if (_left > 0)
        {
            _left = Math.Max(0, _left - frames);
            Value = _left == 0 ? _goal : Value + _step * frames;
        }
    }
}
