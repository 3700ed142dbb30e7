/*
 * Hands out numbered places around a target and turns them into positions in the world.
 * RequestSlot relies on the target assigned beforehand, reserves the free place with the least
 * turn from the enemy's bearing and notes it in AssignedSlot; GetSlotPosition answers only for a
 * place reserved this way. The rings know who holds a place and the reservations which place
 * somebody holds, so both have to change together.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <content>How many may be near: two rings of numbered places around each target, which turn with him.</content>
public sealed partial class EnemyAIManager
{
    private const int MaxInnerSlots = 4, MaxOuterSlots = 8;

    private readonly Dictionary<Transform, TargetSlotRings> _rings = [];
    private readonly Dictionary<EnemyAI, SlotReservation> _slots = [];

    /// <summary>The two rings around a target: who strikes and who waits.</summary>
    public enum SlotType
    {
        Inner = 0,
        Outer = 1,
    }

    /// <summary>The free place nearest to where somebody stands, or -1.</summary>
    public int RequestSlot(EnemyAI? enemy, SlotType slotType)
    {
        Transform? target = GetAssignedTarget(enemy);
        if (enemy == null || enemy.rank == EnemyRank.Boss || !IsTargetEligibleForEnemy(enemy, target))
        {
            return -1;
        }

        // Whoever asks again for the same ring of the same target keeps his place, even if a
        // nearer one has become free.
        if (_slots.TryGetValue(enemy, out SlotReservation held) && held.Target == target && held.Type == slotType)
        {
            return enemy.AssignedSlot = held.Index;
        }

        // Nobody holds two places, so the old one goes before the search. If the new ring is full,
        // he ends with none.
        ReleaseSlot(enemy);
        if (!_rings.TryGetValue(target!, out TargetSlotRings? rings))
        {
            _rings.Add(target!, rings = new TargetSlotRings());
        }

        EnemyAI?[] ring = rings.Of(slotType);
        // The bearing is taken relative to where the target looks. On the inner ring, with places
        // at 0, 90, 180 and 270, a bearing of -80 is 10 degrees from place 3 and 80 from place 0,
        // so place 3 wins.
        float bearing = Maths.Yaw(enemy.Transform.Position - target!.Position) - target.Yaw;
        int best = -1;
        float least = float.MaxValue;
        for (int i = 0; i < ring.Length; i++)
        {
            float offset = MathF.Abs(Maths.DeltaAngle(bearing, 360f / ring.Length * i));
            // A place whose holder is no longer alive counts as free, even if he never gave it
            // back.
            if (!ring[i].IsAlive() && offset < least)
            {
                (best, least) = (i, offset);
            }
        }

        if (best >= 0)
        {
            ring[best] = enemy;
            _slots[enemy] = new SlotReservation(target, slotType, best);
        }

        return enemy.AssignedSlot = best;
    }

    public void ReleaseSlot(EnemyAI? enemy)
    {
        if (enemy == null)
        {
            return;
        }

        enemy.AssignedSlot = -1;
        // The place may have gone to somebody else since its holder died. Only if it is still his
        // is it emptied, or a late release would throw out the successor.
        if (_slots.Remove(enemy, out SlotReservation held) && _rings.TryGetValue(held.Target, out TargetSlotRings? rings) && rings.Of(held.Type)[held.Index] == enemy)
        {
            rings.Of(held.Type)[held.Index] = null;
        }
    }

    /// <summary>Place 0 is straight ahead of the target; they are counted clockwise.</summary>
    public Vector3 GetSlotPosition(EnemyAI? enemy, int slotIndex, SlotType slotType)
    {
        if (enemy == null)
        {
            return Vector3.Zero;
        }

        // Without a matching reservation he is told to stay where he stands, not sent to a place
        // that may be another's.
        if (!_slots.TryGetValue(enemy, out SlotReservation held) || held.Index != slotIndex || held.Type != slotType)
        {
            return enemy.Transform.Position;
        }

        bool isOuter = slotType == SlotType.Outer;
        float yaw = 360f / (isOuter ? MaxOuterSlots : MaxInnerSlots) * slotIndex + held.Target.Yaw;
        return held.Target.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)) * (isOuter ? outerSlotRadius : innerSlotRadius);
    }

    private sealed class TargetSlotRings
    {
        private readonly EnemyAI?[] _inner = new EnemyAI?[MaxInnerSlots];
        private readonly EnemyAI?[] _outer = new EnemyAI?[MaxOuterSlots];

        public EnemyAI?[] Of(SlotType type) => type == SlotType.Outer ? _outer : _inner;
    }

    /// <summary>
    /// The target is remembered here because the enemy may have been assigned another by the time
    /// the place is released.
    /// </summary>
    private readonly record struct SlotReservation(Transform Target, SlotType Type, int Index);
}
