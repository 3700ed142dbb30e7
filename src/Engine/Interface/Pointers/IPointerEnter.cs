namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it comes over this.</summary>
public interface IPointerEnter
{
    void OnPointerEnter(PointerEvent pointer);
}
