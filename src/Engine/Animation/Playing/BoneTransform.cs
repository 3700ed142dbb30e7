using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>The place of a socket: it follows a bone and is never a frame old.</summary>
public sealed class BoneTransform : Transform
{
    private readonly ClipPlayer _player;

    internal BoneTransform(ClipPlayer player, Bone bone)
    {
        _player = player;
        Bone = bone;
    }

    public Bone Bone { get; }

    protected override void OnRead()
    {
        Matrix4x4 matrix = _player.BoneInBody(Bone);
        Follow(matrix.Translation, _player.TurnInBody(Bone));
    }
}
