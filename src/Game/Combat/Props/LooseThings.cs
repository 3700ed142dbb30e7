using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Props;

/// <summary>Chairs and crates that stand about loosely give way to whoever walks into them.</summary>
internal static class LooseThings
{
    /// <summary>They are pushed at this many metres a second.</summary>
    private const float PushSpeed = 2f;

    /// <summary>What moves faster has just been pushed, and was heard.</summary>
    private const float StillSpeed = 0.5f;

    /// <summary>Whoever comes down on something stands on it.</summary>
    private const float Downward = -0.3f;

    /// <summary>Whoever reels needs more room than he stands on: so far about his knees nothing stays.</summary>
    private const float KneeHeight = 0.45f, Room = 0.5f;

    private static readonly Collider[] s_found = new Collider[4];

    /// <summary>What stands where somebody reels is knocked aside.</summary>
    public static void MakeRoom(PhysicsWorld physics, Vector3 feet, AudioManager audio)
    {
        int count = physics.OverlapSphere(feet + Vector3.UnitY * KneeHeight, Room, 1 << Layers.Prop, s_found);
        for (int i = 0; i < count; i++)
        {
            if (s_found[i].Body is { IsKinematic: false } loose)
            {
                Push(loose, s_found[i].Transform.Position - feet, audio);
            }
        }
    }

    public static void GiveWay(CharacterContact contact, AudioManager audio)
    {
        if (contact.Collider.Body is not { IsKinematic: false } loose || contact.Direction.Y < Downward)
        {
            return;
        }

        Push(loose, contact.Direction, audio);
    }

    private static void Push(Body loose, Vector3 way, AudioManager audio)
    {
        if (loose.Velocity.LengthSquared() < StillSpeed * StillSpeed)
        {
            audio.PlaySFXAtPosition("ChairFall", loose.Transform.Position);
        }

        loose.Velocity = Maths.Normalize(Maths.Level(way)) * PushSpeed;
    }
}
