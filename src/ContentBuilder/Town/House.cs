using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What a house is like. It stands at its pose with the facade on z = 0, x to the right seen from the street.</summary>
public sealed class House
{
    public const float GroundFloor = 3.5f, UpperFloor = 3.05f;

    public string Style = "shop";
    public float Width = 4.7f;
    public float Depth = 9f;
    public int Floors = 2;
    public int Seed;

    /// <summary>No neighbour stands against this end.</summary>
    public bool LeftFree, RightFree;

    /// <summary>Another house stands so close before this side that one never sees all of it: nobody paints a name there.</summary>
    public bool LeftShut, RightShut, BackShut;

    /// <summary>The house that stands against its right end.</summary>
    public House? Next;

    /// <summary>People see its back, over a park, a yard or the next street.</summary>
    public bool BackFree;

    /// <summary>How far the walls reach below the floor, for streets that climb.</summary>
    public float Foot = 0.6f;

    /// <summary>How far an awning may reach out: alleys are narrow.</summary>
    public float AwningDepth = 1.35f;

    /// <summary>The cell of the sign sheet, or −1 for a house without a sign.</summary>
    public int Sign = -1;

    /// <summary>What its ground floor sells; nothing where people live or work.</summary>
    public Trade? Trade;

    /// <summary>The trade that the plan gives it.</summary>
    public string? Wish;

    /// <summary>How much higher than the floor the pavement lies before the left and the right end.</summary>
    public float LeftRise, RightRise;

    /// <summary>The same for the ground beside the middle of its end walls.</summary>
    public float LeftGround, RightGround;

    /// <summary>One looks into its shop from the street.</summary>
    public bool IsOpenShop => Trade is { IsShut: false } && !Shut && ShutterMark < 0;

    /// <summary>Every other shop is furnished the other way round.</summary>
    public bool IsMirrored => Luck(6).Next(2) == 0;

    /// <summary>A place of the game: its ground floor has a real door.</summary>
    public bool HasDoor;

    /// <summary>The place behind its door can't be visited yet: the shutter is down and a board says so.</summary>
    public bool Shut;

    /// <summary>Half of the shops let their shutters down late in the evening; where the night is the business, few do.</summary>
    public bool ClosesAtNight => !HasDoor && Luck(5).Next(10) < (Style == "neon" ? 2 : 4);

    /// <summary>The upper front is a bare wall, because a picture is painted on it.</summary>
    public bool Blank;

    /// <summary>The picture at an alley's end, on the shutter of a house without upper floors, or −1: then it never opens.</summary>
    public int ShutterMark = -1;

    /// <summary>A mark on the free end wall, or −1.</summary>
    public int Mark = -1;

    /// <summary>How the neighbours see the world: they paint it below a mark, where the wall would be bare.</summary>
    public Garden? View;

    public Color Wall = Color.Parse("EBDCBF");
    public Color Accent = Color.Parse("2F7F86");
    public Color Trim = Color.Parse("F4ECDC");
    public Color Roof = Color.Parse("C0603F");

    /// <summary>
    /// The same luck for the same part of the house at every distance: nothing may change its look when one walks up to it.
    /// </summary>
    public Random Luck(int part) => new(Seed * 37 + part);

    public float Height => GroundFloor + (Floors - 1) * UpperFloor;

    public float Floor(int storey) => storey == 0 ? 0f : GroundFloor + (storey - 1) * UpperFloor;
}
