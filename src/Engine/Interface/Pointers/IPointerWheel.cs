namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: the wheel turns over this.</summary>
public interface IPointerWheel
{
    void OnPointerWheel(PointerEvent pointer);
}
