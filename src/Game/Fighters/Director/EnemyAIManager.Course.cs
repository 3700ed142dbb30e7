using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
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

    /// <summary>So many at least dare more against somebody of such a level who has so much health left, and whom nobody has hurt for so many seconds.</summary>
    private const int LeastForDaring = 4, DaresFrom = 8;
    private const float SparedBelow = 0.6f, DaresAllAbove = 0.75f, RespectFor = 3f;

    /// <summary>Then two strike within so many seconds, and the next two come so much sooner.</summary>
    private const float BesideAnother = 0.3f, SoonerWhenDaring = 0.7f;

    /// <summary>After so many seconds without an opponent the next ones begin a fight of their own.</summary>
    private const double BetweenFights = 5.0;

    /// <summary>Of so many at least one can be the last.</summary>
    private const int LeastForLast = 3;

    /// <summary>A player who neither gives nor takes a blow for so long leaves the fight to his friends.</summary>
    private const double LongestAbsence = 8.0;

    /// <summary>The first blow is his, and friends wait for it so long; what he struck so shortly before the fight was that blow.</summary>
    private const double FirstIsHis = 15.0, OpeningBlow = 2.0;

    /// <summary>More degrees between the two nobody sees at once; and what one of them is worth in metres.</summary>
    private const float MostApart = 110f, NearerForDegree = 0.05f;

    /// <summary>Whoever hides behind his guard is seen through after so many blows: then somebody comes against whom it doesn't help. The first chapter is spared.</summary>
    private const int SeenThroughFrom = 6, BlowsOnGuard = 3;

    /// <summary>Whoever is still on his way comes after those who strike already.</summary>
    private const float SecondsToCome = 2f;

    private double _begunAt = -999.0;
    private int _fallen, _friendsLead, _most, _swings, _guarded;
    private EnemyAI? _last;

    /// <summary>How hard a crowd presses the player, from 0 in the first two chapters to 1 in the last.</summary>
    public float Pressure => PlayerLevel is var level ? Maths.Clamp01((level - PressedFrom) / (float)(PressedBy - PressedFrom)) : 0f;

    /// <summary>
    /// What a crowd dares against somebody whom nobody has hurt yet, from 0 to 1: two at once, from two sides. Whoever is hurt has peace
    /// from it, so that it costs a good player what a clumsy one loses anyway.
    /// </summary>
    public float Daring { get; private set; }

    /// <summary>Whether the player fights himself: friends don't win while he only runs, nor before he has reached anybody, and who is felled by one of them leaves the next to him.</summary>
    public bool IsPlayerTakingPart =>
        _players.PlayerManager?.Stats is not { } stats
        || (_friendsLead <= 0 && Time.Now - stats.FoughtAt < LongestAbsence && (stats.StruckAt > _begunAt - OpeningBlow || Time.Now - _begunAt > FirstIsHis));

    /// <summary>Whether the player hides behind his guard, and nobody has shown him yet that it doesn't help against everything.</summary>
    internal bool SeesThroughGuard => PlayerLevel >= SeenThroughFrom && GuardedBlows - _guarded >= BlowsOnGuard;

    /// <summary>Whether the story waits for this fight.</summary>
    public bool IsInStory { get; private set; }

    /// <summary>How many are on their feet and fight.</summary>
    public int Standing { get; private set; }

    /// <summary>Whose blow comes next at the player, as far as one can tell.</summary>
    public EnemyAI? Next { get; private set; }

    private int PlayerLevel => _players.PlayerManager?.Stats?.CurrentLevel ?? 1;

    private int GuardedBlows => _players.GetComponent<PlayerGuard>()?.Taken ?? 0;

    private bool IsBeginning => _most > 1 && _fallen == 0 && Time.Now - _begunAt < LongestBeginning;

    private void FollowCourse()
    {
        int standing = 0;
        bool isStory = false;
        EnemyAI? one = null, next = null;
        float soonest = float.MaxValue;
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            if (IsReady(_activeEnemies[i]))
            {
                (standing, one) = (standing + 1, _activeEnemies[i]);
                isStory |= one.IsInStory;
                float until = !one.IsComing ? float.MaxValue : one.SecondsToContact is > 0f and var seconds ? seconds : SecondsToCome + Distance(one, Player!);
                (next, soonest) = until < soonest ? (one, until) : (next, soonest);
            }
        }

        if (standing > 0 && Time.Now - _foughtAt > BetweenFights)
        {
            (_begunAt, _fallen, _friendsLead, _most, _swings, _guarded, _last) = (Time.Now, 0, 0, 0, 0, GuardedBlows, null);
        }

        (Standing, Next, IsInStory, Daring) = (standing, next, isStory, isStory ? 0f : HowMuchTheyDare());
        _foughtAt = standing > 0 ? Time.Now : _foughtAt;
        _most = Math.Max(_most, standing);
        if (standing == 1 && _last != one && _most >= LeastForLast && _fallen > 0 && one is { IsOrdinary: true })
        {
            (_last = one).StandAlone(Pressure > 0f);
        }
    }

    private float HowMuchTheyDare()
    {
        if (_most < LeastForDaring || PlayerLevel < DaresFrom || _players.GetComponent<PlayerStats>() is not { } player)
        {
            return 0f;
        }

        double unhurt = Time.Now - Math.Max(player.HurtAt, _begunAt);
        return Maths.Clamp01((player.CurrentHealth / player.MaxHealth - SparedBelow) / (DaresAllAbove - SparedBelow)) * Maths.Clamp01((float)(unhurt - RespectFor) / RespectFor);
    }

    /// <summary>What the course of the fight makes of the pause between two blows at the player.</summary>
    private float PaceOf(float pause)
    {
        if (IsBeginning)
        {
            return pause * SlowBeginning;
        }

        return _swings % 2 != 0 ? pause * (LongerBetween - SoonerWhenDaring * Daring)
            : MathF.Min(pause * (1f - ShorterUnderPressure * Pressure), Maths.Lerp(pause, BesideAnother, Daring));
    }

    /// <summary>Whoever sets out may take somebody along: who stands near him or, the more they dare, who comes from another side.</summary>
    private void TakeAlong(EnemyAI first, Transform target)
    {
        if (target != Player || !first.IsOrdinary || IsBeginning || IsLeaderAt(target) || !Host.Chance.Happens(ComesAlong * MathF.Max(Pressure, Daring)))
        {
            return;
        }

        EnemyAI? nearest = null;
        float least = float.MaxValue;
        Vector3 side = Maths.Level(first.Transform.Position - target.Position);
        for (int i = 0; i < _activeEnemies.Count; i++)
        {
            EnemyAI other = _activeEnemies[i];
            if (other == first || !other.MayComeAlong || GetAssignedTarget(other) != target || !IsReady(other))
            {
                continue;
            }

            float apart = MathF.Min(MostApart, Maths.Angle(side, Maths.Level(other.Transform.Position - target.Position)));
            float cost = Distance(other, first.Transform) * (1f - Daring) - apart * NearerForDegree * Daring;
            (nearest, least) = cost < least ? (other, cost) : (nearest, least);
        }

        if (nearest != null)
        {
            _tokens[nearest] = target;
            nearest.ComeAlong();
        }
    }
}
