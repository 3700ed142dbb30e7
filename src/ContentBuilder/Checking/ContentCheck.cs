/*
 * Runs the engine in a Host on the authored and the baked content and gathers what is wrong into
 * one sorted list. Run drives it: records and scenes are loaded and built first, which fills _read
 * with objects and the records they came from; texts, arrival points, clips and talks follow; then
 * the field rules and QuestCheck walk over _read. Whatever loads content therefore has to come
 * before those two. Objects that implement IChecked add their own findings through Mistake and
 * NeedText, which point at the record in _checked.
 */
using System.Collections;
using System.Reflection;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Checking;

/// <summary>Loads every record, builds every template and scene as the game would, and collects whatever is wrong.</summary>
internal sealed class ContentCheck : IContentCheck
{
    private readonly Host _host;
    /// <summary>
    /// A set, so that a problem equal to one already told counts once, however often its record is
    /// built.
    /// </summary>
    private readonly HashSet<ContentProblem> _problems = [];
    /// <summary>
    /// Grows in two ways: the reader's Filled callback adds objects, and Remember adds the
    /// components of built templates and scenes.
    /// </summary>
    private readonly List<(object Thing, ContentValue Record)> _read = [];
    /// <summary>
    /// Where a value of a unique field was first seen. The class in the key is the field's Declarer
    /// and not the class of the object, so objects of different classes can collide in one field.
    /// </summary>
    private readonly Dictionary<(Type Class, string Field, object Value), ContentValue> _unique = [];
    /// <summary>
    /// One table for each of Texts.Languages, in the same order, so that one index fits both;
    /// CheckTexts relies on it.
    /// </summary>
    private readonly TextTable[] _texts;
    /// <summary>
    /// Null until CheckFields sets it right before an object's own Check. Mistake and the public
    /// NeedText need it, so they may only be called from within such a Check.
    /// </summary>
    private ContentValue? _checked;

    private ContentCheck(Host host)
    {
        _host = host;
        // Both callbacks have to be set before the content is loaded: an object filled earlier
        // would be missing in _read, and its fields would go unchecked.
        host.Assets.Problems = problem => _problems.Add(problem);
        host.Assets.Reader.Filled = (thing, record) => _read.Add((thing, record));
        _texts = [.. Texts.Languages.Select(language => TextTable.Read(host.Assets.Folder, language, host.Assets.Tell))];
    }

    /// <param name="dataFolder">The authored content.</param>
    /// <param name="builtFolder">What was baked from it, where some assets come from.</param>
    public static IReadOnlyList<ContentProblem> Run(string dataFolder, string builtFolder, params Assembly[] assemblies)
    {
        using var host = new Host(new HostOptions
        {
            DataFolder = dataFolder,
            ContentFolder = builtFolder,
            SavesFolder = Path.Combine(builtFolder, "no-saves"),
            Assemblies = assemblies,
            IsDeterministic = true,
            Seed = 1,
        });

        // It knows the pictures that content names, and gives widgets what they need to take their values.
        if (Directory.Exists(Path.Combine(builtFolder, "fonts")))
        {
            try
            {
                _ = new UserInterface(host);
            }
            catch (ContentException mistake)
            {
                // Ends the whole check with this single problem; none of the steps below has run.
                return [mistake.Problem];
            }
        }

        var check = new ContentCheck(host);
        check.CheckRecords();
        check.CheckScenes();
        check.CheckTexts();
        check.CheckArrivals();
        host.Animation.ReadClips();
        var talks = new Talks(host);
        talks.Check();
        // Nothing may be loaded during this walk: Filled would add to _read, and a List that grows
        // under a foreach makes it throw.
        foreach ((object thing, ContentValue record) in check._read)
        {
            check.CheckFields(thing, record);
        }

        new QuestCheck(host, talks, check._read).Check();
        // A set has no order to rely on, so file and line give the list a steady one.
        return [.. check._problems.OrderBy(problem => problem.File, StringComparer.Ordinal).ThenBy(problem => problem.Line)];
    }

    public void Mistake(string text) => _problems.Add(_checked!.Problem(text));

    public void NeedText(string key, string table = "UI") => NeedText(key, table, _checked!);

    private void CheckRecords()
    {
        AssetStore assets = _host.Assets;
        _problems.UnionWith(assets.Index.Problems);
        foreach (ContentIndex.Entry entry in assets.Index.Entries)
        {
            if (assets.ClassOf(entry) == null)
            {
                // ClassOf only says that there is no class. Find is called for the reason it hands
                // out, and the problem is put at the 'is' value, which names the class.
                ContentValue named = assets.RecordOf(entry)["is"]!;
                assets.Classes.Find(entry.Class!, typeof(Asset), out string? problem);
                _problems.Add(named.Problem(problem!));
            }
            else if (assets.Load(entry) is Template template)
            {
                // The built copy is what brings the template's components into _read, where
                // CheckFields finds them later.
                var builder = new ObjectBuilder(_host.World, assets, SleepingScene(entry.Key));
                builder.BuildCopy(template, null);
                Remember(builder);
            }
        }
    }

    private void CheckScenes()
    {
        var source = new ContentScenes(_host.Assets);
        foreach (string name in _host.Assets.Index.Scenes.Keys)
        {
            // The try stands inside the loop, so a scene that can't be built doesn't keep the
            // others from being checked. Its components are not remembered, since Remember comes
            // only after the last step.
            try
            {
                Build(name, source.ReadObjects(name, out _));
            }
            catch (ContentException mistake)
            {
                _problems.Add(mistake.Problem);
            }
        }
    }

    private void Build(string name, IReadOnlyList<ContentValue> objects)
    {
        var builder = new ObjectBuilder(_host.World, _host.Assets, SleepingScene(name));
        // The steps are run to the end in one go, for Remember has to see the finished scene.
        IEnumerator steps = builder.BuildScene(objects);
        while (steps.MoveNext())
        {
        }

        Remember(builder);
    }

    /// <summary>A scene that never wakes, so that no game code runs.</summary>
    private Scene SleepingScene(string name) => new(_host.World, name, _host.Services);

    private void Remember(ObjectBuilder builder) =>
        _read.AddRange(builder.BuiltComponents.Select(built => ((object)built.Component, built.Record)));

    private void CheckTexts()
    {
        // Missing keys are looked for in both directions, placeholders once for each pair. With
        // languages 0 and 1, a key that only 1 has is told while language is 1; placeholders that
        // differ are told while language is 0, at the line of language 1. Compared with itself a
        // table lacks nothing, and other > language is false.
        for (int language = 0; language < _texts.Length; language++)
        {
            foreach (((string Table, string Key) name, ContentValue text) in _texts[language].Entries)
            {
                if (text.Text.Trim().Length == 0)
                {
                    _problems.Add(text.Problem($"'{name.Key}' is empty"));
                }

                for (int other = 0; other < _texts.Length; other++)
                {
                    if (!_texts[other].Entries.TryGetValue(name, out ContentValue? translation))
                    {
                        _problems.Add(text.Problem($"'{name.Key}' is missing in texts/{Texts.Languages[other]}, table '{name.Table}'"));
                    }
                    else if (other > language && !TextFormat.Placeholders(text.Text).SequenceEqual(TextFormat.Placeholders(translation.Text)))
                    {
                        _problems.Add(translation.Problem($"'{name.Key}' has other placeholders than {text.File}({text.Line})"));
                    }
                }
            }
        }
    }

    /// <summary>Whoever is sent to a point that lies nowhere would stay where he is.</summary>
    private void CheckArrivals()
    {
        string town = Path.Combine(_host.Options.ContentFolder, TownPlaces.File), rooms = Path.Combine(_host.Options.ContentFolder, RoomPlaces.Folder);
        // Without the baked town and rooms nobody knows which points exist, and each one would be
        // reported.
        if (!File.Exists(town) || !Directory.Exists(rooms))
        {
            return;
        }

        var serializer = new Serializer();
        HashSet<string> points =
        [
            .. serializer.FromText<TownPlaces>(File.ReadAllText(town))!.spawns.Select(spawn => spawn.name),
            .. Directory.EnumerateFiles(rooms, RoomPlaces.File, SearchOption.AllDirectories).SelectMany(file => serializer.FromText<RoomPlaces>(File.ReadAllText(file))!.spawns).Select(spawn => spawn.name),
        ];
        foreach ((object thing, ContentValue record) in _read)
        {
            foreach (SpawnPosition point in (thing as SceneSO)?.spawnPos ?? [])
            {
                if (!points.Contains(point.ToString()))
                {
                    _problems.Add((record["spawnPos"] ?? record).Problem($"nobody can arrive at '{point}': neither the town nor a room has such a point"));
                }
            }
        }
    }

    private void CheckFields(object thing, ContentValue record)
    {
        foreach (AuthoredField field in AuthoredFields.Of(thing.GetType()).All)
        {
            if (!field.MustBeSet && !field.IsUnique && field.TextTable == null && field.Least == null)
            {
                continue;
            }

            // The value is what the object holds now, given is what its record says. A field that
            // the record leaves out has no place of its own, so its problems are put at the
            // record.
            object? value = field.Get(thing);
            ContentValue? given = record[field.Name];
            ContentValue at = given ?? record;

            // What was given and is empty all the same could not be read, which has been told.
            if (field.MustBeSet && IsEmpty(value) && given is null or { Kind: ContentKind.Nothing } or { Kind: ContentKind.Text, Text: "" } or { Kind: ContentKind.List, Items: [] })
            {
                _problems.Add(at.Problem($"{thing.GetType().Name} needs '{field.Name}'"));
            }

            // A comparison with null is false, so a field without Least passes, and so does one
            // that the record leaves out. With a Least of 1, a given 0 is told and a given 1 is
            // not.
            if (field.Least > given?.Number && given.Kind == ContentKind.Number)
            {
                _problems.Add(given.Problem($"'{field.Name}' can't be {given.Text}: {field.Least} is the least"));
            }

            // TryAdd keeps the first place. When it fails, the same place may only have come by
            // again, so just a different one is a duplicate. Empty values are left out, or two
            // records without an id would collide.
            if (field.IsUnique && !IsEmpty(value) && !_unique.TryAdd((field.Declarer, field.Name, value!), at)
                && _unique[(field.Declarer, field.Name, value!)] is var first && first != at)
            {
                _problems.Add(at.Problem($"{thing.GetType().Name} '{value}' stands already in {first.File}({first.Line})"));
            }

            if (field.TextTable != null)
            {
                // A string is no IEnumerable<string>, so a single key takes the second way; null
                // becomes an empty key, which NeedText passes over.
                foreach (string key in value as IEnumerable<string> ?? [value as string ?? ""])
                {
                    NeedText(key, field.TextTable, at);
                }
            }
        }

        if (thing is IChecked own)
        {
            _checked = record;
            // A Check that throws becomes a problem of its own record, and the walk goes on with
            // the next object.
            try
            {
                own.Check(this);
            }
            catch (Exception failure)
            {
                Mistake($"{thing.GetType().Name} can't be checked: {failure.Message}");
            }
        }
    }

    private void NeedText(string key, string table, ContentValue at)
    {
        // One language that has the key is enough here: CheckTexts tells of those that lack it.
        if (key.Length > 0 && !Array.Exists(_texts, texts => texts.Entries.ContainsKey((table, key))))
        {
            _problems.Add(at.Problem($"there is no text '{key}' in table '{table}'"));
        }
    }

    /// <summary>
    /// Numbers, booleans and whatever else isn't listed are never empty, so a zero counts as set.
    /// </summary>
    private static bool IsEmpty(object? value) => value switch
    {
        null => true,
        string text => text.Length == 0,
        ICollection list => list.Count == 0,
        IAssetKey key => string.IsNullOrEmpty(key.Key),
        _ => false,
    };
}
