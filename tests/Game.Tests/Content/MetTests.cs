using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Economy.Codes;
using Corvane.Game.Economy.Presents;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Content;

/// <summary>
/// What is built is met: each step, action, condition, effect and part of the game that content can name is named by something
/// that a player comes to, and not only by what testers play. Whatever stays away says here why.
/// </summary>
public sealed partial class MetTests
{
    private const string InTalks = "for writers: no talk needs it now, and TalkTaskTests plays it", InFormat = "what a talk's own lines are made of";

    private static readonly Dictionary<string, string> s_absent = new()
    {
        ["StatementNode"] = InFormat, ["MultipleChoiceNode"] = InFormat, ["ConditionNode"] = InFormat, ["CallAction"] = InFormat,
        ["CheckRelationshipLevel"] = InTalks, ["CheckRelationshipStage"] = InTalks, ["GetRelationshipLevel"] = InTalks, ["SetRelationshipLevel"] = InTalks,
        ["IsCurrentGirlfriend"] = InTalks, ["IsDatingCharacter"] = InTalks, ["IsGameFlagSet"] = InTalks, ["SetGameFlagNode"] = InTalks,
        ["IsObjectiveComplete"] = InTalks, ["IsQuestActive"] = InTalks, ["IsQuestCompleted"] = InTalks, ["StartSideQuestNode"] = InTalks, ["WaitForObjectiveNode"] = InTalks,
        ["MoveAgentToTransformAction"] = InTalks, ["MoveAgentGroupAction"] = InTalks, ["PlayAnimationClipAction"] = InTalks, ["PlayAnimationClipLoopAction"] = InTalks,
        ["PlayAnimationRotateAction"] = InTalks, ["StopCharacterClipAction"] = InTalks, ["SetDialogueUIVisibleAction"] = InTalks, ["DespawnActiveEnemiesAction"] = InTalks, ["SwitchSceneNode"] = InTalks,
        ["AnimatedStatementNode"] = "a line's own marks say how its speaker moves",
        ["EnableAllyFollowAction"] = "friends come along by the friends' menu and by quests",
        ["ComingSoon"] = "stands for a quest that isn't finished",
        ["DefendLocation"] = "fights in waves hold a place already, as KillEnemies and SurviveTime",
        ["ProtectAlly"] = "whoever needs protection belongs to nobody's gang: ProtectNPC",
        ["RecruitAlly"] = "each friend joins by a quest of his own",
        ["ReachRelationshipStage"] = "nobody is told how much he has to like somebody",
        ["Cutscene"] = "talks with pictures of their own say it in their lines",
        ["DialogueTrigger"] = "whoever talks in the street is a friend or belongs to a quest",
        ["FadingObject"] = "the camera goes round what stands in its way",
        ["HiddenObjectInteractable"] = "quests hide their things as QuestObject",
        ["Interactor"] = "every place has a volume of its own",
        ["HitEffectProvider"] = "each blow names its effect itself",
        ["SocialMediaButton"] = "the game has no pages elsewhere",
    };

    [GeneratedRegex(@"\w+")]
    private static partial Regex Word { get; }

    [GeneratedRegex("""
        "is": "ObjectiveSO", "key": "(\w+)".*?"objectiveType": "(\w+)"
        """)]
    private static partial Regex Step { get; }

    [Fact]
    public void Everything_that_content_can_name_is_met_by_a_player()
    {
        string folder = Path.Combine(ContentFolder.Find(), "data");
        HashSet<string> named = [], inQuests = [];
        string steps = "";
        foreach (string file in Directory.EnumerateFiles(folder, "*.*", SearchOption.AllDirectories).Where(static file => Path.GetExtension(file) is ".json" or ".txt"))
        {
            string place = Path.GetRelativePath(folder, file).Replace('\\', '/');
            if (place.StartsWith("testing/", StringComparison.Ordinal) || place.StartsWith("texts/", StringComparison.Ordinal) || place == "talks/testing.txt")
            {
                continue;
            }

            string text = File.ReadAllText(file);
            if (place == "quests/steps.json")
            {
                steps = text;
                continue;
            }

            HashSet<string> words = [.. Word.Matches(text).Select(static word => word.Value)];
            named.UnionWith(words);
            if (place.StartsWith("quests/", StringComparison.Ordinal))
            {
                inQuests.UnionWith(words);
            }
        }

        HashSet<string> made = ReadMade();
        HashSet<string?> bases = [.. typeof(QuestManager).Assembly.GetTypes().Where(type => type.BaseType != null && named.Contains(type.Name)).Select(static type => type.BaseType!.Name)];
        IEnumerable<string> parts = typeof(QuestManager).Assembly.GetTypes()
            .Where(static type => type is { IsAbstract: false, IsPublic: true } && (type.IsSubclassOf(typeof(Component)) || type.IsSubclassOf(typeof(DialogueNode)) || type.IsSubclassOf(typeof(DialogueTask))))
            .Select(static type => type.Name).Where(name => !named.Contains(name) && !made.Contains(name) && !bases.Contains(name));
        ILookup<string, string> templates = Step.Matches(steps).ToLookup(static step => step.Groups[2].Value, static step => step.Groups[1].Value);
        IEnumerable<string> objectives = Enum.GetNames<ObjectiveType>().Where(type => !templates[type].Any(inQuests.Contains));
        IEnumerable<string> values = new[] { typeof(ItemEffectType), typeof(CodeReedemRewardType), typeof(DailyRewardType), typeof(ArchetypeType) }
            .SelectMany(static kind => Enum.GetNames(kind)).Where(name => !name.Equals("None", StringComparison.OrdinalIgnoreCase) && !named.Contains(name));
        string[] missing = [.. parts.Concat(objectives).Concat(values).Distinct().Order(StringComparer.Ordinal)];

        string[] unmet = [.. missing.Except(s_absent.Keys)], excused = [.. s_absent.Keys.Except(missing)];
        Assert.True(unmet.Length == 0, "No player ever meets\n" + string.Join('\n', unmet));
        Assert.True(excused.Length == 0, "These are met, and need no reason for staying away\n" + string.Join('\n', excused));
    }

    /// <summary>Parts that the game itself puts where they belong: the types for which it calls a generic method.</summary>
    private static HashSet<string> ReadMade()
    {
        using var file = new PEReader(File.OpenRead(typeof(QuestManager).Assembly.Location));
        MetadataReader code = file.GetMetadataReader();
        HashSet<string> made = [];
        for (int row = 1; row <= code.GetTableRowCount(TableIndex.MethodSpec); row++)
        {
            MethodSpecification call = code.GetMethodSpecification(MetadataTokens.MethodSpecificationHandle(row));
            string method = call.Method.Kind == HandleKind.MemberReference ? code.GetString(code.GetMemberReference((MemberReferenceHandle)call.Method).Name)
                : code.GetString(code.GetMethodDefinition((MethodDefinitionHandle)call.Method).Name);
            BlobReader signature = code.GetBlobReader(call.Signature);
            signature.ReadByte();
            if (method is "Add" or "Place" or "Begin" && signature.ReadCompressedInteger() == 1 && signature.ReadByte() == (byte)SignatureTypeKind.Class
                && signature.ReadTypeHandle() is { Kind: HandleKind.TypeDefinition } type)
            {
                made.Add(code.GetString(code.GetTypeDefinition((TypeDefinitionHandle)type).Name));
            }
        }

        return made;
    }
}
