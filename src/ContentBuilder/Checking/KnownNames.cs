/*
 * Gathers the names that exist into sets, against which QuestCheck holds the names that quests,
 * talks and doors use. The constructor does the work in a fixed order: talks and people, then
 * quests and flags from the talks and from constants in the code, then the made objects, which Add
 * sorts by their type, and last the places of the baked town. The sets are not refreshed
 * afterwards, so all content has to be loaded before one is created.
 */
using System.Reflection;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Checking;

/// <summary>What all content together has made, by the names that quests use.</summary>
internal sealed class KnownNames
{
    /// <summary>Fields in which a step of a talk, or somebody in the town, names what it remembers. One with a prefix remembers many.</summary>
    private static readonly string[] s_flagFields = ["flag", "flagKey"];

    private const string PrefixField = "flagPrefix";

    /// <summary>
    /// Beginnings of flags, from constants that end in '_' and from the field flagPrefix. With
    /// "seen_" in here, HasFlag takes "seen_7" for known though nobody names it in full.
    /// </summary>
    private readonly HashSet<string> _flagPrefixes = [];

    public KnownNames(Host host, Talks talks, IEnumerable<object> made)
    {
        Talks = [.. talks.All.Select(static talk => talk.Id)];
        People = [.. talks.People.Keys, .. talks.People.Values.Select(static person => person.Body)];
        // A talk's Quest may also be "-" or a person, and neither is a quest. People has to be
        // filled before this line.
        Quests.UnionWith(talks.All.Select(static talk => talk.Quest).Where(quest => quest != "-" && !People.Contains(quest)));
        Flags.UnionWith(talks.All.SelectMany(static talk => talk.Rows).SelectMany(static row => row.Effects).Select(static effect => effect.Flag));
        // Only ids of existing talks are joined, so a flag for a talk that doesn't exist stays
        // unknown.
        Flags.UnionWith(Talks.Select(static talk => Game.Talk.Talks.SeenFlag + talk));
        // A trailing '_' marks a beginning, anything else is a whole flag. FlagsOfCode leaves out
        // SeenFlag, which has just been joined with the talk ids.
        foreach (string flag in FlagsOfCode())
        {
            (flag.EndsWith('_') ? _flagPrefixes : Flags).Add(flag);
        }

        foreach (object thing in made)
        {
            Add(thing);
        }

        // Without the baked town Places stays null, which QuestCheck takes for "can't be known"
        // and lets pass; an empty set would make it report each place.
        if (File.Exists(Path.Combine(host.Options.ContentFolder, TownPlaces.File)))
        {
            var town = new TownScenes(host);
            Places = [.. new QuestPlaces(town, new RoomScenes(host, town)).Names];
            Doors = town.Places.doors;
        }
    }

    public HashSet<string> Talks { get; }

    public HashSet<string> People { get; }

    /// <summary>Also those that are only told yet: whoever waits for them waits for later.</summary>
    public HashSet<string> Quests { get; } = [];

    /// <summary>
    /// Filled from QuestSO objects alone, while Quests also holds names that only a talk mentions.
    /// What nextQuestId names has to be in here.
    /// </summary>
    public HashSet<string> PlayableQuests { get; } = [];

    public HashSet<string> Scenes { get; } = [];

    public HashSet<string> Items { get; } = [];

    /// <summary>Whom a fight counts.</summary>
    public HashSet<string> EnemyTypes { get; } = [];

    /// <summary>
    /// Holds the stats objects themselves and not their keys, as quests refer to the objects.
    /// </summary>
    public HashSet<object> Opponents { get; } = [];

    public HashSet<string> Friends { get; } = [];

    public HashSet<string> Styles { get; } = [];

    public HashSet<string> Flags { get; } = [];

    /// <summary>Spots of the town and of its rooms; nothing where they aren't built.</summary>
    public HashSet<string>? Places { get; }

    public IReadOnlyList<TownPlaces.Door> Doors { get; } = [];

    public bool HasFlag(string flag) => Flags.Contains(flag) || _flagPrefixes.Any(flag.StartsWith);

    /// <summary>The game names what it remembers by itself in constants: VestFlag = "held_vest".</summary>
    private static IEnumerable<string> FlagsOfCode() => typeof(QuestSO).Assembly.GetTypes()
        .SelectMany(static type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
        .Where(static field => field.IsLiteral && field.FieldType == typeof(string) && field.Name.EndsWith("Flag", StringComparison.Ordinal) && field.Name != nameof(Game.Talk.Talks.SeenFlag))
        .Select(static field => (string)field.GetRawConstantValue()!);

    private void Add(object thing)
    {
        switch (thing)
        {
            case CombatStyleCatalog styles:
                Styles.UnionWith(styles.Styles.Select(static style => style.StyleId));
                break;
            case QuestSO quest:
                Quests.Add(quest.questId);
                PlayableQuests.Add(quest.questId);
                break;
            case SceneSO scene:
                Scenes.Add(scene.sceneName);
                break;
            case ItemSO item:
                Items.Add(item.itemID);
                break;
            case NPCDataSO friend:
                Friends.Add(friend.npcId);
                break;
            // A row without characterStats fits no case, so its enemyType isn't known either.
            case EnemyEntry { characterStats: { } opponent } row:
                EnemyTypes.Add(row.enemyType);
                Opponents.Add(opponent);
                break;
        }

        AuthoredFields fields = AuthoredFields.Of(thing.GetType());
        // The flag of a ConditionTask doesn't count as one that is set: a condition with a
        // misspelt flag would otherwise make that flag known and hide its own mistake.
        if (thing is not ConditionTask)
        {
            Flags.UnionWith(s_flagFields.Select(name => fields.Find(name)?.Get(thing)).OfType<string>());
        }

        // An empty prefix would make HasFlag true for any name.
        if (fields.Find(PrefixField)?.Get(thing) is string { Length: > 0 } prefix)
        {
            _flagPrefixes.Add(prefix);
        }
    }
}
