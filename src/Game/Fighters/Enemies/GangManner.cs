using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>What all members of a gang have in common, most of all what they do while it isn't their turn.</summary>
public sealed class GangManner : Asset
{
    public const string KeyStart = "gang/";

    public CharacterFaction gang = CharacterFaction.None;

    /// <summary>Up to this level of the player they are a match for him; 0 for those whom nobody outgrows.</summary>
    public int level;

    /// <summary>To annoy whoever fights them.</summary>
    public MotionClip? taunt;

    /// <summary>How they stand when nobody fights.</summary>
    public MotionClip? waits;

    /// <summary>When one of theirs has fallen; also for a victory without a clip of its own.</summary>
    public MotionClip? mourns;
    public MotionClip? wins;

    /// <summary>Before each blow, for those who are polite.</summary>
    public MotionClip? greets;
}
