/*
 * Fills in, once a quest is loaded, what its data leaves unsaid: its id, the scene flags, the
 * order of its steps, and place and template of its spawns. OnLoaded first goes through the steps,
 * moving their spawns into additionalSpawns, then through all spawns of the quest; Complete fills
 * the gaps of one spawn.
 */
using Corvane.Engine.Content;
using static Corvane.Game.Quests.ObjectiveType;

namespace Corvane.Game.Quests;

/// <content>What its file leaves out because it follows from the rest.</content>
public sealed partial class QuestSO
{
    private const string Templates = "quests/world/";

    protected override void OnLoaded()
    {
        questId = questId.Length > 0 ? questId : Name;
        openingCutscene |= cutsceneOpeningName.Length > 0;
        endingCutscene |= cutsceneEndingName.Length > 0;
        string before = "";
        foreach (ObjectiveConfig step in objectiveConfigs.OfType<ObjectiveConfig>())
        {
            string id = step.GetEffectiveObjectiveId();
            // Null means unsaid, and the step waits for the one before it: a, b, c become [], [a],
            // [b]. A list written as empty stays empty.
            step.unlockAfterObjectiveIds ??= before.Length > 0 ? [before] : [];
            before = id;
            step.overrideTimeRequirement |= step.timeRequirementOverride != QuestTimeRequirement.AllTime;
            foreach (AdditionalQuestSpawn spawn in step.spawns.OfType<AdditionalQuestSpawn>())
            {
                spawn.tiedToObjectiveId = id;
                // Must come before the loop over all spawns, which would give the quest's place to
                // a spawn whose step names its own.
                Complete(spawn, step.near.Length > 0 ? step.near : near);
                if (!additionalSpawns.Contains(spawn))
                {
                    additionalSpawns.Add(spawn);
                }
            }

            if (step.GetEffectiveNpcId().Length == 0 && step.Kind is TalkToNPC or EscortNPC or ProtectNPC)
            {
                step.npcIdOverride = step.spawns.Find(static spawn => spawn is { IsGoal: true, person.Length: > 0 })?.person ?? "";
            }
        }

        // Meets the steps' spawns a second time, which changes nothing, as Complete only fills
        // what is empty.
        foreach (AdditionalQuestSpawn spawn in additionalSpawns.Concat(leavesBehind).Append(questObject).OfType<AdditionalQuestSpawn>())
        {
            Complete(spawn, near);
        }
    }

    private static void Complete(AdditionalQuestSpawn spawn, string place)
    {
        spawn.near = spawn.near.Length > 0 ? spawn.near : place;
        if (string.IsNullOrEmpty(spawn.questObject.Key))
        {
            // The first match wins: a person who also gives something becomes "person", a thing
            // that only gives becomes "carried".
            string template = spawn.IsFight ? "fight" : spawn.person.Length > 0 ? "person" : spawn.gives.Length > 0 ? "carried"
                : spawn.talk.Length > 0 || spawn.call.Length > 0 ? "thing" : "";
            spawn.questObject = template.Length > 0 ? new AssetKey<Template>(Templates + template) : default;
        }
    }
}
