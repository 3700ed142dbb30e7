/*
 * Chooses whom a fighter strikes and judges whether that one can be struck. ValidateAndGetTarget
 * keeps a given target while it fits and otherwise asks FindBestTarget, which scans the colliders
 * around and passes over those who are down or out of reach. Both judgements draw on component
 * lookups kept in static tables that all fighters share, while answers about reach are kept per
 * fighter and hold for a single frame. A stored lookup is not repeated, so a change of components
 * on a living object shows only after the matching Remove method is called.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    // Keyed by the living things themselves: whoever is gone is forgotten, and everybody asks the same table.
    private static readonly ConditionalWeakTable<Collider, StrongBox<IDamageable?>> s_receivers = [];
    /// <summary>
    /// The box lets a null answer be stored too, so a transform without a provider is searched once
    /// and not at every question.
    /// </summary>
    private static readonly ConditionalWeakTable<Transform, StrongBox<ICombatStateProvider?>> s_states = [];

    private readonly Dictionary<Transform, (long Frame, bool IsReachable)> _losCache = [];

    /// <summary>Where to aim: at the body, wherever it lies.</summary>
    public virtual Vector3 GetTargetPosition(Transform? target) =>
        target == null ? Vector3.Zero : GetCachedCombatState(target)?.RagdollCenterPosition ?? target.Position;

    /// <summary>Whether a blow would be lost on him. The player may strike those who lie: see <see cref="PlayerCombat"/>.</summary>
    public virtual bool IsTargetDeadOrKnockedDown(Transform? target)
    {
        if (!target.IsHere())
        {
            return true;
        }

        // A combat state has the first word. Without one the receiver above the collider decides,
        // and a thing that has neither counts as down, so it is not chosen.
        return GetCachedCombatState(target) is { } state
            ? state.IsDead || state.IsKnockedDown
            : GetCachedDamageable(target.Object.Get<Collider>())?.IsKnockedDown ?? true;
    }

    /// <summary>The nearest one who can be reached.</summary>
    public virtual Transform? FindBestTarget()
    {
        int count = Host.Physics.OverlapSphere(Transform.Position, TargetingRadius, HittableLayers, _hitBuffer);
        Transform? best = null;
        float bestScore = -1f;
        for (int i = 0; i < count; i++)
        {
            Transform candidate = _hitBuffer[i].Transform;
            // Besides the tag, only an IDamageable on the candidate's own object counts here, not
            // one further up. Reach is asked last, since it may cost a ray.
            if (candidate == Transform || !(candidate.Object.Tag == "Enemy" || candidate.Object.Get<IDamageable>() != null)
                || IsTargetDeadOrKnockedDown(candidate) || !IsTargetReachable(candidate))
            {
                continue;
            }

            // At a radius of 7, somebody 3.5 away scores 0.5 and somebody at 7 scores 0. A
            // collider can overlap the sphere while its transform lies outside, which gives a
            // score below 0; starting from -1 still lets such a one win.
            float score = 1f - Vector3.Distance(candidate.Position, Transform.Position) / TargetingRadius;
            if (score > bestScore)
            {
                (best, bestScore) = (candidate, score);
            }
        }

        return best;
    }

    public Transform? ValidateAndGetTarget(Transform? target)
    {
        if (target == null)
        {
            return null;
        }

        bool fits = target.IsHere() && !IsTargetDeadOrKnockedDown(target) && IsTargetTagCompatible(_isPlayer, target.Object.Tag == "Enemy");
        // If nobody better is found, the old target is kept as long as it is still here, even
        // though it did not fit.
        return fits ? target : FindBestTarget() ?? (target.IsHere() ? target : null);
    }

    public static bool IsTargetTagCompatible(bool attackerIsPlayer, bool targetIsEnemy) => !attackerIsPlayer || targetIsEnemy;

    /// <summary>Whether neither height nor walls are between the two; asked once a frame for each target.</summary>
    public bool IsTargetReachable(Transform? target)
    {
        if (!target.IsHere())
        {
            return false;
        }

        long frame = Time.FrameNumber;
        // Entries of past frames are useless, so emptying the table loses nothing but this frame's
        // answers; it keeps the table from growing and from holding on to targets long gone.
        if (frame % 60 == 0 || _losCache.Count > 32)
        {
            _losCache.Clear();
        }

        if (_losCache.TryGetValue(target, out (long Frame, bool IsReachable) known) && known.Frame == frame)
        {
            return known.IsReachable;
        }

        Vector3 from = Transform.Position, to = GetTargetPosition(target);
        bool isReachable = IsHeightDifferenceAcceptable(from, to) && HasLineOfSight(from, to);
        _losCache[target] = (frame, isReachable);
        return isReachable;
    }

    public bool IsHeightDifferenceAcceptable(Vector3 from, Vector3 to) => MathF.Abs(from.Y - to.Y) <= MaxTargetHeightDifference;

    public bool HasLineOfSight(Vector3 from, Vector3 to)
    {
        if (ObstacleLayer == 0)
        {
            return true;
        }

        Vector3 way = to - from;
        // Both ends are lifted by one unit, because the ray starts higher but keeps the direction
        // and length of the way between the two points.
        return !Host.Physics.Ray(from + Vector3.UnitY, Maths.Normalize(way), way.Length(), ObstacleLayer, out _);
    }

    public static IDamageable? GetCachedDamageable(Collider? collider)
    {
        if (collider == null)
        {
            return null;
        }

        if (!s_receivers.TryGetValue(collider, out StrongBox<IDamageable?>? known))
        {
            s_receivers.Add(collider, known = new StrongBox<IDamageable?>(collider.GetAbove<IDamageable>(true)));
        }

        return known.Value;
    }

    public static ICombatStateProvider? GetCachedCombatState(Transform? transform)
    {
        if (transform == null)
        {
            return null;
        }

        if (!s_states.TryGetValue(transform, out StrongBox<ICombatStateProvider?>? known))
        {
            s_states.Add(transform, known = new StrongBox<ICombatStateProvider?>(transform.Object.GetAbove<ICombatStateProvider>(true)));
        }

        return known.Value;
    }

    public static void RemoveFromDamageableCache(Collider? collider)
    {
        if (collider != null)
        {
            s_receivers.Remove(collider);
        }
    }

    public static void RemoveFromCombatStateCache(Transform? transform)
    {
        if (transform != null)
        {
            s_states.Remove(transform);
        }
    }
}
