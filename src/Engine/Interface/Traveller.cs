namespace Corvane.Engine.Interface;

/// <summary>Lets a picture ride along the end of a filling image.</summary>
public sealed class Traveller : Component
{
    public Rectangle? Picture { get; set; }

    protected internal override void OnLateFrame()
    {
        if (Picture != null && Object.Get<Image>() is { } image)
        {
            Picture.Offset = Picture.Offset with { X = image.Rectangle.Width * Maths.Clamp01(image.Filled) - Picture.Width * 0.5f };
        }
    }
}
