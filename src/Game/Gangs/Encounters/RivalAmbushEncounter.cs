/*
 * Picks a gang standing near the player's own on the leaderboard, brings some of its fighters in
 * around him and starts a street fight whose outcome moves his gang points. Begin drives it:
 * FindRival searches the board upwards and downwards, Bring and HiddenPlace put the fighters down,
 * and StreetFight hands the outcome to Settle. From the start of the fight until then the possible
 * loss stands in the saved gang record, written and cleared by Owe. The overrides before Begin
 * only tell whether, how readily and where the encounter may start.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>
/// Somebody near the player's gang on the town's board lies in wait for him: whoever holds him for an enemy, else the next one that
/// isn't his friend. What he wins or loses counts there.
/// </summary>
public sealed class RivalAmbushEncounter : EncounterBase
{
    /// <summary>
    /// The texts are numbered from 1 to this, once for a rival above and once for one below, so
    /// raising it needs new texts for both.
    /// </summary>
    private const int TauntVariations = 5;

    /// <summary>They come round corners and out of doorways.</summary>
    private const float Hidden = 9f;

    /// <summary>Who can be seen sitting at his corner doesn't lie in wait as well.</summary>
    private const float AtTheirCorner = 100f;

    /// <summary>Whoever passes so near is seen from their corner, and they come to him.</summary>
    private const float Seen = 24f;

    /// <summary>
    /// As set here, beating a gang above pays more than beating one below, and losing to one below
    /// costs more. The losses are positive; Settle turns the sign.
    /// </summary>
    public int winVsAbove = 60;
    public int winVsBelow = 20;
    public int loseVsAbove = 15;
    public int loseVsBelow = 40;
    public int maxEnemies = 3;
    public string requiredQuestId = "";
    public float nightBonus = 2f;

    /// <summary>So much more often whoever stands at the top is waylaid.</summary>
    public float rankWeightScale = 3f;

    public override EncounterKind Kind => EncounterKind.RivalAmbush;

    public override bool CanTrigger(EncounterContext context) =>
        requiredQuestId.Length == 0 || context.Get<QuestManager>().IsQuestCompleted(requiredQuestId);

    public override float Weight(EncounterContext context)
    {
        GangLeaderboardServiceImpl board = context.Get<GangLeaderboardServiceImpl>();
        int places = board.GetGangLeaderboard().Count;
        // 1 at the top of the board and 0 at the bottom: with ten gangs, rank 4 gives 6 / 9, which
        // adds 2 to the weight at a scale of 3.
        float height = Maths.Clamp01((places - board.PlayerRank) / (places - 1f));
        return MathF.Max(LeastWeight, baseWeight + (context.TimeOfDay == TimeOfDay.Night ? nightBonus : 0f) + height * rankWeightScale);
    }

    public override bool IsReached(EncounterContext context, Vector3 player) => Vector3.Distance(context.Zone.position, player) < Seen;

    public override bool Begin(EncounterContext context)
    {
        GangLeaderboardServiceImpl board = context.Get<GangLeaderboardServiceImpl>();
        int own = board.PlayerRank;
        // Ranks count from 1. At rank 4, Take(3) reversed gives ranks 3, 2, 1 and Skip(4) gives 5,
        // 6 and so on, so both searches start with the nearest neighbour.
        GangRank? above = FindRival(context, board.GetGangLeaderboard().Take(own - 1).Reverse()), below = FindRival(context, board.GetGangLeaderboard().Skip(own));
        // Chance decides only when both sides offer a rival; otherwise the one that exists is
        // taken.
        bool isAbove = above != null && (below == null || context.Host.Chance.Happens(0.5f));
        if ((isAbove ? above : below) is not { } rival)
        {
            return false;
        }

        List<EnemyAI> opponents = Bring(context, rival.Gang.Faction);
        if (opponents.Count == 0)
        {
            return false;
        }

        (int win, int lose) = isAbove ? (winVsAbove, loseVsAbove) : (winVsBelow, loseVsBelow);
        string leader = opponents[0].characterData?.characterName ?? rival.Gang.DisplayName;
        if (!context.Get<StreetFight>().Begin(rival.Gang.Faction, GangRankDifficultyMap.StreetKey, opponents, outcome => Settle(context, outcome, win, lose)))
        {
            return false;
        }

        // Whoever ends the program now has run away.
        Owe(context, lose);
        // Day 7 gives 7 % 5 + 1, the third variation.
        context.Get<Talks>().CallOut(leader, $"ENCOUNTER_AMBUSH_{(isAbove ? "SUPPRESSOR" : "CHALLENGER")}_{context.Day % TauntVariations + 1}", own, GangFactionMap.Own.DisplayName, rival.Gang.DisplayName);
        return true;
    }

    /// <param name="gangs">The next one first.</param>
    private static GangRank? FindRival(EncounterContext context, IEnumerable<GangRank> gangs)
    {
        GangRank? next = null;
        foreach (GangRank gang in gangs)
        {
            // A gang that is at no corner now has no place to compare and stays eligible.
            if (context.Get<GangHangoutManager>().WhereIs(gang.Gang.GangId) is { } corner && Vector3.Distance(corner.position, context.Zone.position) < AtTheirCorner)
            {
                continue;
            }

            GangFeeling feeling = context.Get<FactionServiceImpl>().FeelingOf(gang.Gang.Faction);
            // An enemy ends the search even when a neutral gang stood nearer.
            if (feeling == GangFeeling.Enemy)
            {
                return gang;
            }

            // Keeps the first gang that is no friend: friend, neutral, neutral yields the second.
            next ??= feeling == GangFeeling.Friend ? null : gang;
        }

        return next;
    }

    /// <summary>
    /// Replaces the debt instead of adding to it, and does nothing without a loaded save.
    /// </summary>
    private static void Owe(EncounterContext context, int points)
    {
        if (context.Get<SaveSystemManager>().GetSaveData()?.Gangs is SaveModule_Gangs record)
        {
            record.owedGp = points;
        }
    }

    private static void Settle(EncounterContext context, FightOutcome outcome, int win, int lose)
    {
        Owe(context, 0);
        // Every outcome but a win costs the points, fleeing included.
        context.Get<GangPointsServiceImpl>().AddPoints(outcome == FightOutcome.Won ? win : -lose);
        if (outcome == FightOutcome.Won)
        {
            context.Get<UIRegistry>().ShowLeaderboardToast(context.Host.Texts.Get("FIGHT_WORTH_AMBUSH", values: [win]), true);
            context.Get<Talks>().Say("encounter_ambush", context.Zone.name);
        }
    }

    private List<EnemyAI> Bring(EncounterContext context, CharacterFaction gang)
    {
        List<EnemyAI> opponents = [];
        EnemySpawner spawner = context.Get<EnemySpawner>();
        Transform player = context.Get<IPlayerService>().PlayerTransform!;
        // Bosses are dropped before counting, so they use up no place. A maximum below 1 still
        // tries one fighter.
        foreach (EnemyEntry row in (spawner.Database?.GetByGang(gang) ?? []).Where(static row => row.rank != EnemyRank.Boss).Take(Math.Max(1, maxEnemies)))
        {
            // The number grows only with fighters who really came, so after a failure the next one
            // starts from the same angle.
            Vector3 place = HiddenPlace(context, spawner, player, opponents.Count);
            if (context.Get<StreetFight>().Bring(row, place, Maths.Yaw(player.Position - place)) is { } enemy)
            {
                opponents.Add(enemy);
            }
        }

        return opponents;
    }

    /// <summary>Where the picture doesn't look, as far as there is such a place.</summary>
    private static Vector3 HiddenPlace(EncounterContext context, EnemySpawner spawner, Transform player, int number)
    {
        Sight sight = context.Get<Sight>();
        // Behind the camera, levelled to the ground, or behind the player when there is no camera.
        Vector3 back = context.Host.Cameras.Main is { } camera ? -Maths.Normalize(Maths.Level(camera.Transform.Forward)) : -player.Forward, place = player.Position;
        for (int i = 0; i < 5; i++)
        {
            // Swings to alternating sides, ever further from straight behind: the first fighter
            // tries 0, -36, 72, -108, 144, the second starts at -36. If all five places are in
            // sight, the last one is used.
            place = spawner.FindPlace(player.Position, Vector3.Transform(back, Maths.Turn((number + i) * 36f * ((number + i) % 2 == 0 ? 1f : -1f))), Hidden);
            if (!sight.Sees(place))
            {
                break;
            }
        }

        return place;
    }
}
