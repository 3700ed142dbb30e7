using Corvane.Engine;

namespace Corvane.Game.Quests;

/// <summary>What happened in the game, and the steps that waited for it.</summary>
public sealed partial class QuestManager
{
    public void UpdateObjectiveProgress(string questId, string objectiveId, int amount) =>
        Advance(questId, objectiveId, objective => objective.Count(amount));

    public void SetObjectiveCompleted(string questId, string objectiveId) => Advance(questId, objectiveId, static objective => objective.Complete());

    public void OnRunningRaceWon() => Report(ObjectiveType.WinRunningRace);

    public void OnBoxingWon() => Report(ObjectiveType.WinBoxing);

    public void OnBoxingTournamentWon() => Report(ObjectiveType.WinBoxingTournament);

    public void OnMusicWon() => Report(ObjectiveType.WinMusic);

    public void OnSparringWon() => Report(ObjectiveType.WinSparring);

    public void OnCashierShiftWon() => Report(ObjectiveType.CompleteJob);

    public void OnGangFightWon() => Report(ObjectiveType.WinGangFight);

    public void OnItemPurchased(string itemId) => Report(ObjectiveType.PurchaseItem, step => step.targetType.Length == 0 || step.targetType == itemId);

    public void OnAllyRecruited(string npcId) => Report(ObjectiveType.RecruitAlly, step => step.npcId.Length == 0 || step.npcId == npcId);

    /// <param name="stage">The number of the relationship's stage.</param>
    public void OnRelationshipStageReached(string npcId, int stage) =>
        Report(ObjectiveType.ReachRelationshipStage, step => (step.npcId.Length == 0 || step.npcId == npcId) && stage >= step.required);

    public void OnCutsceneWatched(string cutsceneId)
    {
        Report(ObjectiveType.WatchCutscene, step => step.cutsceneId == cutsceneId);
        if (Array.Find(_active, quest => quest.startQuestAfterCutscene && cutsceneId.Length > 0 && (quest.cutsceneOpeningName == cutsceneId || quest.cutsceneEndingName == cutsceneId)) is { } quest)
        {
            Tell(OnFightDue, quest);
        }
    }

    /// <param name="heard">How many have said by now what they want.</param>
    public void OnWishHeard(string questId, string objectiveId, int heard) => Advance(questId, objectiveId, step => step.Heard = heard);

    /// <summary>Only what waits when it happens counts it: a step that opens by the same event waits for the next.</summary>
    private void Report(ObjectiveType type, Predicate<QuestObjective>? fits = null)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in this.OpenObjectives(type, Now))
        {
            if (fits?.Invoke(objective) != false)
            {
                SetObjectiveCompleted(quest.questId, objective.objectiveId);
            }
        }
    }

    private void Advance(string questId, string objectiveId, Action<QuestObjective> change)
    {
        if (FindActive(questId) is not { } quest || quest.GetObjective(objectiveId) is not { } objective)
        {
            return;
        }

        if (!quest.IsObjectiveActionable(objective, Now) || !AreLeaderboardRankRequirementsMet(quest))
        {
            Log.Info($"[QuestManager] '{objectiveId}' of '{questId}' can't count yet: it waits for another step, for its time of day or for a place on the board.");
            return;
        }

        if (quest.questType == QuestType.Side && _urgentQuestId.Length == 0 && GetPriorityActiveQuest() == quest)
        {
            // What he has begun while the story waited isn't broken off as soon as that could go on.
            _urgentQuestId = questId;
        }

        change(objective);
        Log.Info($"[QuestManager] '{objectiveId}' of '{questId}': {objective.current}/{objective.required}{(objective.isCompleted ? ", done" : "")}");
        if (objective.isCompleted || objective.type == ObjectiveType.KillEnemies)
        {
            // A long fight goes on with those who still stand.
            _saves.SaveSoon();
        }

        if (objective.isCompleted && quest.AsksForCharacter)
        {
            ApplyRequiredCharacter();
        }

        Tell(OnObjectiveUpdated, listener => listener(questId, objectiveId));
        TryCompleteQuest(questId);
    }
}
