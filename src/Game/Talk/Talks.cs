using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;

namespace Corvane.Game.Talk;

/// <summary>All talks of content/talks by id, and who may be heard when. Whoever wants a talk starts it here.</summary>
public sealed class Talks(Host host)
{
    /// <summary>Before a talk's id: the flag that it was heard to its end.</summary>
    public const string SeenFlag = "seen_";

    /// <summary>For whom the talks are written. Whoever is played in his place says his lines, and is called by his own name.</summary>
    internal const string Hero = "arga";

    private const string Remembers = "_if_", Folder = "talks", PeopleFile = "people.txt", PlacesFile = "places.txt";

    private Predicate<TalkCondition>? _holds;

    private readonly Lazy<TalkLibrary> _library = new(() => Read(host));

    /// <summary>Raised at the end of a talk for each answer that makes somebody like the player more, or less.</summary>
    public event Action<string, int>? Liked;

    /// <summary>Raised for each line that somebody calls out while the game goes on.</summary>
    public event Action<TalkRow>? Said;

    /// <summary>Where the line comes from that is being said.</summary>
    public Vector3? SaidFrom { get; private set; }

    /// <summary>Whether the player looks for whoever says it.</summary>
    public bool IsSought { get; private set; }

    public IReadOnlyCollection<TalkScript> All => _library.Value.Talks.Values;

    public IReadOnlyDictionary<string, TalkPerson> People => _library.Value.People;

    public TalkScript? Find(string id) => _library.Value.Talks.GetValueOrDefault(id);

    /// <summary>What somebody is called in the language of the moment.</summary>
    public string NameOf(string person) =>
        People.TryGetValue(person, out TalkPerson? known) ? known.Names[Math.Min(host.Texts.Language, known.Names.Length - 1)] : person;

    /// <summary>Whose model somebody has at this moment: for some occasions he is dressed. Empty for strangers and for those who are only heard.</summary>
    public string BodyOf(string person) => !People.TryGetValue(person, out TalkPerson? known) ? ""
        : known.Occasions.Find(occasion => Array.TrueForAll(occasion.While, Holds)).Body ?? known.Body;

    /// <summary>Where a talk belongs, as far as talks/places.txt knows it.</summary>
    public TalkPlace? PlaceOf(TalkScript talk) => _library.Value.Places.Find(place => talk.Place.StartsWith(place.Words, StringComparison.Ordinal));

    /// <summary>Whether this game has heard it to its end.</summary>
    public bool WasHeard(string id) => host.Services.Resolve<SaveSystemManager>()?.GetGameFlag(SeenFlag + id) == true;

    /// <summary>Whether all that stands above the talk's head holds.</summary>
    public bool MayPlay(string id) => Find(id) is { } talk && talk.Conditions.TrueForAll(_holds ??= Holds);

    /// <summary>
    /// Starts a talk wherever the player is. The answer comes once, when it is over: true unless something broke it off.
    /// A talk that can't start now is over at once.
    /// </summary>
    /// <param name="with">Who of the town takes part, by id; the others come for the talk and leave after it.</param>
    public DialogueTreeController Start(string id, Action<bool>? ended = null, IReadOnlyDictionary<string, Transform>? with = null)
    {
        SaveSystemManager? saves = host.Services.Resolve<SaveSystemManager>();
        DialogueTreeController controller = host.World.Create($"Talk {id}", scene: host.World.Persistent).Add<DialogueTreeController>();
        controller.StartDialogue(null, success =>
        {
            controller.Object.Destroy();
            if (success)
            {
                saves?.SetGameFlag(SeenFlag + id, true);
                SaidLately?.Note(id);
            }

            ended?.Invoke(success);
            if (success)
            {
                saves?.SaveSoon();
            }
        }, Build(id, controller, with));
        return controller;
    }

    /// <summary>One run of a talk.</summary>
    public DialogueTree? Build(string id, Component agent, IReadOnlyDictionary<string, Transform>? with = null)
    {
        if (Find(id) is not { } talk)
        {
            host.Log.Error($"[Talks] There is no talk '{id}'{Suggestion.For(id, _library.Value.Talks.Keys)}.");
            return null;
        }

        var tree = new DialogueTree { Name = id, Talk = talk };
        foreach (string person in TalkTeam.Of(talk))
        {
            if (People.ContainsKey(person))
            {
                tree.Add(new DialogueActor(person, NameOf(person), BodyOf(person), with?.GetValueOrDefault(person)));
            }
        }

        if (tree.Find(Hero) != null && Played is { } played && tree.Find(played) == null)
        {
            tree.Told = ToPlayer;
        }

        new TalkBuilder(host, tree).AddRows(talk);
        return tree;
    }

    /// <summary>What is said to the hero, as whoever is played in his place hears it.</summary>
    internal SpokenText[] ToPlayer(SpokenText[] texts) => Played is { } played && played != Hero && Array.Exists(texts, text => text.Text.Contains(NameOf(Hero), StringComparison.Ordinal))
        ? Array.ConvertAll(texts, text => text.Rename(NameOf(Hero), NameOf(played))) : texts;

    private string? Played => host.Services.Resolve<IPlayerService>()?.PlayerManager?.character?.characterId;

    /// <summary>
    /// The lines of a block that belong to a moment, in their order: greetings, messages, calls over a fight. What somebody
    /// remembers he says instead: when=tea_if_tea_tomorrow.
    /// </summary>
    public IEnumerable<TalkRow> LinesOf(string id, string when)
    {
        List<TalkRow> rows = Find(id)?.Rows ?? [];
        if (when.StartsWith("open_", StringComparison.Ordinal) && !Holds(when))
        {
            // What is no longer owed isn't spoken of.
            return [];
        }

        string remembered = when + Remembers;
        return rows.Exists(IsRemembered) ? rows.Where(IsRemembered) : rows.Where(row => row.When == when);

        bool IsRemembered(TalkRow row) => row.When.StartsWith(remembered, StringComparison.Ordinal) && Holds(new TalkCondition(TalkConditionKind.Flag, row.When[remembered.Length..]));
    }

    /// <summary>Lets somebody call out the next line of a moment that he hasn't said yet; after the last one they begin again.</summary>
    /// <returns>Whether there was anything to say.</returns>
    public bool Say(string id, string when) => Say(id, LinesOf(id, when));

    /// <summary>The quest in whose quiet moment nobody else calls anything; nothing for none.</summary>
    internal string QuietFor { get; set; } = "";

    /// <summary>The same for what may as well stay unsaid: nothing that was heard in the last days.</summary>
    /// <param name="most">So often each line is worth hearing.</param>
    /// <param name="days">For so long it rests after it was said.</param>
    public bool SayFresh(string id, string when, int most = int.MaxValue, int days = Talk.SaidLately.Rest) =>
        Say(id, LinesOf(id, when).Where(line => SaidLately is not { } said || (said.IsFresh(line, days) && said.TimesOf(line) < most)));

    private bool Say(string id, IEnumerable<TalkRow> lines)
    {
        if (lines.MinBy(line => SaidLately?.TimesOf(line) ?? 0) is not { } next || !MayPlay(id) || (QuietFor.Length > 0 && Find(id)?.Quest != QuietFor))
        {
            return false;
        }

        Say(next);
        return true;
    }

    /// <param name="from">Where he stands who says it, if he is to be heard there.</param>
    /// <param name="isSought">Whether the player looks for him, and is told from which side it comes.</param>
    public void Say(TalkRow line, Vector3? from = null, bool isSought = false)
    {
        SaidLately?.Note(line);
        (SaidFrom, IsSought) = (from, isSought);
        Said?.Invoke(line);
        (SaidFrom, IsSought) = (null, false);
    }

    /// <summary>Somebody who has no talk of his own calls out a line of the game's texts.</summary>
    public void CallOut(string name, string textKey, params object[] values) => Said?.Invoke(new TalkRow { Who = name, Texts = [SpokenText.Read(host.Texts.Get(textKey, values: values))] });

    /// <summary>Whether a condition in a line's when= holds; a moment, which only its own part of the game knows, does.</summary>
    public bool Holds(string when)
    {
        int split = when.IndexOf('_');
        string value = when[(split + 1)..];
        if (when.IndexOf("_to_", StringComparison.Ordinal) is var until and > 0)
        {
            return Holds(new TalkCondition(TalkConditionKind.After, when[..until])) && Holds(new TalkCondition(TalkConditionKind.Before, when[(until + 4)..]));
        }

        return (split < 0 ? "" : when[..split]) switch
        {
            "flag" => Holds(new TalkCondition(TalkConditionKind.Flag, value.TrimStart('!'), value.StartsWith('!'))),
            "after" or "done" => Holds(new TalkCondition(TalkConditionKind.After, value)),
            "until" or "open" => Holds(new TalkCondition(TalkConditionKind.Before, value)),
            "carries" => host.Services.Resolve<Hands>()?.Thing == value.TrimStart('!') != value.StartsWith('!'),
            "friend" => host.Services.Resolve<RelationshipSystemManager>()?.GetRelationshipData(value) is { currentStage: >= RelationshipStage.Friend },
            "at" when value == "day" => Now is TimeOfDay.Morning or TimeOfDay.Afternoon,
            "at" when value == "dark" => Now is TimeOfDay.Evening or TimeOfDay.Night,
            "at" when value == "saturday" => host.Services.Resolve<TimeManager>() is { } time && Weekdays.FromDayNumber(time.CurrentDay).HasFlag(DayFlags.Saturday),
            "at" when Enum.TryParse(value, true, out TimeOfDay hour) => Now == hour,
            _ => true,
        };
    }

    /// <summary>Reads everything and tells all mistakes.</summary>
    public void Check()
    {
        var check = new TalkCheck(host, _library.Value);
        foreach (TalkScript talk in All)
        {
            check.Check(talk);
        }
    }

    /// <summary>Where the game ended in the middle of this talk, if it did.</summary>
    internal TalkBookmark? BookmarkIn(DialogueTree tree) => Bookmark is { talk.Length: > 0 } mark && mark.talk == tree.Name && mark.steps == tree.Nodes.Count
        && mark.done.Append(mark.line).All(step => step >= 0 && step < mark.steps) ? mark : null;

    internal void NotifyLiked(string person, int amount) => Liked?.Invoke(person, amount);

    /// <summary>
    /// What a talk pays and costs counts once, also where a quest lets it be heard again after a defeat. Friends have time once a
    /// day, and may be pleased each time.
    /// </summary>
    internal void Conclude(DialogueTree tree)
    {
        if (Bookmark?.talk == tree.Name)
        {
            Bookmark.talk = "";
        }

        if (tree.Talk is not { } talk || !WasHeard(talk.Id) || People.ContainsKey(talk.Quest))
        {
            tree.Consequences.ForEach(static consequence => consequence());
        }
    }

    private TalkBookmark? Bookmark => host.Services.Resolve<SaveSystemManager>() is { IsGameRunning: true } saves ? saves.GetSaveData()?.GameState.bookmark : null;

    private TimeOfDay? Now => host.Services.Resolve<TimeManager>()?.CurrentTimeOfDay;

    private SaidLately? SaidLately => host.Services.Resolve<SaidLately>();

    private bool Holds(TalkCondition condition)
    {
        QuestManager? quests = host.Services.Resolve<QuestManager>();
        bool holds = condition.Kind switch
        {
            TalkConditionKind.After => quests?.IsQuestCompleted(condition.Value) == true,
            TalkConditionKind.Before => quests?.IsQuestCompleted(condition.Value) != true,
            TalkConditionKind.Flag => host.Services.Resolve<SaveSystemManager>()?.GetGameFlag(condition.Value) == true,
            TalkConditionKind.At => Holds("at_" + condition.Value),
            _ => host.Services.Resolve<CharacterManager>()?.GetCurrentCharacter()?.characterId == condition.Value,
        };
        return holds != condition.IsNot;
    }

    private static TalkLibrary Read(Host host)
    {
        string folder = Path.Combine(host.Assets.Folder, Folder);
        var library = new TalkLibrary();
        if (!Directory.Exists(folder))
        {
            return library;
        }

        foreach ((string name, Action<string, string, Action<ContentProblem>> read) in ((string, Action<string, string, Action<ContentProblem>>)[])
            [(PeopleFile, library.ReadPeople), (PlacesFile, library.ReadPlaces)])
        {
            if (File.Exists(Path.Combine(folder, name)))
            {
                read(File.ReadAllText(Path.Combine(folder, name)), $"{Folder}/{name}", host.Assets.Tell);
            }
        }

        const string Gesture = "gesture_";
        var words = new TalkWords(library.People, host.Animation.Clips.All.Where(clip => clip.Name.StartsWith(Gesture, StringComparison.Ordinal))
            .ToDictionary(clip => clip.Name[Gesture.Length..], clip => clip.IsLooping), new HandThings(host).Names);
        foreach (string file in Directory.EnumerateFiles(folder, "*.txt").Order(StringComparer.Ordinal).Where(file => Path.GetFileName(file) is not (PeopleFile or PlacesFile)))
        {
            library.Add(new TalkReader(words, host.Assets.Tell).Read(File.ReadAllText(file), $"{Folder}/{Path.GetFileName(file)}"), host.Assets.Tell);
        }

        return library;
    }
}
