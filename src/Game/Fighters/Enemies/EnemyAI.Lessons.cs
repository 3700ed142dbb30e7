using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Enemies;

/// <content>Who teaches wants one thing of the player, and nothing else helps against him. Meanwhile the others look on.</content>
public partial class EnemyAI
{
    /// <summary>Nobody is beaten by practising, and nobody hits hard.</summary>
    private const float LeftAfterLesson = 0.6f, LeastShare = 0.1f, LessonDamage = 0.5f;
    private const double BetweenLessonBlows = 1.5, SecondsToListen = 0.6;

    /// <summary>Whoever looks on keeps so far off, and so many degrees beside the middle of the picture.</summary>
    private const float OutOfTheWayMetres = 4.5f, AsideMetres = 5.5f, NearBlowsMetres = 3.5f;

    /// <summary>Nearer than this the player can still be hitting him.</summary>
    private const float WithinBlow = 2f;
    private const float BesidePictureDegrees = 55f, AtTheSideDegrees = 95f;
    private const float AsideMetresPerSecond = 2.8f;
    private const double SecondsBetweenSteps = 0.4;

    /// <summary>What is written over his head hides neither of the two.</summary>
    private const float OverHead = 2.2f, NoteSize = 0.65f;

    private int _layer = -1;
    private bool _standsAside;
    private double _nextStepAside, _saysAgainAt;

    /// <summary>What he teaches at the moment.</summary>
    [NotAuthored]
    public FightLesson Lesson { get; private set; }

    /// <summary>How many blows he has taken since the lesson began.</summary>
    [NotAuthored]
    public int LessonHits { get; private set; }

    /// <summary>Whether he looks on: nobody means him, and no blow meets him.</summary>
    public bool IsLookingOn => _layer >= 0;

    /// <summary>Whoever hammers at him sees all the same what he has to show: then no blow stops him.</summary>
    private bool IsShowing => Lesson > FightLesson.Hit && HasAttackToken && Body.State is FighterState.Free or FighterState.Attacking;

    public override bool IsGuarding => base.IsGuarding || IsShowing;

    /// <summary>Whoever hits somebody who shows something is told why that does nothing.</summary>
    private void SayWhatHelps(Vector3 place) => Note(Lesson == FightLesson.Dodge ? "FIGHT_FIRST_DODGE" : "FIGHT_FIRST_GUARD", place);

    /// <summary>Whoever has rolled before there was anything to roll away from is told why that doesn't count.</summary>
    internal void SayTooEarly() => Note("FIGHT_TOO_EARLY", Transform.Position);

    private protected void Note(string key, Vector3 place)
    {
        if (Time.Now >= _saysAgainAt)
        {
            _saysAgainAt = Time.Now + BetweenLessonBlows;
            _feel.ShowText(Host.Texts.Get(key), place with { Y = Transform.Position.Y + OverHead }, s_meant, NoteSize, over: this, isAdvice: true);
        }
    }

    /// <summary>Steps forward, or is himself again.</summary>
    internal void Teach(FightLesson lesson)
    {
        (Lesson, LessonHits) = (lesson, 0);

        if (CurrentState == State.Approaching)
        {
            // Nobody is struck for what he has just learnt.
            ReleaseCurrentAttackToken();
            TransitionToEnemyState(State.Circling);
        }

        // First one hears what it is about; meanwhile he comes.
        _lastOwnAttackTime = Time.Now - BetweenLessonBlows + SecondsToListen;
    }

    /// <summary>Stands by until it is his turn, and owes nobody an answer.</summary>
    /// <param name="standsAside">Whether he goes where he is in nobody's way.</param>
    internal void LookOn(bool looksOn, bool standsAside = false)
    {
        _standsAside = looksOn && standsAside;
        if (looksOn == IsLookingOn || CurrentState == State.Dead)
        {
            return;
        }

        // Until he has stepped aside one sees the two through him. Whoever is still being hit stays to be seen.
        GetBelow<PersonFigure>(true)?.GivesWay = looksOn && !(_players.PlayerTransform is { } player && Maths.Level(Transform.Position - player.Position).Length() < WithinBlow);
        if (looksOn)
        {
            (_layer, Object.Layer) = (Object.Layer, Layers.Prop);
            (_strikesBack, _afterDefence) = (false, null);
            ExitCombatMode();
        }
        else
        {
            (_layer, Object.Layer) = (-1, _layer);
        }
    }

    /// <summary>Nobody stands between two who practise, nor before the lens.</summary>
    internal void StandAside()
    {
        if (!IsLookingOn || _players.PlayerTransform is not { } player || !_fights.IsCombatModeEnabled)
        {
            return;
        }

        Vector3 way = Maths.Level(Transform.Position - player.Position);
        TurnTo(WayLeft > 0f ? PlanarVelocity : -way);
        if (Time.Now < _nextStepAside)
        {
            return;
        }

        _nextStepAside = Time.Now + SecondsBetweenSteps;
        if (!_standsAside)
        {
            if (way.Length() < NearBlowsMetres && WayLeft <= 0f)
            {
                StepBack(player.Position, way);
            }

            return;
        }

        GetBelow<PersonFigure>(true)?.GivesWay = way.Length() > WithinBlow;
        float view = Host.Cameras.Main?.Transform.Yaw ?? player.Yaw, off = Maths.DeltaAngle(view, Maths.Yaw(way));
        if (way.Length() > OutOfTheWayMetres && MathF.Abs(off) > BesidePictureDegrees)
        {
            StandStill();
            return;
        }

        if (WayLeft > 0f)
        {
            return;
        }

        float side = off < 0f ? -AtTheSideDegrees : AtTheSideDegrees;
        foreach (float turn in (ReadOnlySpan<float>)[side, -side])
        {
            Vector3 place = player.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(view + turn)) * AsideMetres;
            if (Host.Navigation.Nearest(place, 1f, out Vector3 ground) && CanReach(ground))
            {
                GoTo(ground, AsideMetresPerSecond);
                return;
            }
        }
    }

    /// <summary>Whoever is next sees the fight from where no blow reaches him.</summary>
    private void StepBack(Vector3 fight, Vector3 away)
    {
        foreach (float turn in (ReadOnlySpan<float>)[0f, 45f, -45f, 90f, -90f])
        {
            Vector3 place = fight + Vector3.Transform(Maths.Normalize(away), Maths.Turn(turn)) * AsideMetres;
            if (Host.Navigation.Nearest(place, 1f, out Vector3 ground) && CanReach(ground))
            {
                GoTo(ground, AsideMetresPerSecond);
                return;
            }
        }
    }

    /// <summary>Asks for his turn; a teacher always has it.</summary>
    internal bool AskForTurn() => Lesson > FightLesson.Hit ? _enemies.RequestAnswer(this) : _enemies.RequestAttackToken(this);

    /// <summary>The blow for which he has made up his mind.</summary>
    public Attack? ChosenAttack => _chosenAttack;

    /// <summary>Whoever has looked on meanwhile is fresh again.</summary>
    internal void GetBreath()
    {
        if (CurrentState != State.Dead)
        {
            Fill(MaxEffectiveHealth);
        }
    }

    private float LessonDamageFactor => Lesson == FightLesson.None ? 1f : LessonDamage;

    /// <summary>What he knows by now hurts him less and less: nobody should see blows that take nothing off.</summary>
    private float LeftForLesson => Lesson == FightLesson.None ? 1f
        : Math.Clamp((CurrentHealth / (float)MaxEffectiveHealth - LeftAfterLesson) / (1f - LeftAfterLesson), LeastShare, 1f);

    private int LeastHealth => Lesson == FightLesson.None ? 0 : Math.Min(CurrentHealth, (int)(MaxEffectiveHealth * LeftAfterLesson));

    /// <summary>Whoever teaches to hit waits for it; the others strike again and again, always in the same way.</summary>
    private bool WantsToShow => Lesson != FightLesson.Hit && Time.Now - _lastOwnAttackTime > BetweenLessonBlows;

    private void ShowAfterDefence()
    {
        if (!IsLookingOn && WantsToShow && _enemies.RequestAnswer(this))
        {
            ChooseAttack();
            _afterDefence = State.Approaching;
        }
    }

    private Attack? LessonAttack => Lesson == FightLesson.None ? null : CurrentStance?.NormalStartingAttack;
}
