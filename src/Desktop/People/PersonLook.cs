using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>What changes from frame to frame: the face, a flash when hit, a coloured outline when marked.</summary>
public readonly record struct PersonLook(Eyes Eyes = Eyes.Rest, Mouth Mouth = Mouth.Rest, Color Flash = default, Color Outline = default)
{
    /// <summary>Linear light of the lamps around, in the world only.</summary>
    public Vector3 Lamps { get; init; }

    public Vector3 ToLamps { get; init; }

    /// <summary>Of a lamp of his own: in the street, how much less of it falls where the sun lies on him already; in a room, how much it lifts his dark side.</summary>
    public float OwnLamp { get; init; }

    /// <summary>What the lit road below throws back, and in W its height.</summary>
    public Vector4 Road { get; init; }

    /// <summary>A glowing edge: linear light, and in W how narrow it is.</summary>
    public Vector4 Edge { get; init; }

    /// <summary>How far the irises stand from the middle, in millimetres to his right and up.</summary>
    public Vector2 Gaze { get; init; }

    public OuterFingers RightFingers { get; init; }

    public OuterFingers LeftFingers { get; init; }

    /// <summary>By how much more of red, green and blue everything, and his skin alone, is multiplied.</summary>
    public Vector3 Dye { get; init; }

    public Vector3 SkinDye { get; init; }

    /// <summary>Linear light of its own.</summary>
    public Vector3 Emission { get; init; }

    public OverlayLook Overlay { get; init; }

    /// <summary>Whether he neither glows nor vanishes, as hardly anybody does: he is painted with less work.</summary>
    internal bool IsPlain => Edge.AsVector3() == Vector3.Zero && Emission == Vector3.Zero && Overlay.Light.W <= 0f && Flash.A <= 0f && Dissolved <= 0f;

    /// <summary>How much the picture is about him: 1 for whoever talks or fights. His skin never sinks into the dark.</summary>
    public float LookedAt { get; init; }

    /// <summary>Dissolves in a pattern of dots, from 0 to 1.</summary>
    public float Dissolved { get; init; }

    /// <summary>Whether his outline stays whole while he dissolves: one knows where he is, and sees whom he would hide.</summary>
    public bool IsTraced { get; init; }

    /// <summary>The share of it that isn't only for the camera's sake: a mirror shows him all the same.</summary>
    public float Absent { get; init; }
}
