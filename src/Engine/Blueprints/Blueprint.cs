/*
 * Gathers the coloured line segments of a debug view and offers them through a list. Rays and
 * sweeps noted between two drawings wait in a list of their own. Drawing empties the old lines,
 * hands this object and a box of space to the physics, adds the navigation islands, the agents'
 * paths and the noted rays, and then calls the event's subscribers. Every shape is broken down
 * into single segments, which end up in the one shared list.
 */
using System.Numerics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Blueprints;

/// <summary>Shows makers what nobody sees: colliders by layer, volumes, what was felt for, paths, and the islands of walkable ground.</summary>
public sealed class Blueprint
{
    /// <summary>
    /// Parts of a full circle, so each spans 30 degrees. Capsules need it even, to split into two
    /// halves, and divisible by 3 for evenly spread side lines.
    /// </summary>
    private const int RoundParts = 12;
    /// <summary>
    /// Bounds the list while the switch is on but nobody draws; further notes are dropped until it
    /// is emptied.
    /// </summary>
    private const int MostFeelers = 4000;

    /// <summary>
    /// These colours must stand above the legend, since static fields are set in the order of the
    /// text.
    /// </summary>
    private static readonly Color s_volume = Color.Parse("40D0FF");
    private static readonly Color s_free = Color.Parse("70E070");
    private static readonly Color s_met = Color.Parse("FF5040");
    private static readonly Color s_path = Color.Parse("FFE040");

    /// <summary>What its colours mean. Everything solid has the colour of its layer, walkable ground that of its island.</summary>
    public static readonly IReadOnlyList<(string Meaning, Color Color)> Legend =
        [("volume", s_volume), ("felt for, free", s_free), ("felt for, met something", s_met), ("way", s_path)];

    private readonly Host _host;
    private readonly List<BlueprintLine> _lines = [];
    private readonly List<BlueprintLine> _feelers = [];
    private bool _isOn;

    internal Blueprint(Host host)
    {
        _host = host;
    }

    /// <summary>The one switch. While it is off nothing is noted down and nothing costs anything.</summary>
    public bool IsOn
    {
        get => _isOn;
        set
        {
            _isOn = value;
            // Emptied on every assignment, so that rays from before a pause don't show up later.
            // The finished lines stay until the next drawing.
            _feelers.Clear();
        }
    }

    /// <summary>Whether colliders, rays and ways show, or only what components draw of themselves.</summary>
    public bool ShowsWorld { get; set; } = true;

    /// <summary>
    /// The live list and no copy: the next drawing empties and refills it, which breaks an
    /// enumeration still running.
    /// </summary>
    public IReadOnlyList<BlueprintLine> Lines => _lines;

    /// <summary>Asks everybody who has something to show for lines of his own.</summary>
    public event Action<Blueprint>? Drawing;

    /// <summary>Draws everything around a point anew, with the rays and sweeps since the last time.</summary>
    public void Draw(Vector3 around, float reach = 30f)
    {
        // Comes before the check of the switch, so that a drawing while off leaves no old lines
        // standing.
        _lines.Clear();
        if (!_isOn)
        {
            return;
        }

        if (ShowsWorld)
        {
            DrawWorld(Box.Around(around, new Vector3(2f * reach)));
        }

        Drawing?.Invoke(this);
        // Goes last, so notes made by subscribers while they draw are dropped too, and so are all
        // notes when the world isn't shown.
        _feelers.Clear();
    }

    private void DrawWorld(Box room)
    {
        _host.Physics.Draw(this, room);
        foreach (NavigationMesh mesh in _host.Navigation.Meshes)
        {
            DrawIslands(mesh, room);
        }

        foreach (NavigationAgent agent in _host.Navigation.Agents)
        {
            // Joins each corner to the one before it; a path with fewer than two corners gives no
            // line. Paths aren't cut to the room.
            for (int i = 1; i < agent.Path.Corners.Count; i++)
            {
                Line(agent.Path.Corners[i - 1] + Vector3.UnitY * 0.1f, agent.Path.Corners[i] + Vector3.UnitY * 0.1f, s_path);
            }
        }

        _lines.AddRange(_feelers);
    }

    /// <summary>Notes a ray or sweep that went from one place to another.</summary>
    internal void Note(Vector3 from, Vector3 to, bool isMet)
    {
        if (_isOn && _feelers.Count < MostFeelers)
        {
            _feelers.Add(new BlueprintLine(from, to, isMet ? s_met : s_free));
        }
    }

    /// <summary>Distinct colours for numbers that lie side by side.</summary>
    internal static Color ColorOf(int number)
    {
        // Steps by the golden ratio round a colour wheel of six parts, so neighbours land far
        // apart: 0 gives hue 0, a red; 1 gives 3.71, a blue; 2 gives 1.42, a yellowish green. The
        // floor of 0.25 below keeps every channel from going dark.
        float hue = number * 0.618034f % 1f * 6f;
        return new Color(
            0.25f + 0.75f * Maths.Clamp01(MathF.Abs(hue - 3f) - 1f),
            0.25f + 0.75f * Maths.Clamp01(2f - MathF.Abs(hue - 2f)),
            0.25f + 0.75f * Maths.Clamp01(2f - MathF.Abs(hue - 4f)));
    }

    internal void Draw(in Solid solid, Color color)
    {
        switch (solid.Kind)
        {
            case SolidKind.Triangle:
                Line(solid.A, solid.B, color);
                Line(solid.B, solid.C, color);
                Line(solid.C, solid.A, color);
                break;
            case SolidKind.Capsule:
                DrawCapsule(solid, color);
                break;
            case SolidKind.Box:
                for (int corner = 0; corner < 8; corner++)
                {
                    for (int axis = 0; axis < 3; axis++)
                    {
                        // Each bit of a corner's number is one axis. Drawing only from a clear bit
                        // to a set one gives all 12 edges once: corner 5 (binary 101) has just one
                        // line, to 7.
                        if ((corner & (1 << axis)) == 0)
                        {
                            Line(CornerOf(solid, corner), CornerOf(solid, corner | (1 << axis)), color);
                        }
                    }
                }

                break;
            default:
                // Whatever is no triangle, capsule or box must carry a hull. An edge shared by two
                // faces is drawn twice.
                foreach ((int a, int b, int c) in solid.Hull!.Faces)
                {
                    Vector3 first = solid.A + Vector3.Transform(solid.Hull.Points[a], solid.Turn);
                    Vector3 second = solid.A + Vector3.Transform(solid.Hull.Points[b], solid.Turn);
                    Vector3 third = solid.A + Vector3.Transform(solid.Hull.Points[c], solid.Turn);
                    Line(first, second, color);
                    Line(second, third, color);
                    Line(third, first, color);
                }

                break;
        }
    }

    internal static Color ColorOf(Collider collider) => collider.IsVolume ? s_volume : ColorOf(collider.Object.Layer);

    /// <summary>
    /// B holds half the box's size along its own axes, A its middle. A set bit takes the positive
    /// side, so corner 5 is +X, -Y, +Z before the turn.
    /// </summary>
    private static Vector3 CornerOf(in Solid box, int corner) => box.A + Vector3.Transform(
        new Vector3((corner & 1) == 0 ? -box.B.X : box.B.X, (corner & 2) == 0 ? -box.B.Y : box.B.Y, (corner & 4) == 0 ? -box.B.Z : box.B.Z), box.Turn);

    private void DrawCapsule(in Solid capsule, Color color)
    {
        float radius = capsule.Radius;
        // With both ends in one place there is no direction to turn to, so up stands in and the
        // capsule becomes a ball.
        Quaternion turn = Maths.FromTo(Vector3.UnitY, capsule.B == capsule.A ? Vector3.UnitY : capsule.B - capsule.A);
        for (int i = 0; i < RoundParts; i++)
        {
            Vector3 from = Round(i);
            Vector3 to = Round(i + 1);
            Line(capsule.A + Ring(from), capsule.A + Ring(to), color);
            Line(capsule.B + Ring(from), capsule.B + Ring(to), color);
            // Parts 0 to 5 run from 0 to 180 degrees, where the sine is positive, and arch out
            // beyond B; the others arch out beyond A.
            Vector3 end = i < RoundParts / 2 ? capsule.B : capsule.A;
            Line(end + Arch(from, false), end + Arch(to, false), color);
            Line(end + Arch(from, true), end + Arch(to, true), color);
            // Parts 0, 3, 6 and 9 give four side lines, 90 degrees apart.
            if (i % 3 == 0)
            {
                Line(capsule.A + Ring(from), capsule.B + Ring(from), color);
            }
        }

        static Vector3 Round(int part)
        {
            (float sine, float cosine) = MathF.SinCos(part * MathF.Tau / RoundParts);
            return new Vector3(cosine, sine, 0f);
        }

        // A ring lies across the capsule's axis, while an arch keeps the sine along it, in one of
        // two planes at right angles.
        Vector3 Ring(Vector3 at) => Vector3.Transform(new Vector3(at.X, 0f, at.Y) * radius, turn);
        Vector3 Arch(Vector3 at, bool isAcross) => Vector3.Transform((isAcross ? new Vector3(0f, at.Y, at.X) : at) * radius, turn);
    }

    private void DrawIslands(NavigationMesh mesh, Box room)
    {
        for (int i = 0; i < mesh.TriangleCount; i++)
        {
            (Vector3 a, Vector3 b, Vector3 c, int island) = mesh[i];
            // Tests only the box around the triangle, and then draws the triangle whole, even
            // where it leaves the room.
            if (room.Overlaps(Box.Of([a, b, c])))
            {
                Color color = ColorOf(island);
                Vector3 lift = Vector3.UnitY * 0.05f;
                Line(a + lift, b + lift, color);
                Line(b + lift, c + lift, color);
                Line(c + lift, a + lift, color);
            }
        }
    }

    /// <summary>
    /// Doesn't ask the switch: a line added outside a drawing stays until the next one empties the
    /// list.
    /// </summary>
    public void Line(Vector3 from, Vector3 to, Color color) => _lines.Add(new BlueprintLine(from, to, color));

    /// <summary>Three circles around a point.</summary>
    public void Ball(Vector3 center, float radius, Color color)
    {
        for (int i = 0; i < RoundParts; i++)
        {
            (float sine, float cosine) = MathF.SinCos(i * MathF.Tau / RoundParts);
            (float nextSine, float nextCosine) = MathF.SinCos((i + 1) * MathF.Tau / RoundParts);
            // The last part ends at 360 degrees, which closes each circle.
            Line(center + new Vector3(cosine, sine, 0f) * radius, center + new Vector3(nextCosine, nextSine, 0f) * radius, color);
            Line(center + new Vector3(cosine, 0f, sine) * radius, center + new Vector3(nextCosine, 0f, nextSine) * radius, color);
            Line(center + new Vector3(0f, sine, cosine) * radius, center + new Vector3(0f, nextSine, nextCosine) * radius, color);
        }
    }
}
