/*
 * Runs a fighter's chain of attacks from the first request to the last recovery. The public
 * starters store a callback and lead to Begin, which claims the body's attacking state and starts
 * the routine TakeAttacks; each pass of its loop aims, plays one clip, waits for a queued
 * follow-up and then goes on or finishes. Hits and swing sounds hang as events on the playing
 * clip, so they keep time with its speed. Whichever way a chain ends, EndAttack resets the shared
 * state; FinishAttackState tells the waiting caller, InterruptAttack does not.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Everybody who fights: a style, attacks that lead into each other, and whom they are meant for.</summary>
public abstract partial class CharacterCombat : Component
{
    /// <summary>How long an attack waits for a press before it goes on to its end.</summary>
    private const float PlayerInputWait = 0.15f, OthersInputWait = 0.05f;

    private const float ComboFade = 0.08f, OpenerFade = 0.08f, SpecificFade = 0.1f;

    public bool debugCombat;

    [Authored] private CombatStance? _currentStance = null;

    /// <summary>Hands and feet are found by themselves; weapons join when they are drawn.</summary>
    [NotAuthored] public List<Hitbox> AllHitboxes = [];

    public float BaseAttackRange = 0.15f;
    public int BaseAttackDamage = 20;
    [LayerMask] public int HittableLayers = Layers.Fighters;
    /// <summary>
    /// Wider than HittableLayers by the props: a thrown thing is given these layers, while
    /// FindBestTarget looks only through the others.
    /// </summary>
    [LayerMask] public int HurtboxLayer = Layers.Fighters | (1 << Layers.Prop);
    public float TargetingRadius = 7f;
    [LayerMask] public int ObstacleLayer = Layers.Closed;
    public float MaxTargetHeightDifference = 2.5f;

    [Inject] private protected AudioManager _audio = null!;
    [Inject] private protected VFXEffectPooler _effects = null!;
    [Inject] private protected CameraShakeDriver _feel = null!;
    [Inject] private protected CombatModeRegistry _fights = null!;
    [Inject] private protected LastHitCameraEffect _closeUp = null!;

    private protected ClipPlayer? _animationPlayer;
    private protected CharacterBody? _characterController;
    private protected Attack? _currentAttack;
    private protected Attack? _nextAttack;
    private protected Transform? _currentTarget;
    private readonly List<SceneObject> _currentWeaponInstances = [];
    private readonly List<Hitbox> _currentWeaponHitboxes = [];
    private Action? _onSequenceComplete;
    /// <summary>
    /// Keeps one action for each hit event, so that playing an attack again makes no new closures.
    /// </summary>
    private readonly Dictionary<MultipleHitEvent, Action> _calls = [];
    private Action? _hit;
    private readonly ChangingWait _restOfAttack = new();
    private RepeatedRoutine? _attacking;
    /// <summary>
    /// Hands the first attack over to TakeAttacks, which takes no parameters. A force of -1 is what
    /// callers pass when they bring no push of their own.
    /// </summary>
    private (Attack Attack, Transform? Target, float Fade, float Force) _opening;
    /// <summary>
    /// The clip whose movement drives the body; null when no clip does.
    /// </summary>
    private ClipState? _carried;
    private PlayerStats? _cachedPlayerStats;
    private IHitEffectProvider? _cachedHitEffectProvider;
    private bool _isPlayer;
    private bool _hasJustLanded;

    /// <summary>Raised when somebody takes one of this fighter's blows.</summary>
    public event Action? OnHitConfirmed;

    /// <summary>From the start of an attack until the last one of the chain is over.</summary>
    [NotAuthored]
    public bool IsInCombo { get; private set; }

    /// <summary>Counts the attacks.</summary>
    [NotAuthored]
    public int AttackSequence { get; private set; }

    /// <summary>
    /// Setting the same stance again does nothing, so weapons are not made anew. EquipStance called
    /// directly changes the weapons but not this value.
    /// </summary>
    [NotAuthored]
    public CombatStance? CurrentStance
    {
        get => _currentStance;
        set
        {
            if (_currentStance != value)
            {
                _currentStance = value;
                EquipStance(value);
            }
        }
    }

    /// <summary>What his body does, and what becomes of it when he is hit.</summary>
    [NotAuthored]
    public FighterBody Body { get; private set; } = null!;

    public Transform? ComboTarget => _currentTarget.IsHere() ? _currentTarget : null;

    public ClipPlayer? AnimationPlayer => _animationPlayer;

    public string CurrentAttackId => _currentAttack?.Key ?? "";

    protected virtual float CurrentVerticalVelocity => 0f;

    protected virtual bool IsCurrentAttackUnblockable => false;

    /// <summary>
    /// The callback is stored before the start, because Begin calls it at once if the body refuses
    /// to attack.
    /// </summary>
    public void TryAttack(Attack? attack, Transform? target, Action? onSequenceComplete)
    {
        _onSequenceComplete = onSequenceComplete;
        StartNewCombo(attack, target, OpenerFade, -1f);
    }

    /// <summary>Opens with a push of its own; within a combo it asks for the follow-up instead.</summary>
    public void TryAttackWithDynamicForce(Attack? attack, Transform? target, float dynamicForce, Action? onSequenceComplete)
    {
        _onSequenceComplete = onSequenceComplete;
        // With no stance there is nothing to wait for, so the caller is told immediately.
        if (_currentStance == null)
        {
            onSequenceComplete?.Invoke();
        }
        else if (IsInCombo)
        {
            // The attack, target and force passed in are ignored here; the follow-up comes from
            // the attack now running.
            QueueNextAttack();
        }
        else
        {
            StartNewCombo(attack, target, OpenerFade, dynamicForce);
        }
    }

    public void StartNewCombo(Attack? attack, Transform? target, float fadeDuration, float overrideForce)
    {
        if (_currentStance != null && attack != null)
        {
            Begin(attack, target, fadeDuration, overrideForce);
        }
    }

    public void StartSpecificAttack(Attack? attack, Transform? target, Action? onSequenceComplete)
    {
        _onSequenceComplete = onSequenceComplete;
        // A running attack that may not be interrupted goes on untouched, though the callback
        // stored above now belongs to its end.
        if (attack == null || (_currentAttack != null && IsInCombo && !_currentAttack.CanBeInterrupted()))
        {
            return;
        }

        _nextAttack = null;
        // Must be false before Begin: if the body reports a change of state on the way,
        // OnBodyChanged would otherwise interrupt and wipe the new callback.
        IsInCombo = false;
        Begin(attack, target, SpecificFade, -1f);
    }

    public bool CanQueueComboInput() => IsInCombo && _nextAttack == null;

    public bool HasQueuedAttack() => _nextAttack != null;

    public bool HasActiveAttack() => IsInCombo;

    public bool IsCurrentAttackLunge() => _currentAttack is { IsLungeAttack: true };

    public bool IsCurrentAttackKnockdown() => _currentAttack is { IsKnockdownAttack: true };

    /// <summary>Ends the whole chain in peace and tells whoever waits for it.</summary>
    public void FinishAttackState()
    {
        // Taken out first because EndAttack clears the field. It is called only after the reset,
        // so the listener finds no attack running and may start another.
        Action? told = _onSequenceComplete;
        EndAttack();
        told?.Invoke();
        OnAttackCompleted();
    }

    /// <summary>Breaks the chain off; nobody is told.</summary>
    public virtual void InterruptAttack()
    {
        // Hits and swings that still hang on the clip would otherwise fire although the attack is
        // over.
        _hitState?.Events.Clear();
        EndAttack();
    }

    public static Vector3 GetHitDirectionFromKnockback(Vector3 knockbackDirection) => -knockbackDirection;

    /// <summary>
    /// Old weapons and their hitboxes go before new ones come, so AllHitboxes holds no hitbox of a
    /// destroyed weapon; those of hands and feet stay. A null stance just disarms.
    /// </summary>
    public void EquipStance(CombatStance? newStance)
    {
        foreach (SceneObject weapon in _currentWeaponInstances)
        {
            weapon.Destroy();
        }

        foreach (Hitbox hitbox in _currentWeaponHitboxes)
        {
            AllHitboxes.Remove(hitbox);
        }

        _currentWeaponInstances.Clear();
        _currentWeaponHitboxes.Clear();
        if (newStance == null || _animationPlayer == null)
        {
            return;
        }

        foreach (WeaponConfig config in newStance.Weapons)
        {
            if (config.WeaponPrefab == null)
            {
                continue;
            }

            SceneObject weapon = World.Copy(config.WeaponPrefab, _animationPlayer.SocketOf(config.WeaponSpawnBone).Transform, Vector3.Zero, Quaternion.Identity);
            // The offsets are relative to the bone's socket, so they are set once the copy hangs
            // there.
            weapon.Transform.LocalPosition = config.WeaponPositionOffset;
            weapon.Transform.LocalAngles = config.WeaponRotationOffset;
            _currentWeaponInstances.Add(weapon);
            if (weapon.Get<Hitbox>() is { } hitbox)
            {
                _currentWeaponHitboxes.Add(hitbox);
                AllHitboxes.Add(hitbox);
            }
        }
    }

    protected override void OnWake()
    {
        _animationPlayer = Get<ClipPlayer>();
        _characterController = Get<CharacterBody>();
        _cachedPlayerStats = Get<PlayerStats>();
        _cachedHitEffectProvider = Get<IHitEffectProvider>();
        _isPlayer = this is PlayerCombat;
        // Body has to exist before anything can start or end an attack, since both Begin and
        // EndAttack call it.
        Body = FighterBody.Of(Object);
        Body.StateChanged += OnBodyChanged;
        if (_animationPlayer != null)
        {
            _animationPlayer.Carrier = way => _characterController?.Move(way);
            AddHitbox(Bone.RightHand, HitboxId.RightHand);
            AddHitbox(Bone.LeftHand, HitboxId.LeftHand);
            AddHitbox(Bone.RightFoot, HitboxId.RightFoot);
            AddHitbox(Bone.LeftFoot, HitboxId.LeftFoot);
        }
    }

    /// <summary>
    /// Equips the authored stance, which never went through the property's setter. This needs the
    /// animation player found in OnWake, as weapons hang on its sockets.
    /// </summary>
    protected override void OnStart() => EquipStance(_currentStance);

    protected override void OnFrame()
    {
        FollowClip();
        FollowMiss();
        PlaceSign();
    }

    protected override void OnLateFrame() => FollowSwing();

    protected override void OnDisable()
    {
        Host.Blueprint.Drawing -= Draw;
        EndSwish();
        // The chain ends without its callback, so whoever waited for it hears nothing when the
        // fighter is disabled.
        InterruptAttack();
    }

    protected override void OnDestroy() => DropThings();

    protected virtual void QueueNextAttack()
    {
        if (_currentAttack != null && (_currentTarget == null || !IsTargetDeadOrKnockedDown(_currentTarget)))
        {
            // If the running attack has no follow-up, what was queued before stays queued.
            // TakeAttacks picks the result up while it waits.
            _nextAttack = _currentAttack.GetFollowUpByTiming(ComboTiming.Any) ?? _nextAttack;
        }
    }

    protected virtual void OnAttackCompleted() { }

    protected virtual void OnAttackSwing(Attack attack) { }

    protected virtual float DamageMultiplierFor(Attack? attack) => attack?.DamageMultiplier ?? 1f;

    /// <summary>
    /// The fighter's PlayerStats decide if there are any; BaseAttackDamage serves only those
    /// without.
    /// </summary>
    protected virtual float CalculateBaseDamage() => _cachedPlayerStats?.BaseDamage ?? BaseAttackDamage;

    /// <summary>From now on the clip's own way carries the body, until the clip gives way to another.</summary>
    internal void CarryBy(ClipState? state)
    {
        _carried = state;
        // Applied right away, so the clip moves the body from this call on and not only from the
        // next frame.
        FollowClip();
    }

    /// <summary>Where the clip that now carries the body will have taken it after some seconds.</summary>
    internal Vector3 WayWithin(float seconds)
    {
        // Nothing is foretold once the clip has given way, has no length or no time is asked for.
        if (_carried is not { IsCurrent: true, Clip: { Length: > 0f } clip } || seconds <= 0f)
        {
            return Vector3.Zero;
        }

        double from = _carried.NormalizedTime;
        // Seconds become a share of the clip: half a second at speed 2 in a clip of 2 seconds is
        // 0.5 of it. The move is in the clip's own space, hence the turn by the body's rotation,
        // and it counts only as far as the layer weighs.
        Vector3 way = clip.Move(from, from + (seconds * _carried.Speed / clip.Length), false).Move;
        return Vector3.Transform(way, Transform.Rotation) * _carried.Layer.Weight;
    }

    private protected void FollowClip()
    {
        if (_animationPlayer != null)
        {
            // A clip that has been replaced or has run out lets go of the body; from then on
            // MovesBody is false until CarryBy is called again.
            if (_carried is { IsCurrent: false } or { HasEnded: true })
            {
                _carried = null;
            }

            _animationPlayer.MovesBody = _carried != null;
        }
    }

    private void AddHitbox(Bone bone, HitboxId identity)
    {
        SceneObject socket = _animationPlayer!.SocketOf(bone);
        // A hitbox already on the bone is used as it is, so a bone does not get a second one.
        Hitbox hitbox = socket.Get<Hitbox>() ?? socket.Add<Hitbox>();
        hitbox.Identity = identity;
        AllHitboxes.Add(hitbox);
    }

    private void OnBodyChanged(FighterState before, FighterState now)
    {
        // Leaving the attacking state from outside, as when he is hit, breaks the chain off. A
        // finisher is exempt and goes on.
        if (before == FighterState.Attacking && IsInCombo && !IsFinisherActive)
        {
            InterruptAttack();
        }
    }

    private void Begin(Attack attack, Transform? target, float fade, float force)
    {
        // If the body refuses, the caller is told at once. The field is emptied first, so a
        // callback that starts a new attack can store its own without losing it.
        if (!Body.Begin(FighterState.Attacking))
        {
            Action? told = _onSequenceComplete;
            _onSequenceComplete = null;
            told?.Invoke();
            return;
        }

        _currentAttack = attack;
        // Has to be filled before the routine starts, as that is the first thing it reads.
        _opening = (attack, target, fade, force);
        (_attacking ??= new RepeatedRoutine(this, TakeAttacks)).Start();
    }

    private void EndAttack()
    {
        HideSign();
        EndCinematicAttack();
        // IsInCombo falls before Body.End below; otherwise the change of state would lead
        // OnBodyChanged back into InterruptAttack.
        IsInCombo = _hasJustLanded = false;
        _currentAttack = _nextAttack = null;
        _onSequenceComplete = null;
        StopMoving();
        _lingering?.Stop();
        _isLingering = false;
        _attacking?.Stop();
        Body.End(FighterState.Attacking);
    }

    /// <summary>One attack after the other, as long as each asks for a next one.</summary>
    private IEnumerable TakeAttacks()
    {
        // Each pass is one attack. Only a queued, different attack leads to another pass; every
        // other way out ends the chain.
        for ((Attack attack, Transform? target, float fade, float force) = _opening; ;)
        {
            AttackSequence++;
            _currentTarget = target;
            IsInCombo = true;
            _lingering?.Stop();
            _isLingering = false;
            // Each attack of a chain starts with an empty list, so one already struck can be
            // struck again by the next.
            _hitEnemiesThisAttack.Clear();
            StopMoving();
            target = _currentTarget = ValidateAndGetTarget(target);
            // A finisher replaces the whole course below and ends the chain, so nothing can be
            // queued behind it. Without a target it is played on the fighter himself.
            if (attack.IsFinisherAttack)
            {
                yield return PlayFinisher(attack, target ?? Transform);
                FinishAttackState();
                yield break;
            }

            BeginCinematicAttack(attack, target);
            bool isOnLying = attack == _currentStance?.KnockDownAttack;
            // Only lunges and the stance's attack on somebody lying run up first, and only if
            // RunUp gives a run. The loop gives up after LongestRunUp, so a target that keeps away
            // cannot hold the attack back forever.
            if ((attack.IsLungeAttack || isOnLying) && target != null && RunUp(attack, target, out float leap) is { } run)
            {
                for (float elapsed = 0f; elapsed < LongestRunUp && StillRunsUp(run, target, leap); elapsed += Time.FrameTime)
                {
                    yield return null;
                }
            }

            // Without a clip there is nothing to time hits by, so the chain ends and the caller is
            // told.
            if (PlayAttack(attack, fade) is not { } state)
            {
                FinishAttackState();
                yield break;
            }

            ExecuteAttackMovement(attack, state, target, force);
            // The sign is for attacks by others on a player. An attack that begins with
            // _hasJustLanded set goes without it, and the flag is used up just below.
            if (!_isPlayer && !_hasJustLanded && target?.Object.Get<PlayerCombat>() != null)
            {
                ShowSign();
            }

            _hasJustLanded = false;
            // Taken after the run-up, so the time spent running does not shorten the waits below.
            double start = Time.Now + StepInTime;
            // An attack of several hits reports each swing from CallOf instead, at the moment of
            // that hit.
            if (!attack.HasSeveralHits)
            {
                OnAttackSwing(attack);
            }

            // A follow-up begins where the clip lets go, at the latest where the attack would end.
            float end = attack.MinAnimationDuration > 0f ? attack.MinAnimationDuration : _isPlayer ? PlayerInputWait : OthersInputWait;
            // With an end of 0.5, a cancel mark at 0.6 and speed 1.5, a queued attack may begin
            // after 0.4 seconds. A mark that lies later than the end has no effect.
            float earliest = MathF.Min(end, (state.Clip?.TimeOf("cancel") ?? end) / attack.Speed);
            while (Time.Now - start < end && (_nextAttack == null || Time.Now - start < earliest))
            {
                if (_isPlayer)
                {
                    // A player's target may die or vanish during the wait; choosing anew gives the
                    // follow-up somebody to strike. Others keep whom they chose.
                    _currentTarget = ValidateAndGetTarget(_currentTarget);
                }

                yield return null;
            }

            if (_nextAttack is { } next && next != attack)
            {
                _nextAttack = null;
                // The attack must change here, because hits and further follow-ups are read from
                // _currentAttack.
                _currentAttack = next;
                (attack, target, fade, force) = (next, _currentTarget, ComboFade, -1f);
                continue;
            }

            // The same once more waits for its end, like a new one.
            if (_nextAttack == null || _nextAttack == attack)
            {
                float length = (attack.MinAnimationDuration > 0f ? attack.MinAnimationDuration : state.Clip?.Length ?? 0f) / attack.Speed;
                // The rest lasts until both the clip and the last hit are over. A clip of 1.2
                // seconds at speed 1.5 takes 0.8; with the last hit at 0.9, which is 0.6 in play,
                // and 0.15 already gone, 0.65 remain.
                float rest = MathF.Max(LastHitTime(attack) / attack.Speed, length) - (float)(Time.Now - start);
                if (rest > 0f)
                {
                    yield return _restOfAttack.For(rest);
                }
            }

            FinishAttackState();
            yield break;
        }
    }

    /// <summary>
    /// Takes the first event of the list, not the earliest, so the list has to begin with the
    /// earliest one.
    /// </summary>
    private static float FirstHitTime(Attack attack) => attack.HasSeveralHits ? attack.MultipleHits[0].HitTime : attack.hitEventTime;

    private static float LastHitTime(Attack attack)
    {
        if (!attack.HasSeveralHits)
        {
            return attack.hitEventTime;
        }

        // Looks through all the hits, so their order in the list does not matter here.
        float last = 0f;
        foreach (MultipleHitEvent hit in attack.MultipleHits)
        {
            last = MathF.Max(last, hit.HitTime);
        }

        return last;
    }

    /// <summary>What a blow of several does when its moment comes; made once for each.</summary>
    private Action CallOf(Attack attack, MultipleHitEvent hit)
    {
        // The action keeps the attack it was first made with, so a hit event must belong to one
        // attack only.
        if (!_calls.TryGetValue(hit, out Action? call))
        {
            _calls.Add(hit, call = () =>
            {
                OnAttackSwing(attack);
                Hit(hit.ActiveHitboxes);
            });
        }

        return call;
    }

    private ClipState? PlayAttack(Attack attack, float fade)
    {
        if (_animationPlayer == null || attack.Animation?.Motion is not MotionClip clip)
        {
            Log.Error($"[{Name}] Attack '{attack.Key}' has no Animation clip assigned!");
            return null;
        }

        ClipState state = _animationPlayer.Play(clip, fade, fromStart: true);
        // The speed is set before the swings are added, because AddSwing uses it to work out how
        // far ahead of contact the sound comes.
        state.Speed = attack.Speed;
        // A state may still hold the events of an earlier play, which would strike a second time.
        state.Events.Clear();
        _hitState = state;
        CarryBy(state);
        if (attack.HasSeveralHits)
        {
            foreach (MultipleHitEvent hit in attack.MultipleHits)
            {
                AddSwing(state, ShareOf(hit.HitTime, clip.Length));
                state.Events.Add(ShareOf(hit.HitTime, clip.Length), CallOf(attack, hit));
            }
        }
        else if (attack.hitEventTime <= 0f)
        {
            // A hit time of zero or less means contact at once, so nothing is hung on the clip and
            // no swing is heard before it.
            Hit();
        }
        else
        {
            // A clip without length gives no share to reckon with, so its middle is taken.
            AddSwing(state, clip.Length > 0f ? attack.hitEventTime / clip.Length : 0.5f);
            state.Events.Add(clip.Length > 0f ? attack.hitEventTime / clip.Length : 0.5f, _hit ??= Hit);
        }

        return state;
    }

    /// <summary>A time beyond the clip that lies between 0 and 1 was meant as a share of it.</summary>
    private static float ShareOf(float time, float length)
    {
        if (length <= 0f)
        {
            return 0.5f;
        }

        float share = time / length;
        // In a clip of 0.5 seconds a time of 0.25 gives 0.5. A time of 0.7 would give 1.4, so 0.7
        // itself is taken as the share; a time of 1.5 is neither and falls on the clip's end.
        return share <= 1f ? share : time is >= 0f and <= 1f ? time : 1f;
    }
}
