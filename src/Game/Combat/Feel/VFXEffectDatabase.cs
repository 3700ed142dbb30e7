using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Feel;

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

/// <summary>One effect that the game calls by name.</summary>
public sealed class VFXEffectEntry
{
    public string effectName = "";
    public Template? effectTemplate;
    public int poolSize = 3;
    public string sfxName = "";

    /// <summary>Only one at a time, until it is stopped.</summary>
    public bool isPersistent;

    /// <summary>Whoever calls it says where, but not how it is turned.</summary>
    public bool preserveEffectTransform;
    public bool followPlayer;
    public Vector3 followOffset = new(0f, 10f, 0f);
}
