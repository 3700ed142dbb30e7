namespace Corvane.Desktop.Drawing;

/// <summary>Tells from the street behind the menu, where nobody walks, how long a busy corner takes on this computer.</summary>
public sealed class CornerTime
{
    /// <summary>What a busy corner takes beside the same corner behind the menu. "--speed" measures both.</summary>
    private const double BesideMenu = 1.4;

    /// <summary>The first ones still read and compile; then so many are measured, or as many as two seconds hold.</summary>
    private const int First = 4, Enough = 16;
    private const double Longest = 2000.0;

    private readonly List<double> _times = new(Enough);
    private int _left = First;
    private double _sum;

    /// <summary>Takes in how long one picture of the street came after another.</summary>
    /// <returns>Milliseconds for the corner, once that is known.</returns>
    public double? Note(double milliseconds)
    {
        if (_left > 0)
        {
            _left--;
            return null;
        }

        _times.Add(milliseconds);
        _sum += milliseconds;
        if (_times.Count < Enough && _sum <= Longest)
        {
            return null;
        }

        // Whatever else the computer does now only makes pictures longer.
        _times.Sort();
        double corner = _times[_times.Count / 4] * BesideMenu;
        _times.Clear();
        _sum = 0.0;
        return corner;
    }
}
