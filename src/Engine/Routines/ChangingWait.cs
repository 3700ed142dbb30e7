namespace Corvane.Engine;

/// <summary>A wait in game time with another length each time, for a routine that keeps one of its own.</summary>
public sealed class ChangingWait() : Wait(WaitKind.Seconds)
{
    private double _length;

    internal override double Length => _length;

    public ChangingWait For(float seconds)
    {
        _length = seconds;
        return this;
    }
}
