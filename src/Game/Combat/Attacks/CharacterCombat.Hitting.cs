/*
 * Turns the moment of a blow into damage, effects and feedback. Hit looks up the hitboxes of the
 * running attack, Strike searches around each of them and chooses who is met, and Deliver builds
 * the HitData, hands it to the receiver and acts on the answer. An attack that lingers calls Hit
 * again frame after frame through Linger. These calls share the set of receivers already met,
 * which keeps one swing from striking somebody twice. Handlers that run on the way may end the
 * attack, so the loops look at _currentAttack again before they go on.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.ChainWeapon;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    /// <summary>
    /// The reaches are added to distances in metres; WidestBlow is an angle in degrees to either
    /// side of straight ahead.
    /// </summary>
    private const float PlayerReach = 0.25f, LungeReach = 0.45f, LeaningReach = 0.2f, WidestBlow = 40f;

    /// <summary>Bodies lean out of their capsules, but not farther than this.</summary>
    private const float WidestBody = 0.6f;

    /// <summary>So far an arm or leg reaches out of its clip for somebody whom it has met.</summary>
    private const float LimbReach = 0.15f;

    /// <summary>And so much of a blow's own distance stays between the two.</summary>
    private const float NearestShare = 0.75f;

    /// <summary>Lower than this the ground hides half of what a blow shows.</summary>
    private const float LowestEffect = 0.28f;

    /// <summary>
    /// Used again for each search, so one hitbox considers at most 32 colliders at a time.
    /// </summary>
    private readonly Collider[] _hitBuffer = new Collider[32];
    /// <summary>
    /// Holds those who blocked or dodged as well as those who were hurt. It is emptied at each Hit
    /// outside of lingering, so the later blows of a multi-hit attack can meet the same receiver
    /// again.
    /// </summary>
    private readonly HashSet<IDamageable> _hitEnemiesThisAttack = [];
    private readonly List<HitboxId> _cachedActiveHitboxIds = [];
    private RepeatedRoutine? _lingering;
    private ClipState? _hitState;
    private bool _isLingering;

    /// <summary>Raised for each blow that landed.</summary>
    public event Action<HitContactData>? OnHitContactConfirmed;

    /// <summary>Whom the last blow that landed has met.</summary>
    private protected FighterBody? LastStruck { get; private set; }

    /// <summary>Where the last blows were felt for, and how far; makers see it.</summary>
    internal List<(Vector3 Center, float Radius, double Until)> FeltFor { get; } = [];

    /// <summary>
    /// ShowHit's last resort, when neither the blow nor the feel for its power names a sound.
    /// </summary>
    public static string PunchSfxForPower(HitPower power) => power switch
    {
        HitPower.Strong => "PunchStrong",
        HitPower.Medium => "PunchMedium",
        _ => "PunchLight",
    };

    /// <summary>Strikes with the attack's own hands and feet.</summary>
    public void Hit() => Hit(null);

    /// <summary>
    /// Strikes with the given hitboxes, or with the attack's own when none are given. Without a
    /// running attack it does nothing.
    /// </summary>
    public void Hit(HitboxId[]? overrideHitboxes)
    {
        if (_currentAttack is not { } attack)
        {
            return;
        }

        HideSign();
        OnAttackReleased(attack);
        if (attack.IsRangedProjectile)
        {
            Throw(attack);
            return;
        }

        if (attack.ActiveHitboxes.Length == 0)
        {
            if (debugCombat)
            {
                Log.Warning($"[{Name}] '{attack.Key}' strikes with nothing: it names no hitboxes.");
            }

            return;
        }

        // While lingering the set must live on, or the same receiver would be hurt again in each
        // frame.
        if (!_isLingering)
        {
            _hitEnemiesThisAttack.Clear();
        }

        _cachedActiveHitboxIds.Clear();
        _cachedActiveHitboxIds.AddRange(overrideHitboxes is { Length: > 0 } ? overrideHitboxes : attack.ActiveHitboxes);
        // A blow calls receivers and handlers; if one of them ends the attack, the remaining
        // hitboxes no longer strike.
        for (int i = 0; i < AllHitboxes.Count && _currentAttack != null; i++)
        {
            if (_cachedActiveHitboxIds.Contains(AllHitboxes[i].Identity))
            {
                Strike(attack, AllHitboxes[i]);
            }
        }

        // Linger comes through here too and must not start itself anew. Attacks with several hits
        // neither linger nor report a miss from here.
        if (_isLingering || _currentAttack == null || attack.HasSeveralHits)
        {
            return;
        }

        if (attack.HitLingerDuration > 0f)
        {
            (_lingering ??= new RepeatedRoutine(this, Linger)).Start();
        }
        else
        {
            TellIfTooFar(attack);
        }
    }

    /// <summary>
    /// Runs only when the receiver took the blow, after OnHitConfirmed.
    /// </summary>
    protected virtual void OnAttackLanded(Attack attack) { }

    private protected virtual BlowKind KindOfBlow => BlowKind.Other;

    /// <summary>
    /// A fair blow also gets the leniency of IsBeforeHim, which otherwise belongs to the player and
    /// to blows against the stunned.
    /// </summary>
    private protected virtual bool IsFair => false;

    /// <summary>
    /// Multiplies the base damage before the attack's own multiplier comes in; 1 leaves it as it
    /// is.
    /// </summary>
    private protected virtual float FactorAgainst(IDamageable receiver) => 1f;

    /// <summary>What the fighter's style makes of a blow.</summary>
    private protected virtual void Shape(ref HitData hit) { }

    /// <summary>
    /// Called at each Hit, before anything is thrown or struck, so a lingering or multi-hit attack
    /// calls it repeatedly.
    /// </summary>
    protected virtual void OnAttackReleased(Attack attack) { }

    /// <summary>
    /// Called once for each receiver a blow is delivered to. A guarded blow counts as contact, a
    /// dodged one doesn't.
    /// </summary>
    protected virtual void OnAttackContact(Attack attack, bool contact) { }

    /// <summary>
    /// The lunge's extra replaces the player's and isn't added to it. With a base range of 1 and a
    /// multiplier of 1.2, a lunge reaches 1.65, the player's other blows 1.45 and anybody else's
    /// 1.2. A multiplier of zero or less counts as 1.
    /// </summary>
    private float ReachOf(Attack attack)
    {
        float radius = BaseAttackRange * (attack.RangeMultiplier > 0f ? attack.RangeMultiplier : 1f);
        return radius + (attack.IsLungeAttack ? LungeReach : _isPlayer ? PlayerReach : 0f);
    }

    /// <summary>Strikes whom the blow is meant for if it reaches him, else whoever is nearest. Only sweeps take all.</summary>
    private void Strike(Attack attack, Hitbox hitbox)
    {
        // One receiver uses up an ordinary blow, even if he blocked it. This also stops the
        // attack's second hitbox and the later frames of lingering.
        if (_hitEnemiesThisAttack.Count > 0 && !attack.HitsEveryone)
        {
            return;
        }

        var part = new BlowTouch(attack, hitbox.Identity);
        float reach = ReachOf(attack), nearest = float.MaxValue;
        float span = hitbox.Get<ChainHitboxSampler>()?.ChainReach ?? 0f;
        // The search is wider than the blow, because a body may lean out of its collider and a
        // chain reaches away from its hitbox. The exact measure is GapTo, below.
        int count = Host.Physics.OverlapSphere(hitbox.Transform.Position, reach + WidestBody + span, HurtboxLayer, _hitBuffer);
        Collider? chosen = null;
        for (int i = 0; i < count && _currentAttack != null; i++)
        {
            Collider struck = _hitBuffer[i];
            // The pattern "is var gap" matches whatever comes; it only keeps the distance for the
            // choice further down. Whoever is out of reach is still taken if IsBeforeHim vouches
            // for him.
            if (!struck.Object.IsActive || struck.Object.Root == Object.Root || GetCachedDamageable(struck) is not { } receiver
                || _hitEnemiesThisAttack.Contains(receiver) || GapTo(struck, part, hitbox, out _) is var gap && gap > reach && !IsBeforeHim(attack, struck)
                || !IsTargetReachable(struck.Transform))
            {
                continue;
            }

            if (attack.HitsEveryone)
            {
                // Deliver puts the receiver into the set, so a second collider of the same body is
                // passed over.
                Deliver(attack, hitbox, part, struck, receiver);
                continue;
            }

            // The target beats everybody else in reach: with a bystander at 0.1 and the target at
            // 0.3, the target is struck.
            gap = _currentTarget != null && struck.Transform.Root == _currentTarget.Root ? float.MinValue : gap;
            if (gap < nearest)
            {
                (nearest, chosen) = (gap, struck);
            }
        }

        if (chosen != null)
        {
            Deliver(attack, hitbox, part, chosen, GetCachedDamageable(chosen)!);
        }
    }

    /// <summary>
    /// Whoever leans aside in the middle of his own blow is met all the same, as long as he stands where this one is meant for.
    /// And nobody sways out of the way of an answer because his head is dizzy.
    /// </summary>
    private bool IsBeforeHim(Attack attack, Collider struck)
    {
        if (!(_isPlayer || IsFair || struck.Object.GetAbove<FighterBody>() is { State: FighterState.Stunned }) || attack.ContactDistance <= 0f || _currentTarget == null || struck.Transform.Root != _currentTarget.Root)
        {
            return false;
        }

        Vector3 way = Maths.Level(struck.Transform.Position - Transform.Position);
        // With a contact distance of 1 he may stand up to 1.2 metres away, and less than 40
        // degrees off the way the attacker faces.
        return way.Length() <= attack.ContactDistance + LeaningReach && Maths.Angle(Maths.Level(Transform.Forward), way) < WidestBlow;
    }

    /// <summary>How far the blow is from somebody's body, and where it touches him.</summary>
    private float GapTo(Collider struck, in BlowTouch part, Hitbox hitbox, out Vector3 surface)
    {
        FighterBody? body = struck.Object.GetAbove<FighterBody>();
        if (hitbox.Get<ChainHitboxSampler>() is { } chain)
        {
            return GapTo(struck, body, chain, out surface);
        }

        // Weapons have no joint, so the hitbox itself is the place that touches.
        Vector3 place = part.Joint == null || _animationPlayer == null ? hitbox.Transform.Position : part.PlaceOn(_animationPlayer, body);
        if (Host.Blueprint.IsOn)
        {
            FeltFor.Add((place, part.Radius, Time.RealNow + 0.25));
        }

        if (body != null)
        {
            return body.GapTo(place, part.Radius, out _, out surface);
        }

        surface = struck.NearestPoint(place);
        // Negative once they touch: with a radius of 0.03, a fist 0.1 away gives 0.07, and one on
        // the surface -0.03.
        return Vector3.Distance(surface, place) - part.Radius;
    }

    /// <summary>From the nearest place that the chain sweeps over.</summary>
    private float GapTo(Collider struck, FighterBody? body, ChainHitboxSampler chain, out Vector3 surface)
    {
        (float least, surface) = (float.MaxValue, struck.Transform.Position);
        // Without sample points the gap stays at float.MaxValue, which is beyond any reach.
        IReadOnlyList<Vector3> points = chain.GetSamplePoints();
        for (int i = 0; i < points.Count; i++)
        {
            Vector3 touched = struck.NearestPoint(points[i]);
            // A body gets the sample radius passed in and sets the touched point itself; only for
            // a plain collider is the radius subtracted here.
            float gap = body?.GapTo(points[i], chain.SampleRadius, out _, out touched) ?? Vector3.Distance(touched, points[i]) - chain.SampleRadius;
            (least, surface) = gap < least ? (gap, touched) : (least, surface);
            if (Host.Blueprint.IsOn)
            {
                FeltFor.Add((points[i], chain.SampleRadius, Time.RealNow + 0.25));
            }
        }

        return least;
    }

    private void Deliver(Attack attack, Hitbox hitbox, in BlowTouch part, Collider struck, IDamageable receiver)
    {
        // Measured again, since Strike kept only the collider it chose and not the place of touch.
        float gap = GapTo(struck, part, hitbox, out Vector3 surface);
        if (struck.Object.GetAbove<FighterBody>() is { IsDown: false } body)
        {
            // Moves the mark to the height the attack aims at, unless he lies on the ground.
            surface = body.SurfaceOf(attack.Position, surface, out _);
        }

        Vector3 push = Maths.Normalize(Maths.Level(struck.Transform.Position - Transform.Position));
        // Only an attacker with player stats can land a critical blow; for others no chance is
        // drawn.
        bool isCritical = _cachedPlayerStats != null && Host.Chance.Value <= _cachedPlayerStats.CriticalChance;
        var hit = new HitData
        {
            DamageAmount = FighterBody.DamageOf(CalculateBaseDamage() * FactorAgainst(receiver), DamageMultiplierFor(attack), isCritical),
            Kind = KindOfBlow,
            IsFair = IsFair,
            KnockbackForce = IsCinematicActive && attack.SuppressKnockbackDuringCinematic ? Vector3.Zero : push * attack.KnockbackStrength,
            KnockbackDuration = attack.KnockbackDuration,
            HitDirection = Vector3.Transform(GetHitDirectionFromKnockback(push), Maths.Turn(attack.ComesFrom)),
            Position = attack.Position,
            Power = attack.Power,
            OverrideHitSound = attack.OverrideHitSound,
            OverrideHitVFX = attack.OverrideHitVFX,
            Attacker = Transform,
            IsCritical = isCritical,
            IsKick = part.IsFoot,
            IsUnblockable = IsCurrentAttackUnblockable,
            HitPoint = surface,
            KnockdownForwardForce = attack.IsKnockdownAttack ? attack.KnockdownForwardForce : 0f,
            KnockdownUpwardForce = attack.IsKnockdownAttack ? attack.KnockdownUpwardForce : 0f,
        };

        // Comes after all fields are filled and before the damage, so what a style changes holds
        // for the receiver and for the effects.
        Shape(ref hit);
        // Asked before the damage, which may change the guard.
        bool isGuarding = receiver is IGuarding { IsGuarding: true };
        bool landed = receiver.TakeDamage(hit);

        // Some raise their arms only when they feel it coming.
        isGuarding |= !landed && receiver is IGuarding { IsGuarding: true };
        OnAttackContact(attack, landed || isGuarding);
        // Entered whatever the outcome, so a blow once blocked or dodged isn't tried on him again
        // while it lingers.
        _hitEnemiesThisAttack.Add(receiver);
        if (landed)
        {
            _hasJustLanded = true;
            // Set before the handlers run, so that they can ask who was met. A receiver without a
            // body leaves the earlier one in place.
            LastStruck = struck.Object.GetAbove<FighterBody>() ?? LastStruck;
            OnHitConfirmed?.Invoke();
            OnAttackLanded(attack);
            if (gap > LimbReach && part.Joint != null)
            {
                // What arm or leg can't make up the body does: nobody is struck by air. But it doesn't run into him whose head is thrown back.
                float room = Maths.Level(struck.Transform.Position - Transform.Position).Length() - (attack.ContactDistance * NearestShare);
                // With a gap of 0.4 the limb makes up 0.15 and 0.25 is left to step. At a contact
                // distance of 1, somebody 1.2 away leaves 0.45 of room, so the whole step is made;
                // at 0.85 only 0.1 is. Negative room means no step.
                Step(push * Math.Clamp(room, 0f, gap - LimbReach));
            }

            ShowLanding(attack, LastStruck);
            OnHitContactConfirmed?.Invoke(new HitContactData(hitbox.Identity, hitbox.Transform.Position, surface, attack.Power, struck.Transform));

            ShowHit(hit, surface, struck.Object.GetAbove<FighterBody>());
            if (receiver is not PlayerStats)
            {
                _feel.Shake(struck.Transform, hit.DamageAmount, surface, isCritical, hit.Power, Transform);
            }

            if (attack.IsKnockdownAttack)
            {
                receiver.ApplyKnockdown(hit, true, attack.KnockdownDuration);
            }

            if (_isPlayer)
            {
                _fights.RegisterHit();
            }
        }
        else if (_isPlayer && GetCachedCombatState(struck.Transform) is not { IsDead: true })
        {
            // The player is told one reason only, and the order decides: a truce comes before a
            // guard, a guard before a dodge. Failing these, a gap wide enough to be seen is
            // remembered as a miss.
            if (receiver is EnemyAI { HasTruce: true })
            {
                TellWhy("FIGHT_TRUCE", struck);
            }
            else if (isGuarding || struck.Object.GetAbove<FighterBody>() is { State: FighterState.Dodging })
            {
                TellWhy(isGuarding ? "FIGHT_BLOCKED" : "FIGHT_DODGED", struck);
            }
            else if (gap > SeenGap)
            {
                _missed = new Missed(part, hitbox, struck, surface, Time.Now);
            }
        }

        // Looked at after the damage and the knockdown, so it sees what this blow has done.
        if (GetCachedCombatState(struck.Transform) is { } state && (state.IsDead || state.IsKnockedDown))
        {
            if (state.IsDead && _isPlayer)
            {
                _closeUp.TriggerLastHitEffect(Transform, struck.Transform);
            }

            if (_currentTarget != null && _currentTarget.Root == struck.Transform.Root)
            {
                // The combo doesn't go on against a target that is dead or on the ground; the fall
                // of somebody else leaves it alone.
                _nextAttack = null;
            }
        }
    }

    private void ShowHit(in HitData hit, Vector3 place, FighterBody? struck)
    {
        // From strongest to weakest: the blow's own override, the effect provider, the player's
        // stats, the feel for this power, and last "HitEffect".
        string effect = _cachedHitEffectProvider?.GetHitEffectName() ?? "";
        effect = effect.Length > 0 ? effect : _cachedPlayerStats?.HitEffectName ?? "";
        HitFeel? feel = _feel.FeelOf(hit.Power);
        effect = effect.Length > 0 ? effect : feel?.Effect ?? "HitEffect";
        effect = hit.OverrideHitVFX.Length > 0 ? hit.OverrideHitVFX : effect;

        // An effect with a sound of its own keeps it; all others sound like the blow.
        string? ownSound = hit.OverrideHitSound.Length > 0 && hit.OverrideHitVFX.Length == 0 ? null : _effects.database?.GetEntry(effect)?.sfxName;
        // An entry named "Punch" counts as having no sound of its own, so the blow's sound is
        // played instead.
        bool soundsItself = !string.IsNullOrEmpty(ownSound) && !ownSound.Equals("Punch", StringComparison.OrdinalIgnoreCase);
        // The effect looks against the blow's direction; a direction of almost no length can't be
        // looked along and leaves it unturned.
        Quaternion turn = hit.HitDirection.LengthSquared() > 1e-4f ? Maths.Look(-hit.HitDirection) : Quaternion.Identity;
        // Only the picture is moved to where the camera can see it; the blow's sound stays at the
        // place of touch.
        Vector3 seen = struck != null && Host.Cameras.Main is { } eye ? struck.BehindOutline(hit.Position, place, eye.Transform.Position) : place;
        seen.Y = MathF.Max(seen.Y, Transform.Position.Y + LowestEffect);
        SceneObject? shown = _effects.Spawn(effect, seen, turn, soundsItself ? _audio : null);
        if (struck != null)
        {
            shown?.Get<PooledHitEffect>()?.StayWith(struck.CarrierOf(hit.Position));
        }

        if (!soundsItself)
        {
            string sound = hit.OverrideHitVFX.Length == 0 ? hit.OverrideHitSound : "";
            // The override sound counts only when no override effect is given. After it come the
            // kick or blow sound of the feel, then the name by power.
            _audio.PlaySFXAtPosition(sound.Length > 0 ? sound : (hit.IsKick ? feel?.KickSound : feel?.Sound) ?? PunchSfxForPower(hit.Power), place);
        }
    }

    /// <summary>
    /// Started only from Hit, so an attack is running when it begins.
    /// </summary>
    private IEnumerable Linger()
    {
        Attack attack = _currentAttack!;
        _isLingering = true;
        // Waits before it strikes, since Hit has already struck in the starting frame. A linger of
        // 0.1 with frames of 0.04 strikes three more times, at 0.04, 0.08 and 0.12.
        for (float elapsed = 0f; elapsed < attack.HitLingerDuration;)
        {
            yield return null;
            elapsed += Time.FrameTime;
            // Another attack, or none, ends the lingering, so the old one's time doesn't strike
            // with the new one's hitboxes.
            if (_currentAttack != attack)
            {
                break;
            }

            Hit();
        }

        _isLingering = false;
        // Whether the swing fell short can be told only now, and only if the same attack still
        // runs.
        if (_currentAttack == attack)
        {
            TellIfTooFar(attack);
        }
    }
}

/// <summary>An attack that was swung, and whether it has met anybody.</summary>
internal readonly record struct ReleasedAttackResolution(int Sequence, Attack Attack, bool Contact);
