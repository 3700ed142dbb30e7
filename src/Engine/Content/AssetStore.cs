using System.Collections.Concurrent;
using System.Diagnostics;

namespace Corvane.Engine.Content;

/// <summary>
/// All authored data by key. The same key always gives the same object, on every thread; what is missing gives nothing
/// and one line in the log. Changes made while playing never reach the files.
/// </summary>
public sealed class AssetStore
{
    private readonly Host _host;
    private readonly string _folder;
    private readonly Lock _gate = new();
    private readonly Dictionary<ContentIndex.Entry, Asset?> _loaded = [];
    private readonly Dictionary<(string File, int Place), Asset> _within = [];
    private readonly Dictionary<string, ContentValue> _lists = [];
    private readonly List<Asset> _waitingForHook = [];
    private readonly Dictionary<Type, Source> _sources = [];
    private readonly ConcurrentDictionary<(Type, string), Lazy<object?>> _provided = new();
    private readonly HashSet<string> _toldMissing = [];
    private readonly Dictionary<object, int> _uses = new(ReferenceEqualityComparer.Instance);
    private readonly Lazy<ContentIndex> _index;
    private readonly ConcurrentDictionary<Type, string[]> _keys = [];
    private int _depth;
    private bool _isRestoring;

    private sealed record Source(Func<string, object?> Load, Func<string, bool> Has, Func<string, object?>? StandIn);

    internal AssetStore(Host host)
    {
        _host = host;
        _folder = host.Options.DataFolder ?? Path.Combine(host.Options.ContentFolder, "data");
        _index = new Lazy<ContentIndex>(() => ContentIndex.Scan(_folder));
        Classes = new ClassCatalogue(host.Options.Assemblies);
        Reader = new ValueReader(this, Tell);
        Copier = new Copier(this);
    }

    public ClassCatalogue Classes { get; }

    /// <summary>Where mistakes in the files are told; into the log, unless somebody else collects them.</summary>
    public Action<ContentProblem>? Problems { get; set; }

    internal ValueReader Reader { get; }

    internal Copier Copier { get; }

    internal ContentIndex Index => _index.Value;

    /// <summary>Where the authored files lie; some rooms of the game have kinds of their own there.</summary>
    public string Folder => _folder;

    /// <summary>Lets another room of the engine answer for a kind of asset that has files of its own: pictures, clips, songs.</summary>
    /// <param name="standIn">What content gets that names one which isn't there.</param>
    public void Provide<T>(Func<string, T?> load, Func<string, bool> has, Func<string, T?>? standIn = null) where T : class =>
        _sources[typeof(T)] = new Source(load, has, standIn);

    public bool Has<T>(string? key) where T : class => !string.IsNullOrEmpty(key) && Has(typeof(T), key);

    /// <summary>Loads an asset, with all it refers to, inside this call.</summary>
    public T? Get<T>(string? key) where T : class => string.IsNullOrEmpty(key) ? null : (T?)Load(typeof(T), key);

    public T? Get<T>(AssetKey<T> key) where T : class => Get<T>(key.Key);

    /// <summary>The keys of all assets of a class, in the order of their files.</summary>
    public IReadOnlyList<string> KeysOf<T>() where T : Asset =>
        _keys.GetOrAdd(typeof(T), wanted => [.. Index.Entries.Where(entry => ClassOf(entry) is { } type && wanted.IsAssignableFrom(type)).Select(entry => entry.Key)]);

    /// <summary>Loads without holding up the frame. What is loaded already is done inside the call.</summary>
    public AssetHandle<T> LoadLater<T>(string? key) where T : class
    {
        var handle = new AssetHandle<T>(() =>
        {
            T? asset = Get<T>(key);
            CountUse(asset, 1);
            return asset;
        }, asset => CountUse(asset, -1));
        FinishLater(handle, typeof(T), key);
        return handle;
    }

    public AssetHandle<T> LoadLater<T>(AssetKey<T> key) where T : class => LoadLater<T>(key.Key);

    /// <summary>Loads a template and copies it into the scene. Giving the handle back destroys the copy.</summary>
    public AssetHandle<SceneObject> CopyLater(string? key, Transform? parent = null)
    {
        var handle = new AssetHandle<SceneObject>(
            () => Get<Template>(key) is { } template && (parent == null || !parent.Object.IsDestroyed) ? _host.World.Copy(template, parent) : null,
            copy => copy?.Destroy());
        FinishLater(handle, typeof(Template), key);
        return handle;
    }

    /// <summary>Loads all that a copy of the template needs, so that copying it holds up no frame.</summary>
    public Task Prepare(Template template)
    {
        if (!_host.IsDeterministic)
        {
            return Task.Run(() => ObjectBuilder.Prepare(this, template.Record, []));
        }

        long asked = Stopwatch.GetTimestamp();
        ObjectBuilder.Prepare(this, template.Record, []);
        _host.CountWait(asked);
        return Task.CompletedTask;
    }

    /// <summary>A copy that can be changed without anybody else seeing it. Other assets that it refers to stay shared.</summary>
    public T CopyOf<T>(T asset) where T : Asset
    {
        var copy = (T)Activator.CreateInstance(asset.GetType())!;
        copy.Id = _host.NextId();
        copy.Key = asset.Key;
        copy.Name = asset.Name;
        Copier.CopyFields(asset, copy, new Dictionary<object, object>(ReferenceEqualityComparer.Instance));
        copy.OnLoaded();
        return copy;
    }

    /// <summary>Writes the values of the file into the same object again.</summary>
    public void RestoreAuthored(Asset asset)
    {
        lock (_gate)
        {
            foreach ((ContentIndex.Entry entry, Asset? loaded) in _loaded)
            {
                if (loaded == asset)
                {
                    Restore(RecordOf(entry), asset);
                    return;
                }
            }
        }
    }

    /// <summary>Sets what a record names in an object that belongs to neither an asset nor a scene, as often as its values may have changed.</summary>
    /// <param name="isAhead">Only looks for mistakes: nobody lives yet.</param>
    public void Fill(object target, ContentValue record, ContentNames names, bool isAhead = false) =>
        Reader.Fill(target, record, new ReadScope { Names = names, IsAhead = isAhead });

    /// <summary>A new game starts from authored values: all loaded assets of a class get them back, by default all there are.</summary>
    public void RestoreAuthored<T>() where T : Asset
    {
        lock (_gate)
        {
            foreach ((ContentIndex.Entry entry, Asset? asset) in _loaded.ToArray())
            {
                if (asset is T { KeepsChanges: false } and not Template)
                {
                    Restore(RecordOf(entry), asset);
                }
            }
        }
    }

    /// <summary>Drops pixels, vertices and samples that no handle holds and nothing in the scenes refers to.</summary>
    public void FreeUnused()
    {
        // What loads in the background meanwhile would change the lists that are looked through here.
        lock (_gate)
        {
            var used = new HashSet<object>(_uses.Keys, ReferenceEqualityComparer.Instance);
            _host.World.VisitAll(component => Copier.CollectAssets(component, used));
            IEnumerable<object?> all = _provided.Values.Where(asset => asset.IsValueCreated).Select(asset => asset.Value).Concat(_loaded.Values);
            foreach (IHeavyContent heavy in all.OfType<IHeavyContent>().Where(asset => !used.Contains(asset)))
            {
                heavy.DropContent();
            }
        }
    }

    internal bool IsAssetType(Type type) => typeof(Asset).IsAssignableFrom(type) || _sources.ContainsKey(type);

    internal bool Has(Type type, string key) =>
        _sources.TryGetValue(type, out Source? source) ? source.Has(key)
        : Index.Find(key) is { } entry && ClassOf(entry) is { } found && type.IsAssignableFrom(found);

    /// <summary>The keys of all assets of a class in a folder, in the order of their names.</summary>
    internal IEnumerable<string> KeysIn(Type type, string folder) =>
        Index.Entries.Where(entry => entry.Key.StartsWith(folder, StringComparison.Ordinal) && ClassOf(entry) is { } found && type.IsAssignableFrom(found)).Select(entry => entry.Key);

    internal object? StandInFor(Type type, string key) => _sources.TryGetValue(type, out Source? source) ? source.StandIn?.Invoke(key) : null;

    internal string WhyMissing(Type type, string key)
    {
        if (_sources.ContainsKey(type) || Index.Find(key) is not { } entry)
        {
            return $"there is no {type.Name} '{key}'"
                + Suggestion.For(key, Index.Entries.Where(e => ClassOf(e) is { } c && type.IsAssignableFrom(c)).Select(e => e.Key));
        }

        return entry.Class == null ? $"'{key}' is a template, no {type.Name}" : $"'{key}' is a {entry.Class}, no {type.Name}";
    }

    internal object? Load(Type type, string key)
    {
        if (!Has(type, key))
        {
            TellMissing(type, key);
            return null;
        }

        if (_sources.TryGetValue(type, out Source? source))
        {
            return _provided.GetOrAdd((type, key), static (asked, from) => new Lazy<object?>(() => from.Load(asked.Item2)), source).Value;
        }

        return Load(Index.Find(key)!);
    }

    internal Asset? Load(ContentIndex.Entry entry)
    {
        lock (_gate)
        {
            return LoadEntry(entry);
        }
    }

    /// <summary>An asset that is written out inside another record; it too is one object, however often that is read.</summary>
    internal Asset ReadWithin(Type type, ContentValue record)
    {
        lock (_gate)
        {
            if (!_within.TryGetValue((record.File, record.Place), out Asset? asset))
            {
                asset = Create(type, record.TextOf("key") ?? "");
                _within[(record.File, record.Place)] = asset;
                FillAndHook(asset, record);
            }
            else if (_isRestoring)
            {
                Restore(record, asset);
            }

            return asset;
        }
    }

    public void Tell(ContentProblem problem)
    {
        if (Problems != null)
        {
            Problems(problem);
        }
        else
        {
            _host.Log.Error($"[AssetStore] {problem}");
        }
    }

    internal ContentValue RecordOf(ContentIndex.Entry entry)
    {
        if (entry.Place < 0)
        {
            return ContentParser.ReadFile(_folder, entry.File);
        }

        if (!_lists.TryGetValue(entry.File, out ContentValue? list))
        {
            _lists[entry.File] = list = ContentParser.ReadFile(_folder, entry.File);
        }

        return list.Items[entry.Place];
    }

    internal Type? ClassOf(ContentIndex.Entry entry) => entry.Class == null ? typeof(Template) : Classes.Find(entry.Class, typeof(Asset), out _);

    private Asset? LoadEntry(ContentIndex.Entry entry)
    {
        if (_loaded.TryGetValue(entry, out Asset? known))
        {
            return known;
        }

        try
        {
            ContentValue record = RecordOf(entry);
            Asset asset = Create(ClassOf(entry)!, entry.Key);

            // Known before it is filled, since assets may refer to each other in circles.
            _loaded[entry] = asset;
            if (asset is Template template)
            {
                template.Record = record;
            }
            else
            {
                FillAndHook(asset, record);
            }

            return asset;
        }
        catch (Exception failure) when (failure is ContentException or IOException or UnauthorizedAccessException)
        {
            Tell(failure is ContentException mistake ? mistake.Problem : new ContentProblem(entry.File, 1, failure.Message));
            _loaded[entry] = null;
            return null;
        }
    }

    private Asset Create(Type type, string key)
    {
        var asset = (Asset)Activator.CreateInstance(type, true)!;
        asset.Id = _host.NextId();
        asset.Key = key;
        asset.Name = key[(key.LastIndexOf('/') + 1)..];
        return asset;
    }

    private void FillAndHook(Asset asset, ContentValue record)
    {
        _depth++;
        try
        {
            Reader.Fill(asset, record, default, "key", "formerly");
            _waitingForHook.Add(asset);
        }
        finally
        {
            _depth--;
        }

        if (_depth > 0)
        {
            return;
        }

        Asset[] filled = [.. _waitingForHook];
        _waitingForHook.Clear();
        foreach (Asset next in filled)
        {
            try
            {
                next.OnLoaded();
            }
            catch (Exception failure)
            {
                _host.Log.Error($"[AssetStore] '{next.Key}' failed after loading: {failure}");
            }
        }
    }

    private void Restore(ContentValue record, Asset asset)
    {
        bool isOutermost = !_isRestoring;
        _isRestoring = true;
        try
        {
            var authored = (Asset)Activator.CreateInstance(asset.GetType(), true)!;
            (authored.Key, authored.Name) = (asset.Key, asset.Name);
            Reader.Fill(authored, record, default, "key", "formerly");
            authored.OnLoaded();
            foreach (AuthoredField field in AuthoredFields.Of(asset.GetType()).All)
            {
                field.Set(asset, field.Get(authored));
            }
        }
        finally
        {
            _isRestoring = !isOutermost;
        }
    }

    private void FinishLater<T>(AssetHandle<T> handle, Type type, string? key) where T : class
    {
        if (string.IsNullOrEmpty(key) || _host.IsDeterministic || !Has(type, key) || IsLoaded(type, key))
        {
            if (_host.IsDeterministic && !string.IsNullOrEmpty(key) && Has(type, key))
            {
                long asked = Stopwatch.GetTimestamp();
                Load(type, key);
                _host.CountWait(asked);
            }

            handle.Wait();
            return;
        }

        Task.Run(() => Load(type, key)).ContinueWith(
            _ => _host.MainThread.Post(static finished => ((AssetHandle<T>)finished!).Wait(), handle), TaskScheduler.Default);
    }

    private bool IsLoaded(Type type, string key)
    {
        if (_sources.ContainsKey(type))
        {
            return _provided.TryGetValue((type, key), out Lazy<object?>? provided) && provided.IsValueCreated;
        }

        lock (_gate)
        {
            return _loaded.ContainsKey(Index.Find(key)!);
        }
    }

    private void CountUse(object? asset, int change)
    {
        if (asset == null)
        {
            return;
        }

        lock (_gate)
        {
            int count = _uses.GetValueOrDefault(asset) + change;
            if (count > 0)
            {
                _uses[asset] = count;
            }
            else
            {
                _uses.Remove(asset);
            }
        }
    }

    private void TellMissing(Type type, string key)
    {
        lock (_gate)
        {
            if (_toldMissing.Add(type.Name + key))
            {
                _host.Log.Error($"[AssetStore] {WhyMissing(type, key)}.");
            }
        }
    }
}
