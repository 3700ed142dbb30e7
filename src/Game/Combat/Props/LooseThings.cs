using Corvane.Engine;
using Corvane.Engine.Physics;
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

    public static void GiveWay(CharacterContact contact, AudioManager audio)
    {
        if (contact.Collider.Body is not { IsKinematic: false } loose || contact.Direction.Y < Downward)
        {
            return;
        }

        if (loose.Velocity.LengthSquared() < StillSpeed * StillSpeed)
        {
            audio.PlaySFXAtPosition("ChairFall", contact.Collider.Transform.Position);
        }

        loose.Velocity = Maths.Level(contact.Direction) * PushSpeed;
    }
}
