using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Things;

/// <summary>One way to hold a thing.</summary>
public sealed class Hold
{
    /// <summary>The middle of the fist, from the wrist: along the hand, past the thumb, and out of the palm.</summary>
    public static readonly Vector3 Fist = new(0.080f, 0f, 0.028f);

    /// <summary>From there to where thumb and fingertips meet.</summary>
    public static readonly Vector3 BetweenTips = new(0.024f, 0.010f, 0.027f);

    /// <summary>How each of two hands has what he reads: so far inwards, and so far up behind it, in degrees.</summary>
    public const float InwardsBehind = 25f, UpBehind = 45f;

    /// <summary>So far inwards, in degrees, the hand points that holds something level before the chest.</summary>
    public const float Inwards = 25f;

    /// <summary>How the right one of two hands lies on the side of a bowl or box: so far inwards, and its palm so far up. The left one is its mirror image.</summary>
    public const float RoundIt = 15f, BelowIt = 30f;

    /// <summary>The same below a plate, with the thumb over its rim.</summary>
    public const float InwardsBelow = 40f, PalmUp = 78f;

    public HoldHand hand;

    /// <summary>The point of the thing that lies in the fist, or halfway between both; on his chest, where its foot is from the middle of the shoulders.</summary>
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

    /// <summary>Lies between thumb and fingertips instead of in the fist.</summary>
    public bool isInTips;

    /// <summary>How far from the middle of the fist it lies, so that the palm touches it: along the hand, past the thumb, and out of the palm.</summary>
    public Vector3 seat;

    /// <summary>How far the wrist is bent towards the thumb, in degrees, so that a handle lies across the fingers.</summary>
    public float lean;

    /// <summary>How the fingers lie round it; nothing where that was never found out.</summary>
    public float bend, tips;
    public Vector3 thumb;

    /// <summary>Where the right one of two hands has the edge of what he reads, as that lies before him; nothing for what isn't held so.</summary>
    public Vector3 rim;

    /// <summary>Whether two hands have it at its edges, between thumb and fingers.</summary>
    public bool IsAtEdges => rim != Vector3.Zero;

    /// <summary>How the right hand lies at an edge: z along the fingers, y past the thumb.</summary>
    public static Quaternion TurnAtEdge => Maths.Turn(0f, -UpBehind) * Maths.Turn(-InwardsBehind);

    /// <summary>What is long lies on its side between two hands.</summary>
    public Quaternion OnSide => Maths.Turn(0f, 0f, turn.Z);

    /// <summary>How it lies in the hand: z along the fingers, y past the thumb, x out of the back.</summary>
    public Quaternion TurnInHand => Maths.Turn(0f, lean) * (hand == HoldHand.Both ? Quaternion.Conjugate(HandTurn(1f)) * OwnTurn : isDown ? Maths.Turn(0f, -90f) * OwnTurn : isLevel ? Maths.Turn(Inwards) * OwnTurn : OwnTurn);

    /// <summary>How one of two hands lies on its side, as the chest has it: 1 for the right hand, -1 for the left one.</summary>
    public Quaternion HandTurn(float side) => isOnPalms ? Maths.Turn(-side * InwardsBelow, 0f, -side * PalmUp) : Maths.Turn(-side * RoundIt, 0f, -side * BelowIt);

    /// <summary>Things are written with their front towards him, and stand in the world with their back to where he looks.</summary>
    public Quaternion OwnTurn => Maths.Turn(-turn.X, -turn.Y, turn.Z);

    /// <summary>How much larger than life it is drawn.</summary>
    public float size = 1f;

    /// <summary>Metres between both fists.</summary>
    public float apart;
}

public enum HoldHand
{
    Right, Both, Along,

    /// <summary>Lies before the chest, below the forearm.</summary>
    Chest,
}
