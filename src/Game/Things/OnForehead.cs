using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Things;

/// <summary>A paper that sticks to somebody's forehead.</summary>
public static class OnForehead
{
    private static readonly Vector3 s_forehead = new(0f, 0.135f, 0.118f);

    /// <summary>Sticks it there; nothing where there is no such thing.</summary>
    public static SceneObject? Stick(ClipPlayer body, string thing)
    {
        if (body.Host.Services.Resolve<HandThings>() is not { } things || !things.Has(thing))
        {
            return null;
        }

        SceneObject paper = body.World.Create(thing, body.SocketOf(Bone.Head).Transform);
        paper.Transform.LocalPosition = s_forehead;
        paper.Add<MeshRenderer>().Meshes = [things.MeshOf(thing)];
        return paper;
    }
}
