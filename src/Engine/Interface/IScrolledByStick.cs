using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Takes the right stick while it, or something in it, has the focus: a model turns by it.</summary>
public interface IScrolledByStick
{
    /// <param name="tilt">The stick's tilt times the seconds it lasted.</param>
    void OnStick(Vector2 tilt);
}
