using System.Reflection.Metadata.Ecma335;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Kiosk;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Play.Meeting;

/// <summary>
/// Every kind of step, action, condition, effect, reward, opponent, trigger and screen that content can name, read from the game and from
/// its content: which of them are named by something that a player comes to, and which by nothing or only by what testers play.
/// </summary>
public sealed partial class NamedParts
{
    private readonly HashSet<string> _words = [], _inQuests = [];
    private string _steps = "";

    public NamedParts()
    {
        ReadContent(Path.Combine(ContentFolder.Find(), "data"));
        Type[] types = [.. typeof(QuestManager).Assembly.GetTypes()
            .Where(static type => type is { IsAbstract: false, IsPublic: true } && (type.IsSubclassOf(typeof(Component)) || type.IsSubclassOf(typeof(DialogueNode)) || type.IsSubclassOf(typeof(DialogueTask))))];
        HashSet<string> made = ReadMade();
        HashSet<string?> bases = [.. typeof(QuestManager).Assembly.GetTypes().Where(type => type.BaseType != null && _words.Contains(type.Name)).Select(static type => type.BaseType!.Name)];
        ILookup<string, string> templates = Step.Matches(_steps).ToLookup(static step => step.Groups[2].Value, static step => step.Groups[1].Value);
        string[] steps = Enum.GetNames<ObjectiveType>();
        string[] values = [.. new[] { typeof(ItemEffectType), typeof(CodeReedemRewardType), typeof(DailyRewardType), typeof(ArchetypeType) }
            .SelectMany(Enum.GetNames).Where(static name => !name.Equals("None", StringComparison.OrdinalIgnoreCase)).Distinct()];
        Types = [.. types.Where(type => _words.Contains(type.Name))];
        Steps = [.. steps.Where(type => templates[type].Any(_inQuests.Contains))];
        Values = [.. values.Where(_words.Contains)];
        Missing = [.. types.Select(static type => type.Name).Where(name => !_words.Contains(name) && !made.Contains(name) && !bases.Contains(name))
            .Concat(steps.Except(Steps)).Concat(values.Except(Values)).Concat(FightWords().Where(word => !_words.Contains(word))).Distinct().Order(StringComparer.Ordinal)];
    }

    /// <summary>Parts of the world and of talks.</summary>
    public IReadOnlyList<Type> Types { get; }

    /// <summary>Kinds of a quest's steps, as <see cref="ObjectiveType"/> calls them.</summary>
    public IReadOnlyList<string> Steps { get; }

    /// <summary>What things do, what codes and presents bring, and how opponents fight.</summary>
    public IReadOnlyList<string> Values { get; }

    /// <summary>What no player comes to.</summary>
    public IReadOnlyList<string> Missing { get; }

    [GeneratedRegex(@"\w+")]
    private static partial Regex Word { get; }

    [GeneratedRegex("""
        "is": "ObjectiveSO", "key": "(\w+)".*?"objectiveType": "(\w+)"
        """)]
    private static partial Regex Step { get; }

    /// <summary>What a blow can do besides hurting, and what a leader answers.</summary>
    private static IEnumerable<string> FightWords() => typeof(ComboTrigger).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(ComboTrigger))).Select(static type => type.Name)
        .Concat(["isCinematicAttack", "hopHeight", "isLungeAttack", "isFinisherAttack", "isRangedProjectile", "emitsShockwave", "usesGrapplePipeline", "wakeUpPunishComboId"]);

    private void ReadContent(string folder)
    {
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
                _steps = text;
                continue;
            }

            HashSet<string> words = [.. Word.Matches(text).Select(static word => word.Value)];
            _words.UnionWith(words);
            if (place.StartsWith("quests/", StringComparison.Ordinal))
            {
                _inQuests.UnionWith(words);
            }
        }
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
