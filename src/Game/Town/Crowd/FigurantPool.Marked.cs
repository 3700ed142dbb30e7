using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Game.Quests.Waypoint;

namespace Corvane.Game.Town.Crowd;

/// <content>Nobody stands before whom the kite hangs over: the player has to see him, and get to him.</content>
public sealed partial class FigurantPool
{
    internal const float RoomForMarked = 1.2f;

    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    private void KeepOffMarked()
    {
        if (_waypoint.ActiveTarget is not { } marked || !marked.IsAlive())
        {
            return;
        }

        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            Transform person = figurant.Person.Transform;
            Vector3 away = person.Position - marked.Position;
            if (MathF.Abs(away.Y) < SameFloor && Maths.Level(away).LengthSquared() < RoomForMarked * RoomForMarked && figurant.Person.CanStepAside)
            {
                // Round him, so that whoever only walks past gets past.
                Vector3 round = person.Right * (Vector3.Dot(away, person.Right) < 0f ? -1f : 1f);
                figurant.Person.StepAside(Maths.Normalize(Maths.Level(away) + round) * StepsAside);
            }
        }
    }
}
