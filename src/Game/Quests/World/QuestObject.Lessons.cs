using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.UI.Tutorial;

namespace Corvane.Game.Quests.World;

/// <content>
/// Whoever teaches something steps forward alone while the others look on, until the player has done it. Then all come who
/// are left. Each lesson is given once a game.
/// </content>
public sealed partial class QuestObject
{
    /// <summary>Somebody calls what helps, unless the player has found it by then.</summary>
    private const double SecondsToHint = 2.5, SecondsToNextTeacher = 2.5;

    /// <summary>Whoever doesn't get it after so many blows, or finds nobody to hit, learns it another time.</summary>
    private const int MostBlows = 6;
    private const double LongestLesson = 40.0;
    private const float BackToPlace = 2.2f;

    /// <summary>The moment for a parry is longer while it is learnt, and longer still after each blow that came through.</summary>
    private const float ParryPatience = 2f, MorePatience = 0.25f;
    private const string LearntInFight = "fight_";

    [Inject] private SaveSystemManager _saves = null!;

    private readonly List<(FightLesson Lesson, EnemyAI Teacher)> _lessons = [];
    private EnemyAI? _teacher;
    private double _lessonBegan, _lessonEnds;
    private int _done, _blows, _hits;
    private float _guard, _healthBefore;
    private bool _isHinted, _wasStriking, _hasDodged, _wasParrying;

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
            enemy.LookOn(enemy != teacher);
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
        (_isHinted, _wasStriking, _hasDodged, _wasParrying) = (false, false, false, false);
        World.Find<LessonsUI>()?.Insist(IdOf(lesson));
        Call("send_" + IdOf(lesson));
    }

    private void WatchLesson()
    {
        if (_teacher is not { } teacher || _player.PlayerManager is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        if (!IsStanding(teacher) || Time.Now >= _lessonEnds)
        {
            GoOn(teacher);
            return;
        }

        if (_lessonEnds < double.PositiveInfinity || !teacher.CanPerformCombatActions())
        {
            return;
        }

        FightLesson lesson = teacher.Lesson;
        BePatient(lesson == FightLesson.Parry ? ParryPatience + MorePatience * _blows : 1f);
        _done += CountDone(lesson, teacher, player) ? 1 : 0;
        if (_done >= NeededFor(lesson))
        {
            EndLesson("done_" + IdOf(lesson));
        }
        else if (_blows >= MostBlows || Time.Now - _lessonBegan > LongestLesson)
        {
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
        (bool hasGuarded, bool hasParried, bool isOver) = (guard < _guard, isParrying && !_wasParrying, _wasStriking && !isStriking);
        (_guard, _wasParrying) = (guard, isParrying);
        if (isStriking && !_wasStriking)
        {
            (_hasDodged, _healthBefore) = (false, health);
        }

        _wasStriking = isStriking;
        _hasDodged |= isStriking && player.Dodge is { IsDodging: true };
        bool hasHit = teacher.LessonHits > _hits;
        _hits = teacher.LessonHits;
        bool isDone = lesson switch
        {
            FightLesson.Hit => hasHit,
            FightLesson.Guard => hasGuarded || hasParried,
            FightLesson.Dodge => isOver && _hasDodged && health >= _healthBefore,
            _ => hasParried,
        };
        if (isOver && !isDone && ++_blows % 2 == 0 && _blows < MostBlows)
        {
            Call("again_" + IdOf(lesson));
        }

        return isDone;
    }

    private void BePatient(float patience)
    {
        if (_player.PlayerManager?.Get<PlayerGuard>() is { } guard)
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
        World.Find<LessonsUI>()?.Insist("");
        Call(moment);
    }

    private void GoOn(EnemyAI last)
    {
        StopLesson();
        List<EnemyAI> standing = _spawnedEnemies.FindAll(IsStanding), next = ChooseFighters(standing);
        next.ForEach(static enemy => enemy.EnterCombatModeFunction(false));
        if (last.IsLookingOn)
        {
            last.GoTo(last.PatrolOrigin, BackToPlace);
        }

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
