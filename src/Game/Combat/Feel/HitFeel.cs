using Corvane.Engine.Content;
using Corvane.Engine;

namespace Corvane.Game.Combat.Feel;

/// <summary>
/// Everything that one blow of a strength does beside its damage: what freezes, shakes, flashes, sounds.
/// The numbers that count are in <c>content/combat/feel.json</c>.
/// </summary>
public sealed class HitFeel : Asset
{
    /// <summary>Real seconds for which both stand still.</summary>
    public float FreezeSeconds = 0.07f;

    /// <summary>How far the victim trembles sideways, in metres.</summary>
    public float Tremble = 0.02f;
    public float TremblesPerSecond = 26f;
    public float TrembleSeconds = 0.14f;

    /// <summary>How far the picture is pushed along the blow, in metres.</summary>
    public float CameraPush = 0.035f;

    /// <summary>By how many degrees the view narrows.</summary>
    public float CameraNarrowing = 1f;
    public float CameraSeconds = 0.2f;

    /// <summary>The veil over the victim. More than a third of white, and the figure is lost.</summary>
    public Color Flash = new(1f, 1f, 1f, 0.28f);
    public float FlashSeconds = 0.05f;

    /// <summary>What shows at the contact when the fighter names no effect of his own.</summary>
    public string Effect = "HitEffect";
    public string Sound = "PunchMedium";
    public string KickSound = "KickMedium";

    /// <summary>The size of the damage that rises from the blow.</summary>
    public float NumberSize = 1f;
}

/// <summary>How long and how far a limb stays on its target.</summary>
public sealed class PerPowerConfig
{
    /// <summary>So long before the contact it is led onto its way.</summary>
    public float BlendInDuration = 0.08f;
    public float ContactHoldDuration = 0.08f;
    public float BlendOutDuration = 0.08f;

    /// <summary>How much a hand or foot keeps the bearing that its clip gives it while its limb bends.</summary>
    public float RotationWeight = 0.4f;

    /// <summary>The farthest it is pulled from where its clip has it, in metres.</summary>
    public float MaxReachDistance = 0.3f;

    public float TotalDuration => BlendInDuration + ContactHoldDuration + BlendOutDuration;
}
