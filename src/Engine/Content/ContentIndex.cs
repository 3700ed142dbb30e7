/*
 * Maps each asset and template key, and each scene name, to the file that holds it, without
 * parsing whole records. Scan lists the JSON files in ordinal order, lets Outline read them in
 * parallel, then merges the results one file at a time through Add. Outline walks only the
 * outermost names of a record and skips what is nested below them. A key or scene name that is
 * already taken stays with its first holder, and the later one becomes a problem instead of an
 * exception.
 */
using System.Text.Json;

namespace Corvane.Engine.Content;

/// <summary>Which file holds which asset, template or scene. Only the outermost names of each file are looked at.</summary>
internal sealed class ContentIndex
{
    public const string ScenesFolder = "scenes/", TextsFolder = "texts/";

    private static readonly JsonReaderOptions s_options = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>
    /// Holds current keys, former keys and file paths alike, so several names can lead to one
    /// entry, while Entries has each record once.
    /// </summary>
    private readonly Dictionary<string, Entry> _byKey = [];

    /// <summary>One record. Files with a list hold one asset at each place of it.</summary>
    public sealed record Entry(string Key, string File, int Place, string? Class);

    private ContentIndex() { }

    public List<Entry> Entries { get; } = [];

    public Dictionary<string, string> Scenes { get; } = [];

    public List<ContentProblem> Problems { get; } = [];

    public Entry? Find(string key) => _byKey.GetValueOrDefault(key);

    public static ContentIndex Scan(string folder)
    {
        var index = new ContentIndex();
        // A missing folder gives an empty index, not a failure.
        if (!Directory.Exists(folder))
        {
            return index;
        }

        // Parallel reading finishes in any order, so this sort decides which file wins a disputed
        // key. Backslashes become slashes first, because the folder prefixes and path keys are
        // compared with slashes.
        string[] files = [.. Directory.EnumerateFiles(folder, "*.json", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/')).Order(StringComparer.Ordinal)];
        var found = new List<(Entry Entry, string[] Names)>[files.Length];
        // Each turn writes just its own slot of the array, so no lock is needed; the index itself
        // is filled afterwards on one thread. Scenes and texts get an empty outline, as they hold
        // no keyed records.
        Parallel.For(0, files.Length, i => found[i] = files[i].StartsWith(ScenesFolder) || files[i].StartsWith(TextsFolder) ? [] : Outline(folder, files[i]));
        for (int i = 0; i < files.Length; i++)
        {
            // A scene goes by its bare file name: "scenes/a/cave.json" and "scenes/b/cave.json"
            // are both "cave", and the second one is reported.
            if (files[i].StartsWith(ScenesFolder) && !index.Scenes.TryAdd(Path.GetFileNameWithoutExtension(files[i]), files[i]))
            {
                index.Problems.Add(new ContentProblem(files[i], 1, $"there is another scene of this name, {index.Scenes[Path.GetFileNameWithoutExtension(files[i])]}"));
            }

            foreach ((Entry entry, string[] names) in found[i])
            {
                index.Add(entry, names);
            }
        }

        return index;
    }

    private void Add(Entry entry, string[] names)
    {
        Entries.Add(entry);
        foreach (string name in names)
        {
            if (!_byKey.TryAdd(name, entry))
            {
                Problems.Add(new ContentProblem(entry.File, 1, $"the key '{name}' is taken by {_byKey[name].File}"));
            }
        }
    }

    private static List<(Entry, string[])> Outline(string folder, string file)
    {
        var entries = new List<(Entry, string[])>();
        // A file that is one record can be found by this path without its ending: "lamps/red.json"
        // answers to "lamps/red".
        string path = file[..^".json".Length];
        try
        {
            // The JSON reader refuses a byte order mark, so it is cut off first.
            var reader = new Utf8JsonReader(File.ReadAllBytes(Path.Combine(folder, file)).AsSpan().TrimStart("\uFEFF"u8), s_options);
            reader.Read();
            if (reader.TokenType == JsonTokenType.StartObject)
            {
                Record(ref reader, -1);
            }
            else if (reader.TokenType == JsonTokenType.StartArray)
            {
                // Place counts every item of the list, also those that are no records, so it stays
                // the true position in the file.
                for (int place = 0; reader.Read() && reader.TokenType != JsonTokenType.EndArray; place++)
                {
                    if (reader.TokenType == JsonTokenType.StartObject)
                    {
                        Record(ref reader, place);
                    }
                    else
                    {
                        reader.Skip();
                    }
                }
            }
        }
        catch (JsonException)
        {
            // Whoever asks for this key hears from the real reader what is wrong and where.
            entries.Add((new Entry(path, file, -1, null), [path]));
        }

        return entries;

        // The reader is a struct and goes by reference; with a copy, the caller's loop would not
        // move past the record.
        void Record(ref Utf8JsonReader reader, int place)
        {
            string? type = null;
            string? stated = null;
            bool isTemplate = false;
            var former = new List<string>();
            while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
            {
                string name = reader.GetString()!;
                reader.Read();
                // A template has no "is"; one of these names gives it away.
                isTemplate |= name is "components" or "children" or "from";
                if (name == "is" && reader.TokenType == JsonTokenType.String)
                {
                    type = reader.GetString();
                }
                else if (name == "key" && reader.TokenType == JsonTokenType.String)
                {
                    stated = reader.GetString();
                }
                else if (name == "formerly" && reader.TokenType == JsonTokenType.StartArray)
                {
                    while (reader.Read() && reader.TokenType == JsonTokenType.String)
                    {
                        former.Add(reader.GetString()!);
                    }
                }
                else
                {
                    reader.Skip();
                }
            }

            string? key = stated ?? (place < 0 ? path : null);
            // In a list, a record needs both "key" and "is". A file of its own can do without
            // "key", and may be a template.
            if (key != null && (type != null || (isTemplate && place < 0)))
            {
                // For "lamps/red.json" with key "red" and formerly "old", the names are "old",
                // "red" and "lamps/red". Distinct keeps a key equal to the path from clashing with
                // itself.
                entries.Add((new Entry(key, file, place, type), [.. former.Append(key).Concat(place < 0 ? [path] : []).Distinct()]));
            }
        }
    }
}
