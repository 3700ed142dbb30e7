using System.Numerics;

namespace Corvane.Game.Things;

/// <summary>One way to hold a thing.</summary>
public sealed class Hold
{
    public HoldHand hand;

    /// <summary>The point of the thing that lies in the fist, or halfway between both.</summary>
    public Vector3 point;

    /// <summary>Yaw, pitch and roll about that point, in degrees.</summary>
    public Vector3 turn;

    /// <summary>From 0, open, to 1, a fist.</summary>
    public float fingers;

    /// <summary>Upright and square to his chest, whatever the hand does.</summary>
    public bool isLevel;

    /// <summary>Doesn't turn its front to his eyes when he looks at it.</summary>
    public bool isStill;

    /// <summary>Lies on both palms, as plates and trays do: fists beside it would carry nothing.</summary>
    public bool isOnPalms;

    /// <summary>Carried with a hanging arm.</summary>
    public bool isDown;

    /// <summary>What the other hand holds meanwhile; nothing for nothing.</summary>
    public string left = "";

    /// <summary>How much larger than life it is drawn.</summary>
    public float size = 1f;

    /// <summary>Metres between both fists.</summary>
    public float apart;
}

public enum HoldHand
{
    Right, Both, Along,
}
