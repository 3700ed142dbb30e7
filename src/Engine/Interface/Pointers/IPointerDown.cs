namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it goes down on this.</summary>
public interface IPointerDown
{
    void OnPointerDown(PointerEvent pointer);
}
