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

    /// <summary>What stands where somebody reels is knocked aside.</summary>
    /// <param name="found">Room for as many things as can stand there.</param>
    public static void MakeRoom(PhysicsWorld physics, Vector3 feet, AudioManager audio, Collider[] found)
    {
        int count = physics.OverlapSphere(feet + Vector3.UnitY * KneeHeight, Room, 1 << Layers.Prop, found);
        for (int i = 0; i < count; i++)
        {
            if (found[i].Body is { IsKinematic: false } loose)
            {
                Push(loose, found[i].Transform.Position - feet, audio);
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
