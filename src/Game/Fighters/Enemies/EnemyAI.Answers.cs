using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What he does about somebody who always strikes the same way: his arms are up, he has enough of it, and he sees it coming.</content>
public partial class EnemyAI
{
    /// <summary>A pause between quick blows after which he counts anew, and how long none of them stops him once he has enough.</summary>
    private const double CountsFor = 1.3, FedUpFor = 1.3;

    private const float AnswerChanceOnceFree = 0.8f, MostSeenChance = 0.95f;

    /// <summary>What goes through his raised arms, and how long he sways from it.</summary>
    private const float PiercedShare = 0.5f, PiercedSwaySeconds = 1.1f;

    /// <summary>Somebody caught while he strikes or is dazed is hurt more, but less for each level he has outgrown the gang.</summary>
    private const float CaughtStrikingFactor = 1.6f, CaughtDazedFactor = 2.5f, LessForEachLevel = 0.05f;
    private const float CaughtSeconds = 1.3f, CaughtInStorySeconds = 0.5f;

    /// <summary>After so many special openers in a row the next one is caught, but by those who learn so slowly.</summary>
    private const int SpecialsToKnow = 2;
    private const float SlowToLearn = 0.2f;

    /// <summary>How long he remembers special openers, how soon before one touches he steps aside, and how long it may take to come.</summary>
    private const double RemembersSpecial = 20.0;
    private const float StepsAsideBefore = 0.2f, LongestOpener = 2f;

    /// <summary>So long after the last blow against the player an answer comes at the earliest.</summary>
    private const float BeforeAnswer = 0.9f;

    /// <summary>After so many seconds in which nobody could strike, nothing stops whoever is on his way: the last one standing is no punching bag.</summary>
    private const double LongestHelpless = 3.0;

    private int _quickBlows;
    private double _lastQuickAt = -999.0;
    private double _fedUpUntil = -999.0;
    private bool _strikesBack;
    private bool _isAnswering, _hasCaughtHim;
    private int _specialsSeen;
    private double _lastSpecialAt = -999.0;
    private RepeatedRoutine? _steppingAside;

    /// <summary>Whether he fights in earnest and like everybody, neither a leader nor a teacher nor a friend.</summary>
    public virtual bool IsOrdinary => _archetype != null && !IsInDuel && Lesson == FightLesson.None;

    private protected override bool IsFair => IsOrdinary;

    /// <summary>Whoever strikes at the same time has no arm left for himself, and whoever was caught has none at all.</summary>
    private protected override float FactorAgainst(IDamageable receiver) =>
        IsOrdinary && receiver is PlayerStats player ? (player.IsStriking ? CaughtStrikingFactor : _hasCaughtHim && player.IsStunned && !IsInStory ? CaughtDazedFactor : 1f) / (1f + LessForEachLevel * LevelsBelow(player)) : 1f;

    /// <summary>By how many levels the player has outgrown his gang.</summary>
    public int LevelsBelow(PlayerStats player) => IsOrdinary && _manner is { level: > 0 and var level } ? Math.Max(0, player.CurrentLevel - level) : 0;

    private bool IsSpecial(in HitData hit) =>
        hit.Kind == BlowKind.Special || (hit.Kind == BlowKind.SpecialAgain && _archetype is { Type: ArchetypeType.Tank or ArchetypeType.ShieldBearer });

    /// <summary>
    /// Has seen the player's string of blows twice, and knows what comes: he catches the second blow of the third and strikes back.
    /// Nothing else about him changes, so whoever varies his blows never notices.
    /// </summary>
    private bool CatchesKnownString(Transform? attacker)
    {
        if (attacker == null || Player is not { } player || attacker != player.Transform || Lesson != FightLesson.None || IsInDuel || IsOpen || IsBusyAttacking
            || Body.State is not (FighterState.Free or FighterState.Hit or FighterState.Guarding) || !(player.IsKnownTo(_presentSince) || KnowsSpecials(player)))
        {
            return false;
        }

        FaceTarget(attacker);
        _effects.Spawn("ParryEffect", Transform.Position + Vector3.UnitY * 1.2f + Transform.Forward * 0.5f, Quaternion.Identity, _audio);
        if (IsOrdinary && player.IsKnownTo(_presentSince))
        {
            // A leader's answer is hard enough for somebody who has his hands free, and so is one to nothing but slow blows.
            attacker.Object.Get<IDamageable>()?.ApplyStun(IsInStory ? CaughtInStorySeconds : CaughtSeconds);
        }

        StrikeBack(attacker);
        Body.End(FighterState.Hit);
        Body.End(FighterState.Guarding);
        _hasCaughtHim = true;
        GoAndAnswer();
        OnStringKnown();
        if (IsOrdinary)
        {
            player.TellCaught();
        }

        return true;
    }

    /// <summary>Nothing but the special button: only those whom nothing else moves still fall for it.</summary>
    private bool KnowsSpecials(PlayerCombat player) => player.SpecialsInARow > SpecialsToKnow && _archetype is { LearnsSpecialChance: > SlowToLearn };

    /// <summary>He has just caught a string that he knew.</summary>
    private protected virtual void OnStringKnown() { }

    /// <summary>How much of a blow he feels.</summary>
    private float ShareOf(in HitData hit)
    {
        if (!IsOrdinary || Body.IsDown || Body.State == FighterState.Paired)
        {
            return 1f;
        }

        EnemyArchetype type = _archetype!;
        float share = IsSpecial(hit) ? type.SpecialShare : 1f;
        if (IsOpen)
        {
            return share * type.SwayingShare;
        }

        if (hit.BreaksGuard)
        {
            return 1f;
        }

        if (hit.ThrowsAttacker && CurrentState == State.Attacking)
        {
            return type.SpecialShare;
        }

        if (hit.Kind == BlowKind.Other || IsSpecial(hit))
        {
            return share;
        }

        return type.LoadingShare > 0f && IsLoading ? type.LoadingShare : IsBefore(hit.Attacker) ? type.QuickShare : 1f;
    }

    private bool IsBefore(Transform? attacker) => attacker != null && Maths.Angle(Maths.Level(Transform.Forward), Maths.Level(attacker.Position - Transform.Position)) < 90f;

    /// <summary>The last moment before a blow of the player touches.</summary>
    /// <returns>Whether it goes through his guard.</returns>
    private bool AnswerInTime(ref HitData hit)
    {
        if (!IsOrdinary || hit.Kind == BlowKind.Other || Body.IsDown || Body.State == FighterState.Paired || hit.Attacker is not { } attacker)
        {
            return false;
        }

        if (IsSpecial(hit) || (hit.BreaksGuard && Body.State == FighterState.Guarding))
        {
            bool isPierced = Body.State == FighterState.Guarding && Time.Now >= _fedUpUntil;
            if (isPierced)
            {
                _strikesBack = false;
                Body.End(FighterState.Guarding);
                hit.DamageAmount *= PiercedShare;
            }

            return isPierced;
        }

        if (IsOpen)
        {
            return false;
        }

        _quickBlows = Time.Now - _lastQuickAt > CountsFor ? 1 : _quickBlows + 1;
        _lastQuickAt = Time.Now;
        if (!hit.BreaksGuard && _quickBlows > Patience && Body.State is FighterState.Free or FighterState.Hit && !IsBusyAttacking && Time.Now >= _fedUpUntil)
        {
            HaveEnough(attacker);
        }

        return false;
    }

    /// <summary>Arms up, a step aside, or simply back at him; the first two only put it off.</summary>
    private void HaveEnough(Transform attacker)
    {
        _quickBlows = 0;
        float roll = Host.Chance.Value;
        if (roll >= _archetype!.FedUpGuardChance + _archetype.FedUpDodgeChance)
        {
            StrikeBack(attacker);
            Body.End(FighterState.Hit);
            GoAndAnswer();
            return;
        }

        _strikesBack = true;
        Body.End(FighterState.Hit);
        if (roll < _archetype.FedUpGuardChance)
        {
            Block(attacker);
        }
        else
        {
            Evade(attacker, Transform.Position - attacker.Position, DodgeWay, attacker);
        }
    }

    /// <summary>His turn out of turn, unless two are at it already.</summary>
    private void StrikeBack(Transform attacker)
    {
        RetargetToAttacker(attacker, true);
        if (_enemies.RequestAnswer(this) != true)
        {
            return;
        }

        (_isAnswering, _fedUpUntil) = (true, Time.Now + FedUpFor);
        ChooseAttack();
        _afterDefence = State.Approaching;
    }

    /// <summary>Whoever stood free anyway sets out at once.</summary>
    private void GoAndAnswer()
    {
        if (_afterDefence is { } next && Body.IsFree)
        {
            _afterDefence = null;
            IsCountering = true;
            TransitionToEnemyState(next);
            IsCountering = false;
        }
    }

    private void AnswerOnceFree(FighterState before)
    {
        if (before == FighterState.Hit && _afterDefence == null && IsOrdinary && IsInCombat && Patience <= _quickBlows && Time.Now - _lastQuickAt < CountsFor
            && _players.PlayerTransform is { } player && Host.Chance.Happens(AnswerChanceOnceFree))
        {
            _quickBlows = 0;
            StrikeBack(player);
        }
    }

    /// <summary>A blow that he has begun comes, and nobody who taps him keeps him from an answer.</summary>
    private bool HoldsOut(in HitData hit)
    {
        if (IsOpen)
        {
            return false;
        }

        if (HasAttackToken && IsOrdinary && _enemies.QuietAround(this) > LongestHelpless)
        {
            return true;
        }

        if (IsReady(hit.Attacker))
        {
            return true;
        }

        if (IsSpecial(hit))
        {
            return false;
        }

        bool isFriends = IsFriends(hit);
        if (hit.Kind == BlowKind.Other && !isFriends)
        {
            return IsLoading && hit.Power < (Difficulty?.enemyAttackArmorBreakPower ?? HitPower.Strong);
        }

        return Time.Now < _fedUpUntil || (IsLoading && (_archetype!.IsStubborn || _isAnswering || isFriends));
    }

    private static bool IsFriends(in HitData hit) => hit.Attacker?.Object.Tag == "Ally";

    /// <summary>His blow is on its way, and what the player does now he has seen often enough.</summary>
    private bool IsReady(Transform? attacker) => IsLoading && !IsInStory && attacker != null && Player is { } player && attacker == player.Transform && player.IsKnownTo(_presentSince);

    /// <summary>The player opens with his special button, which takes its time.</summary>
    private bool SeesThrough(Transform attacker)
    {
        if (IsBusyAttacking || !Body.IsFree || Player is not { } player)
        {
            return false;
        }

        _specialsSeen = Time.Now - _lastSpecialAt > RemembersSpecial ? 0 : _specialsSeen;
        _lastSpecialAt = Time.Now;
        int seen = Math.Max(_specialsSeen++, player.SpecialsInARow - 1);
        if (!Host.Chance.Happens(MathF.Min(MostSeenChance, _archetype!.SeesSpecialChance + _archetype.LearnsSpecialChance * seen)))
        {
            return false;
        }

        (_steppingAside ??= new RepeatedRoutine(this, StepAsideInTime)).Start();
        return true;
    }

    private IEnumerable StepAsideInTime()
    {
        for (float elapsed = 0f; elapsed < LongestOpener && Player is { IsInCombo: true } player; elapsed += Time.FrameTime)
        {
            if (player.SecondsToTouch is > 0f and < StepsAsideBefore)
            {
                if (Body.IsFree && !IsBusyAttacking)
                {
                    _strikesBack = true;
                    Evade(player.Transform, Transform.Position - player.Transform.Position, DodgeWay, player.Transform);
                }

                yield break;
            }

            yield return null;
        }
    }
}
