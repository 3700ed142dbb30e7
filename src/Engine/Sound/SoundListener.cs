using System.Numerics;

namespace Corvane.Engine.Sound;

/// <summary>The ears of the game. They may be on a head and still turn with the camera, so that left is left on the screen.</summary>
public sealed class SoundListener : Component
{
    /// <summary>Whose direction counts; by default its own.</summary>
    public Transform? TurnedLike { get; set; }

    internal Quaternion Rotation => TurnedLike is { Object.IsDestroyed: false } other ? other.Rotation : Transform.Rotation;

    protected internal override void OnEnable() => Host.Sound.Add(this);

    protected internal override void OnDisable() => Host.Sound.Remove(this);
}
