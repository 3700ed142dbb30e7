using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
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

    private bool Threatens(Transform fighter) => fighter.Object.GetAbove<CharacterCombat>() is { IsInCombo: true } other && other.ComboTarget == Transform;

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
        _intended = null;
        float best = -1f;
        for (int i = 0; i < count; i++)
        {
            Transform candidate = _found[i].Transform;
            if (candidate.Root == Transform.Root || GetCachedDamageable(_found[i]) == null || IsTargetDeadOrKnockedDown(candidate) || !IsTargetReachable(candidate))
            {
                continue;
            }

            float score = ScoreOf(Maths.Level(GetTargetPosition(candidate) - Transform.Position), view, stick, candidate.Object.Tag == "Enemy");
            score += score >= 0f && stick == Vector3.Zero && Threatens(candidate) ? ThreatBonus : 0f;
            score -= score >= 0f && (candidate.Object.GetAbove<FighterBody>() is { State: FighterState.Rising } || (Lies(candidate) && StandsBeforeBlow(candidate))) ? MathF.Min(score, RisingMalus) : 0f;
            if (score > best)
            {
                (best, _intended) = (score, candidate);
            }
        }

        _targetTimer = targetUpdateInterval;
        return _intended;
    }
}
