using Corvane.Engine.Content;

namespace Corvane.Game.Combat;

/// <summary>All effects that the game calls by name.</summary>
public sealed class VFXEffectDatabase : Asset
{
    public List<VFXEffectEntry> effects = [];

    private Dictionary<string, VFXEffectEntry>? _byName;

    /// <summary>Of two entries with one name the later one counts.</summary>
    public VFXEffectEntry? GetEntry(string? name)
    {
        if (_byName == null)
        {
            _byName = [];
            foreach (VFXEffectEntry entry in effects)
            {
                if (entry.effectName.Length > 0)
                {
                    _byName[entry.effectName] = entry;
                }
            }
        }

        return string.IsNullOrEmpty(name) ? null : _byName.GetValueOrDefault(name);
    }

    public bool HasEffect(string? name) => GetEntry(name) != null;
}
