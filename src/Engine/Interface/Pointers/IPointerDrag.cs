namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it moves while it is held.</summary>
public interface IPointerDrag
{
    void OnPointerDrag(PointerEvent pointer);
}
