using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.World;

/// <content>
/// Whoever teaches something steps forward alone while the others look on, until the player has done it. Then all come who
/// are left. Each lesson is given once a game.
/// </content>
public sealed partial class QuestObject
{
    /// <summary>Somebody calls what helps, unless the player has found it by then.</summary>
    private const double SecondsToHint = 2.5, SecondsToNextTeacher = 3.2;

    /// <summary>Whoever doesn't get it after so many blows, or finds nobody to hit, learns it another time.</summary>
    private const int MostBlows = 6;
    private const double LongestLesson = 40.0;

    /// <summary>A roll counts from the moment when he comes so near, and so long after the blow would have touched.</summary>
    private const float ComesWithin = 4.5f;
    private const double SecondsToFeel = 0.15;

    /// <summary>The moment for a parry is longer while it is learnt, and longer still after each blow that came through.</summary>
    private const float ParryPatience = 2f, MorePatience = 0.25f;
    private const string LearntInFight = "fight_";

    [Inject] private SaveSystemManager _saves = null!;

    private readonly List<(FightLesson Lesson, EnemyAI Teacher)> _lessons = [];
    private EnemyAI? _teacher;
    private double _lessonBegan, _lessonEnds;
    private int _done, _blows, _hits;
    private float _guard, _healthBefore;
    private bool _isHinted, _wasStriking, _wasParrying;
    private Roll _roll;
    private double _safeAt;

    /// <summary>What has become of the player's last roll out of the way.</summary>
    private enum Roll
    {
        None,

        /// <summary>Nobody comes yet.</summary>
        Early,
        Rolling,

        /// <summary>He is out of it, and the blow is still to come.</summary>
        Rolled,
        Counted,
    }

    /// <summary>How often it has to be done.</summary>
    private static int NeededFor(FightLesson lesson) => lesson switch
    {
        FightLesson.Hit => 4,
        FightLesson.Parry => 1,
        _ => 2,
    };

    private static string IdOf(FightLesson lesson) => lesson.ToString().ToLowerInvariant();

    /// <summary>The next who has something to show; nobody once all is learnt.</summary>
    private (FightLesson Lesson, EnemyAI? Teacher) FindLesson()
    {
        (FightLesson Lesson, EnemyAI? Teacher) next = default;
        foreach ((FightLesson lesson, EnemyAI teacher) in _lessons)
        {
            if (IsStanding(teacher) && (next.Teacher == null || lesson < next.Lesson) && !_saves.IsTutorialCompleted(LearntInFight + IdOf(lesson)))
            {
                next = (lesson, teacher);
            }
        }

        return next;
    }

    /// <summary>Only the one who teaches is in the fight.</summary>
    private List<EnemyAI> ChooseFighters(List<EnemyAI> standing)
    {
        EnemyAI? teacher = FindLesson().Teacher;
        if (teacher == null)
        {
            return ChooseRound(standing);
        }

        foreach (EnemyAI enemy in standing)
        {
            enemy.LookOn(enemy != teacher, standsAside: true);
        }

        return [teacher];
    }

    private void BeginLesson()
    {
        (FightLesson lesson, _teacher) = FindLesson();
        if (_teacher == null)
        {
            return;
        }

        _teacher.Teach(lesson);
        (_lessonBegan, _lessonEnds, _done, _blows, _hits) = (Time.Now, double.PositiveInfinity, 0, 0, 0);
        (_isHinted, _wasStriking, _wasParrying, _roll) = (false, false, false, Roll.None);
        Show(lesson);
        Call("send_" + IdOf(lesson));
    }

    /// <summary>What counts is said at once.</summary>
    private void Show(FightLesson lesson) => World.Find<LessonsUI>()?.Insist(IdOf(lesson), _done, NeededFor(lesson));

    /// <summary>Whoever still has a word to say about the last lesson keeps it to himself.</summary>
    private void SayAtOnce(string moment)
    {
        FallSilent();
        Call(moment);
    }

    private void WatchLesson()
    {
        if (_teacher is not { } teacher || _players.PlayerManager is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        if (!IsStanding(teacher) || Time.Now >= _lessonEnds)
        {
            GoOn();
            return;
        }

        if (_lessonEnds < double.PositiveInfinity || !teacher.CanPerformCombatActions())
        {
            return;
        }

        FightLesson lesson = teacher.Lesson;
        BePatient(lesson == FightLesson.Parry ? ParryPatience + MorePatience * _blows : 1f);
        if (CountDone(lesson, teacher, player))
        {
            _done++;
            Show(lesson);
        }

        if (_done >= NeededFor(lesson))
        {
            EndLesson("done_" + IdOf(lesson));
        }
        else if (_blows >= MostBlows || Time.Now - _lessonBegan > LongestLesson)
        {
            World.Find<LessonsUI>()?.Insist("");
            EndLesson("enough");
        }
        else if (!_isHinted && Time.Now - _lessonBegan > SecondsToHint)
        {
            _isHinted = true;
            Call(IdOf(lesson));
        }
    }

    /// <summary>Whether the player has just done what is wanted.</summary>
    private bool CountDone(FightLesson lesson, EnemyAI teacher, PlayerManager player)
    {
        float guard = player.Get<PlayerGuard>()?.Strength ?? 0f, health = player.Stats?.CurrentHealth ?? 0f;
        bool isParrying = player.Get<PlayerCombat>() is { IsParryCounterAttacking: true }, isStriking = teacher.IsBusyAttacking;
        (bool hasGuarded, bool hasParried, bool isOver, bool begins) = (guard < _guard, isParrying && !_wasParrying, _wasStriking && !isStriking, isStriking && !_wasStriking);
        (_guard, _wasParrying) = (guard, isParrying);
        _wasStriking = isStriking;
        bool hasHit = teacher.LessonHits > _hits;
        _hits = teacher.LessonHits;
        bool isDone = lesson switch
        {
            FightLesson.Hit => hasHit,
            FightLesson.Guard => hasGuarded || hasParried,
            FightLesson.Dodge => HasRolledClear(teacher, player, health, begins),
            _ => hasParried,
        };
        if (isOver && !isDone && ++_blows % 2 == 0 && _blows < MostBlows)
        {
            Call("again_" + IdOf(lesson));
        }

        return isDone;
    }

    /// <summary>Also whoever rolls away while the other is still coming has got out of his way. Each time he comes it counts once, and once more under his sign.</summary>
    private bool HasRolledClear(EnemyAI teacher, PlayerManager player, float health, bool isSignNew)
    {
        bool isRolling = player.Dodge is { IsDodging: true }, isToCome = teacher.IsBusyAttacking && teacher.SecondsToTouch > 0f;
        bool isComing = isToCome || (teacher.HasAttackToken && Vector3.Distance(teacher.Transform.Position, player.Transform.Position) < ComesWithin);
        _roll = _roll == Roll.Counted && isSignNew ? Roll.None : _roll;
        if (isRolling && _roll is Roll.None or Roll.Early)
        {
            (_roll, _healthBefore) = (isComing ? Roll.Rolling : Roll.Early, health);
        }
        else if (_roll == Roll.Early)
        {
            _roll = Roll.None;
            teacher.SayTooEarly();
        }
        else if (_roll == Roll.Rolling && !isRolling)
        {
            _roll = Roll.Rolled;
        }

        _safeAt = isToCome || isRolling ? Time.Now + SecondsToFeel : _safeAt;
        if (_roll == Roll.Rolled && health < _healthBefore)
        {
            _roll = Roll.Counted;
            teacher.SayTooEarly();
        }

        if (_roll == Roll.Rolled && Time.Now >= _safeAt)
        {
            _roll = Roll.Counted;
            return true;
        }

        _roll = _roll == Roll.Counted && !isComing ? Roll.None : _roll;
        return false;
    }

    private void BePatient(float patience)
    {
        if (_players.PlayerManager?.Get<PlayerGuard>() is { } guard)
        {
            guard.ParryPatience = patience;
        }
    }

    /// <summary>He stands there for a moment, and has to get over it.</summary>
    private void EndLesson(string moment)
    {
        BePatient(1f);
        FightLesson learnt = _teacher!.Lesson;
        _saves.SetTutorialCompleted(LearntInFight + IdOf(learnt));
        _lessons.RemoveAll(lesson => lesson.Lesson == learnt);
        _teacher.Teach(FightLesson.Hit);
        _lessonEnds = Time.Now + SecondsToNextTeacher;
        SayAtOnce(moment);
    }

    private void GoOn()
    {
        StopLesson();
        FallSilent();
        List<EnemyAI> standing = _spawnedEnemies.FindAll(IsStanding), next = ChooseFighters(standing);
        next.ForEach(static enemy => enemy.EnterCombatModeFunction(false));
        BeginLesson();
        if (_teacher == null && next.Count > 0)
        {
            next.ForEach(static enemy => enemy.GetBreath());
            Call("together");
        }
    }

    private void StopLesson()
    {
        if (_teacher != null)
        {
            _teacher.Teach(FightLesson.None);
            _teacher = null;
            BePatient(1f);
            World.Find<LessonsUI>()?.Insist("");
        }
    }
}
