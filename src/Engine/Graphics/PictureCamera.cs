using Corvane.Engine.Cameras;
using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>Lets the camera on its object draw into a picture instead of the window: portraits, icons, previews.</summary>
public sealed class PictureCamera : Component
{
    /// <summary>The name by which the interface shows the picture.</summary>
    public string Picture { get; set; } = "";

    public int Width { get; set; } = 256;

    public int Height { get; set; } = 256;

    public Color Background { get; set; } = Color.Clear;

    /// <summary>Draws each frame; otherwise once, and when asked.</summary>
    public bool IsLive { get; set; }

    /// <summary>Lights the models the same at every hour, so that previews aren't dark at night.</summary>
    public bool HasNeutralLight { get; set; } = true;

    /// <summary>Whether the picture is due to be drawn.</summary>
    [NotAuthored]
    public bool IsDue { get; private set; } = true;

    public SceneCamera? Camera => Get<SceneCamera>();

    public void Refresh() => IsDue = true;

    /// <summary>Called by whoever has drawn it.</summary>
    public void MarkDrawn() => IsDue = IsLive;

    protected internal override void OnEnable()
    {
        IsDue = true;
        Host.Picture.Add(this);
    }

    protected internal override void OnDisable() => Host.Picture.Remove(this);
}
