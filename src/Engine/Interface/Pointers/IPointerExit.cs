namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it leaves this, or this is no longer to be had.</summary>
public interface IPointerExit
{
    void OnPointerExit(PointerEvent pointer);
}
