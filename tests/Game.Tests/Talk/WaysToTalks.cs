/*
 * Works out which talks can be reached, without playing them. The constructor gathers the
 * evidence: names of blocks and moments, single words, quests, speakers, and what quest objects
 * play, from the content folder, the game's compiled code and the loaded world. FindMissing then
 * holds each talk against it, and for calls also each moment within the talk. A name counts either
 * because it stands somewhere as a whole, or because its form is one that the game builds and its
 * words are known. The sets must therefore be full before FindMissing is enumerated.
 */
using System.Reflection.Metadata.Ecma335;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Tests.Talk;

/// <summary>
/// Finds the talks, calls and messages that no way leads to. A way is a name in the content, or one that the game puts together
/// itself: then each part of it must be a word that the game or its content knows.
/// </summary>
internal sealed partial class WaysToTalks
{
    /// <summary>Keys under which a name means something else than a talk.</summary>
    [GeneratedRegex("(Id|Override|person|near|wants|gives|who|clip|key|speakers)$")]
    private static partial Regex NoTalk { get; }

    /// <summary>
    /// Group 1 is the key, group 2 its value with quotes or brackets. A list only matches if it
    /// stands on one line.
    /// </summary>
    [GeneratedRegex("""
        "([\w.]+)"\s*:\s*(\[[^\]\n]*\]|"[^"\n]*")
        """)]
    private static partial Regex Value { get; }

    [GeneratedRegex("\"([^\"\n]+)\"")]
    private static partial Regex Quoted { get; }

    [GeneratedRegex("[A-Za-z]+")]
    private static partial Regex Word { get; }

    /// <summary>
    /// Group 1 is the template, group 2 the block it calls, and group 3 is there only if a slash
    /// and a moment follow. Excluding braces keeps both keys within the same record.
    /// </summary>
    [GeneratedRegex("""
        "questObject": "([\w/]+)"[^{}]*?"call": "(\w+)(/)?
        """)]
    private static partial Regex Played { get; }

    /// <summary>Moments that hold or don't; what they ask for is checked with the quests.</summary>
    [GeneratedRegex("^(flag|after|until|done|open|at)_|_to_")]
    private static partial Regex Condition { get; }

    private const string InTheStreet = "in the street,";

    /// <summary>Who comes to the till while a quest wants a shift there.</summary>
    private const string Customer = "customer";

    private readonly Game.Talk.Talks _talks;
    /// <summary>
    /// From a block to the moments under which it is named. An empty moment means that the block
    /// was named as a whole.
    /// </summary>
    private readonly Dictionary<string, HashSet<string>> _named = [];
    /// <summary>
    /// Case is ignored because the same word may be an enumeration's Name in code and a lower-case
    /// part of an id in the content.
    /// </summary>
    private readonly HashSet<string> _words = new(StringComparer.OrdinalIgnoreCase);
    private readonly HashSet<string> _played = [];
    private readonly HashSet<string> _speakers = [];

    /// <summary>Blocks that are told on the way from their first line to their last.</summary>
    private readonly HashSet<string> _told = [];
    private readonly List<RuntimeQuest> _quests = [];
    private readonly string[] _friends;

    public WaysToTalks(Host host)
    {
        _talks = host.Services.Resolve<Game.Talk.Talks>()!;
        _friends = [.. host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts.Select(static friend => friend.npcId)];
        ReadCode();
        foreach (string file in Directory.EnumerateFiles(host.Assets.Folder, "*.json", SearchOption.AllDirectories))
        {
            string folder = Path.GetRelativePath(host.Assets.Folder, file).Split(Path.DirectorySeparatorChar)[0];
            // The first part of the relative path decides. Names found in these two folders would
            // make a talk look reachable, so they are left out.
            if (folder is not ("testing" or "texts"))
            {
                Read(host, File.ReadAllText(file));
            }
        }

        // A line may begin with digits and spaces before its "do ". Of what follows, Name takes
        // only the quoted parts.
        foreach (string line in Directory.EnumerateFiles(Path.Combine(host.Assets.Folder, "talks")).SelectMany(File.ReadLines).Where(static line => line.TrimStart([.. "0123456789 "]).StartsWith("do ", StringComparison.Ordinal)))
        {
            Name(line);
        }

        // The plan and the rooms give words only, no names: they can back up a composed id such as
        // one with room_, but don't lead to a talk by themselves.
        AddWords(File.ReadAllText(Path.Combine(host.Assets.Folder, "town", "plan.txt")));
        AddWords(string.Join(' ', File.ReadLines(Path.Combine(host.Assets.Folder, "rooms", "rooms.txt")).Where(static line => line.StartsWith("use ", StringComparison.Ordinal))));
        QuestManager quests = host.World.Find<QuestManager>()!;
        foreach (QuestSO quest in quests.questDatabase!.AllQuests.Concat(quests.sideQuestDatabase!.AllQuests).OfType<QuestSO>())
        {
            _quests.Add(RuntimeQuest.FromDefinition(quest, host.Texts));
            _speakers.UnionWith(quest.leavesBehind.Select(static spawn => spawn.person));
        }

        // Friends, the speakers of the town's voices and whoever a quest leaves behind have a body
        // in the street that can be spoken to.
        _speakers.UnionWith(host.World.Find<TownVoices>()!.speakers.Select(static speaker => speaker.who).Concat(_friends));
    }

    /// <summary>Each with its file and line.</summary>
    public IEnumerable<string> FindMissing()
    {
        foreach (TalkScript talk in _talks.All.Where(static talk => talk.File != "talks/testing.txt"))
        {
            if (!HasWay(talk))
            {
                yield return $"{talk.File}({talk.Line}): {talk.Id}";
            }
            else if (talk.Kind == TalkKind.Calls && !talk.Id.StartsWith("exam_", StringComparison.Ordinal))
            {
                // Rows with the same moment are judged together, by whoever speaks first. A talk
                // that has no way itself is reported once, above, and not again for its moments.
                foreach (IGrouping<string, TalkRow> moment in talk.Rows.GroupBy(static row => row.When).Where(moment => !HasWay(talk, moment.Key, moment.First().Who)))
                {
                    yield return $"{talk.File}({moment.First().Line}): {talk.Id}, when={moment.Key}";
                }
            }
        }
    }

    /// <summary>
    /// Looks for a way to the talk as a whole; one hit is enough. "&amp;&amp;" binds more tightly
    /// than "||", so the fight step is asked for only with places "over the ". An id that ends in
    /// _won or _lost follows from its stem: if "race" is named, "race_won" is reached too.
    /// </summary>
    private bool HasWay(TalkScript talk)
    {
        string id = talk.Id;
        return _named.ContainsKey(id) || talk.Place.StartsWith(InTheStreet, StringComparison.Ordinal) || talk.Place.StartsWith("over the ", StringComparison.Ordinal) && StepsOf(talk.Quest).Any(static step => step.IsFight)
            || talk.Kind is TalkKind.Fight or TalkKind.Boss
            || StepsOf(talk.Quest).Any(step => step.type is ObjectiveType.WinRunningRace or ObjectiveType.WinMusic or ObjectiveType.WinSparring or ObjectiveType.WinBoxing && id.Contains(step.objectiveId, StringComparison.Ordinal))
            || (Array.Exists(["_won", "_lost"], end => id.EndsWith(end, StringComparison.Ordinal)) && _named.ContainsKey(id[..id.LastIndexOf('_')]))
            || (talk.Rows.Exists(static row => row.When == Customer + "1") && StepsOf(talk.Quest).Any(static step => step.type == ObjectiveType.CompleteJob))
            || Array.Exists(_friends, friend => id.StartsWith(friend + "_", StringComparison.Ordinal) && IsKnown(id))
            || (Array.Exists(["town_", "room_", "gang_", "corner_", "challenge_", "ring_", "exam_"], start => id.StartsWith(start, StringComparison.Ordinal)) && IsKnown(id));
    }

    /// <summary>
    /// Looks for a way to one moment of a call whose block is already known to be reachable. The
    /// order matters: a talk in the street is decided by its speaker alone and never gets to the
    /// rules about numbers, conditions and known words below.
    /// </summary>
    private bool HasWay(TalkScript talk, string when, string who)
    {
        // Only what stands before the condition is looked up: "ask_if_rain" is judged as "ask".
        string moment = when.Split("_if_")[0];
        HashSet<string> named = _named.GetValueOrDefault(talk.Id, []);
        // A named moment also covers longer ones made from it: "ask" covers "ask_lunch" if "lunch"
        // is a known word.
        if (moment.Length == 0 || _told.Contains(talk.Id) || moment.StartsWith(Customer, StringComparison.Ordinal) || named.Contains(moment) || named.Any(other => other.Length > 0 && moment.StartsWith(other + "_", StringComparison.Ordinal) && IsKnown(moment[other.Length..])))
        {
            return true;
        }

        if (talk.Place.StartsWith(InTheStreet, StringComparison.Ordinal))
        {
            // Answers belong to whoever speaks first; who has no body is only heard.
            return _speakers.Contains(who) || _talks.People[who].Body is "" || _talks.People[who].Body.StartsWith("townsfolk", StringComparison.Ordinal);
        }

        // Numbered moments vouch for each other: "ask3" has the stem "ask" and holds if "ask1" is
        // named. A plain "ask" doesn't vouch for it, since it is no longer than the stem.
        string stem = moment.TrimEnd([.. "0123456789"]);
        bool isCounted = stem.Length < moment.Length && named.Any(other => other.TrimEnd([.. "0123456789"]) == stem && other.Length > stem.Length);
        // Whoever has asked the second or the third time gives thanks for it.
        bool isThanks = talk.Id.EndsWith(RuntimeQuest.MoreTalk, StringComparison.Ordinal) && moment is "thanks2" or "thanks3";
        // Known words suffice only if the block is reached without a certain moment. Where just
        // special moments are named, an unnamed one would never be asked for.
        bool isWhole = named.Count == 0 || named.Contains("") || named.Contains("none") || _played.Contains(talk.Id);
        return isCounted || isThanks || Condition.IsMatch(moment) || (isWhole && IsKnown(moment));
    }

    /// <summary>
    /// An unknown or empty quest id gives no steps, so the rules that ask for a step simply don't
    /// hold.
    /// </summary>
    private IEnumerable<QuestObjective> StepsOf(string quest) => _quests.Find(one => one.questId == quest)?.objectives ?? [];

    /// <summary>
    /// Digits and underscores are skipped, and a name without letters passes. Capitals don't split
    /// words: "gang_SchoolBullies" needs "gang" and "SchoolBullies".
    /// </summary>
    private bool IsKnown(string name) => Word.Matches(name).All(word => _words.Contains(word.Value));

    private void Read(Host host, string record)
    {
        // Keys and values alike become words, even those under keys that NoTalk shuts out as
        // names.
        AddWords(string.Join(' ', Quoted.Matches(record).Select(static match => match.Groups[1].Value)));
        foreach (Match value in Value.Matches(record).Where(static value => !NoTalk.IsMatch(value.Groups[1].Value)))
        {
            Name(value.Groups[2].Value);
        }

        foreach (Match played in Played.Matches(record))
        {
            if (host.Assets.Get<Template>(played.Groups[1].Value) is { } template)
            {
                // Which parts a template has is seen on a copy of it. The copy stays inactive and
                // is destroyed below, so that it doesn't remain in the world.
                SceneObject thing = host.World.Copy(template, active: false);
                // With a moment after the slash the object plays just that one, so the block isn't
                // taken as told from end to end.
                if (thing.GetBelow<OnTheWay>(true) != null && !played.Groups[3].Success)
                {
                    _told.Add(played.Groups[2].Value);
                }

                if (thing.GetBelow<StepPart>(true) != null || thing.GetBelow<QuestObject>(true) != null)
                {
                    _played.Add(played.Groups[2].Value);
                }

                thing.Destroy();
            }
        }
    }

    /// <summary>"block" or "block/moment".</summary>
    private void Name(string values)
    {
        foreach (Match match in Quoted.Matches(values))
        {
            // Splits at the first slash only: "a/b/c" is block "a" with moment "b/c".
            string[] parts = match.Groups[1].Value.Split('/', 2);
            if (!_named.TryGetValue(parts[0], out HashSet<string>? moments))
            {
                _named.Add(parts[0], moments = []);
            }

            moments.Add(parts.Length > 1 ? parts[1] : "");
        }
    }

    private void AddWords(string text) => _words.UnionWith(Word.Matches(text).Select(static word => word.Value));

    /// <summary>All texts and enumerations of the game's own code.</summary>
    private void ReadCode()
    {
        using var file = new PEReader(File.OpenRead(typeof(QuestManager).Assembly.Location));
        MetadataReader code = file.GetMetadataReader();
        // Walks the heap of string literals in the assembly. It starts at 1 because offset 0 holds
        // the empty entry, and a nil handle marks the end.
        for (UserStringHandle handle = MetadataTokens.UserStringHandle(1); !handle.IsNil; handle = code.GetNextHandle(handle))
        {
            string text = code.GetUserString(handle);
            AddWords(text);
            // Name looks for quoted text, hence the quotes. Thus each literal that matches whole
            // counts as a possible block or block/moment.
            Name($"\"{text}\"");
        }

        foreach (Type type in typeof(QuestManager).Assembly.GetTypes().Where(static type => type.IsEnum))
        {
            AddWords(string.Join(' ', Enum.GetNames(type)));
        }
    }
}
