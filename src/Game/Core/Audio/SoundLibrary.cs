using System.Diagnostics.CodeAnalysis;
using Corvane.Engine.Content;

namespace Corvane.Game.Core.Audio;

/// <summary>All sounds that the game calls by name.</summary>
public sealed class SoundLibrary : Asset
{
    public AudioItem[] AudioItems = [];

    private Dictionary<string, AudioItem>? _lookup;

    /// <summary>Nobody changes it while playing, and reading it again would hold up the start of a new game.</summary>
    protected override bool KeepsChanges => true;

    /// <summary>The first item of a name counts.</summary>
    public void BuildLookup()
    {
        _lookup = [];
        foreach (AudioItem? item in AudioItems)
        {
            if (item is { name.Length: > 0 })
            {
                // Recordings that couldn't be found were told when the library was read.
                item.clip = [.. item.clip.Where(clip => clip != null)];
                _lookup.TryAdd(item.name, item);
            }
        }
    }

    public bool TryGet(string? name, [NotNullWhen(true)] out AudioItem? item)
    {
        if (_lookup == null)
        {
            BuildLookup();
        }

        item = null;
        return !string.IsNullOrEmpty(name) && _lookup!.TryGetValue(name, out item);
    }

    public bool Contains(string? name) => TryGet(name, out _);
}
