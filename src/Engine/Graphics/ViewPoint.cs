namespace Corvane.Engine.Graphics;

/// <summary>From where the player sees the world in this frame.</summary>
public sealed class ViewPoint
{
    public CameraView View { get; set; } = CameraView.Looking(new(0.8f, 2.3f, -5.1f), new(0.25f, 1.95f, 6f));
}
