using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>A chain in somebody's fist. The hand only leads it: what it does in the air is its own weight's doing.</summary>
[StepOrder(Late = 50)]
public sealed class SwungChain : Component
{
    private const int Parts = 4, Tightenings = 8;
    private const float PartLength = 0.3f, Weight = 9.8f, Drag = 0.6f, LongestStep = 1f / 50f, LeastHeight = 0.03f;

    /// <summary>So that one sees it from ten metres.</summary>
    private const float Thickness = 2f;

    private readonly Vector3[] _joints = new Vector3[Parts + 1];
    private readonly Vector3[] _before = new Vector3[Parts + 1];
    private readonly Transform[] _parts = new Transform[Parts];
    private ClipPlayer _holder = null!;

    /// <param name="mesh">A part that hangs down from where it is held.</param>
    public static void Give(ClipPlayer holder, string mesh)
    {
        SceneObject home = holder.World.Create("Chain", holder.Transform);
        SwungChain chain = home.Add<SwungChain>();
        chain._holder = holder;
        for (int i = 0; i < Parts; i++)
        {
            SceneObject part = holder.World.Create("Part", home.Transform);
            part.Layer = holder.Object.Layer;
            part.Add<MeshRenderer>().Meshes = [mesh];
            part.Transform.LocalScale = new Vector3(Thickness, 1f, Thickness);
            chain._parts[i] = part.Transform;
        }

        Vector3 fist = chain.Fist;
        for (int i = 0; i <= Parts; i++)
        {
            chain._joints[i] = chain._before[i] = fist - Vector3.UnitY * (PartLength * i);
        }
    }

    private Vector3 Fist => _holder.SocketOf(Bone.RightFingers).Transform.Position;

    protected override void OnLateFrame()
    {
        float frame = MathF.Min(Time.FrameTime, LongestStep);
        if (frame <= 0f)
        {
            return;
        }

        Vector3 fist = Fist;
        if (Vector3.DistanceSquared(fist, _joints[0]) > 4f)
        {
            // He was put somewhere else.
            for (int i = 0; i <= Parts; i++)
            {
                _joints[i] = _before[i] = fist - Vector3.UnitY * (PartLength * i);
            }
        }

        float floor = _holder.Transform.Position.Y + LeastHeight;
        for (int i = 1; i <= Parts; i++)
        {
            Vector3 way = (_joints[i] - _before[i]) * (1f - Drag * frame);
            _before[i] = _joints[i];
            _joints[i] += way - Vector3.UnitY * (Weight * frame * frame);
        }

        _joints[0] = fist;
        for (int pass = 0; pass < Tightenings; pass++)
        {
            for (int i = 0; i < Parts; i++)
            {
                Vector3 gap = _joints[i + 1] - _joints[i];
                Vector3 error = gap - Maths.Normalize(gap) * PartLength;
                _joints[i] += i == 0 ? Vector3.Zero : error * 0.5f;
                _joints[i + 1] -= error * (i == 0 ? 1f : 0.5f);
                _joints[i + 1].Y = MathF.Max(_joints[i + 1].Y, floor);
            }
        }

        for (int i = 0; i < Parts; i++)
        {
            _parts[i].Place(_joints[i], Maths.FromTo(-Vector3.UnitY, Maths.Normalize(_joints[i + 1] - _joints[i])));
        }
    }
}
