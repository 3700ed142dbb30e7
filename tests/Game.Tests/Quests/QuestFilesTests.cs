/*
 * Checks what the loader fills in when quest files are kept short. The constructor writes a small
 * content folder of JSON files, and the test opens a host on it and compares the derived ids,
 * successors, spawns and unlock rules with what the files imply. The same checks run again after
 * the authored state is restored, because the derived values have to survive that.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Quests;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Quests;

public sealed class QuestFilesTests : IDisposable
{
    /// <summary>
    /// One folder for each test instance; it must exist before the constructor writes, and Dispose
    /// removes it with its contents.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-quests-").FullName;

    public QuestFilesTests()
    {
        Write("lists", """[ { "is": "QuestDatabaseSO", "key": "Story", "allQuests": "quests/story/*", "isStory": true }, { "is": "ObjectiveSO", "key": "Talk", "objectiveId": "talk", "objectiveType": "TalkToNPC" } ]""");
        // Each omission has its counterpart in CheckFirst: spawns without a place or an object, a
        // step without unlock rules, and one whose empty list is deliberate.
        Write("quests/story/A1", """
            { "is": "QuestSO", "near": "warung", "cutsceneEndingName": "end", "objectiveConfigs": [
              { "template": "Talk", "spawns": [ { "person": "intan", "call": "x/y" }, { "person": "joko", "talk": "z", "near": "sayap" } ] },
              { "template": "Talk", "objectiveIdOverride": "fight", "near": "peron", "timeRequirementOverride": "Night", "spawns": [ { "enemies": [ {} ] }, { "gives": "tea" }, { "questObject": "own" } ] },
              { "template": "Talk", "objectiveIdOverride": "free", "unlockAfterObjectiveIds": [] } ],
              "additionalSpawns": [ { "call": "x/y" } ] }
            """);
        Write("quests/story/A2", """{ "is": "QuestSO", "objectiveConfigs": [ { "template": "Talk" } ] }""");
        Write("quests/story/A3", """{ "is": "QuestSO", "objectiveConfigs": [ { "template": "Talk" } ], "comingSoon": true }""");
        Write("quests/story/A4", """{ "is": "QuestSO", "objectiveConfigs": [ { "template": "Talk" } ] }""");
        foreach (string template in (string[])["own", "quests/world/person", "quests/world/fight", "quests/world/carried", "quests/world/thing"])
        {
            Write(template, """{ "components": [] }""");
        }
    }

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void What_a_file_leaves_out_follows_from_the_rest()
    {
        using var host = new Host(new HostOptions { DataFolder = _folder, ContentFolder = _folder, SavesFolder = _folder, Assemblies = [typeof(CorvaneGame).Assembly], IsDeterministic = true });
        QuestDatabaseSO story = host.Assets.Get<QuestDatabaseSO>("Story")!;
        // The files give no quest ids, so these come from the file names. A2 has no successor
        // because A3 is marked as coming soon, while A3 itself still leads to A4.
        Assert.Equal(["A1>A2", "A2>", "A3>A4", "A4>"], story.allQuests.Select(static quest => $"{quest!.questId}>{quest.GetNextQuestId()}"));
        CheckFirst();

        // What a new game begins with.
        host.Assets.RestoreAuthored<Asset>();
        Assert.Equal("A2", story.allQuests[0]!.GetNextQuestId());
        CheckFirst();

        void CheckFirst()
        {
            QuestSO quest = host.Assets.Get<QuestSO>("quests/story/A1")!;
            // The quest's own spawn comes first and is tied to no step; those of the steps follow
            // in order. The place is taken from the spawn, else the step, else the quest: "sayap",
            // "peron", "warung". A second derivation that added to the first would show up here as
            // extra rows.
            Assert.Equal(
                ["thing warung ", "person warung talk", "person sayap talk", "fight peron fight", "carried peron fight", "own peron fight"],
                quest.additionalSpawns.Select(static spawn => $"{spawn.questObject.Key!.Split('/')[^1]} {spawn.near} {spawn.tiedToObjectiveId}"));
            // A step without the list waits for the one before it, while an explicitly empty list
            // stays empty and leaves the step free.
            Assert.Equal(["", "talk", ""], quest.objectiveConfigs.Select(static step => string.Join(",", step.unlockAfterObjectiveIds!)));
            // The step talks to "joko", whose spawn has the talk, not to "intan", who comes first
            // but only has a call.
            Assert.Equal(("joko", true, true), (quest.objectiveConfigs[0].GetEffectiveNpcId(), quest.endingCutscene, quest.objectiveConfigs[1].overrideTimeRequirement));
        }
    }

    private void Write(string name, string text)
    {
        string file = Path.Combine(_folder, name + ".json");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
