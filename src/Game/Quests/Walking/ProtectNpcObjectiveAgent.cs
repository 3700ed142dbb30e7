using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// Somebody who has to get somewhere. He sets out when the player has come, walks by himself and can't fight; blows hold him
/// up, and when he falls his quest has failed.
/// </summary>
public sealed class ProtectNpcObjectiveAgent : BaseCharacterAI, IFighter, IQuestThing
{
    private const float SetsOutWithin = 6f, Arrived = 0.7f, GroundSearch = 2f;

    /// <summary>So much faster he goes when the player is so many metres ahead of him.</summary>
    private const float Hurries = 2.3f, LeftBehind = 3f;

    /// <summary>So near somebody is at his heels, and so far off he has room again.</summary>
    private const float Heels = 2.2f, HasRoomFrom = 3.4f;

    /// <summary>Whoever is to be protected waits when nobody is so near any more: he doesn't arrive by himself.</summary>
    private const float AccompaniedWithinMetres = 20f, ThreatensWithinMetres = 12f;

    public float walkSpeed = 1.6f;
    public float hitSlowMultiplier = 0.5f;
    public float hitSlowDuration = 1f;

    /// <summary>He takes at least as much as the player, since opponents grow with him.</summary>
    public float maxHealth = 100f;

    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private EscortObjectiveTracker _objectiveTracker = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private Sight _sight = null!;

    private QuestStep? _step;
    private Vector3 _destination;
    private double _slowedUntil;
    private bool _isOnWay;
    private bool _isInDanger;
    private bool _isPressed;

    public string NpcId => Step.Spawn.person;

    public string DisplayName => _talks.NameOf(NpcId);

    /// <summary>There, or on the ground: nothing happens to him any more.</summary>
    [NotAuthored] public bool IsFinished { get; private set; }

    public bool IsSlowed => Time.Now < _slowedUntil;

    /// <summary>What is left of his health, from 0 to 1.</summary>
    public float Health => Maths.Clamp01(CurrentHealth / MathF.Max(1f, maxHealth));

    public bool MayLeave => !_isOnWay && !IsDead && !_sight.Sees(Transform.Position);

    HitReactions? IFighter.Reactions => reactions;

    bool IFighter.IsUntouchable => !_isInDanger;

    private QuestStep Step => _step ??= new QuestStep(Host);

    public void Bind(QuestStep step)
    {
        _step = step;
        if (GetBelow<PersonFigure>(true) is { } figure && Host.Services.Resolve<Talks>()?.People.GetValueOrDefault(NpcId) is { Body.Length: > 0 } person)
        {
            figure.Person = person.Body;
        }
    }

    /// <summary>Walks there; where no way leads, he stays and says so in the log.</summary>
    public void SetDestination(Vector3 targetPosition)
    {
        if (!Host.Navigation.Nearest(targetPosition, GroundSearch, out _destination))
        {
            Log.Warning($"[ProtectNpcObjectiveAgent] '{NpcId}' can't get to {targetPosition}.");
            return;
        }

        _isOnWay = true;
        Step.BelongToTown(Object);
        if (_isInDanger = Step is { Progress.type: ObjectiveType.ProtectNPC })
        {
            maxHealth = MathF.Max(maxHealth, _players.GetComponent<PlayerStats>()?.MaxHealth ?? 0f);
            CurrentHealth = (int)maxHealth;
            healthBar?.SetMaxHealth(CurrentHealth);
            healthBar?.ShowHealthBar();
            _enemies.RegisterAlly(this);

            // Whoever fights for somebody reads whom he brings where.
            _quests.FollowMeanwhile(Step.QuestId);
        }
    }

    public override Transform? GetCurrentTarget() => null;

    public override void OnCombatAction(CombatAction action)
    {
    }

    /// <summary>Friends' blows don't meet him.</summary>
    public override bool TakeDamage(HitData hit) =>
        hit is { DamageAmount: > 0f } && hit.Attacker?.Object is var attacker && attacker?.Get<PlayerCombat>() == null && attacker?.Get<AllyAI>() == null && Body.Take(hit);

    public override void TakeHit(HitData hit)
    {
        FlashWhite();
        Body.Reel(hit);
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
    }

    public void ApplyStun(float duration)
    {
    }

    public void ReleaseStun()
    {
    }

    bool IFighter.Suffer(float damage)
    {
        CurrentHealth = Math.Max(0, CurrentHealth - (int)damage);
        healthBar?.UpdateHealth(CurrentHealth);
        _slowedUntil = Time.Now + hitSlowDuration;
        return CurrentHealth > 0;
    }

    void IFighter.Die(HitData hit)
    {
        End();
        _audio.PlaySFXAtPosition("Hurt", Transform.Position);

        // One sees him fall; once he lies there the quest is lost.
        Host.Routines.After(this, Body.Die(hit), () => _objectiveTracker.OnEscortFailed(NpcId));
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        _quests.OnProgressReset += Object.Destroy;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _quests.OnProgressReset -= Object.Destroy;
        _enemies.UnregisterAlly(this);
    }

    protected override void OnStart()
    {
        base.OnStart();
        Gaits = GaitsOf("idle", "walk", "run");
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isOnWay)
        {
            Walk();
        }
        else if (!IsFinished && IsItsTurn && _players.PlayerTransform is { } player && Vector3.Distance(player.Position, Transform.Position) < SetsOutWithin
            && _places.Find(Step.Spawn.protectNpcDestination) is { } goal)
        {
            SetDestination(goal.Position);
            IsFinished = !_isOnWay;
        }
    }

    private protected override void OnDefended(FighterState by, Transform? attacker)
    {
    }

    private bool IsItsTurn => !_game.IsLoading && _notices.Running == null && Step.IsOpen && _quests.MayBegin(Step.QuestId);

    /// <summary>Whoever is in danger walks as his quest wants it.</summary>
    private bool IsLeftBehind => !_isInDanger && _players.PlayerTransform is { } player
        && Maths.Level(_destination - player.Position).Length() + LeftBehind < Maths.Level(_destination - Transform.Position).Length();

    /// <summary>Whoever has somebody at his heels who is quicker goes quicker himself, until there is room between them again.</summary>
    private bool IsPressed
    {
        get
        {
            if (_isInDanger || _players.PlayerManager is not { } player)
            {
                return false;
            }

            Vector3 ahead = Maths.Level(Transform.Position - player.Transform.Position);
            _isPressed = ahead.Length() < (_isPressed ? HasRoomFrom : Heels) && player.Speed > walkSpeed && Vector3.Dot(ahead, player.Transform.Forward) > 0f;
            return _isPressed;
        }
    }

    /// <summary>Nobody is safe while somebody who came for him still stands near him.</summary>
    private bool IsThreatened
    {
        get
        {
            IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
            for (int i = 0; i < enemies.Count; i++)
            {
                if (enemies[i].CanPerformCombatActions() && Vector3.Distance(enemies[i].Transform.Position, Transform.Position) < ThreatensWithinMetres)
                {
                    return true;
                }
            }

            return false;
        }
    }

    private bool IsAccompanied => _players.PlayerTransform is { } player && Vector3.Distance(player.Position, Transform.Position) < AccompaniedWithinMetres;

    private protected override Vector3 GiveWay() => _isOnWay ? base.GiveWay() + OutOfLine() : base.GiveWay();

    private void Walk()
    {
        if (!Body.IsFree || _agent == null)
        {
            return;
        }

        if (Maths.Level(_destination - Transform.Position).Length() < Arrived)
        {
            if (_isInDanger && IsThreatened)
            {
                StandStill();
                return;
            }

            End();
            _objectiveTracker.OnEscortCompleted(NpcId);
            return;
        }

        if (_isInDanger && !IsAccompanied)
        {
            StandStill();
            return;
        }

        float speed = walkSpeed * (IsSlowed ? hitSlowMultiplier : IsLeftBehind || IsPressed ? Hurries : 1f);
        if (!_agent.HasPath || Vector3.DistanceSquared(_agent.Destination, _destination) > Arrived * Arrived)
        {
            // Also after he has gone round somebody.
            GoTo(_destination, speed);
        }

        _agent.Speed = speed;
        TurnTo(PlanarVelocity, 260f);
    }

    private void End()
    {
        (_isOnWay, _isInDanger, IsFinished) = (false, false, true);
        StandStill();
        healthBar?.HideHealthBar();
        _enemies.UnregisterAlly(this);
    }
}
