namespace Corvane.Desktop.Drawing;

/// <summary>
/// How coarse the world is drawn by a computer without a graphics card: a little less fine while there is so much to do that
/// pictures would come late, and finer where there is time left. It goes in steps that nobody sees.
/// </summary>
public sealed class DrawnShare
{
    /// <summary>Of the pixels along one side: below this one sees it.</summary>
    public const float Least = 0.7f;

    private const float Step = 0.02f;

    /// <summary>When a fight breaks out, steps are larger until pictures are nearly in time: so many times the time they may take is far too much.</summary>
    private const double MuchTooLong = 1.3;
    private const int StepsAtOnce = 3;

    /// <summary>So many pictures are judged together, by the middle one: a single long one says nothing.</summary>
    private const int Pictures = 11;

    /// <summary>The next finer step has to leave so much of the time free, or it would be taken back at once.</summary>
    private const double Room = 0.9;

    private readonly double[] _times = new double[Pictures];
    private int _count;

    /// <summary>The finest that is of any use: as many pixels as the window has.</summary>
    public float Most { get; set; } = 1f;

    /// <summary>What is drawn now, of the pixels along one side that the settings ask for.</summary>
    public float Now { get; private set; } = 1f;

    /// <summary>Takes in what a picture took.</summary>
    /// <param name="milliseconds">All of it, without waiting for the next one.</param>
    /// <param name="time">What it may take.</param>
    public void Note(double milliseconds, double time)
    {
        _times[_count++] = milliseconds;
        if (_count < Pictures)
        {
            return;
        }

        _count = 0;
        Array.Sort(_times);
        double middle = _times[Pictures / 2];
        float finer = MathF.Min(Most, Now + Step);
        if (middle > time || Now > Most)
        {
            Now = Math.Clamp(Now - (middle > time * MuchTooLong ? Step * StepsAtOnce : Step), Least, Most);
        }
        else if (middle * finer * finer / (Now * Now) < time * Room)
        {
            Now = finer;
        }
    }

    /// <summary>In another place everything begins anew.</summary>
    public void Restart() => _count = 0;
}
