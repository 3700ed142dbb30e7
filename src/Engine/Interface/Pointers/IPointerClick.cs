namespace Corvane.Engine.Interface;

/// <summary>Wants to know about a pointer: it went down and up on this.</summary>
public interface IPointerClick
{
    void OnPointerClick(PointerEvent pointer);
}
