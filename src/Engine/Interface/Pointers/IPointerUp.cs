namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it goes up again, wherever it is by then.</summary>
public interface IPointerUp
{
    void OnPointerUp(PointerEvent pointer);
}
