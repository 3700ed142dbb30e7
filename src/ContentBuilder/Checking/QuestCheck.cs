/*
 * Looks up the names that quests, talks, components and town doors use, and tells of those that
 * lead nowhere and of quest steps that can't be done. The constructor ties objects to their
 * records and lets KnownNames gather the names from them, so the list it gets must be complete by
 * then. Check goes over all objects, then the conditions of talks, the doors, and the quests, each
 * from the quest to its steps and on to its spawns. Need, NeedPlace and CheckCall stay silent
 * about a value that is missing or empty, so callers hand them optional fields unasked.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Things;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Finds what quests name that nobody has made, and what they ask for that can't be had.</summary>
internal sealed class QuestCheck
{
    /// <summary>Who says nothing to whoever passes.</summary>
    private const string Silent = "none";

    private readonly IReadOnlyList<(object Thing, ContentValue Record)> _read;
    /// <summary>
    /// Compares by reference, so that two objects with equal content keep a record each. When an
    /// object comes twice, TryAdd keeps its first record.
    /// </summary>
    private readonly Dictionary<object, ContentValue> _records = new(ReferenceEqualityComparer.Instance);
    private readonly Action<ContentProblem> _tell;
    private readonly Talks _talks;
    private readonly HandThings _things;
    private readonly KnownNames _known;

    /// <param name="read">All objects that content has become, with their records.</param>
    public QuestCheck(Host host, Talks talks, IReadOnlyList<(object Thing, ContentValue Record)> read)
    {
        (_talks, _read, _tell, _things) = (talks, read, host.Assets.Tell, new HandThings(host));
        foreach ((object thing, ContentValue record) in read)
        {
            _records.TryAdd(thing, record);
        }

        // Comes after the loop, since the names are gathered from the keys it has filled.
        _known = new KnownNames(host, talks, _records.Keys);
    }

    public void Check()
    {
        foreach ((object thing, ContentValue record) in _read)
        {
            CheckQuestIds(thing, record);
            if (thing is Component)
            {
                Need(record["talk"], "talk", _known.Talks);
                Need(record["remarks"], "talk", _known.Talks);
            }
        }

        foreach (TalkScript talk in _talks.All)
        {
            foreach (TalkCondition condition in talk.Conditions)
            {
                CheckCondition(talk, condition);
            }
        }

        // A door has no record to point at, so the problem gets a fixed file and line, and the
        // title says which door it is.
        foreach (TownPlaces.Door door in _known.Doors.Where(door => door.quest.Length > 0 && !_known.Quests.Contains(door.quest)))
        {
            _tell(new ContentProblem("town/plan.txt", 1, $"the door of '{door.title}' waits for '{door.quest}', and there is no such quest{Suggestion.For(door.quest, _known.Quests)}"));
        }

        // A quest that is comingSoon isn't looked into, though its id is known and others may name
        // it.
        foreach (QuestSO quest in _records.Keys.OfType<QuestSO>().Where(static quest => !quest.comingSoon).ToArray())
        {
            Check(quest);
        }
    }

    /// <summary>Friends, doors, lessons and steps of talks name quests, too.</summary>
    private void CheckQuestIds(object thing, ContentValue record)
    {
        // The suffix leaves out the first letter so that it fits "questId" as well as
        // "nextQuestId". The name must also be an authored field of the object's class, or it is
        // passed over.
        foreach (string name in record.Names.Where(static name => name.EndsWith("uestId", StringComparison.Ordinal) || name.EndsWith("uestIds", StringComparison.Ordinal)))
        {
            if (AuthoredFields.Of(thing.GetType()).Find(name) != null)
            {
                ContentValue given = record[name]!;
                foreach (ContentValue id in given.Kind == ContentKind.List ? given.Items : [given])
                {
                    // What comes next has to exist as a QuestSO; elsewhere a quest that only a
                    // talk mentions will do.
                    Need(id, "quest", name == "nextQuestId" ? _known.PlayableQuests : _known.Quests);
                }
            }
        }
    }

    private void Check(QuestSO quest)
    {
        ContentValue record = _records[quest];
        // OfType drops empty entries of the list, so the code below needn't ask for null.
        ObjectiveConfig[] steps = [.. quest.objectiveConfigs.OfType<ObjectiveConfig>()];
        HashSet<string> ids = [.. steps.Select(static step => step.GetEffectiveObjectiveId())];
        NeedPlace(record["near"]);
        Need(record["cutsceneOpeningName"], "talk", _known.Talks);
        Need(record["cutsceneEndingName"], "talk", _known.Talks);
        Need(record["cutsceneEndingLater"], "talk", _known.Talks);
        CheckCall(record["message"]);
        Need(record["chapTitleAfterObjectiveId"], "step", ids);
        Need(record["reward"]?["styleRewardId"], "style", _known.Styles);
        Need(record["reward"]?["fundStyleTreeId"], "style", _known.Styles);
        foreach (string message in QuestSO.ValidateObjectiveGraph(steps))
        {
            // The messages are plain text, so the step is found by its id in quotes; the quotes
            // keep 'find1' from matching 'find10'. If several steps are named, the last in the
            // list is taken; if none is, the problem goes to the quest's record.
            ContentValue about = RecordOf(steps.LastOrDefault(step => message.Contains($"'{step.GetEffectiveObjectiveId()}'"))) ?? record;
            Tell(about["unlockAfterObjectiveIds"] ?? about, message);
        }

        AdditionalQuestSpawn[] spawns = [.. quest.additionalSpawns.OfType<AdditionalQuestSpawn>()];
        foreach (ObjectiveConfig step in steps)
        {
            // A step is judged only by the spawns that are tied to its id. One tied to no step
            // counts for none.
            Check(step, [.. spawns.Where(spawn => spawn.tiedToObjectiveId == step.GetEffectiveObjectiveId())]);
        }

        // What the quest's additional spawns hand out. The loop below also checks leavesBehind and
        // questObject, but what those give isn't in this set.
        HashSet<string> given = [.. spawns.Select(static spawn => spawn.gives)];
        foreach (AdditionalQuestSpawn spawn in spawns.Concat(quest.leavesBehind).Append(quest.questObject).OfType<AdditionalQuestSpawn>())
        {
            Check(spawn, ids, given);
        }
    }

    private void Check(ObjectiveConfig step, AdditionalQuestSpawn[] spawns)
    {
        // Without a record there is no place to point at, and a step without a template isn't
        // judged.
        if (RecordOf(step) is not { } record || step.template == null)
        {
            return;
        }

        NeedPlace(record["near"]);
        Need(record["locationNameOverride"], "scene", _known.Scenes);
        Need(record["cutsceneIdOverride"], "talk", _known.Talks);
        Need(record["itemIdOverride"], "thing to own", _known.Items);
        // The same field names a friend for these four kinds and a person for the others, and the
        // two are looked up in different sets.
        bool isAboutFriend = step.Kind is ObjectiveType.GiftNPC or ObjectiveType.RaiseRelationship or ObjectiveType.ReachRelationshipStage or ObjectiveType.RecruitAlly;
        Need(record["npcIdOverride"], isAboutFriend ? "friend" : "person", isAboutFriend ? _known.Friends : _known.People);
        if (step.Kind == ObjectiveType.KillEnemies)
        {
            Need(record["targetIdOverride"], "gang or leader", _known.EnemyTypes);
        }

        if (WhyStuck(step, spawns) is { } reason)
        {
            Tell(record, reason);
        }

        // People who are brought something are counted, not what stands there to be taken.
        int there = step.Kind switch
        {
            ObjectiveType.CollectItems => spawns.Count(static spawn => spawn is { IsGoal: true, IsToTake: false }),
            ObjectiveType.KillEnemies when Array.TrueForAll(spawns, static spawn => spawn is { protectNpcEnemyAliveCount: 0, dynamicEnemyTypes.Count: 0 }) => spawns.Sum(static spawn => spawn.enemies.Count),
            _ => 0,
        };
        // Zero means that there is nothing to count: another kind of step, or a fight whose spawns
        // bring enemies in other ways than the fixed list. So 3 wanted with 2 there is told, and 3
        // wanted with 0 is left to WhyStuck. More than are wanted do no harm.
        if (there > 0 && there < step.GetEffectiveRequiredCount())
        {
            Tell(record["requiredCountOverride"] ?? record, $"{step.GetEffectiveRequiredCount()} are wanted, and {there} are there");
        }
    }

    /// <summary>Why nobody could ever do a step, or know what to do; nothing for a sound one.</summary>
    private static string? WhyStuck(ObjectiveConfig step, AdditionalQuestSpawn[] spawns)
    {
        string person = step.GetEffectiveNpcId();
        bool isAboutPerson = step.Kind is ObjectiveType.TalkToNPC or ObjectiveType.EscortNPC or ObjectiveType.ProtectNPC;
        AdditionalQuestSpawn[] goals = [.. spawns.Where(static spawn => spawn.IsGoal)];
        // The first arm that fits wins, so a step about a person is told that the person is
        // missing before anything about names. In a talk, a goal without a person fits anybody,
        // and one matching goal is enough. A kind without an arm counts as sound.
        return step.Kind switch
        {
            _ when isAboutPerson && person.Length == 0 => "nobody is there for it: a person in 'spawns' or 'npcIdOverride' is missing",
            _ when isAboutPerson && step.GetEffectiveTargetName().Length == 0 && step.descriptionOverride.Length == 0 =>
                "nobody reads whom it is about: 'targetNameOverride' or 'descriptionOverride' is missing",
            ObjectiveType.TalkToNPC when goals.Length > 0 && !Array.Exists(goals, goal => goal.person.Length == 0 || goal.person == person) => $"it waits for '{person}', and somebody else is there",
            ObjectiveType.FindHiddenObject or ObjectiveType.SurviveTime when goals.Length == 0 => "nothing is there for it: 'spawns' is missing",
            ObjectiveType.CollectItems when goals.Length == 0 && step.GetEffectiveTargetId().Length == 0 => "nothing is there to collect: 'spawns' or 'itemIdOverride' is missing",
            ObjectiveType.ReachLocation or ObjectiveType.ReachWithTimeLimit when goals.Length == 0 && step.GetEffectiveLocationName().Length == 0 =>
                "it leads nowhere: a spot in 'spawns' or 'locationNameOverride' is missing",
            ObjectiveType.WatchCutscene when step.GetEffectiveCutsceneId().Length == 0 => "there is nothing to watch: 'cutsceneIdOverride' is missing",
            _ => null,
        };
    }

    private void Check(AdditionalQuestSpawn spawn, HashSet<string> steps, HashSet<string> given)
    {
        // Objects that no record belongs to can't be pointed at and are passed over.
        if (RecordOf(spawn) is not { } record)
        {
            return;
        }

        NeedPlace(record["near"]);
        NeedPlace(record["protectNpcDestination"]);
        Need(record["tiedToObjectiveId"], "step", steps);
        Need(record["staysUntil"], "step", steps);
        Need(record["person"], "person", _known.People);
        Need(record["talk"], "talk", _known.Talks);
        CheckCall(record["call"]);
        foreach (string name in (string[])["gives", "wants"])
        {
            // Whether such a thing exists at all is asked first, and only existing things that
            // this quest gives are suggested.
            if (record[name] is { Text.Length: > 0 } thing && !_things.Has(thing.Text))
            {
                Tell(thing, $"there is no thing for hands '{thing.Text}'{Suggestion.For(thing.Text, given.Where(_things.Has))}");
            }
        }

        // A name that is no thing has been told above, so this adds only things that exist but
        // that no spawn of the quest hands out.
        if (_things.Has(spawn.wants) && !given.Contains(spawn.wants))
        {
            Tell(record["wants"]!, $"nobody gives '{spawn.wants}' in this quest");
        }

        if (record["needs"] is { Text.Length: > 0 } needs)
        {
            // Split at the first '_' only: "carries_red_cup" gives "carries" and "red_cup", and
            // "carries_!red_cup" asks for the same thing after its '!' is cut off. Whatever
            // doesn't begin with "carries" is a condition as talks have them.
            if (needs.Text.Split('_', 2) is not ["carries", var carried])
            {
                CheckCondition(needs);
            }
            else if (carried.TrimStart('!') is var thing && !given.Contains(thing))
            {
                Tell(needs, $"nobody gives '{thing}' in this quest{Suggestion.For(thing, given)}");
            }
        }

        foreach (CharacterBaseStats enemy in spawn.dynamicEnemyTypes.OfType<CharacterBaseStats>())
        {
            // Looks for the stats object itself, which is known only if an EnemyEntry row holds
            // it.
            if (!_known.Opponents.Contains(enemy))
            {
                Tell(record["dynamicEnemyTypes"]!, $"'{enemy.Key}' isn't in the table of opponents");
            }
        }

        foreach (QuestEnemySpawnEntry enemy in spawn.enemies.OfType<QuestEnemySpawnEntry>())
        {
            ContentValue fighter = RecordOf(enemy)!;
            // Stats that are left empty are no unknown opponent and are passed over.
            if (enemy.characterStats != null && !_known.Opponents.Contains(enemy.characterStats))
            {
                Tell(fighter["characterStats"]!, $"'{enemy.characterStats.Key}' isn't in the table of opponents");
            }

            if (enemy.sitsOutAfter.Length > 0)
            {
                CheckFlag(fighter["sitsOutAfter"]!, enemy.sitsOutAfter);
            }
        }
    }

    /// <summary>A call is "block/moment"; a fight names a whole block.</summary>
    private void CheckCall(ContentValue? call)
    {
        if (call is not { Text.Length: > 0 })
        {
            return;
        }

        // Split at the first '/' only; without one, only the block is looked up. A moment fits a
        // row whose When is the same or goes on after a '_': "hurt" finds "hurt" and "hurt_2", but
        // not "hurting".
        string[] parts = call.Text.Split('/', 2);
        if (_talks.Find(parts[0]) is not { } block)
        {
            Tell(call, $"there is no talk '{parts[0]}'{Suggestion.For(parts[0], _known.Talks)}");
        }
        else if (parts.Length > 1 && parts[1] != Silent && !block.Rows.Exists(row => row.When == parts[1] || row.When.StartsWith(parts[1] + "_", StringComparison.Ordinal)))
        {
            Tell(call, $"'{parts[0]}' says nothing at the moment '{parts[1]}'{Suggestion.For(parts[1], block.Rows.Select(static row => row.When))}");
        }
    }

    /// <summary>Conditions as talks write them: flag_x, flag_!x, after_M05, until_M06, M05_to_M07.</summary>
    private void CheckCondition(ContentValue condition)
    {
        // The "_to_" is looked for first: "M05_to_M07" gives two quest names, which go straight to
        // the loop at the end. Anything else is split at its first '_' into a kind and the rest.
        string[] parts = condition.Text.Split("_to_");
        if (parts.Length == 1)
        {
            parts = condition.Text.Split('_', 2);
            if (parts is ["flag", _])
            {
                CheckFlag(condition, parts[1].TrimStart('!'));
                return;
            }

            // Only a known friend ends here. An unknown one falls through and is told below as no
            // condition, and an unknown hour after "at" likewise.
            if (parts is ["friend", var friend] && _known.Friends.Contains(friend))
            {
                return;
            }

            if (parts is ["at", var hour] && (hour is "day" or "dark" or "saturday" || Enum.TryParse(hour, true, out TimeOfDay _)))
            {
                return;
            }

            if (parts is not [("after" or "done" or "until" or "open"), _])
            {
                Tell(condition, $"'{condition.Text}' is no condition: it begins with flag_, after_, until_, friend_, at_ or carries_");
                return;
            }

            // Cuts off the kind, so that what is left is the quest: "after_M05" becomes "M05".
            parts = parts[1..];
        }

        // Gets one name from a single condition and two from a span, so both ends of a span are
        // looked up and told separately.
        foreach (string quest in parts.Where(quest => !_known.Quests.Contains(quest)))
        {
            Tell(condition, $"there is no quest '{quest}'{Suggestion.For(quest, _known.Quests)}");
        }
    }

    private void CheckFlag(ContentValue at, string flag)
    {
        if (!_known.HasFlag(flag))
        {
            Tell(at, NoFlag(flag));
        }
    }

    /// <summary>Nobody would ever hear a talk that waits for a misspelt name.</summary>
    private void CheckCondition(TalkScript talk, TalkCondition condition)
    {
        // Only flags and quests are looked up; conditions of other kinds pass. A talk's condition
        // comes without a ContentValue, so the problem is put at the file and line of the talk.
        if (condition.Kind == TalkConditionKind.Flag && !_known.HasFlag(condition.Value))
        {
            _tell(new ContentProblem(talk.File, talk.Line, NoFlag(condition.Value)));
        }
        else if (condition.Kind is TalkConditionKind.After or TalkConditionKind.Before && !_known.Quests.Contains(condition.Value))
        {
            _tell(new ContentProblem(talk.File, talk.Line, $"there is no quest '{condition.Value}'{Suggestion.For(condition.Value, _known.Quests)}"));
        }
    }

    /// <summary>
    /// Both ways of checking a flag, from a record and from a talk, take their text from here. The
    /// suggestion draws on whole flags only, not on prefixes.
    /// </summary>
    private string NoFlag(string flag) => $"nothing sets the flag '{flag}'{Suggestion.For(flag, _known.Flags)}";

    /// <summary>
    /// Null for null and for an object that isn't among those read, so callers have to be ready for
    /// it.
    /// </summary>
    private ContentValue? RecordOf(object? thing) => thing == null ? null : _records.GetValueOrDefault(thing);

    private void Need(ContentValue? name, string what, HashSet<string>? known)
    {
        // A known set that is null makes the comparison with false fail, so nothing is told when
        // the names can't be known, as with Places where the town isn't baked.
        if (name is { Text.Length: > 0 } && known?.Contains(name.Text) == false)
        {
            Tell(name, $"there is no {what} '{name.Text}'{Suggestion.For(name.Text, known)}");
        }
    }

    /// <summary>A spot in town, or "Room/spot"; into a room that isn't in the catalogue of places nobody gets.</summary>
    private void NeedPlace(ContentValue? place)
    {
        Need(place, "place", _known.Places);
        // Only a place with exactly one '/' has a room to look up. It must be a known place, or a
        // misspelt one would be told twice: "Cellar/door" may exist as a spot and still fail here,
        // when no scene is called "Cellar".
        if (place?.Text.Split('/') is [var room, _] && _known.Places?.Contains(place.Text) == true && !_known.Scenes.Contains(room))
        {
            Tell(place, $"nobody gets into '{room}': it is no scene of places/places.json");
        }
    }

    private void Tell(ContentValue at, string text) => _tell(at.Problem(text));
}
