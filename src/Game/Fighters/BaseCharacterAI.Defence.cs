using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters;

/// <content>Hands up, a step aside, and breaking out when it is too much.</content>
public abstract partial class BaseCharacterAI
{
    /// <summary>A blow is answered only by somebody who has his attacker before him, this near.</summary>
    private const float ReactionMetres = 3f, FacingCosine = 0.5f, GuardDegrees = 100f;

    /// <summary>How he slips past somebody: so far beyond him, and for so long they don't bump into each other.</summary>
    private const float PastMetres = 1.2f, PastAside = 0.65f, PassingSeconds = 0.6f;
    private const float FlashSeconds = 0.06f, GlowsPerSecond = 5f;

    private protected const float DodgeWay = 1.5f;

    private static readonly Color s_glow = new(0.3f, 0.8f, 1.2f, 1f);

    private const float PoiseWindow = 1.2f;

    /// <summary>How near the opponent has to be for a corner to be one, how far a way out must be free, and how often he looks.</summary>
    private const float CornerReach = 2.6f, CornerProbe = 2.5f;
    private const double CornerInterval = 0.4, CornerPause = 4.0;

    /// <summary>Without it he never blocks.</summary>
    public ClipTransition? blockAnimation;
    public ClipTransition? blockHitAnimation;
    public ClipTransition? dodgeForward;
    public ClipTransition? dodgeBackward;
    public ClipTransition? dodgeLeft;
    public ClipTransition? dodgeRight;

    /// <summary>So many blows in a row from one attacker, and he may break out.</summary>
    public int poiseThreshold = 4;
    public float poiseBreakChance = 0.5f;

    /// <summary>Least seconds between two times that he breaks out.</summary>
    public float poiseBreakCooldown = 8f;
    public float escapeDodgeDistance = 2.5f;

    private readonly ChangingWait _reaction = new();
    private RepeatedRoutine? _answering;
    private RepeatedRoutine? _stepping;
    private Alarm? _guarding;
    private Alarm? _passing;
    private Alarm? _flash;
    private (Transform Attacker, float BlockChance, float DodgeChance) _question;
    private (Vector3 Way, float Seconds, Transform? CounterTarget) _sidestep;
    private Transform? _blocked;
    private SceneObject? _passed;
    private PersonFigure? _figure;
    private double _lastPoiseHitTime = -999.0;
    private double _lastPoiseBreakTime = -999.0;
    private Transform? _poiseAttacker;
    private int _poiseHits;
    private double _nextCornerTest;
    private bool _isGlowing;

    public static bool DecidePoiseBreak(int hits, int threshold, float sinceLastBreak, float cooldown, float chance, float roll) =>
        hits >= threshold && sinceLastBreak >= cooldown && roll < Maths.Clamp01(chance);

    /// <summary>The guard has held, or the step is done: the last moment to say what comes next.</summary>
    private protected abstract void OnDefended(FighterState by, Transform? attacker);

    /// <summary>Whether he steps past his attacker instead of away from him.</summary>
    private protected virtual bool SlipsPast => false;

    /// <summary>A blow is coming: after a moment he may guard or step aside, if he is still free to.</summary>
    private protected void AnswerBlow(Transform attacker, float blockChance, float dodgeChance)
    {
        // Whoever is still making up his mind answers the newest blow.
        _question = (attacker, blockChance, dodgeChance);
        if (_answering is not { IsRunning: true })
        {
            (_answering ??= new RepeatedRoutine(this, Answer)).Start();
        }
    }

    private IEnumerable Answer()
    {
        Vector2 time = Difficulty?.reactionTime ?? new Vector2(0.1f, 0.3f);
        yield return _reaction.For(Host.Chance.Between(time.X, time.Y));
        (Transform attacker, float blockChance, float dodgeChance) = _question;
        if (!attacker.IsHere() || !Body.IsFree)
        {
            yield break;
        }

        Vector3 way = Transform.Position - attacker.Position;
        if (way.Length() > ReactionMetres || Vector3.Dot(attacker.Forward, Maths.Normalize(way)) <= FacingCosine)
        {
            yield break;
        }

        float roll = Host.Chance.Value;
        if (roll < blockChance)
        {
            Block(attacker);
        }
        else if (roll < blockChance + dodgeChance)
        {
            Evade(attacker, way, DodgeWay, attacker);
        }
    }

    private protected void Block(Transform attacker)
    {
        if (blockAnimation?.Motion is { } clip && Body.Begin(FighterState.Guarding))
        {
            FaceTarget(attacker);
            Body.GuardHalfAngle = GuardDegrees;
            _animationPlayer?.Play(clip, 0.06f, fromStart: true);
            _blocked = attacker;
            (_guarding ??= new Alarm(this, () => EndDefence(FighterState.Guarding, _blocked))).Set(blockAnimation.Length);
        }
    }

    /// <param name="counterTarget">Whom he may strike right afterwards.</param>
    private protected void Dodge(Vector3 way, float distance, Transform? counterTarget)
    {
        way = Maths.Normalize(Maths.Level(way));
        if (DodgeClipFor(way)?.Clip is { } clip && Body.Begin(FighterState.Dodging))
        {
            _animationPlayer?.Play(clip, 0.05f, fromStart: true);
            _sidestep = (way * distance, clip.Length, counterTarget);
            (_stepping ??= new RepeatedRoutine(this, StepAside)).Start();
        }
    }

    private protected void Evade(Transform attacker, Vector3 way, float distance, Transform? counterTarget)
    {
        Vector3 past = Maths.Level(attacker.Position - Transform.Position);
        if (SlipsPast && IsWayClear(Maths.Normalize(past), past.Length() + PastMetres))
        {
            DodgePast(attacker, past, attacker);
        }
        else
        {
            Dodge(way, distance, counterTarget);
        }
    }

    /// <summary>Slips by somebody who bars the only way.</summary>
    private protected void DodgePast(Transform other, Vector3 way, Transform? counterTarget = null)
    {
        Vector3 aside = Vector3.Cross(Vector3.UnitY, Maths.Normalize(way)) * (Host.Chance.Happens(0.5f) ? PastAside : -PastAside);
        if (_characterController != null)
        {
            TouchPassed();
            _passed = other.Root.Object;
            Host.Physics.Ignore(_characterController, _passed);
            (_passing ??= new Alarm(this, TouchPassed)).Set(PassingSeconds);
        }

        Dodge(Maths.Normalize(way) + aside, way.Length() + PastMetres, counterTarget);
    }

    /// <summary>Whom he has slipped by is in his way again like everybody.</summary>
    private void TouchPassed()
    {
        if (_passed != null)
        {
            Host.Physics.Ignore(_characterController!, _passed, false);
            _passed = null;
        }
    }

    /// <summary>Somebody with his back to the wall and his opponent before him gets out past him.</summary>
    private protected bool LeavesCorner(Transform foe)
    {
        if (Time.Now < _nextCornerTest)
        {
            return false;
        }

        _nextCornerTest = Time.Now + CornerInterval;
        Vector3 way = Maths.Level(foe.Position - Transform.Position);
        if (way.Length() > CornerReach || !IsCornered(-Maths.Normalize(way)))
        {
            return false;
        }

        _nextCornerTest = Time.Now + CornerPause;
        DodgePast(foe, way);
        return Body.State == FighterState.Dodging;
    }

    /// <summary>Whether he can neither go back nor to the sides of it.</summary>
    private protected bool IsCornered(Vector3 back) =>
        !IsWayClear(back, CornerProbe) && !IsWayClear(Vector3.Transform(back, Maths.Turn(45f)), CornerProbe) && !IsWayClear(Vector3.Transform(back, Maths.Turn(-45f)), CornerProbe);

    /// <summary>Out of a rain of blows, to where there is room.</summary>
    /// <returns>False for somebody who has to take it.</returns>
    private protected bool BreaksOut(Transform? attacker, float chance)
    {
        if (attacker == null || Body.IsDown || !BreaksPoise(attacker, chance * poiseBreakChance))
        {
            return false;
        }

        Body.End(FighterState.Hit);
        Evade(attacker, PickClearEscapeDir(Transform.Position - attacker.Position, escapeDodgeDistance), escapeDodgeDistance, null);
        return Body.State == FighterState.Dodging;
    }

    private protected void ShowBlocked(in HitData hit)
    {
        _effects.Spawn("BlockEffect", hit.HitPoint == default ? Transform.Position + Vector3.UnitY * 1.2f : hit.HitPoint, hit.HitDirection == default ? Quaternion.Identity : Maths.Look(-hit.HitDirection), _audio);
        if (Body.State == FighterState.Guarding && blockHitAnimation?.Motion is { } shaken)
        {
            CarryBy(_animationPlayer?.Play(shaken, 0.03f, fromStart: true));
        }
    }

    /// <summary>A colour over the whole figure; clear takes it off.</summary>
    private protected void Tint(Color veil)
    {
        _figure ??= GetBelow<PersonFigure>(true);
        if (_figure != null)
        {
            _figure.Veil = veil;
        }
    }

    /// <summary>A coloured line around him; clear gives him back his ink.</summary>
    private protected void Draw(Color line)
    {
        _figure ??= GetBelow<PersonFigure>(true);
        if (_figure != null)
        {
            _figure.Line = line;
        }
    }

    /// <param name="presence">1 for all of him, 0 when nothing is left.</param>
    private protected void Glow(Color edge, float presence)
    {
        _figure ??= GetBelow<PersonFigure>(true);
        if (_figure != null)
        {
            (_figure.Flash, _figure.Presence) = (edge, presence);
        }
    }

    /// <summary>Whoever gets up can't be hurt, and glows as long as that lasts.</summary>
    private void GlowWhileRising()
    {
        bool isRising = Body.State == FighterState.Rising;
        if (!isRising && !_isGlowing)
        {
            return;
        }

        _isGlowing = isRising;
        _figure ??= GetBelow<PersonFigure>(true);
        if (_figure != null)
        {
            _figure.Flash = isRising ? s_glow * (0.5f - 0.5f * MathF.Cos(MathF.Tau * GlowsPerSecond * (float)Time.Now)) : Color.Clear;
        }
    }

    private protected void FlashWhite()
    {
        Tint(new Color(1f, 1f, 1f, 0.7f));
        (_flash ??= new Alarm(this, () => Tint(Color.Clear))).Set(FlashSeconds);
    }

    private void BreakDefence()
    {
        _guarding?.Clear();
        _stepping?.Stop();
    }

    private void EndDefence(FighterState deed, Transform? attacker)
    {
        OnDefended(deed, attacker);
        Body.End(deed);
    }

    private IEnumerable StepAside()
    {
        (Vector3 way, float seconds, Transform? counterTarget) = _sidestep;
        for (float elapsed = 0f; elapsed < seconds; elapsed += Time.FrameTime)
        {
            ApplyMovement(way * (Time.FrameTime / seconds));
            yield return null;
        }

        EndDefence(FighterState.Dodging, counterTarget);
    }

    private ClipTransition? DodgeClipFor(Vector3 way)
    {
        Vector3 local = Transform.DirectionToLocal(way);
        ClipTransition? clip = MathF.Abs(local.Z) >= MathF.Abs(local.X) ? (local.Z > 0f ? dodgeForward : dodgeBackward) : local.X > 0f ? dodgeRight : dodgeLeft;
        return clip ?? dodgeBackward ?? dodgeLeft ?? dodgeRight ?? dodgeForward;
    }

    private bool BreaksPoise(Transform attacker, float chance)
    {
        if (Time.Now - _lastPoiseHitTime > PoiseWindow || attacker != _poiseAttacker)
        {
            _poiseHits = 0;
        }

        (_poiseAttacker, _lastPoiseHitTime) = (attacker, Time.Now);
        _poiseHits++;
        if (!DecidePoiseBreak(_poiseHits, poiseThreshold, (float)(Time.Now - _lastPoiseBreakTime), poiseBreakCooldown, chance, Host.Chance.Value))
        {
            return false;
        }

        _poiseHits = 0;
        _lastPoiseBreakTime = Time.Now;
        return true;
    }
}
