using Corvane.Engine.Animation;

namespace Corvane.Game.Town.Crowd;

/// <summary>A clip under the name that people in the streets ask for.</summary>
public sealed class ClipPlayerClipEntry
{
    public string name = "";
    public MotionClip? clip;
}
