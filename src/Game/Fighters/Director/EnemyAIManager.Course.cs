using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <content>How a fight grows: it begins slowly, then two come at once, and the last one has to make up his mind.</content>
public sealed partial class EnemyAIManager
{
    /// <summary>Until the first has fallen, but no longer than this, they come one at a time and take their time.</summary>
    private const double LongestBeginning = 10.0;
    private const float SlowBeginning = 1.6f;

    /// <summary>From the first of these levels of the player on they press him, more with each, up to the last.</summary>
    private const int PressedFrom = 11, PressedBy = 20;

    /// <summary>Every other pause is this much shorter under full pressure, the others are a little longer; and how likely two come together.</summary>
    private const float ShorterUnderPressure = 0.65f, LongerBetween = 1.1f, ComesAlong = 0.9f;

    /// <summary>After so many seconds without an opponent the next ones begin a fight of their own.</summary>
    private const double BetweenFights = 5.0;

    /// <summary>Of so many at least one can be the last.</summary>
    private const int LeastForLast = 3;

    /// <summary>A player who neither gives nor takes a blow for so long leaves the fight to his friends.</summary>
    private const double LongestAbsence = 8.0;

    private double _begunAt = -999.0;
    private int _fallen, _most, _swings;
    private EnemyAI? _last;

    /// <summary>How hard a crowd presses the player, from 0 in the first two chapters to 1 in the last.</summary>
    public float Pressure => PlayerLevel is var level ? Maths.Clamp01((level - PressedFrom) / (float)(PressedBy - PressedFrom)) : 0f;

    /// <summary>Whether the player fights himself: friends don't win while he only runs.</summary>
    public bool IsPlayerTakingPart => _playerService.PlayerManager?.Stats is not { } stats || Time.Now - Math.Max(_begunAt, stats.FoughtAt) < LongestAbsence;

    private int PlayerLevel => _playerService.PlayerManager?.Stats?.CurrentLevel ?? 1;

    private bool IsBeginning => _most > 1 && _fallen == 0 && Time.Now - _begunAt < LongestBeginning;

    private void FollowCourse()
    {
        int standing = 0;
        EnemyAI? one = null;
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            if (IsReady(_activeEnemies[i]))
            {
                (standing, one) = (standing + 1, _activeEnemies[i]);
            }
        }

        if (standing > 0 && Time.Now - _foughtAt > BetweenFights)
        {
            (_begunAt, _fallen, _most, _swings, _last) = (Time.Now, 0, 0, 0, null);
        }

        _foughtAt = standing > 0 ? Time.Now : _foughtAt;
        _most = Math.Max(_most, standing);
        if (standing == 1 && _last != one && _most >= LeastForLast && _fallen > 0 && one is { IsOrdinary: true })
        {
            (_last = one).StandAlone(Pressure > 0f);
        }
    }

    /// <summary>What the course of the fight makes of the pause between two blows at the player.</summary>
    private float PaceOf(float pause) => IsBeginning ? pause * SlowBeginning : pause * (_swings % 2 == 0 ? 1f - ShorterUnderPressure * Pressure : LongerBetween);

    /// <summary>Whoever sets out may take somebody along who stands near him.</summary>
    private void TakeAlong(EnemyAI first, Transform target)
    {
        if (target != Player || !first.IsOrdinary || IsBeginning || IsLeaderAt(target) || !Host.Chance.Happens(ComesAlong * Pressure))
        {
            return;
        }

        EnemyAI? nearest = null;
        float least = float.MaxValue;
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            EnemyAI other = _activeEnemies[i];
            if (other != first && other.MayComeAlong && GetAssignedTarget(other) == target && IsReady(other) && Distance(other, first.Transform) is var distance && distance < least)
            {
                (nearest, least) = (other, distance);
            }
        }

        if (nearest != null)
        {
            _tokens[nearest] = target;
            nearest.ComeAlong();
        }
    }
}
