using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>All that one picture of the world shows.</summary>
public sealed class WorldScene
{
    public Scenery Scenery { get; set; } = new();

    public Crowd Crowd { get; } = new();

    public PropBatch Props { get; } = new();

    public DrawnEffects? Effects { get; set; }

    public LampField Lamps { get; set; } = new();

    /// <summary>The middle of the person whom nothing may hide.</summary>
    public Vector3? Followed { get; set; }

    /// <summary>How high the ground lies under the eye and under that person.</summary>
    public Vector2 Floor { get; set; }

    /// <summary>Whether he can't be seen anyway: then nothing opens for him.</summary>
    public bool IsFollowedHidden { get; set; }

    /// <summary>Where somebody stands whom that person fights.</summary>
    public Vector3? Opponent { get; set; }

    /// <summary>How far everything before that person has vanished, since the camera stands inside something.</summary>
    public float Opened { get; set; }

    /// <summary>The walls that vanish with it, see <see cref="Drawing.OpenWalls"/>.</summary>
    public Vector4[] OpenWalls { get; } = new Vector4[Drawing.OpenWalls.Most];

    /// <summary>Whether the eye was put where it sees what it should: then what is solid stays, but for the posts of a room before a face.</summary>
    public bool IsComposed { get; set; }

    /// <summary>From so many metres on everything is soft; 0 where all is sharp.</summary>
    public float SoftBeyond { get; set; }

    /// <summary>What a fight darkens: how much at most, from how many metres, to how many, and how much more in the corners.</summary>
    public Vector4 Darkness { get; set; }

    /// <summary>Where the ground of a fight is lit, how far around, and with what.</summary>
    public (Vector3 Place, float Reach, Vector4 Light) Pool { get; set; }

    /// <summary>Whether it is only the background of the main menu, in which nobody walks.</summary>
    public bool IsBehindMenu { get; set; }
}
