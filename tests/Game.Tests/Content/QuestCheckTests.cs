/*
 * Runs ContentCheck over a copy of the game's own data, to which each test adds something. The
 * text in Quest is a template: every choice in angle brackets holds a right value, a wrong one and
 * the problem that the wrong one causes. Check with a number writes the template with that
 * alternative filled in everywhere and then checks the whole folder. One test fills in the right
 * values and then the wrong ones, another adds a talk that nothing can set off, and the last takes
 * its quest from the README. The constant File hides the class of that name, so file access is
 * written as System.IO.File.
 */
using System.Text.RegularExpressions;
using Corvane.ContentBuilder.Checking;
using Corvane.Engine.Content;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Content;

public sealed partial class QuestCheckTests : IDisposable
{
    /// <summary>Read after all others, so that what stands twice is told here.</summary>
    private const string File = "written/checked.json";

    /// <summary>In angle brackets: what is right, what somebody wrote instead, and what he is told.</summary>
    private const string Quest = """
        [
          { "is": "QuestSO", "key": "CHECKED",
            "near": "<warung|warnug|there is no place 'warnug'; is 'warung' meant?>",
            "gameOverScene": "<Front_School|Front_Skool|there is no SceneSO 'Front_Skool'; is 'Front_School' meant?>",
            "chapTitleAfterObjectiveId": "<orange|organe|there is no step 'organe'; is 'orange' meant?>",
            "cutsceneEndingName": "<fridge|frigde|there is no talk 'frigde'; is 'fridge' meant?>",
            "unlockAfterQuestId": "<M07|M0X|there is no quest 'M0X'; is 'M01' meant?>",
            "nextQuestId": "<M02|M002|there is no quest 'M002'; is 'M02' meant?>",
            "objectiveConfigs": [
              { "template": "<TalkToNPC|TalkToNCP|there is no ObjectiveSO 'TalkToNCP'; is 'TalkToNPC' meant?>", "targetNameOverride": "Intan", "spawns": [
                { "talk": "warung",
                  "person": "<intan|itnan|there is no person 'itnan'; is 'intan' meant?>",
                  "gives": "<bags|bgas|there is no thing for hands 'bgas'>" } ] },
              { "template": "CollectItems", "objectiveIdOverride": "orange",
                "requiredCountOverride": <2|3|3 are wanted, and 2 are there>,
                "unlockAfterObjectiveIds": <["talk"]|["tolk"]|objective 'orange' has unknown prerequisite id 'tolk'.>,
                "spawns": [
                { "questObject": "<quests/world/orange|quests/world/organe|there is no Template 'quests/world/organe'; is 'quests/world/orange' meant?>", "call": "orange/one" },
                { "call": "<orange/two|ornage/two|there is no talk 'ornage'; is 'orange' meant?>" },
                { "person": "butini", "call": "<orange/counted|orange/conuted|'orange' says nothing at the moment 'conuted'; is 'counted' meant?>" } ] },
              { "template": "CollectItems", "objectiveIdOverride": "serve",
                "requiredCountOverride": <1|0|'requiredCountOverride' can't be 0: 1 is the least>,
                "spawns": [
                { "person": "oldwoman", "call": "serving/grandmother",
                  "wants": "<tea|tae|there is no thing for hands 'tae'>" },
                { "person": "truckdriver", "call": "serving/driver",
                  "wants": "<coffee|milk|nobody gives 'milk' in this quest>" },
                { "at": [2.1, 0.84, 0.3], "gives": "tea" }, { "at": [2.6, 0.84, 0.3], "gives": "coffee" } ] },
              { "template": "PurchaseItem",
                "locationNameOverride": "<Mini_Market|Minimarket|there is no scene 'Minimarket'; is 'Mini_Market' meant?>",
                "itemIdOverride": "<soap|saop|there is no thing to own 'saop'; is 'soap' meant?>" },
              { "template": "GiftNPC", "npcIdOverride": "<bimo|bino|there is no friend 'bino'; is 'bimo' meant?>" },
              { "template": "SurviveTime", "timeLimitOverride": <30|0|'timeLimitOverride' can't be 0: 1 is the least>, "spawns": [ { "enemies": [ { "characterStats": "udin" } ] } ] },
              { "template": "ProtectNPC", "targetNameOverride": "Bu Tini", "spawns": [
                { "questObject": "quests/world/escorted", "person": "butini",
                  "protectNpcDestination": "<tini|tinni|there is no place 'tinni'; is 'tini' meant?>" } ] },
              { "template": "KillEnemies",
                "requiredCountOverride": <2|4|4 are wanted, and 2 are there>,
                "targetIdOverride": "<SchoolBullies|SchoolBulies|there is no gang or leader 'SchoolBulies'; is 'SchoolBullies' meant?>",
                "near": "<sayap|saiap|there is no place 'saiap'; is 'sayap' meant?>", "spawns": [
                { "enemies": [
                  { "characterStats": "<ipul|ipull|there is no CharacterBaseStats 'ipull'; is 'ipul' meant?>" },
                  { "characterStats": "<wawan|arga|'arga' isn't in the table of opponents>",
                    "hpOverride": <90|-90|'hpOverride' can't be -90: 0 is the least>,
                    "damageMultiplier": <1.5|-1.5|'damageMultiplier' can't be -1.5: 0 is the least>,
                    "sitsOutAfter": "<gembul_fed|gembul_fet|nothing sets the flag 'gembul_fet'; is 'gembul_fed' meant?>",
                    "teaches": ["<Parry|Pary|there is no FightLesson 'Pary'; is 'Parry' meant?>"] } ] } ] },
              <{ "template": "FindHiddenObject", "spawns": [ { "talk": "warung" } ] }|{ "template": "FindHiddenObject" }|nothing is there for it: 'spawns' is missing>,
              <{ "template": "ReachLocation", "locationNameOverride": "House" }|{ "template": "ReachLocation" }|it leads nowhere: a spot in 'spawns' or 'locationNameOverride' is missing>,
              { "npcIdOverride": <"joko"|"bimo"|it waits for 'bimo', and somebody else is there>,
                "template": "TalkToNPC", "objectiveIdOverride": "joko", "targetNameOverride": "Joko", "spawns": [ { "person": "joko", "talk": "paid" } ] },
            ],
            "leavesBehind": [
              { "near": "<Classroom/busari|Classroom/bussari|there is no place 'Classroom/bussari'; is 'Classroom/busari' meant?>", "person": "busari", "call": "parking/none",
                "needs": "<flag_box_back|flag_box_bakc|nothing sets the flag 'box_bakc'; is 'box_back' meant?>" } ],
            "reward": {
              "experience": <10|-10|'experience' can't be -10: 0 is the least>,
              "gold": <10|-10|'gold' can't be -10: 0 is the least>,
              "styleRewardId": "<silat|sillat|there is no style 'sillat'; is 'silat' meant?>",
              "characterReward": "<joko|jokko|there is no CharacterBaseStats 'jokko'; is 'joko' meant?>" } },
          { "is": "NPCDataSO", "key": "friends/checked", "npcId": "checked",
            "unlockQuestId": "<M16|M61|there is no quest 'M61'; is 'M01' meant?>" },
          { "is": "ItemSO", "key": "checked",
            "itemPrice": <5|-5|'itemPrice' can't be -5: 0 is the least>,
            "itemID": "<checked|soap|ItemSO 'soap' stands already in things/things.json>" },
          { "is": "CharacterBaseStats", "key": "checked/stats",
            "baseHealth": <50|-50|'baseHealth' can't be -50: 1 is the least> },
        ]
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-quests-").FullName;

    /// <summary>
    /// Runs before each test, so that every test changes a copy of its own and the game's data
    /// stays as it is.
    /// </summary>
    public QuestCheckTests()
    {
        string data = Path.Combine(ContentFolder.Find(), "data");
        // Takes all files whatever their ending, so quests/README.md comes along, which a test
        // below reads.
        foreach (string file in Directory.EnumerateFiles(data, "*", SearchOption.AllDirectories))
        {
            string target = Path.Combine(_folder, Path.GetRelativePath(data, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            System.IO.File.Copy(file, target);
        }

        // The two texts that go with the key CHECKED in Quest. The comma at the end is needed, as
        // the file's old entries follow right behind.
        AddTexts("\"CHECKED_TITLE\": \"Checked\", \"CHECKED_DESC\": \"Twice.\",");
    }

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Every_name_that_nobody_made_and_all_that_cannot_be_had_is_told_in_one_run()
    {
        // With the right values nothing is told, which also shows that the game's data is sound in
        // itself; what comes up below is then due to the wrong values.
        Assert.Empty(Check(1));
        // The line of a choice in the template is also its line in the written file, since no
        // choice reaches over a line end. The one for near stands in the third line and gives:
        // written/checked.json(3): there is no place 'warnug'; is 'warung' meant?
        string[] expected = [.. Quest.Split('\n').SelectMany((line, index) => Choice().Matches(line).Select(choice => $"{File}({index + 1}): {choice.Groups[3].Value}"))];
        string[] told = Check(2);
        // Compares only the beginning, so a problem may say more than the template does, such as a
        // guess at the name that was meant.
        Assert.All(expected, problem => Assert.Contains(told, other => other.StartsWith(problem, StringComparison.Ordinal)));
        // Together with the line above this rules out problems that nobody expects, for instance a
        // second one that follows from the same slip.
        Assert.Equal(expected.Length, told.Length);
    }

    [Fact]
    public void A_talk_that_would_wait_for_ever_is_told()
    {
        Write("talks/checked.txt", "# after M61\n# flag box_bakc\ncalls checked - \"nowhere\"\nintan when=one: Never.\n= Nggak pernah.\n");
        // Sorted, so that the test doesn't depend on the order in which the check finds them.
        Assert.Equal(
            ["talks/checked.txt(3): nothing sets the flag 'box_bakc'; is 'box_back' meant?", "talks/checked.txt(3): there is no quest 'M61'; is 'M01' meant?"],
            Check().Order(StringComparer.Ordinal));
    }

    /// <summary>Whoever writes his first quest begins with a copy of it.</summary>
    [Fact]
    public void The_quest_on_the_page_is_sound()
    {
        string page = System.IO.File.ReadAllText(Path.Combine(_folder, "quests", "README.md"));
        // The page has to show at least three blocks, in this order: the quest, its talk and its
        // texts. Another block put before them would send each to the wrong file.
        string[] parts = [.. Block().Matches(page).Select(static block => block.Groups[1].Value)];
        Write("quests/side/S99.json", parts[0]);
        Write("talks/page.txt", parts[1]);
        // Comes on top of the texts that the constructor added. As there, the block has to end
        // with a comma.
        AddTexts(parts[2]);
        Assert.Empty(Check());
    }

    /// <summary>
    /// Reads the data from the copy but passes the game's real content folder as the second one.
    /// The game's assembly is given because the records name its classes.
    /// </summary>
    private string[] Check() => [.. ContentCheck.Run(_folder, ContentFolder.Find(), typeof(CorvaneGame).Assembly).Select(static problem => problem.ToString())];

    /// <summary>
    /// The number is that of a group in Choice: 1 takes the right values, 2 the wrong ones. The
    /// third group holds the message and is no value for the file.
    /// </summary>
    private string[] Check(int choice)
    {
        // Replaces all choices at once, so one run has to tell every mistake and can't stop at the
        // first.
        Write(File, Choice().Replace(Quest, match => match.Groups[choice].Value));
        return Check();
    }

    /// <summary>
    /// Makes the folder if need be and replaces a file that is there already.
    /// </summary>
    private void Write(string file, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(_folder, file))!);
        System.IO.File.WriteAllText(Path.Combine(_folder, file), text);
    }

    private void AddTexts(string lines)
    {
        // The same lines go to both languages, so that no key is missing in one of them.
        foreach (string file in (string[])["texts/en/Quest.json", "texts/id/Quest.json"])
        {
            // Puts the new lines before the old ones: {"A": "a"} with "B": "b", becomes {"B":
            // "b","A": "a"}. The file has to begin with its bracket, as TrimStart takes away
            // nothing else.
            Write(file, "{" + lines + System.IO.File.ReadAllText(Path.Combine(_folder, file)).TrimStart('{'));
        }
    }

    /// <summary>
    /// Singleline lets the dot run over line ends, and the lazy star stops at the next three
    /// backticks, so two blocks don't melt into one.
    /// </summary>
    [GeneratedRegex("```\\w*\n(.*?)```", RegexOptions.Singleline)]
    private static partial Regex Block();

    /// <summary>
    /// None of the three parts may hold an angle bracket or an upright stroke. In &lt;2|3|3 are
    /// wanted, and 2 are there&gt; the groups are 2, 3 and the message.
    /// </summary>
    [GeneratedRegex(@"<([^|<>]*)\|([^|<>]*)\|([^|<>]*)>")]
    private static partial Regex Choice();
}
