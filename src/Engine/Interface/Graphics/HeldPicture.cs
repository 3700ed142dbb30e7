namespace Corvane.Engine.Interface;

/// <summary>Lets the game's picture stand as it was when this appeared, while the world behind it becomes another.</summary>
public sealed class HeldPicture : Graphic
{
    private int _number;

    public HeldPicture() => TakesClicks = true;

    protected internal override void OnEnable() => _number = Interface == null ? 0 : ++Interface.PicturesHeld;

    protected internal override void Draw(Painter painter) => painter.Held(Rectangle.Area, _number);
}
