using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

/// <summary>The part of a body that touches in a blow: knuckles, elbow, knee, forehead, or whatever of a leg comes first.</summary>
internal readonly struct BlowTouch
{
    /// <summary>How far what touches reaches around its joint.</summary>
    private const float FistMetres = 0.03f, ElbowMetres = 0.05f, KneeMetres = 0.06f;
    private const float FootMetres = 0.055f, ForeheadMetres = 0.02f, TrunkMetres = 0.35f;

    /// <summary>From the head's joint.</summary>
    private static readonly Vector3 s_forehead = new(0f, 0.14f, 0.07f);

    public BlowTouch(Attack attack, HitboxId hitbox)
    {
        Height = attack.Position;
        Joint = attack.TouchesWith ?? hitbox switch
        {
            HitboxId.RightHand => Bone.RightFingers,
            HitboxId.LeftHand => Bone.LeftFingers,
            HitboxId.RightFoot => Bone.RightFoot,
            HitboxId.LeftFoot => Bone.LeftFoot,
            HitboxId.None => Bone.Hips,
            _ => null,
        };
    }

    /// <summary>None for weapons, which touch with a tip of their own.</summary>
    public Bone? Joint { get; }

    /// <summary>Where on the other's body it is meant to land.</summary>
    public HitPosition Height { get; }

    public float Radius => Joint switch
    {
        Bone.Head => ForeheadMetres,
        Bone.RightLowerArm or Bone.LeftLowerArm => ElbowMetres,
        Bone.RightLowerLeg or Bone.LeftLowerLeg => KneeMetres,
        Bone.RightFoot or Bone.LeftFoot => FootMetres,
        Bone.Hips => TrunkMetres,
        _ => FistMetres,
    };

    public bool IsFoot => Joint is Bone.RightFoot or Bone.LeftFoot;

    /// <summary>Where it is in this moment.</summary>
    public Vector3 PlaceOn(ClipPlayer clips, FighterBody? victim)
    {
        if (Joint is not { } bone)
        {
            return clips.Transform.Position;
        }

        Transform socket = clips.SocketOf(bone).Transform;
        return IsFoot ? Nearest(victim, socket.Position, clips.SocketOf(bone + 1).Transform.Position, clips.SocketOf(bone - 1).Transform.Position)
            : socket.Position + Ahead(bone, socket.Rotation, clips.Height);
    }

    /// <summary>Where the clips have it, and somebody has moved it already.</summary>
    public Vector3 PlaceIn(BodyGoals goals, FighterBody victim, float height, Vector3 moved)
    {
        Bone bone = Joint!.Value;
        return IsFoot ? Nearest(victim, goals.JointOf(bone) + moved, goals.JointOf(bone + 1) + moved, goals.JointOf(bone - 1) + (moved * 0.5f))
            : goals.JointOf(bone) + moved + Ahead(bone, goals.TurnOf(bone), height);
    }

    private static Vector3 Ahead(Bone bone, Quaternion turn, float height) =>
        bone == Bone.Head ? Vector3.Transform(s_forehead * (height / Skeleton.Height), turn) : Vector3.Zero;

    private Vector3 Nearest(FighterBody? victim, Vector3 ankle, Vector3 toes, Vector3 knee)
    {
        if (victim == null)
        {
            return ankle;
        }

        Vector3 best = ankle;
        victim.SurfaceOf(Height, ankle, out float least);
        foreach (Vector3 other in (ReadOnlySpan<Vector3>)[Vector3.Lerp(ankle, toes, 0.5f), toes, Vector3.Lerp(ankle, knee, 0.5f)])
        {
            victim.SurfaceOf(Height, other, out float distance);
            (best, least) = distance < least ? (other, distance) : (best, least);
        }

        return best;
    }
}
