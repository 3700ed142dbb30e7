using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat;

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
