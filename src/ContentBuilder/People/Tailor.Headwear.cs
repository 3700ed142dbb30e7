/*
 * Builds what is worn on the head. AddHeadwear picks a case by garment name; AddOnHead takes a
 * shape written in head coordinates, converts each point into them and scales the distance back to
 * body units, while painters receive body points and convert for themselves. HairOrSkull gives the
 * surface that hats rest on. Glasses and the brim of a cap become wires. The headscarf spans head
 * and shoulders, so it works in body units, and its shape and painter share OpeningOfScarf,
 * RollsOfScarf and ScarfHem to keep the drawn edges and shadows on the modelled ones.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Scarves, hats, glasses and what else is worn on the head.
internal sealed partial class Tailor
{
    /// <summary>
    /// Under a hat, or without hair, this is the skull grown by 3. Otherwise it follows the hair,
    /// but between 4 and 18 from the skull: a tuft standing 30 out is cut off at 18, so a hat does
    /// not take its shape.
    /// </summary>
    private float HairOrSkull(Vector3 q)
    {
        float skull = _head.Skull(q);
        return _hair == null || _hatted ? skull - 3f : MathF.Min(skull - 4f, MathF.Max(_hair.Distance(q), skull - 18f));
    }

    /// <summary>
    /// The distance has to be multiplied by Head.Scale, since it was measured in head units and the
    /// caller of the shape compares it with body units. Bounds are in body units from the start.
    /// </summary>
    private void AddOnHead(string name, Func<Vector3, float> distance, Painter paint, Box? bounds = null, Part part = Part.Hair, Color? all = null) =>
        Add(Layer.Head, name, part, p => distance(Head.ToHead(p)) * Head.Scale, paint, bounds ?? Range(170f, 1480f, 1890f), all: all);

    private void AddHeadwear(Garment garment)
    {
        Color cloth = garment.Cloth;
        Painter plain = (Vector3 p, ref Brush brush) => brush.Color = cloth;
        switch (garment.Name)
        {
            case "headscarf":
                AddHeadscarf(garment);
                break;
            case "hood":
                AddOnHead("hood", q =>
                {
                    float hood = Solid.Join(Solid.Ellipsoid(q, new Vector3(0f, 146f, -22f), new Vector3(99f, 112f, 120f)), Solid.Ellipsoid(q, new Vector3(0f, 30f, -34f), new Vector3(84f, 80f, 86f)), 50f);
                    // A long head lifts it.
                    hood = Solid.Join(hood, q.Y > 150f ? HairOrSkull(q) - 8f : 100f, 10f);
                    // An oval in front of the face, about 69 to each side and 91 up and down,
                    // since the axes are stretched by 1.22 and 0.92 before a circle of 84 is
                    // measured. The second term keeps the back closed.
                    float opening = MathF.Max(Vector2.Distance(new Vector2(q.X * 1.22f, q.Y * 0.92f), new Vector2(0f, 96f * 0.92f)) - 84f, 22f - q.Z);
                    return Solid.Common(Solid.Cut(hood, opening, 6f), -46f - q.Y, 4f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Head.ToHead(p);
                    if (q.Z > 0f)
                    {
                        // The same oval measure as the opening, 13 further out, so the seam runs
                        // along its edge. Change both together.
                        brush.Line(Vector2.Distance(new Vector2(q.X * 1.22f, q.Y * 0.92f), new Vector2(0f, 96f * 0.92f)) - 97f, 2f, cloth * 0.62f, 0.8f);
                    }
                }, Range(150f, 1420f, 1800f));
                break;
            case "cap":
                AddOnHead("cap", q =>
                {
                    // The lower edge rises towards the front: 168 at Z = 100, 148 at Z = -100.
                    // That meets the height of the brim in front.
                    float crown = MathF.Max(HairOrSkull(q) - 7f, 158f - q.Y + 0.10f * q.Z);
                    // The ellipsoid evens out the crown, so the cap keeps its form over flat or
                    // uneven hair. It needs the same lower cut, or it would bulge out beneath the
                    // edge.
                    return Solid.Join(crown, MathF.Max(Solid.Ellipsoid(q, new Vector3(0f, 176f, -8f), new Vector3(88f, 84f, 108f)), 158f - q.Y + 0.10f * q.Z), 10f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    Vector3 q = Head.ToHead(p);
                    brush.Color = cloth;
                    float angle = MathF.Atan2(q.X, q.Z + 8f);
                    // Six seams, one each 60 degrees. IEEERemainder gives the signed angle to the
                    // nearest of them, so its absolute value serves as a distance on both sides.
                    // The last factor shrinks it towards the top, where the panels narrow, and the
                    // button painted afterwards covers the meeting point.
                    float seam = MathF.Abs(MathF.IEEERemainder(angle, MathF.PI / 3f)) * 80f * Solid.Smooth(262f, 200f, q.Y);
                    brush.Line(seam, 1.5f, cloth * 0.68f, 0.8f);
                    brush.Fill(Vector3.Distance(q, new Vector3(0f, 261f, -8f)) - 8f, cloth * 0.75f);
                }, Range(130f, 1640f, 1810f, -160f, 160f));
                _wires.Add(Brim(garment.HasTrim ? garment.Trim : cloth * 0.8f));
                break;
            case "beanie":
                AddOnHead("beanie", q =>
                {
                    float d = MathF.Max(Solid.Join(HairOrSkull(q) - 9f, Solid.Ellipsoid(q, new Vector3(0f, 186f, -14f), new Vector3(84f, 86f, 102f)), 12f), 154f - q.Y + 0.1f * q.Z);
                    // The turned-up cuff is 6 thicker than the rest and reaches 17 above and below
                    // its tilted middle line, so its lower edge falls on that of the cap.
                    return Solid.Join(d, MathF.Max(HairOrSkull(q) - 15f, MathF.Abs(q.Y - 171f - 0.1f * q.Z) - 17f), 4f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    Vector3 q = Head.ToHead(p);
                    brush.Color = cloth;
                    float angle = MathF.Atan2(q.X, q.Z + 10f) * 90f;
                    // A rib every 9 units around the head, fading towards the crown, where they
                    // would crowd together.
                    brush.Line(MathF.Abs(MathF.IEEERemainder(angle, 9f)), 1.8f, cloth * 0.72f, 0.6f * Solid.Smooth(268f, 230f, q.Y));
                    // The shadow lies 1 above the upper edge of the cuff, which is at 188 with the
                    // same tilt.
                    brush.Line(q.Y - 189f - 0.1f * q.Z, 2.4f, cloth * 0.55f, 0.9f);
                });
                break;
            case "peci":
                AddOnHead("peci", q =>
                {
                    // A stiff upright oval, about 87 to each side and 106 to front and back around
                    // Z = -12. It does not follow hair or skull.
                    var oval = new Vector2(q.X * 1.22f, q.Z + 12f);
                    return Solid.Common(Solid.Common(oval.Length() - 106f, q.Y - 262f, 5f), 166f - q.Y, 3f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Head.ToHead(p);
                    brush.Line(q.Y - 250f, 1.6f, cloth * 1.9f, 0.6f);
                });
                break;
            case "blangkon":
                AddOnHead("blangkon", q =>
                {
                    float d = MathF.Max(HairOrSkull(q) - 9f, 156f - q.Y + 0.14f * q.Z);
                    // The rim is 6 thicker than the cloth above and covers 159 to 185 where Z is
                    // 0; the line painted at 186 shades its upper edge.
                    float rim = MathF.Max(HairOrSkull(q) - 15f, MathF.Abs(q.Y - 172f - 0.14f * q.Z) - 13f);
                    float knot = Solid.Ellipsoid(q, new Vector3(0f, 168f, -122f), new Vector3(26f, 24f, 20f));
                    return Solid.Join(Solid.Join(d, rim, 5f), knot, 8f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Head.ToHead(p);
                    // A stand-alone garment with the same colors is passed to set the print,
                    // whatever the worn one asks for.
                    PaintPrint(new Garment("blangkon", garment.Colors, new Dictionary<string, string> { ["print"] = "kawung" }), MathF.Atan2(q.X, q.Z + 10f) * 95f, q.Y, ref brush, 0.62f);
                    brush.Line(q.Y - 186f - 0.14f * q.Z, 2.4f, cloth * 0.5f);
                });
                break;
            case "headband":
                AddOnHead("headband", q =>
                {
                    // Lower at the brow than behind: 147 at Z = 100, but about 169 at Z = -118,
                    // where the knot sits.
                    float line = 158f - 0.10f * (q.Z + 10f);
                    bool isUnderTail = _hair?.Style == "ponytail";
                    // It bridges the partings between strands.
                    float around = _hair is { HasStrands: true } ? MathF.Min(HairOrSkull(q) - 6f, _head.Skull(q) - 17f) : HairOrSkull(q) - 6f;
                    // Hair and band together can stand 24 from the skull. Under a ponytail this is
                    // held to 18, so that the band stays beneath the tail.
                    float band = MathF.Max(MathF.Max(around, _head.Skull(q) - (isUnderTail ? 18f : 30f)), MathF.Abs(q.Y - line) - 12f);
                    if (isUnderTail)
                    {
                        // The ponytail hides the knot.
                        return band;
                    }

                    float knot = Solid.Ellipsoid(q, new Vector3(0f, 170f, -118f), new Vector3(14f, 12f, 12f));
                    float ends = MathF.Min(Solid.Bar(q, new Vector3(4f, 168f, -122f), new Vector3(26f, 100f, -136f), 8f, 7f), Solid.Bar(q, new Vector3(-4f, 168f, -122f), new Vector3(-20f, 84f, -140f), 8f, 7f));
                    return MathF.Min(band, Solid.Join(knot, ends, 5f));
                }, plain);
                break;
            case "mask":
                AddOnHead("mask", q =>
                {
                    float d = _head.Distance(q) - 5f;
                    // The upper edge falls away from the nose: 88 up to 20 from the middle, 77.5
                    // at 50. The lower edge is at -8.
                    float outline = MathF.Max(q.Y - 88f + MathF.Max(0f, MathF.Abs(q.X) - 20f) * 0.35f, -8f - q.Y);
                    // The strap is 6 high and climbs towards the ear, from 70 at the cheek to 86
                    // where X is 70, and ends at Z = -30.
                    float strap = MathF.Max(MathF.Abs(q.Y - 70f - MathF.Max(0f, MathF.Abs(q.X) - 50f) * 0.8f) - 3f, -30f - q.Z);
                    // The face is covered in front of Z = 26 and crossed by the strap behind it;
                    // both are cut from the same layer, 5 above the head, so they join up.
                    return Solid.Common(d, q.Z > 26f ? outline : strap, 2f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Head.ToHead(p);
                    brush.Stroke(new Vector2(MathF.Abs(q.X), q.Y), new Vector2(12f, 58f), new Vector2(56f, 62f), 2f, cloth * 1.7f, 0.5f, -3f);
                    brush.Stroke(new Vector2(MathF.Abs(q.X), q.Y), new Vector2(10f, 34f), new Vector2(50f, 42f), 2f, cloth * 1.7f, 0.5f, -3f);
                }, Range(100f, 1480f, 1610f), Part.Head);
                break;
            case "glasses":
                AddGlasses(cloth, garment.Is("round"));
                break;
            case "phones":
                AddOnHead("phones", q =>
                {
                    float x = MathF.Abs(q.X);
                    // Taking X without its sign makes one ellipsoid serve both ears.
                    float cup = Solid.Ellipsoid(new Vector3(x, q.Y, q.Z), new Vector3(91f, 104f, -10f), new Vector3(15f, 34f, 30f));
                    // High over the hair, close at the sides.
                    var arc = new Vector2((new Vector2(q.X / 101f, (q.Y - 118f) / 160f).Length() - 1f) * 112f, q.Z + 12f);
                    // The ellipse measure is 0 on the arc and was scaled to be roughly a length,
                    // so 5 and 10 are half the band's thickness and half its breadth. Below 112
                    // the cups take over.
                    float band = q.Y > 112f ? Solid.Common(MathF.Abs(arc.X) - 5f, MathF.Abs(arc.Y) - 10f, 4f) : 100f;
                    return MathF.Min(cup, band);
                }, plain, all: cloth);
                break;
            case "earrings":
                AddOnHead("earrings", q => Vector3.Distance(q with { X = MathF.Abs(q.X) }, new Vector3(81f, 71f, -10f)) - 5f, plain, Range(110f, 1560f, 1590f), Part.Head);
                break;
            case "flower":
                AddOnHead("flower", q =>
                {
                    float d = float.MaxValue;
                    for (int i = 0; i < 5; i++)
                    {
                        (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 5f);
                        // Five flat petals in a ring of radius 12, on the positive X side of the
                        // head. The painter uses the same center, 150 and 16, for the middle of
                        // the flower.
                        d = MathF.Min(d, Solid.Ellipsoid(q, new Vector3(90f, 150f + cos * 12f, 16f + sin * 12f), new Vector3(5f, 9f, 9f)));
                    }

                    return d;
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Head.ToHead(p);
                    brush.Fill(new Vector2(q.Y - 150f, q.Z - 16f).Length() - 5f, Color.Parse("F0B429"));
                }, Range(130f, 1620f, 1700f));
                break;
        }
    }

    /// <summary>A crescent that comes out of the crown between the temples, bent down at its sides. As a solid its thin edge would be ragged.</summary>
    private static Wire Brim(Color color)
    {
        const int Steps = 16;
        const float Widest = 64f * Maths.DegreesToRadians, Reach = 66f, Hidden = 9f;
        var path = new Vector3[Steps + 1];
        var across = new Vector3[Steps + 1];
        for (int i = 0; i <= Steps; i++)
        {
            // Goes from -1 to 1 in exact sixteenths, so 1 - share * share does not drop below 0,
            // which Pow could not raise to 0.7.
            float share = i * 2f / Steps - 1f;
            (float sin, float cos) = MathF.SinCos(share * Widest);
            // The radii 88 and 108 and the shift of 8 are those of the ellipsoid in the cap's
            // crown; they have to change together or the brim comes loose.
            var edge = new Vector3(88f * sin, 169f - 9f * share * share, 108f * cos - 8f);
            Vector3 outward = Vector3.Normalize(new Vector3(0.45f * sin, -0.2f, cos));
            // From 4 at the temples to 70 in the middle. As 9 of it is hidden, 61 show in the
            // middle, and the ends stop 5 inside the crown, so no blunt corner is seen.
            float reach = 4f + Reach * MathF.Pow(1f - share * share, 0.7f);
            Vector3 from = edge - outward * Hidden, to = edge + outward * (reach - Hidden);
            (path[i], across[i]) = (Head.ToBody((from + to) / 2f), (to - from) / 2f * Head.Scale);
        }

        return new Wire(path, 2.6f, color) { Across = across, Part = Part.Hair };
    }

    /// <summary>Frames are too thin for a solid; they are bent from wire.</summary>
    private void AddGlasses(Color color, bool round)
    {
        // Wide enough for the eyes, which are drawn larger than life.
        float wide = round ? 25.5f : 27f, high = round ? 25f : 20f;
        for (int side = -1; side <= 1; side += 2)
        {
            var rim = new List<Vector3>();
            for (int i = 0; i < 20; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 20f);
                // A circle, or a rounded rectangle.
                float bulge = round ? 1f : 1f / MathF.Pow(MathF.Pow(MathF.Abs(cos), 5f) + MathF.Pow(MathF.Abs(sin), 5f), 0.2f);
                var at = new Vector2(34.5f + wide * cos * bulge, 110f + high * sin * bulge);
                rim.Add(OnGlasses(at, side));
            }

            // The first point again, to close the ring.
            rim.Add(rim[0]);
            _wires.Add(new Wire([.. rim], 1.9f, color));
            float hinge = 34.5f + wide;
            // A hood or scarf covers the sides of the head, so the temples are left out and the
            // loop goes on to the other rim. The wish list is asked, not the finished pieces, so
            // the order of adding does not matter.
            if (_person.Wear.Exists(g => g.Name is "headscarf" or "hood"))
            {
                continue;
            }

            _wires.Add(new Wire([OnGlasses(new Vector2(hinge, 117f), side), Head.ToBody(new Vector3(side * 78f * _head.Width, 117f, 52f)), Head.ToBody(new Vector3(side * 84f * _head.Width, 117f, -4f))], 1.9f, color));
        }

        // The bridge starts 1 inside each rim so that no gap shows, and arches by 3 in the middle.
        // There X is 0, so the side given has no effect.
        _wires.Add(new Wire([OnGlasses(new Vector2(35.5f - wide, 115f), -1), OnGlasses(new Vector2(0f, 118f), 1), OnGlasses(new Vector2(35.5f - wide, 115f), 1)], 1.9f, color));
    }

    /// <summary>
    /// The depth falls with the square of X, so the frame curves around the face: 101.5 at the
    /// nose, about 79 at X = 60.
    /// </summary>
    private static Vector3 OnGlasses(Vector2 at, int side) => Head.ToBody(new Vector3(at.X * side, at.Y, 101.5f - at.X * at.X * 0.0062f));

    private void AddHeadscarf(Garment garment)
    {
        Color cloth = garment.Cloth;
        // Read once here, so the top must exist before the scarf is added; without one the cape
        // rests on the trunk.
        Func<Vector3, float>? top = _top;
        Add(Layer.Head, "headscarf", Part.Hair, p =>
        {
            Vector3 q = Head.ToHead(p);
            float hood = Solid.Ellipsoid(q, new Vector3(0f, 150f, -16f), new Vector3(93f, 108f, 116f));
            float throat = Solid.Ellipsoid(q, new Vector3(0f, 44f, -2f), new Vector3(78f, 86f, 82f));
            hood = Solid.Join(Solid.Join(hood, throat, 46f), _head.Skull(q) - 10f, 16f) * Head.Scale;
            // Cuts the hole for the face. Behind the head -100 means no cut, because the larger
            // value wins in Common; in the next step 100 means no cloth, because the smaller one
            // wins in Join.
            float edge = q.Z > 0f ? Lay(_head.Distance(q, true), 200f, Widening(OpeningOfScarf(q)) + MathF.Max(0f, 3f - q.Y) * 5f) * Head.Scale : -100f;
            // Close to the face all around the opening.
            float around = q.Z > 0f ? Solid.Common(_head.Distance(q, true) - 7f, OpeningOfScarf(q) - 40f, 8f) * Head.Scale : 100f;
            // Shoulders, rolls and hem have no effect up here: at 1640 the blend below has
            // returned to the hood alone. The early return is thus cheaper and leaves no seam.
            if (p.Y > 1640f)
            {
                return Solid.Common(Solid.Join(hood, around, 12f), edge, 5f);
            }

            float neck = Solid.Common(_body.NeckDistance(Body.Mirror(p)) - 32f, p.Y - 1525f, 8f);
            // The cape is 10 thick over the chest and thins to 6 over the shoulders.
            float shoulders = Solid.Join((top?.Invoke(p) ?? _body.TrunkDistance(Body.Mirror(p))) - 10f + 4f * Solid.Smooth(110f, 160f, MathF.Abs(p.X)), neck, 40f);
            // What the shoulders lift ends below the cheeks, or the hood would have a step there.
            float lifted = Maths.Lerp(Solid.Join(hood, shoulders, 95f), hood, Solid.Smooth(1560f, 1640f, p.Y));
            float cape = Solid.Join(lifted, around, 12f) - RollsOfScarf(p).Height;
            return Solid.Common(Solid.Common(cape, edge, 5f), ScarfHem(p) - p.Y, 4f);
        }, (Vector3 p, ref Brush brush) =>
        {
            brush.Color = cloth;
            Vector3 q = Head.ToHead(p);
            // Above the brow another part of the picture begins, whose edge is too coarse for it.
            if (q.Z > 20f && q.Y > -10f && (q.Y < 168f || brush.Pixel < 1f))
            {
                // A closer cap shows beneath it, from one cheek over the brow to the other.
                float atFace = Solid.Smooth(24f, 40f, q.Z) * Solid.Smooth(8f, 40f, q.Y), opening = OpeningOfScarf(q) - 5.5f;
                // Paints the innermost 5.5 of the edge in a darker tone, fading out towards the
                // sides and under the chin.
                brush.Fill(opening, new Color(cloth.R * 0.74f, cloth.G * 0.68f, cloth.B * 0.74f), atFace);
                brush.Line(opening, 1.5f, cloth * 0.5f, 0.75f * atFace);
            }

            var at = new Vector2(p.X, p.Y);
            if (p.Z > 0f)
            {
                // Each roll of cloth throws a shadow on the one below.
                (_, float above, float strength) = RollsOfScarf(p);
                // Light falls just above the middle of a roll and shadow 17 beneath it; both are
                // measured from the same roll.
                brush.Haze(MathF.Abs(above - 2f) - 2f, 7f, Color.Lerp(cloth, Color.White, 0.3f), 0.45f * strength);
                brush.Haze(MathF.Abs(above + 17f) - 3f, 6f, new Color(cloth.R * 0.72f, cloth.G * 0.70f, cloth.B * 0.78f), 0.8f * strength);
            }
            else
            {
                // Behind it falls from the nape in folds that part towards the shoulders.
                at.X = MathF.Atan2(p.X, -p.Z) * 100f;
                foreach ((float high, float low, float width, float reach) in s_scarfFolds)
                {
                    // The outer folds end higher, following the hem up to the shoulders, and bend
                    // more.
                    PaintFold(at, new Vector2(high, 1640f - reach), new Vector2(low, 1336f + 0.0018f * low * low), width, 0.06f * low, 1f, cloth, ref brush);
                }
            }

            // From the temples it is drawn back and down, under the chin.
            var aside = new Vector2(q.Z, q.Y);
            // These folds are laid out in side view, so they must fade near the middle, where they
            // would smear across the front.
            float atSide = Solid.Smooth(40f, 60f, MathF.Abs(q.X));
            PaintFold(aside, new Vector2(30f, 150f), new Vector2(-34f, 8f), 10f, -14f, atSide, cloth, ref brush);
            PaintFold(aside, new Vector2(4f, 168f), new Vector2(-66f, 34f), 9f, -16f, atSide, cloth, ref brush);

            brush.Line(p.Y - ScarfHem(p) - 9f, 1.8f, cloth * 0.76f, 0.7f);
            PaintPrint(garment, MathF.Atan2(p.X, p.Z) * 110f, p.Y, ref brush, 0.7f);
        }, Range(280f, 1235f, 1800f), rank: 1);
    }

    /// <summary>Under the chin the cloth lies in rolls that hang from one side to the other: how far they stand out, how far a place is above the nearest one, and how much of it is there.</summary>
    private static (float Height, float Above, float Strength) RollsOfScarf(Vector3 p)
    {
        // Full within 90 of the middle and gone at 150, and nothing behind Z = 0, where the shape
        // then stays smooth.
        float strength = Solid.Smooth(0f, 50f, p.Z) * Solid.Smooth(150f, 90f, MathF.Abs(p.X));
        if (strength <= 0f)
        {
            return default;
        }

        float hang = 0.0048f * p.X * p.X, height = 0f, nearest = float.MaxValue;
        foreach ((float middle, float thick, float lean) in s_scarfRolls)
        {
            float above = p.Y - middle - hang - lean * p.X, share = above / thick;
            // A soft bump across each roll, at most 0.55 of its thickness, such as 7.7 for 14.
            // Overlapping rolls add up.
            height += 0.55f * thick * MathF.Exp(-share * share);
            // Nearness is judged from 8 below a roll, halfway between its light and its shadow. At
            // X = 0 and height 1460 the roll at 1478 gives -18 and wins over the one at 1446 with
            // 14, so the shadow of the upper roll is not lost.
            nearest = MathF.Abs(above + 8f) < MathF.Abs(nearest + 8f) ? above : nearest;
        }

        return (height * strength, nearest, strength);
    }

    /// <summary>
    /// Height of the middle, thickness, and rise per unit of X. The lower rolls lean more, so they
    /// do not hang as even rings.
    /// </summary>
    private static readonly (float Middle, float Thick, float Lean)[] s_scarfRolls = [(1478f, 10f, 0.05f), (1446f, 12f, 0.16f), (1404f, 14f, 0.20f), (1352f, 13f, 0.34f)];

    /// <summary>The folds at the back: where each begins and ends from the middle, how wide it is, and how much later it begins.</summary>
    private static readonly (float High, float Low, float Width, float Reach)[] s_scarfFolds =
        [(-12f, -26f, 13f, 60f), (20f, 34f, 15f, 20f), (-44f, -72f, 14f, 0f), (50f, 80f, 12f, 50f), (-74f, -112f, 11f, 90f), (82f, 118f, 11f, 110f)];

    /// <summary>A soft furrow with the light on the cloth beside it; a drawn line would be a stripe.</summary>
    private static void PaintFold(Vector2 p, Vector2 from, Vector2 to, float width, float bend, float strength, Color cloth, ref Brush brush)
    {
        Vector2 way = to - from, q = p - from;
        // The share of the way from one end to the other. The ends must differ, for their distance
        // is a divisor.
        float length = way.Length(), t = Vector2.Dot(q, way) / (length * length);
        if (t is <= 0f or >= 1f || strength <= 0f)
        {
            return;
        }

        // The strength swells from 0 at the ends to 1 halfway and also carries the bend, so a
        // curved fold still begins and ends at the given points. The signed distance puts the
        // light on one side of the furrow.
        float swell = 4f * t * (1f - t), off = (q.Y * way.X - q.X * way.Y) / length - bend * swell;
        brush.Haze(MathF.Abs(off) - width * 0.3f, width * 0.7f, new Color(cloth.R * 0.80f, cloth.G * 0.79f, cloth.B * 0.85f), 0.62f * swell * strength);
        brush.Haze(MathF.Abs(off - width * 1.5f) - width * 0.2f, width * 0.7f, Color.Lerp(cloth, Color.White, 0.3f), 0.4f * swell * strength);
    }

    private float OpeningOfScarf(Vector3 q)
    {
        // Measured from height 94, with different reach up and down: the plain oval runs from 7 to
        // 170 and is 68 to each side.
        float x = MathF.Abs(q.X) / 68f, y = q.Y > 94f ? (q.Y - 94f) / 76f : (94f - q.Y) / 87f;
        float round = MathF.Sqrt(x * x + y * y);
        if (q.Y < 94f && round > 0f)
        {
            // Fuller below, where the cheeks are.
            round *= 0.72f + 0.28f * MathF.Sqrt(MathF.Sqrt(x * x * x * x + y * y * y * y)) / round;
        }

        // Never wider than a fine jaw, or one looks past it into the scarf.
        float jaw = MathF.Abs(q.X) - _head.WidthAt(Math.Clamp(q.Y, 3f, 84f)) + 2f - 30f * Solid.Smooth(58f, 112f, q.Y);
        // Negative inside the opening. The factor 62 turns the oval's share into a rough length,
        // and the last term confines the opening to the front.
        return MathF.Max(Solid.Common((round - 1f) * 62f, jaw, 6f), 12f - q.Z);
    }

    /// <summary>Tight only along the face.</summary>
    private static float Widening(float off) => off > 0f ? off * (1.2f + off * 0.12f) : off;

    /// <summary>Lowest over the breast, high on the shoulders.</summary>
    private static float ScarfHem(Vector3 p)
    {
        float side = MathF.Min(1f, MathF.Abs(p.X) / 170f);
        // In front from 1255 up to 1395, behind from 1330 up to 1395. From 170 outwards both are
        // equal, so the hem has no step where front and back meet on the shoulder.
        return (p.Z > 0f ? 1255f : 1330f) + (p.Z > 0f ? 140f : 65f) * side * side;
    }
}
