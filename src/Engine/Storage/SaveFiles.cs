using System.Buffers;
using System.Text;
using System.Text.Json;

namespace Corvane.Engine.Storage;

/// <summary>
/// Files that hold values under names. Values become bytes inside the call; the write itself happens behind the game's
/// back, in the order asked, all values of one call or none. Reading waits for writes that are under way.
/// </summary>
public sealed class SaveFiles
{
    public const string Ending = ".save";
    private const string BackupEnding = ".bak";

    private readonly Host _host;
    private readonly WriteQueue _queue;
    private readonly SaveCipher _cipher;
    private readonly Serializer _serializer;

    internal SaveFiles(Host host, WriteQueue queue)
    {
        _host = host;
        _queue = queue;
        _cipher = new SaveCipher(Folder, host.Log);
        _serializer = new Serializer(host.Log);
    }

    public string Folder => _host.Options.SavesFolder;

    /// <summary>Where the backup of a file lies; it can be read like any other.</summary>
    public static string BackupOf(string file) => file + BackupEnding;

    public string PathOf(string file) => Path.Combine(Folder, file);

    public bool Exists(string file)
    {
        _queue.Drain();
        return File.Exists(PathOf(file));
    }

    /// <summary>Raises <see cref="SaveFileException"/> for a damaged file, and another exception for one that can't be opened now.</summary>
    public SaveContent Open(string file, SaveMode mode = SaveMode.Encrypted) => Open(file, LoadBytes(file, mode));

    /// <summary>Reads what came from elsewhere as if it were that file.</summary>
    public SaveContent Open(string file, byte[] content) => new(file, content, _serializer);

    /// <summary>Whether the file holds that name; raises when it can't be read.</summary>
    public bool HasKey(string file, string key, SaveMode mode = SaveMode.Encrypted) => Exists(file) && Open(file, mode).Has(key);

    /// <summary>A new object with the stored values; raises when the name is missing or the file can't be read.</summary>
    public T? Load<T>(string file, string key, SaveMode mode = SaveMode.Encrypted) => Open(file, mode).Load<T>(key);

    public Task Save<T>(string file, string key, T value, SaveMode mode = SaveMode.Encrypted) => Save(file, [SaveEntry.Of(key, value)], mode);

    /// <summary>Stores several values as one write; what else the file holds stays. A file that can't be read is never overwritten.</summary>
    public Task Save(string file, IReadOnlyList<SaveEntry> entries, SaveMode mode = SaveMode.Encrypted)
    {
        (string Key, byte[] Value)[] bytes;
        try
        {
            bytes = [.. entries.Select(entry => (entry.Key, _serializer.ToBytes(entry.Value, entry.Type)))];
        }
        catch (Exception failure) when (failure is JsonException or NotSupportedException or InvalidOperationException)
        {
            return Task.FromException(failure);
        }

        return Queue(file, () =>
        {
            Dictionary<string, byte[]> all = File.Exists(PathOf(file)) ? Entries(file, mode) : [];
            foreach ((string key, byte[] value) in bytes)
            {
                all[key] = value;
            }

            Write(file, Join(all), mode);
        });
    }

    public Task DeleteKey(string file, string key, SaveMode mode = SaveMode.Encrypted) => Queue(file, () =>
    {
        Dictionary<string, byte[]> all = Entries(file, mode);
        if (all.Remove(key))
        {
            Write(file, Join(all), mode);
        }
    });

    public Task Delete(string file) => Queue(file, () => File.Delete(PathOf(file)));

    /// <summary>Keeps the file's present state as the one to go back to.</summary>
    public Task CreateBackup(string file) => Queue(file, () => AtomicFile.Write(PathOf(BackupOf(file)), File.ReadAllBytes(PathOf(file))));

    /// <summary>Puts the backup in the file's place; false when there is none.</summary>
    public bool RestoreBackup(string file)
    {
        _queue.Drain();
        if (!File.Exists(PathOf(BackupOf(file))))
        {
            return false;
        }

        AtomicFile.Write(PathOf(file), File.ReadAllBytes(PathOf(BackupOf(file))));
        return true;
    }

    /// <summary>Moves a file that can't be read out of the way and gives its new name.</summary>
    public string SetAside(string file)
    {
        _queue.Drain();
        return AtomicFile.SetAside(PathOf(file), _host.Calendar.LocalNow);
    }

    /// <summary>All that the file holds, as the mode stores it before encryption; raises when that can't be read.</summary>
    public byte[] LoadBytes(string file, SaveMode mode)
    {
        _queue.Drain();
        return Read(file, mode);
    }

    public Task SaveBytes(string file, byte[] content, SaveMode mode) => Queue(file, () => Write(file, content, mode));

    /// <summary>
    /// Copies a file, as it is after the writes before, to any place, headed by a line. The copy brings its own key: other
    /// computers have other ones. A damaged file is never copied over a good copy.
    /// </summary>
    public Task Export(string file, string path, string heading) => _queue.Add(() =>
        AtomicFile.Write(path, _cipher.Seal([.. Encoding.UTF8.GetBytes(heading + "\n"), .. Read(file, SaveMode.Encrypted)])));

    /// <summary>A copy's line, and what its file held, for <see cref="SaveBytes"/>; raises when any of it can't be read.</summary>
    public (string Heading, byte[] Content) ReadExport(string path)
    {
        _queue.Drain();
        ReadOnlySpan<byte> copy = SaveCipher.Unseal(Path.GetFileName(path), File.ReadAllBytes(path));
        int end = copy.IndexOf((byte)'\n');
        return end >= 0 ? (Encoding.UTF8.GetString(copy[..end]), copy[(end + 1)..].ToArray())
            : throw new SaveFileException(Path.GetFileName(path), "has no heading.");
    }

    /// <summary>The failure also goes to whoever awaits the task, but most saves are asked for in passing.</summary>
    private Task Queue(string file, Action write) => _queue.Add(() =>
    {
        try
        {
            write();
        }
        catch (Exception failure)
        {
            _host.Log.Error($"[SaveFiles] '{file}' was not written and stays as it was: {failure.Message}");
            throw;
        }
    });

    private byte[] Read(string file, SaveMode mode)
    {
        byte[] stored = File.ReadAllBytes(PathOf(file));
        return mode == SaveMode.Encrypted ? _cipher.Decrypt(file, stored) : stored;
    }

    private void Write(string file, byte[] content, SaveMode mode) =>
        AtomicFile.Write(PathOf(file), mode == SaveMode.Encrypted ? _cipher.Encrypt(content) : content);

    /// <summary>For writes, which can't wait for themselves.</summary>
    private Dictionary<string, byte[]> Entries(string file, SaveMode mode) => new SaveContent(file, Read(file, mode), _serializer).Entries;

    private static byte[] Join(Dictionary<string, byte[]> entries)
    {
        var buffer = new ArrayBufferWriter<byte>();
        using var writer = new Utf8JsonWriter(buffer);
        writer.WriteStartObject();
        foreach ((string key, byte[] value) in entries)
        {
            writer.WritePropertyName(key);
            writer.WriteRawValue(value, true);
        }

        writer.WriteEndObject();
        writer.Flush();
        return buffer.WrittenSpan.ToArray();
    }
}
