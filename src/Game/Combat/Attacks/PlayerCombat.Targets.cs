using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Combat.Attacks;

public sealed partial class PlayerCombat
{
    private const float RestingAngleWeight = 0.1f, RestingDistanceWeight = 0.9f;

    /// <summary>The widest angle between view and target. At 180 he knows of everybody around him, and turns to strike.</summary>
    public float TargetingAngle = 180f;
    public float AngleWeight = 0.6f;
    public float DistanceWeight = 0.4f;
    public float DirectionalInfluenceBonus = 1f;
    public float EnemyPriorityBonus = 5f;
    public float targetUpdateInterval = 0.1f;

    /// <summary>Whoever is about to strike him is meant before all who only stand there, unless the stick says something else.</summary>
    private const float ThreatBonus = 1.5f;

    /// <summary>Whoever gets up, or will before he can be reached, can't be hurt: another one near is meant before him.</summary>
    private const float RisingMalus = 2f;

    /// <summary>
    /// Whoever stands in reach before him is meant before anybody farther away: all of this up to the first distance, nothing from the
    /// second on, and nothing behind him. "Before him" is where he walks, or where he looks while he stands.
    /// </summary>
    private const float ReachBonus = 0.9f, InReachMetres = 1.5f, OutOfReachMetres = 2.8f, BeforeHimDegrees = 50f, BesideHimDegrees = 110f;

    /// <summary>Whoever is meant already stays it, unless another one is clearly nearer or the stick turns from him: a mark that jumps to and fro says nothing.</summary>
    private const float StaysMeant = 0.3f;

    /// <summary>Who strikes from farther away than this is no reason to turn from those who stand near.</summary>
    private const float ThreatensWithinMetres = 2.2f;

    /// <summary>A chain of blows steps after somebody who was pushed back so far, and takes whoever stands so near instead once he is farther off.</summary>
    private const float ChainReachesMetres = 2.1f, NextWithinMetres = 1.7f;

    /// <summary>So long the mark stays with whom he has just met, also when that was the last blow: then one sees whom it was for.</summary>
    private const double MarkStays = 0.4;

    private readonly Collider[] _found = new Collider[32];
    private Transform? _intended;
    private Transform? _opponent;
    private float _targetTimer;

    /// <summary>Who has the circle at his feet: whom the next blow meets.</summary>
    public CharacterCombat? Marked { get; private set; }

    /// <summary>Whoever is near and was meant last stays the opponent, also when the player has rolled past him.</summary>
    public Transform? Opponent
    {
        get
        {
            if (!_fights.CanPerformCombatActions())
            {
                return _opponent = null;
            }

            _opponent = (IsInCombo ? ComboTarget : null) ?? FindIntendedTarget() ?? _opponent;
            return IsTargetDeadOrKnockedDown(_opponent) || Vector3.Distance(_opponent!.Position, Transform.Position) > TargetingRadius ? _opponent = null : _opponent;
        }
    }

    /// <summary>How much somebody is meant, from view, stick and distance.</summary>
    /// <param name="way">Level, from the player to him.</param>
    public float ScoreOf(Vector3 way, Vector3 view, Vector3 stick, bool isEnemy)
    {
        float angle = Maths.Angle(view, way);
        if (angle > TargetingAngle || way.Length() > TargetingRadius)
        {
            return -1f;
        }

        bool isResting = stick == Vector3.Zero;
        float score = (1f - angle / TargetingAngle) * (isResting ? RestingAngleWeight : AngleWeight)
            + (1f - way.Length() / TargetingRadius) * (isResting ? RestingDistanceWeight : DistanceWeight);
        score += isResting ? 0f : DirectionalInfluenceBonus * (1f - Maths.Angle(stick, way) / 180f);
        return score + (isEnemy ? EnemyPriorityBonus : 0f);
    }

    private static float ReachOf(Vector3 way, Vector3 ahead) => ReachBonus
        * Maths.Clamp01((OutOfReachMetres - way.Length()) / (OutOfReachMetres - InReachMetres))
        * Maths.Clamp01((BesideHimDegrees - Maths.Angle(ahead, way)) / (BesideHimDegrees - BeforeHimDegrees));

    private bool Threatens(Transform fighter) => fighter.Object.GetAbove<CharacterCombat>() is { IsInCombo: true } other && other.ComboTarget == Transform;

    /// <summary>A chain of blows goes on against the nearest within reach, once the one whom it has met is out of it.</summary>
    private void TurnToNext()
    {
        if (!IsInCombo || SecondsToTouch > 0f || _nextAttack != null || IsParryCounterAttacking || ComboTarget is not { } met
            || Maths.Level(met.Position - Transform.Position).Length() < ChainReachesMetres)
        {
            return;
        }

        float least = NextWithinMetres;
        int count = Host.Physics.OverlapSphere(Transform.Position, NextWithinMetres, HittableLayers, _found);
        for (int i = 0; i < count; i++)
        {
            Transform other = _found[i].Transform;
            Vector3 way = Maths.Level(other.Position - Transform.Position);
            if (other.Root != met.Root && other.Object.Tag == "Enemy" && way.Length() < least && Maths.Angle(Transform.Forward, way) < BesideHimDegrees
                && !IsTargetDeadOrKnockedDown(other) && !Lies(other) && IsTargetReachable(other))
            {
                (_currentTarget, least) = (other, way.Length());
            }
        }
    }

    /// <summary>Where the last one has fallen he goes on with whom he means, not with somebody at his back.</summary>
    public override Transform? FindBestTarget() => FindIntendedTarget() ?? base.FindBestTarget();

    /// <summary>Whom the player means; the engine's own search only looks for the nearest.</summary>
    public Transform? FindIntendedTarget()
    {
        if (_targetTimer > 0f && _intended.IsHere() && !IsTargetDeadOrKnockedDown(_intended)
            && Vector3.Distance(_intended.Position, Transform.Position) <= TargetingRadius)
        {
            return _intended;
        }

        Vector3 view = Maths.Level(Host.Cameras.Main?.Transform.Forward ?? Transform.Forward);
        Vector3 stick = _input != null && PlayerLocomotion.HasInput(_input.move)
            ? Vector3.Transform(new Vector3(_input.move.X, 0f, _input.move.Y), Maths.Turn(Maths.Yaw(view)))
            : Vector3.Zero;
        int count = Host.Physics.OverlapSphere(Transform.Position, TargetingRadius, HittableLayers, _found);
        Transform? before = _intended;

        // Whoever fights a leader turns from him only when he wants to.
        bool facesLeader = before.IsHere() && before.Object.GetAbove<EnemyAI>() is { rank: EnemyRank.Boss, IsDead: false };
        _intended = null;
        float best = -1f;
        for (int i = 0; i < count; i++)
        {
            Transform candidate = _found[i].Transform;
            if (candidate.Root == Transform.Root || GetCachedDamageable(_found[i]) == null || IsTargetDeadOrKnockedDown(candidate) || !IsTargetReachable(candidate))
            {
                continue;
            }

            Vector3 way = Maths.Level(GetTargetPosition(candidate) - Transform.Position);
            float score = ScoreOf(way, view, stick, candidate.Object.Tag == "Enemy");
            if (score >= 0f)
            {
                bool isResting = stick == Vector3.Zero;
                score += (Lies(candidate) ? 0f : ReachOf(way, isResting ? Transform.Forward : stick)) + (candidate == before && (isResting || Maths.Angle(stick, way) < BesideHimDegrees) ? StaysMeant : 0f);
                score += isResting && !facesLeader && way.Length() < ThreatensWithinMetres && Threatens(candidate) ? ThreatBonus : 0f;
                score -= candidate.Object.GetAbove<FighterBody>() is { State: FighterState.Rising } || (Lies(candidate) && StandsBeforeBlow(candidate)) ? MathF.Min(score, RisingMalus) : 0f;
            }

            if (score > best)
            {
                (best, _intended) = (score, candidate);
            }
        }

        _targetTimer = targetUpdateInterval;
        return _intended;
    }
}
