/*
 * Turns one part, a word with numbers, names and options, into faces of the mesh. Build picks the
 * shape by the word and reads the numbers by position, so their meaning differs from word to word.
 * Shapes are worked out in the file's space, with y up and the front towards +z, and At takes
 * their points to the town as they are handed to the mesh. Quad and Mapped expect corners
 * anticlockwise as seen from the visible side and reverse them in a mirrored place. Nothing
 * changes in the builder while it works; the results gather in the mesh.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Builds one part of a thing.</summary>
internal sealed partial class PartBuilder(MeshBuilder mesh, PartStyle style, RoomThings.Part part, Matrix4x4 place)
{
    /// <summary>Backs nearer to a shop's front than this can be seen from the pavement.</summary>
    private const float SeenFromBehind = 0.15f;

    /// <summary>
    /// In the simple style, a box whose smallest side is below this gets no bevelled edges.
    /// </summary>
    private const float LargeBox = 0.25f;

    /// <summary>A place that turns left into right turns faces inside out, too.</summary>
    private readonly bool _isMirrored = place.GetDeterminant() < 0f;

    /// <summary>
    /// A glow option with a number wins; without it, the bare name "glow" counts as 1, and
    /// otherwise the part does not shine.
    /// </summary>
    private readonly Paint _paint = Paint.Plain(Tone(part.Tone, style.Color), part.Option("glow", part.Names.Contains("glow") ? 1f : 0f));

    /// <summary>
    /// Adds the part's faces to the mesh. Each call adds them again, and a word without a case here
    /// ends in a fault.
    /// </summary>
    public void Build()
    {
        switch (part.Word)
        {
            // part[0] is the middle of the width, but part[1] is the bottom and part[2] the back:
            // x = 2 with a width of 1 runs from 1.5 to 2.5.
            case "box":
                Box(part[0] - part[3] / 2f, part[1], part[2], part[3], part[4], part[5]);
                break;
            case "tube":
                Tube(new(part[0], part[1], part[2]), new(part[3], part[4], part[5]), part[6], part[7], (int)part.Option("n", 10f), !part.Names.Contains("open"), IsLining());
                break;
            case "turn":
                Turned();
                break;
            case "sheet":
                Paper(part.Names[0], new(part[0], part[1], part[2]), part[3], part[4], part.Or(5, 0f));
                break;
            case "ring":
                Arc(new(part[0], part[1], part[2]), part[3], part[4], part.Or(5, 0f), part.Or(6, 360f), (int)part.Option("n", 12f));
                break;
            case "ball":
                Cushion(new(part[0], part[1], part[2]), new(part[3], part[4], part[5]), 1f);
                break;
            // Unlike a ball, which gives its middle and radii, a cushion gives its bottom, its
            // back and full sizes, so half of them is added or taken here.
            case "cushion":
                Cushion(new(part[0], part[1] + part[4] / 2f, part[2] + part[5] / 2f), new Vector3(part[3], part[4], part[5]) / 2f, part[6]);
                break;
            case "band":
                Band();
                break;
            case "drape":
                Drape();
                break;
            case "face":
                Face(new(part[0], part[1], part[2]), new(part[3], part[4], part[5]), new(part[6], part[7], part[8]), new(part[9], part[10], part[11]), part.Options.GetValueOrDefault("pic"), part.Names.Contains("two"));
                break;
            case "picture":
            {
                float x = part[0], y = part[1], z = part[2], w = part[3] / 2f, h = part[4];
                Face(new(x - w, y, z), new(x + w, y, z), new(x + w, y + h, z), new(x - w, y + h, z), part.Names[0], false);
                break;
            }

            // Lies flat and faces up, centred on x and z. The picture's lower edge is the one
            // towards the front.
            case "cloth":
            {
                float x = part[0], y = part[1], z = part[2], w = part[3] / 2f, d = part[4] / 2f;
                Face(new(x - w, y, z + d), new(x + w, y, z + d), new(x + w, y, z - d), new(x - w, y, z - d), part.Names[0], false);
                break;
            }

            case "folds":
                Folds(part[0], part[1], part[2], part[3], part[4], part[5]);
                break;
            case "shirt":
                Shirt();
                break;
            // A diamond, widest at 45% of its length. The cross product of parallel directions is
            // zero, so a nearly upright leaf is crossed with x instead of y. The 0.9 test expects
            // way to be about one long, and the leaf's length grows with it.
            case "leaf":
            {
                Vector3 from = new(part[0], part[1], part[2]), way = new(part[3], part[4], part[5]);
                Vector3 tip = from + way * part[6], side = Maths.Normalize(Vector3.Cross(way, MathF.Abs(way.Y) > 0.9f ? Vector3.UnitX : Vector3.UnitY)) * (part[7] / 2f), middle = Vector3.Lerp(from, tip, 0.45f);
                Face(from, middle + side, tip, middle - side, null, true);
                break;
            }

            case "wheel":
                Ring(part[3], part[4], true);
                break;
            case "fanhead":
                Ring(part[3], 0.012f, false);
                for (int i = 0; i < 3; i++)
                {
                    (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 3f);
                    // The z in side pitches the blade: one corner lies behind the hub's plane, the
                    // other before it. Tips end at 0.92 of the radius, so they stay within the
                    // ring.
                    Vector3 hub = new(part[0], part[1], part[2]), out1 = new(cos, sin, 0f), side = new(-sin * 0.3f, cos * 0.3f, 0.06f);
                    Face(hub, hub + (out1 - side) * part[3] * 0.8f, hub + out1 * part[3] * 0.92f, hub + (out1 + side) * part[3] * 0.8f, null, true);
                }

                break;
            default:
                throw part.Fault($"nobody knows how to build '{part.Word}'.");
        }
    }

    /// <summary>
    /// Reads a tone: "#" starts a colour of its own, and fewer than three characters mean the
    /// thing's colour. Otherwise the second character picks the change and the rest is its amount:
    /// "x*0.5" halves the thing's colour, "x+0.5" goes half way to white. The text must not be
    /// empty.
    /// </summary>
    public static Color Tone(string text, Color thing)
    {
        if (text[0] == '#')
        {
            return Color.Parse(text);
        }

        if (text.Length < 3)
        {
            return thing;
        }

        float amount = float.Parse(text.AsSpan(2), CultureInfo.InvariantCulture);
        return text[1] == '*' ? thing * amount : Color.Lerp(thing, Color.White, amount);
    }

    /// <summary>From the file's space, whose front looks towards +z, to the town's.</summary>
    private Vector3 At(Vector3 p)
    {
        // The bend comes last, so it works on points that are already in the town's space, with z
        // flipped.
        Vector3 turned = Vector3.Transform(p, place);
        turned.Z = -turned.Z;
        return style.Bend?.Invoke(turned) ?? turned;
    }

    private void Box(float x, float y, float z, float w, float h, float d)
    {
        // Bevels depend on the smallest side: 0.05 gets 0.007 in the full style and none in the
        // simple one, while 0.3 gets 0.014 in both. "sharp" turns them off.
        float least = MathF.Min(w, MathF.Min(h, d)), edge = part.Names.Contains("sharp") || least < (style.IsSimple ? LargeBox : 0.03f) ? 0f : least >= 0.12f ? 0.014f : 0.007f;
        float x0 = x, x1 = x + w, y0 = y, y1 = y + h, z0 = z, z1 = z + d;
        Quad(_paint, new(x0 + edge, y0, z1), new(x1 - edge, y0, z1), new(x1 - edge, y1 - edge, z1), new(x0 + edge, y1 - edge, z1));
        // The simple style leaves out a back that is too far from the shop's front to be seen.
        if (!style.IsSimple || z0 > SeenFromBehind)
        {
            Quad(_paint, new(x1 - edge, y0, z0), new(x0 + edge, y0, z0), new(x0 + edge, y1 - edge, z0), new(x1 - edge, y1 - edge, z0));
        }

        Quad(_paint, new(x0, y0, z0 + edge), new(x0, y0, z1 - edge), new(x0, y1 - edge, z1 - edge), new(x0, y1 - edge, z0 + edge));
        Quad(_paint, new(x1, y0, z1 - edge), new(x1, y0, z0 + edge), new(x1, y1 - edge, z0 + edge), new(x1, y1 - edge, z1 - edge));
        Quad(_paint, new(x0 + edge, y1, z1 - edge), new(x1 - edge, y1, z1 - edge), new(x1 - edge, y1, z0 + edge), new(x0 + edge, y1, z0 + edge));
        // A box on or near the floor needs no underside, unless the part is held.
        if (y > 0.05f || part.IsHeld)
        {
            Quad(_paint, new(x0 + edge, y0, z0 + edge), new(x1 - edge, y0, z0 + edge), new(x1 - edge, y0, z1 - edge), new(x0 + edge, y0, z1 - edge));
        }

        // Eight slanted strips fill what the inset faces leave open: four round the top, four down
        // the upright edges. They are paler, as if they caught the light. The bottom edges are not
        // bevelled.
        if (edge > 0f)
        {
            Paint light = _paint with { Color = Color.Lerp(_paint.Color, Color.White, 0.16f) };
            float t = y1 - edge;
            Quad(light, new(x0 + edge, t, z1), new(x1 - edge, t, z1), new(x1 - edge, y1, z1 - edge), new(x0 + edge, y1, z1 - edge));
            Quad(light, new(x1 - edge, t, z0), new(x0 + edge, t, z0), new(x0 + edge, y1, z0 + edge), new(x1 - edge, y1, z0 + edge));
            Quad(light, new(x0, t, z0 + edge), new(x0, t, z1 - edge), new(x0 + edge, y1, z1 - edge), new(x0 + edge, y1, z0 + edge));
            Quad(light, new(x1, t, z1 - edge), new(x1, t, z0 + edge), new(x1 - edge, y1, z0 + edge), new(x1 - edge, y1, z1 - edge));
            Quad(light, new(x0, y0, z1 - edge), new(x0 + edge, y0, z1), new(x0 + edge, t, z1), new(x0, t, z1 - edge));
            Quad(light, new(x1 - edge, y0, z1), new(x1, y0, z1 - edge), new(x1, t, z1 - edge), new(x1 - edge, t, z1));
            Quad(light, new(x1, y0, z0 + edge), new(x1 - edge, y0, z0), new(x1 - edge, t, z0), new(x1, t, z0 + edge));
            Quad(light, new(x0 + edge, y0, z0), new(x0, y0, z0 + edge), new(x0, t, z0 + edge), new(x0 + edge, t, z0));
        }
    }

    /// <summary>
    /// Swapping a with b and c with d reverses the direction of the corners but keeps a and b as
    /// the lower edge.
    /// </summary>
    private void Quad(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        if (_isMirrored)
        {
            (a, b, c, d) = (b, a, d, c);
        }

        mesh.Quad(paint, At(a), At(b), At(c), At(d));
    }

    /// <summary>Lettering stays readable in a mirrored place.</summary>
    private void Mapped(Paint paint, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector2 uvA, Vector2 uvB, Vector2 uvC, Vector2 uvD)
    {
        // Only the corners change places; the picture's points stay in their order. So the picture
        // is flipped against the part, which undoes the mirroring.
        if (_isMirrored)
        {
            (a, b, c, d) = (b, a, d, c);
        }

        mesh.Mapped(paint, At(a), At(b), At(c), At(d), uvA, uvB, uvC, uvD);
    }

    /// <summary>What goes down into a cup, and gets no wider, is its inside.</summary>
    private bool IsLining()
    {
        // True for an open, upright tube that runs downwards, starts wider than 0.02 and does not
        // widen. The axis is compared exactly, so both ends must be written with the same x and z.
        const float Thick = 0.02f;
        return part.Names.Contains("open") && part[0] == part[3] && part[2] == part[5] && part[4] < part[1] && part[6] > Thick && part[7] <= part[6];
    }

    /// <summary>Turns a line of radii and heights about an upright axis. Where it goes back down, one looks into something.</summary>
    private void Turned()
    {
        const float Flat = 0.0005f, Thin = 0.0006f, Open = 0.03f;
        int sides = (int)part.Option("n", 12f);
        float room = 0f;
        bool hasInside = part.Names.Contains("two");
        for (int i = 3; i + 3 < part.Count; i += 2)
        {
            hasInside |= part[i + 3] < part[i + 1];
            // The sign of this sum tells which way the line runs. A cup going up at radius 0.04
            // from 0 to 0.1 adds 0.00064; coming down inside at 0.035 to 0.01 takes away about
            // 0.00044. The rest is positive, so rising pieces are the outside.
            room += (part[i + 3] - part[i + 1]) * (part[i] + part[i + 2]) * (part[i] + part[i + 2]);
        }

        for (int i = 3; i + 3 < part.Count; i += 2)
        {
            float rise = part[i + 3] - part[i + 1];
            // A level step would be shorter than Tube's limit and become a full lid, so it gets a
            // height of 0.0006, just above that limit, in the direction of the whole line.
            Vector3 from = new(part[0], part[1] + part[i + 1], part[2]), to = from + Vector3.UnitY * (MathF.Abs(rise) < Flat ? room < 0f ? -Thin : Thin : rise);
            Tube(from, to, part[i], part[i + 2], sides, false, MathF.Abs(rise) >= Flat && rise * room < 0f);
        }

        // Only a line that runs upwards, ends wider than 0.03 and has no inside of its own gets a
        // lining.
        if (room > 0f && part[part.Count - 2] > Open && !hasInside)
        {
            Line(sides);
        }
    }

    /// <summary>Gives what is open at its top a wall inside, and a floor.</summary>
    private void Line(int sides)
    {
        const float Wall = 0.003f;
        float floor = part[4] + Wall;
        // Goes back from the rim to the first pair, each radius smaller by the wall. Pieces are
        // cut off at the floor, and those wholly below it are left out.
        for (int i = part.Count - 2; i > 3; i -= 2)
        {
            Vector3 rim = new(part[0], part[1] + part[i + 1], part[2]), below = rim with { Y = part[1] + MathF.Max(part[i - 1], floor) };
            if (rim.Y > below.Y)
            {
                Tube(rim, below, part[i] - Wall, part[i - 2] - Wall, sides, false, true);
            }
        }

        Vector3 foot = new(part[0], part[1] + floor, part[2]);
        // Both ends are the same point, which makes Tube draw a disc.
        Tube(foot, foot, part[3], part[3], sides, false);
    }

    /// <summary>
    /// Ends closer than 0.0005 give a single disc of the larger radius, looking up; the limit is
    /// measured before place is applied.
    /// </summary>
    private void Tube(Vector3 from, Vector3 to, float r, float rTo, int sides, bool cap, bool inside = false)
    {
        if ((to - from).Length() < 0.0005f)
        {
            // Nothing but a lid.
            mesh.Disc(_paint, At(from), Maths.Normalize(At(from + Vector3.UnitY) - At(from)), MathF.Max(r, rTo), sides);
            return;
        }

        // At moves the ends, but radii are plain lengths and must be scaled by hand. The stretch
        // along x stands for all directions, so place should scale evenly.
        float scale = new Vector3(place.M11, place.M12, place.M13).Length();
        mesh.Tube(_paint, At(from), At(to), r * scale, rTo * scale, sides, cap, inside);
    }

    private void Face(Vector3 a, Vector3 b, Vector3 c, Vector3 d, string? picture, bool two)
    {
        if (picture == null)
        {
            Quad(_paint, a, b, c, d);
            if (two)
            {
                Quad(_paint with { Color = _paint.Color * 0.9f }, b, a, d, c);
            }

            return;
        }

        // The option "part" cuts out a piece as left, top, right, bottom in fractions of the
        // picture: "0,0,0.5,1" is its left half. All four numbers are needed.
        float[] piece = part.Options.TryGetValue("part", out string? text) ? [.. text.Split(',').Select(t => float.Parse(t, CultureInfo.InvariantCulture))] : [0f, 0f, 1f, 1f];
        string material = part.Names.Contains("cut") ? style.Pictures.Material.Replace("surface/", "painted/", StringComparison.Ordinal) : style.Pictures.Material;
        Paint paint = new(material, _paint.Color * 0.75f, 0f, _paint.Glow);
        Vector2 uvA = style.Pictures.At(picture, piece[0], piece[3]), uvB = style.Pictures.At(picture, piece[2], piece[3]), uvC = style.Pictures.At(picture, piece[2], piece[1]), uvD = style.Pictures.At(picture, piece[0], piece[1]);
        Mapped(paint, a, b, c, d, uvA, uvB, uvC, uvD);
        if (two)
        {
            // Each corner keeps its point of the picture, so from behind it is seen in reverse, as
            // through glass. Paper, by contrast, reads properly from both sides.
            Mapped(paint, b, a, d, c, uvB, uvA, uvD, uvC);
        }
    }

    /// <summary>A sheet that can be read from both sides; its middle stands out.</summary>
    private void Paper(string picture, Vector3 foot, float width, float height, float bend)
    {
        const int Strips = 4;
        var paint = new Paint(style.Pictures.Material, _paint.Color * 0.75f);
        // A flat sheet needs one strip; a bent one is cut into four.
        for (int i = 0; i < (bend == 0f ? 1 : Strips); i++)
        {
            float u0 = bend == 0f ? 0f : i / (float)Strips, u1 = bend == 0f ? 1f : (i + 1f) / Strips;
            Vector3 a = P(u0, 0f), b = P(u1, 0f), c = P(u1, height), d = P(u0, height);
            Mapped(paint, a, b, c, d, style.Pictures.At(picture, u0, 1f), style.Pictures.At(picture, u1, 1f), style.Pictures.At(picture, u1, 0f), style.Pictures.At(picture, u0, 0f));
            // The back counts u from its own left edge, hence 1 - u, so that writing there does
            // not run backwards.
            Mapped(paint, b, a, d, c, style.Pictures.At(picture, 1f - u1, 1f), style.Pictures.At(picture, 1f - u0, 1f), style.Pictures.At(picture, 1f - u0, 0f), style.Pictures.At(picture, 1f - u1, 0f));
        }

        // The bulge is a parabola: none at the side edges, three quarters of bend at u = 0.25 and
        // all of it in the middle.
        Vector3 P(float u, float y) => foot + new Vector3((u - 0.5f) * width, y, bend * (1f - (2f * u - 1f) * (2f * u - 1f)));
    }

    /// <summary>
    /// Angles are in degrees, from +x upwards towards +y, in a plane that faces the front. From 0
    /// to 180 in 12 pieces gives steps of 15 degrees over the top.
    /// </summary>
    private void Arc(Vector3 hub, float radius, float thick, float from, float to, int pieces)
    {
        for (int i = 0; i < pieces; i++)
        {
            Tube(P(i), P(i + 1), thick, thick, 5, false);
        }

        Vector3 P(int i)
        {
            (float sin, float cos) = MathF.SinCos((from + (to - from) * i / pieces) * Maths.DegreesToRadians);
            return hub + new Vector3(cos, sin, 0f) * radius;
        }
    }

    /// <summary>
    /// A ball whose sines and cosines are raised to a power: 1 leaves it round, and smaller values
    /// push it towards a box, as 0.5 becomes about 0.71 at a power of 0.5. No radius may be zero,
    /// because Out divides by them.
    /// </summary>
    private void Cushion(Vector3 middle, Vector3 radii, float power)
    {
        int around = (int)part.Option("n", style.IsSimple ? 7f : 12f), rows = Math.Max(style.IsSimple ? 4 : 6, around / 2);
        // The last column repeats the first, so the faces close up without wrapping the index.
        var grid = new Vector3[rows + 1, around + 1];
        for (int row = 0; row <= rows; row++)
        {
            (float up, float out1) = MathF.SinCos((row / (float)rows - 0.5f) * MathF.PI);
            for (int i = 0; i <= around; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / around);
                grid[row, i] = middle + new Vector3(Soft(out1) * Soft(cos), Soft(up), Soft(out1) * Soft(sin)) * radii;
            }
        }

        for (int row = 0; row < rows; row++)
        {
            for (int i = 0; i < around; i++)
            {
                // Seen from outside, in the file's own space.
                Vector3 a = grid[row, i], b = grid[row, i + 1], c = grid[row + 1, i + 1], d = grid[row + 1, i];
                Vector3 na = a - middle, nb = b - middle, nc = c - middle, nd = d - middle;
                // The corners run clockwise from outside, the opposite of Quad's, so the swap
                // falls to the unmirrored place.
                if (_isMirrored)
                {
                    mesh.Smooth(_paint, At(a), At(b), At(c), At(d), Out(na), Out(nb), Out(nc), Out(nd));
                }
                else
                {
                    mesh.Smooth(_paint, At(b), At(a), At(d), At(c), Out(nb), Out(na), Out(nd), Out(nc));
                }
            }
        }

        float Soft(float value) => MathF.Sign(value) * MathF.Pow(MathF.Abs(value), power);

        Vector3 Out(Vector3 n)
        {
            // Dividing by the squared radii gives the true normal of an ellipsoid, so a flat
            // cushion looks mostly upwards. For powers other than 1 it is an approximation.
            Vector3 turned = Vector3.TransformNormal(n / (radii * radii), place);
            return Maths.Normalize(turned with { Z = -turned.Z });
        }
    }

    /// <summary>
    /// An open hoop between two ovals: part[4] and part[5] are the radii at the lower height
    /// part[1], part[6] and part[7] those at the upper height part[3]. The inside is drawn too, a
    /// little darker.
    /// </summary>
    private void Band()
    {
        const int Around = 14;
        float low = part[1], top = part[3];
        for (int i = 0; i < Around; i++)
        {
            (float s0, float c0) = MathF.SinCos(i * MathF.Tau / Around);
            (float s1, float c1) = MathF.SinCos((i + 1) * MathF.Tau / Around);
            Vector3 a = new(part[0] + c0 * part[4], low, part[2] + s0 * part[5]), b = new(part[0] + c1 * part[4], low, part[2] + s1 * part[5]);
            Vector3 c = new(part[0] + c1 * part[6], top, part[2] + s1 * part[7]), d = new(part[0] + c0 * part[6], top, part[2] + s0 * part[7]);
            Quad(_paint, b, a, d, c);
            Quad(_paint with { Color = _paint.Color * 0.9f }, a, b, c, d);
        }
    }

    /// <summary>Cloth that hangs from oval to oval, its folds deeper the farther down it is.</summary>
    private void Drape()
    {
        const int Around = 48, Folds = 11, Oval = 4;
        // After x and the depth of the folds come four numbers an oval: height, z and the two
        // radii, from the top down. Fourteen numbers make three ovals and two rows; a single oval
        // draws nothing.
        int rows = (part.Count - 2) / Oval - 1;
        for (int row = 0; row < rows; row++)
        {
            for (int i = 0; i < Around; i++)
            {
                Vector3 a = P(row + 1, i), b = P(row + 1, i + 1), c = P(row, i + 1), d = P(row, i);
                Vector3 na = Out(row + 1, i), nb = Out(row + 1, i + 1), nc = Out(row, i + 1), nd = Out(row, i);
                mesh.Smooth(_paint, At(b), At(a), At(d), At(c), nb, na, nd, nc);
                mesh.Smooth(_paint with { Color = _paint.Color * 0.9f }, At(a), At(b), At(c), At(d), -na, -nb, -nc, -nd);
            }
        }

        Vector3 P(int row, int i)
        {
            // The fold grows with the row: with two rows it is none, half and all of part[1]. A
            // whole number of folds makes the ring close.
            float angle = i * MathF.Tau / Around, fold = 1f + part[1] * row / rows * MathF.Cos(angle * Folds);
            int first = 2 + row * Oval;
            (float sin, float cos) = MathF.SinCos(angle);
            return new(part[0] + part[first + 2] * cos * fold, part[first], part[first + 1] + part[first + 3] * sin * fold);
        }

        Vector3 Out(int row, int i)
        {
            // The normal comes from the neighbouring points, so it follows the folds. Rows stop at
            // the first and last oval, while i may run past either end because the angle goes
            // round.
            Vector3 along = P(row, i + 1) - P(row, i - 1), up = P(Math.Max(row - 1, 0), i) - P(Math.Min(row + 1, rows), i);
            Vector3 turned = Vector3.TransformNormal(Vector3.Cross(up, along), place);
            return Maths.Normalize(turned with { Z = -turned.Z });
        }
    }

    /// <summary>
    /// A zigzag of strips about 0.07 wide, at least two: a width of 1 gives 14. Even strips go from
    /// z to z + depth and odd ones back, so neighbours share an edge.
    /// </summary>
    private void Folds(float from, float to, float low, float high, float z, float depth)
    {
        int folds = Math.Max(2, (int)MathF.Round((to - from) / 0.07f));
        string? picture = part.Options.GetValueOrDefault("pic");
        for (int i = 0; i < folds; i++)
        {
            float x0 = from + (to - from) * i / folds, x1 = from + (to - from) * (i + 1) / folds, z0 = z + (i % 2 == 0 ? 0f : depth), z1 = z + (i % 2 == 0 ? depth : 0f);
            Vector3 a = new(x0, low, z0), b = new(x1, low, z1), c = new(x1, high, z1), d = new(x0, high, z0);
            if (picture == null)
            {
                Quad(_paint, a, b, c, d);
                Quad(_paint with { Color = _paint.Color * 0.92f }, b, a, d, c);
                continue;
            }

            // Eight strips use up the picture's width, and the ninth starts it again.
            float u0 = i % 8 / 8f, u1 = u0 + 0.125f;
            var paint = new Paint(style.Pictures.Material, _paint.Color * 0.75f);
            Mapped(paint, a, b, c, d, style.Pictures.At(picture, u0, 1f), style.Pictures.At(picture, u1, 1f), style.Pictures.At(picture, u1, 0f), style.Pictures.At(picture, u0, 0f));
            Mapped(paint, b, a, d, c, style.Pictures.At(picture, u1, 1f), style.Pictures.At(picture, u0, 1f), style.Pictures.At(picture, u0, 0f), style.Pictures.At(picture, u1, 0f));
        }
    }

    /// <summary>
    /// A closed ring that faces the front, made of 14 short tubes. With cross, two bars over the
    /// full diameter make four spokes, a fifth thinner than the rim.
    /// </summary>
    private void Ring(float radius, float thick, bool cross)
    {
        Vector3 hub = new(part[0], part[1], part[2]);
        const int Around = 14;
        for (int i = 0; i < Around; i++)
        {
            (float s0, float c0) = MathF.SinCos(i * MathF.Tau / Around);
            (float s1, float c1) = MathF.SinCos((i + 1) * MathF.Tau / Around);
            Tube(hub + new Vector3(c0, s0, 0f) * radius, hub + new Vector3(c1, s1, 0f) * radius, thick, thick, 5, false);
        }

        if (cross)
        {
            Tube(hub - Vector3.UnitX * radius, hub + Vector3.UnitX * radius, thick * 0.8f, thick * 0.8f, 5, false);
            Tube(hub - Vector3.UnitY * radius, hub + Vector3.UnitY * radius, thick * 0.8f, thick * 0.8f, 5, false);
        }
    }
}
