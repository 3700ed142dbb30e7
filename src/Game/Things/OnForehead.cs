using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Things;

/// <summary>A paper that sticks to somebody's forehead.</summary>
public static class OnForehead
{
    /// <summary>Just above the brows, and as steep as a brow is.</summary>
    private static readonly Vector3 s_forehead = new(0f, 0.137f, 0.112f);
    private static readonly Quaternion s_steep = Maths.Turn(0f, -10f);

    /// <summary>Sticks it there; nothing where there is no such thing.</summary>
    public static SceneObject? Stick(ClipPlayer body, string thing)
    {
        if (body.Host.Services.Resolve<HandThings>() is not { } things || !things.Has(thing))
        {
            return null;
        }

        SceneObject paper = body.World.Create(thing, body.SocketOf(Bone.Head).Transform);
        (paper.Transform.LocalPosition, paper.Transform.LocalRotation) = (s_forehead, s_steep);
        paper.Add<MeshRenderer>().Meshes = [things.MeshOf(thing)];
        return paper;
    }
}
