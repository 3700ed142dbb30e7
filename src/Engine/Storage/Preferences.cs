/*
 * Keeps a player's settings in memory as numbers and texts under names, and mirrors them to one
 * JSON file. The constructor reads the file once, then hooks into the host: the end of a frame
 * writes changes that have waited long enough, while suspending and quitting write at once.
 * Setters only alter the dictionary and note the time; Flush copies the values and hands the write
 * to the queue. Damaged content is moved aside and leaves the settings empty.
 */
using System.Globalization;
using System.Text.Json;
using Corvane.Engine.Content;

namespace Corvane.Engine.Storage;

/// <summary>What a player chose on this device, whichever game he plays. Changes reach the disk by themselves within seconds.</summary>
public sealed class Preferences
{
    public const string FileName = "preferences.json";
    private const double LongestDelay = 2.0;

    private readonly Host _host;
    private readonly WriteQueue _queue;
    /// <summary>
    /// Holds only double and string; the getters test for these types and give the fallback for
    /// anything else.
    /// </summary>
    private readonly Dictionary<string, object> _values = [];
    /// <summary>
    /// When the oldest change not yet handed to the queue was made; negative when there is none.
    /// </summary>
    private double _changedAt = -1.0;
    /// <summary>
    /// Set by a failed write inside the queue and read by Flush, hence volatile.
    /// </summary>
    private volatile bool _isUnwritten;

    /// <summary>What the last write failed with; told once, however often it is tried again.</summary>
    private string? _trouble;

    internal Preferences(Host host, WriteQueue queue)
    {
        _host = host;
        _queue = queue;
        Read();
        host.On(FrameStep.EndOfFrame, FlushWhenDue);
        host.SuspendedChanged += _ => Flush();
        host.Quitting += () => Flush();
    }

    private string FilePath => Path.Combine(_host.Options.SavesFolder, FileName);

    public bool Has(string key) => _values.ContainsKey(key);

    /// <summary>
    /// Cuts off the fraction, so 2.9 gives 2, and holds numbers beyond the range of int at its
    /// ends.
    /// </summary>
    public int GetInt(string key, int otherwise = 0) => _values.GetValueOrDefault(key) is double value ? (int)Math.Clamp(value, int.MinValue, int.MaxValue) : otherwise;

    public float GetFloat(string key, float otherwise = 0f) => _values.GetValueOrDefault(key) is double value ? (float)value : otherwise;

    public string GetText(string key, string otherwise = "") => _values.GetValueOrDefault(key) as string ?? otherwise;

    /// <summary>
    /// Without the cast an int would be boxed, and GetInt and GetFloat would not recognise it as a
    /// double.
    /// </summary>
    public void SetInt(string key, int value) => Set(key, (double)value);

    /// <summary>What is no finite number is stored as 0.</summary>
    public void SetFloat(string key, float value) =>
        Set(key, float.IsFinite(value) ? double.Parse(value.ToString(CultureInfo.InvariantCulture), CultureInfo.InvariantCulture) : 0.0);

    public void SetText(string key, string value) => Set(key, value);

    public void Delete(string key)
    {
        if (_values.Remove(key))
        {
            MarkChanged();
        }
    }

    /// <summary>Writes changes now, behind the game's back, with those that could not be written before.</summary>
    public Task Flush()
    {
        // A failed write leaves its mark, so the next Flush tries again even when nothing has
        // changed since.
        if (_changedAt < 0.0 && !_isUnwritten)
        {
            return Task.CompletedTask;
        }

        _changedAt = -1.0;
        _isUnwritten = false;
        // The write works on this copy, so the game may go on changing settings. Both marks are
        // cleared before, so a later change starts its own delay.
        KeyValuePair<string, object>[] values = [.. _values];
        return _queue.Add(() =>
        {
            try
            {
                // Sorted by name, so the same settings give the same bytes in whatever order they
                // were set.
                byte[] content = JsonSerializer.SerializeToUtf8Bytes(new SortedDictionary<string, object>(values.ToDictionary(), StringComparer.Ordinal), s_options);
                AtomicFile.Write(FilePath, content);
                _trouble = null;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                // The failure ends here: whoever awaits the task is not told, only the log and
                // this mark are.
                _isUnwritten = true;
                if (_trouble != failure.Message)
                {
                    _trouble = failure.Message;
                    _host.Log.Error($"[Preferences] {FileName} can't be written: {failure.Message}");
                }
            }
        });
    }

    private static readonly JsonSerializerOptions s_options = new() { WriteIndented = true };

    private void Set(string key, object value)
    {
        if (!value.Equals(_values.GetValueOrDefault(key)))
        {
            _values[key] = value;
            MarkChanged();
        }
    }

    /// <summary>
    /// Keeps the time of the first change, so that steady changes can't put the write off: with
    /// changes at 10.0 and 11.5 it is due at 12.0.
    /// </summary>
    private void MarkChanged() => _changedAt = _changedAt < 0.0 ? _host.Time.RealNow : _changedAt;

    private void FlushWhenDue()
    {
        if (_changedAt >= 0.0 && _host.Time.RealNow - _changedAt >= LongestDelay)
        {
            Flush();
        }
    }

    private void Read()
    {
        if (!File.Exists(FilePath))
        {
            return;
        }

        try
        {
            ContentValue record = ContentParser.Parse(File.ReadAllText(FilePath), FileName);
            if (record.Kind != ContentKind.Record)
            {
                throw new ContentException(FileName, record.Line, "this is no record");
            }

            for (int i = 0; i < record.Names.Count; i++)
            {
                ContentValue value = record.Items[i];
                // Values of other kinds are passed over, and are gone from the file after the next
                // write.
                if (value.Kind is ContentKind.Number or ContentKind.Text)
                {
                    _values[record.Names[i]] = value.Kind == ContentKind.Number ? value.Number : value.Text;
                }
            }
        }
        catch (ContentException mistake)
        {
            _values.Clear();
            _host.Log.Error($"[Preferences] {mistake.Message}. {KeepDamaged()}; all settings are as on the first day.");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            _host.Log.Error($"[Preferences] {FileName} can't be read: {failure.Message}");
        }
    }

    /// <summary>
    /// Called while the log message is being put together, and moves the file as it does so. A
    /// failed move becomes part of the message and doesn't stop the start.
    /// </summary>
    private string KeepDamaged()
    {
        try
        {
            return $"The file was kept as {AtomicFile.SetAside(FilePath, DateTime.Now)}";
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return $"The file can't be moved aside ({failure.Message})";
        }
    }
}
