using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>A way over the ground, corner by corner. One object serves for path after path.</summary>
public sealed class NavigationPath
{
    private readonly List<Vector3> _corners = [];

    public PathStatus Status { get; internal set; }

    public IReadOnlyList<Vector3> Corners => _corners;

    /// <summary>How long it is to walk; 0 without corners.</summary>
    public float Length
    {
        get
        {
            float length = 0f;
            for (int i = 1; i < _corners.Count; i++)
            {
                length += (_corners[i] - _corners[i - 1]).Length();
            }

            return length;
        }
    }

    internal List<Vector3> CornerList => _corners;

    /// <summary>Forgets the way; the path is invalid then.</summary>
    public void Clear()
    {
        _corners.Clear();
        Status = PathStatus.Invalid;
    }

    public void CopyTo(NavigationPath other)
    {
        if (other != this)
        {
            other._corners.Clear();
            other._corners.AddRange(_corners);
            other.Status = Status;
        }
    }
}
