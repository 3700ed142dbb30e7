using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// What comes first in somebody's house, even in a fight: whoever it happens to stops, does it, and goes on. Calls: when=start for
/// the first time, and after that when=again.
/// </summary>
public sealed class HouseRule : StepPart
{
    private const float FightWithin = 25f;

    /// <summary>The share of that time after which he rests.</summary>
    private const float RestsAfter = 0.35f;

    /// <summary>When it holds.</summary>
    public HouseRuleMoment moment;

    /// <summary>How often it happens by itself, or how long the player has to stand here.</summary>
    public float every = 9f;

    /// <summary>Seconds until it can happen again.</summary>
    public float again;
    public float within = 1.2f;

    /// <summary>How long it takes, what they do meanwhile, and whether nobody may hit them then.</summary>
    public float seconds = 3f;
    public ClipTransition? does;
    public bool isSpared;

    /// <summary>Whether nobody strikes those who lie on the floor, because all here are friends in the end.</summary>
    public bool sparesFallen;

    /// <summary>What the player does there himself, for as long as nobody strikes him and he doesn't move.</summary>
    public ClipTransition? rests;

    /// <summary>Whether a strong blow counts only for whoever stands <see cref="within"/> of this place, and what is heard there.</summary>
    public bool isHere;
    public string sound = "";

    /// <summary>What the player gets for it, as a share of his health.</summary>
    public float heals;

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private PlayerCombat? _fists;
    private PlayerGuard? _guard;
    private float _since;
    private double _nextAt;
    private bool _isResting, _hasMoved;

    /// <summary>How often it has happened.</summary>
    public int Times { get; private set; }

    protected override void OnFrame()
    {
        base.OnFrame();
        Listen(Player?.Get<PlayerCombat>());
        if (!_fights.IsCombatModeEnabled || _fights.IsInCombatIntro || !IsPlayerWithin(FightWithin))
        {
            (_since, _hasMoved) = (0f, false);
            Rest(false);
            return;
        }

        // Whoever only waits for the first blow hasn't come here to rest.
        bool isStill = IsStill;
        _hasMoved |= !isStill;

        if (sparesFallen)
        {
            IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
            for (int i = 0; i < enemies.Count; i++)
            {
                enemies[i].IsSparedOnFloor = true;
            }
        }

        bool counts = moment == HouseRuleMoment.NowAndThen || (moment == HouseRuleMoment.PlayerStandsHere && IsPlayerWithin(within) && (rests == null || (isStill && _hasMoved)));
        _since = counts ? _since + Time.FrameTime : 0f;
        if (rests != null)
        {
            Rest(counts && _since >= every * RestsAfter);
        }

        if (counts && _since >= every && Time.Now >= _nextAt)
        {
            (_since, _nextAt) = (0f, Time.Now + again);
            Hold(moment == HouseRuleMoment.NowAndThen ? Next() : null);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Rest(false);
        Listen(null);
    }

    private bool IsStill => Player is { Input: { } input } && input.move == Vector2.Zero && input is { fire: false, specialAttack: false, guard: false, dodge: false } && _fists is { Body.IsFree: true };

    private void Rest(bool rest)
    {
        if (rest == _isResting || Player?.Animator?.Playback is not { } body)
        {
            return;
        }

        _isResting = rest;
        if (rest)
        {
            Player.Transform.Rotation = Transform.Rotation;
            body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.All;
            body.Play(rests, layer: ClipPlayer.StoryLayer);
        }
        else
        {
            body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.12f);
        }
    }

    private void Listen(PlayerCombat? fists)
    {
        if (fists == _fists)
        {
            return;
        }

        if (_fists.IsAlive())
        {
            _fists.OnHitContactConfirmed -= Notice;
        }

        if (_guard.IsAlive())
        {
            _guard.GuardedHit -= Return;
        }

        (_fists, _guard) = (fists, fists?.Get<PlayerGuard>());
        if (fists != null)
        {
            fists.OnHitContactConfirmed += Notice;
        }

        if (_guard != null)
        {
            _guard.GuardedHit += Return;
        }
    }

    private void Return(HitData blow)
    {
        if (moment == HouseRuleMoment.BlowGuarded && Time.Now >= _nextAt && blow.Attacker?.Object.GetAbove<EnemyAI>() is { HasTruce: false } attacker)
        {
            _nextAt = Time.Now + again;
            Hold(attacker);
        }
    }

    private void Notice(HitContactData blow)
    {
        if (moment == HouseRuleMoment.StrongBlow && blow.Power == HitPower.Strong && Time.Now >= _nextAt && blow.TargetTransform.Object.GetAbove<EnemyAI>() is { HasTruce: false } victim
            && (!isHere || Vector3.Distance(victim.Transform.Position, Transform.Position) < within))
        {
            _nextAt = Time.Now + again;
            Hold(victim);
        }
    }

    /// <summary>Whoever has waited longest for it is as good as anybody.</summary>
    private EnemyAI? Next()
    {
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[(Times + i) % enemies.Count] is { HasTruce: false, CurrentHealth: > 0 } next && next.CanPerformCombatActions())
            {
                return next;
            }
        }

        return null;
    }

    /// <param name="whose">Nobody for all of them.</param>
    private void Hold(EnemyAI? whose)
    {
        if (whose != null)
        {
            whose.KeepTruce(does?.Clip, seconds, isSpared);
        }
        else if (moment != HouseRuleMoment.NowAndThen)
        {
            foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
            {
                enemy.KeepTruce(does?.Clip, seconds, isSpared);
            }
        }
        else
        {
            return;
        }

        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, Transform.Position);
        }

        if (heals > 0f && Player?.Get<PlayerStats>() is { } stats)
        {
            stats.Heal(stats.MaxHealth * heals, false);
        }

        SayEachOnce(Times++ == 0 ? "start" : "again");
    }
}

/// <summary>When somebody's house rule holds.</summary>
public enum HouseRuleMoment
{
    /// <summary>For one of them after the other.</summary>
    NowAndThen = 0,

    /// <summary>For whoever has taken one.</summary>
    StrongBlow = 1,

    /// <summary>For all of them.</summary>
    PlayerStandsHere = 2,

    /// <summary>For whoever has struck the player's guard.</summary>
    BlowGuarded = 3,
}
