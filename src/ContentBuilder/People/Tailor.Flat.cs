/*
 * Builds what lies flat on a figure's clothes or limbs, as distance functions paired with
 * painters, and what hangs from them as wires. AddFlat picks a case by garment name; a solid goes
 * to Add with its shape, painter and bounds, a thin or stiff thing goes to _wires. Clothes gives
 * the surface that many of the shapes rest on. FrontOf and SideOf march onto that surface at once,
 * so top and bottom must be set before a garment that is placed with them. AddApron reads _skirt
 * and _skirtCloth when it is called, and leaves _panel and SkirtHem set.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Things that lie flat on the clothes: belts, ties, aprons, wraps.
internal sealed partial class Tailor
{
    /// <summary>
    /// Without a top the distance is 1000, which counts as nothing near. The bottom is considered
    /// below 1060 alone, so a waistband higher up cannot push out what lies on the top.
    /// </summary>
    private float Clothes(Vector3 p)
    {
        float d = _top?.Invoke(p) ?? 1000f;
        return _bottom != null && p.Y < 1060f ? MathF.Min(d, _bottom(p)) : d;
    }

    private void AddFlat(Garment garment)
    {
        Color cloth = garment.Cloth;
        Painter plain = (Vector3 p, ref Brush brush) => brush.Color = cloth;
        switch (garment.Name)
        {
            case "overalls":
                Add(Layer.Body, "overalls", Part.Top, p =>
                {
                    float x = MathF.Abs(p.X);
                    // In front the bib is 86 to each side at the chest and widens to 126 between
                    // heights 1110 and 1010, ending at 1262. Behind it is a plain panel, 130 to
                    // each side and up to 1075.
                    float bib = p.Z > 0f ? MathF.Max(x - 86f - 40f * Solid.Smooth(1110f, 1010f, p.Y), p.Y - 1262f) : MathF.Max(x - 130f, p.Y - 1075f);
                    // A strap is 28 wide and its middle moves from 70 out to 92 towards the
                    // shoulder. Behind, it draws inwards by 0.12 for each unit below 1400, so at
                    // 1200 its middle is at 46.
                    float strap = MathF.Max(MathF.Abs(x - 70f - 22f * Solid.Smooth(1330f, 1440f, p.Y) + (p.Z < 0f ? MathF.Max(0f, 1400f - p.Y) * 0.12f : 0f)) - 14f, 1040f - p.Y);
                    // The outline is negative inside, but the last argument of Lay has to be
                    // positive there, hence the minus sign. The same holds for the other calls to
                    // Lay.
                    return Lay(Clothes(p), 7f, -MathF.Max(MathF.Min(bib, strap), 985f - p.Y));
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    if (p.Z > 0f)
                    {
                        var at = new Vector2(MathF.Abs(p.X), p.Y);
                        brush.Line(MathF.Max(at.X - 44f, MathF.Abs(at.Y - 1165f) - 36f), 2f, cloth * 0.62f, 0.85f);
                        // The seam belongs to the pocket; beyond 44 it is drawn in the cloth's own
                        // color and so vanishes.
                        brush.Line(at.Y - 1188f, 1.6f, at.X < 44f ? cloth * 0.62f : cloth, 0.7f);
                        brush.Fill(Vector2.Distance(at, new Vector2(68f, 1246f)) - 8f, Color.Parse("E8C890"));
                    }
                }, Range(190f, 980f, 1480f));
                break;
            case "apron":
                AddApron(garment);
                break;
            case "tie":
                // The tie goes on the shirt or uniform itself, so that a jacket can lie over it.
                // That piece must already be in _pieces; otherwise _top is used, and one of the
                // two has to exist.
                Func<Vector3, float>? shirt = _pieces.Find(entry => entry.Piece.Name is "shirt" or "uniform").Piece?.Distance ?? _top;
                Add(Layer.Body, "tie", Part.Top, p =>
                {
                    // Away from the strip in front a rough positive distance is enough and spares
                    // the call to the shirt. At X = 100, Z = 50 it is 20 + 40 = 60.
                    if (p.Z < 0f || MathF.Abs(p.X) > 60f)
                    {
                        return 20f + MathF.Max(MathF.Abs(p.X) - 60f, -p.Z);
                    }

                    // The knot narrows from 15 at 1424 to 11 at 1450. The blade starts at 11
                    // beneath it and reaches 28 at 1100, so the jump from 15 to 11 marks the lower
                    // edge of the knot.
                    float half = p.Y > 1424f ? 15f - 4f * Solid.Smooth(1424f, 1450f, p.Y) : 11f + 17f * Solid.Smooth(1424f, 1100f, p.Y);
                    // The lower end is a point: 1050 in the middle, and about 1081 where the blade
                    // is 28 wide to each side.
                    float tip = 1050f + MathF.Abs(p.X) * 1.1f;
                    return Lay(shirt!(p), 9f, 8f - MathF.Max(MathF.Abs(p.X) - half, MathF.Max(tip - p.Y, p.Y - 1456f)));
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    // Stripes are 8 high, repeat every 44 and slant with X. The remainder would
                    // turn negative for a negative sum, but within these bounds Y is large enough
                    // to keep it positive.
                    float stripe = MathF.Abs(((p.Y + p.X * 0.7f) % 44f) - 22f) - 4f;
                    brush.Fill(stripe, garment.HasTrim ? garment.Trim : cloth * 0.8f, 0.8f);
                    brush.Line(p.Y - 1424f, 2.2f, cloth * 0.5f);
                }, Range(40f, 1040f, 1470f, 0f));
                break;
            case "belt":
                // The belt reaches 19 above and below 1003, from 984 to 1022; the bounds leave 2
                // more at each edge.
                Add(Layer.Body, "belt", Part.Bottom, p => Lay(Clothes(p), 5f, 19f - MathF.Abs(p.Y - 1003f)), (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    if (p.Z > 0f)
                    {
                        brush.Fill(Solid.Block(p with { Z = 0f }, new Vector3(0f, 1003f, 0f), new Vector3(18f, 14f, 20f), 4f), Color.Parse("D9B24A"));
                        // Painted after the metal, the smaller block covers its middle with cloth
                        // again and leaves a frame. Z is dropped in both so that the buckle is
                        // projected straight onto the front.
                        brush.Fill(Solid.Block(p with { Z = 0f }, new Vector3(0f, 1003f, 0f), new Vector3(12f, 8f, 20f), 2f), cloth);
                    }
                }, Range(300f, 982f, 1024f));
                break;
            case "sash":
                Add(Layer.Body, "sash", Part.Bottom, p =>
                {
                    float band = Solid.Common(Clothes(p) - 9f, MathF.Abs(p.Y - 1015f - p.X * 0.05f) - 36f, 4f);
                    // The loose end hangs from 1015 to 820 and drifts outwards, its middle going
                    // from X = -92 to about -108. It is 8 thick against the band's 9, so the band
                    // stays on top where they cross.
                    float end = MathF.Max(Clothes(p) - 8f, MathF.Max(MathF.Abs(p.X + 92f + (1015f - p.Y) * 0.08f) - 27f, MathF.Max(820f - p.Y, p.Y - 1015f)));
                    return p.Z > 0f ? MathF.Min(band, end) : band;
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    // The angle times 150 unrolls the body into a length, so the print is not
                    // squeezed at the sides.
                    PaintPrint(garment, MathF.Atan2(p.X, p.Z) * 150f, p.Y, ref brush);
                    // The trim lines run 6 inside the edges of the band. Below 970 their strength
                    // is 0, which keeps them off the hanging end.
                    brush.Line(MathF.Abs(p.Y - 1015f - p.X * 0.05f) - 30f, 3f, garment.Trim, p.Y > 970f ? 0.9f : 0f);
                }, Range(300f, 816f, 1070f));
                break;
            case "towel":
                Add(Layer.Body, "towel", Part.Top, p =>
                {
                    Vector3 q = Body.Mirror(p);
                    float neck = _body.NeckDistance(q);
                    float around = MathF.Max(neck - 52f, 1392f - p.Y);
                    float hanging = MathF.Max(MathF.Abs(q.X - 74f) - 30f, MathF.Max(1205f - p.Y, MathF.Max(p.Y - 1430f, 10f - p.Z)));
                    // Measured from clothes or neck, whichever stands out further, so that the
                    // towel passes from the shoulders to the neck without sinking into either.
                    float outer = MathF.Min(Clothes(p), neck - 12f) - 12f;
                    // The upper cut is tilted, higher at the nape than at the throat. The factor
                    // 0.95 is about 1 / sqrt(1 + 0.3 * 0.3) and keeps the tilted plane close to a
                    // true distance.
                    return Solid.Common(Solid.Common(outer, MathF.Min(around, hanging), 6f), (p.Y - 1500f + 0.3f * p.Z) * 0.95f, 5f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    if (p.Z > 0f)
                    {
                        brush.Line(MathF.Abs(p.Y - 1234f) - 6f, 3f, garment.HasTrim ? garment.Trim : cloth * 0.74f, 0.9f);
                    }
                }, Range(190f, 1200f, 1520f));
                break;
            case "wraps" or "armband":
                bool wraps = garment.Name == "wraps";
                (float from, float to) = wraps ? (438f, 560f) : (118f, 158f);
                Add(Layer.Body, garment.Name, Part.Top, p =>
                {
                    Vector3 q = Body.Mirror(p);
                    // Trunk and near shoulder are skipped with a rough distance. An armband is
                    // also skipped on the positive X side, so one arm wears it while wraps go on
                    // both.
                    if (q.X < 160f || (!wraps && p.X > 0f))
                    {
                        return 40f + MathF.Abs(160f - q.X);
                    }

                    // Wraps lie on the bare arm and hand, joined so that the wrist has no crease.
                    // An armband lies on the sleeve and therefore needs a top.
                    float skin = wraps ? Solid.Join(_body.ArmDistance(q), _body.HandDistance(q), 14f) : _top!(p);
                    float along = _body.AlongArm(q);
                    return Solid.Common(skin - 5f, MathF.Max(from - along, along - to), 2f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Body.Mirror(p);
                    if (wraps)
                    {
                        // Adding the turn around the forearm to the length along it makes the
                        // lines wind up the arm instead of closing into rings.
                        float turn = (_body.AlongArm(q) + _body.Forearm.Around(q) * 5f) % 17f;
                        brush.Line(turn - 8f, 1.6f, cloth * 0.66f, 0.8f);
                    }
                }, Range(760f, 880f, 1480f));
                break;
            case "gloves":
                Add(Layer.Body, "gloves", Part.Top, p =>
                {
                    Vector3 q = Body.Mirror(p);
                    return q.X < 300f ? 40f + 300f - q.X : _body.GloveDistance(q);
                }, (Vector3 p, ref Brush brush) =>
                {
                    float along = _body.AlongArm(Body.Mirror(p));
                    Color trim = garment.HasTrim ? garment.Trim : Color.Parse("F1ECE4");
                    // This replaces the plain cloth set by case, not by blending: below 512 along
                    // the arm is the cuff, beyond it the hand, and the next line darkens the
                    // border.
                    brush.Color = along < 512f ? trim : cloth;
                    brush.Line(along - 512f, 2.4f, cloth * 0.55f, 0.9f);
                    brush.Line(along - 530f, 1.8f, cloth * 0.6f, 0.7f);
                }, Range(760f, 780f, 1200f));
                break;
            case "socks":
                Add(Layer.Body, "socks", Part.Shoes, p =>
                {
                    Vector3 q = Body.Mirror(p);
                    return Solid.Common(_body.LegDistance(q) - 5f, p.Y - 372f, 3f);
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    brush.Line(p.Y - 346f, 1.8f, cloth * 0.74f, 0.7f);
                    PaintLegFolds(Body.Mirror(p), cloth, ref brush);
                }, Range(190f, 40f, 378f));
                break;
            case "watches":
                // On the left wrist, one above the other.
                Add(Layer.Body, "watches", Part.Top, p =>
                {
                    Vector3 q = Body.Mirror(p);
                    // Tested on p and not on the mirrored q, since q looks the same for both arms
                    // and would put watches on each.
                    if (p.X > -300f)
                    {
                        return 40f + (p.X + 300f);
                    }

                    float along = _body.AlongArm(q);
                    float skin = Solid.Join(_body.ArmDistance(q), _body.HandDistance(q), 14f);
                    // The straps cover 468 to 488 and 498 to 518 along the arm, which leaves a gap
                    // of 10 between them.
                    return MathF.Min(Solid.Common(skin - 5f, MathF.Abs(along - 478f) - 10f, 2f), Solid.Common(skin - 5f, MathF.Abs(along - 508f) - 10f, 2f));
                }, (Vector3 p, ref Brush brush) =>
                {
                    brush.Color = cloth;
                    Vector3 q = Body.Mirror(p);
                    float along = _body.AlongArm(q);
                    float around = _body.Forearm.Around(q) * 26f;
                    // Around the wrist is turned into a length so that the dial is round. Its
                    // radius of 13 exceeds the strap's half width of 10, so the strap's edges cut
                    // it.
                    float dial = MathF.Min(new Vector2(around + 40f, along - 478f).Length(), new Vector2(around + 40f, along - 508f).Length()) - 13f;
                    brush.Fill(dial, garment.HasTrim ? garment.Trim : Color.Parse("F1ECE4"));
                }, Range(760f, 880f, 1200f));
                break;
            case "whistle":
                var cord = new List<Vector3>();
                for (int i = 0; i <= 12; i++)
                {
                    // Runs from -1 to 1. The square root for X and the square for Y make a loop
                    // with a broad bottom: step 6 is at (0, 1300), step 7 at about (30, 1304),
                    // step 12 at (74, 1450).
                    float side = (i - 6) / 6f;
                    float y = 1300f + 150f * side * side;
                    cord.Add(new Vector3(74f * MathF.Sign(side) * MathF.Sqrt(MathF.Abs(side)), y, FrontOf(74f * MathF.Sqrt(MathF.Abs(side)), y) + 5f));
                }

                _wires.Add(new Wire([.. cord], 2.2f, garment.HasTrim ? garment.Trim : Color.Parse("26262E"), Engine.Animation.Bone.Chest));
                float front = FrontOf(0f, 1286f) + 10f;
                _wires.Add(new Wire([new Vector3(-13f, 1288f, front), new Vector3(12f, 1286f, front)], 9f, cloth, Engine.Animation.Bone.Chest));
                break;
            case "pencil":
                _wires.Add(new Wire([Head.ToBody(new Vector3(-92f * _head.Width, 124f, -34f)), Head.ToBody(new Vector3(-90f * _head.Width, 126f, 44f))], 3.6f, cloth));
                _wires.Add(new Wire([Head.ToBody(new Vector3(-90f * _head.Width, 126f, 44f)), Head.ToBody(new Vector3(-89.5f * _head.Width, 126.2f, 55f))], 2.2f, Color.Parse("26262E")));
                break;
            case "ladle":
                // SideOf measures on the positive side; the ladle hangs at the same distance on
                // the negative one. It is bound to the hips, so it follows them and not the chest.
                float hip = SideOf(985f) + 14f;
                _wires.Add(new Wire([new Vector3(-hip, 1050f, 34f), new Vector3(-hip - 4f, 850f, 42f)], 4f, cloth, Engine.Animation.Bone.Hips));
                _wires.Add(new Wire([new Vector3(-hip - 8f, 850f, 40f), new Vector3(-hip - 8f, 822f, 52f)], 25f, cloth, Engine.Animation.Bone.Hips));
                break;
            case "level":
                float chest = FrontOf(76f, 1262f) + 6f;
                _wires.Add(new Wire([new Vector3(-88f, 1225f, chest), new Vector3(-88f, 1318f, chest + 2f)], 8f, cloth, Engine.Animation.Bone.Chest));
                // A little thicker than the body of the level and further forward, or the colored
                // part would be buried in it.
                _wires.Add(new Wire([new Vector3(-88f, 1288f, chest + 3f), new Vector3(-88f, 1304f, chest + 3f)], 8.6f, Color.Parse("8AD86A"), Engine.Animation.Bone.Chest));
                break;
            // With any other hair, or none, no case matches and nothing is added. The hair must be
            // chosen before this runs.
            case "tieband" when _hair?.Style is "ponytail":
                Add(Layer.Head, "tieband", Part.Hair, p =>
                {
                    Vector3 q = Head.ToHead(p);
                    return Solid.Ellipsoid(q, new Vector3(0f, 236f, -96f), new Vector3(24f, 19f, 19f)) * Head.Scale;
                }, plain, new Box(new Vector3(-40f, 1700f, -150f), new Vector3(40f, 1800f, -60f)));
                break;
        }
    }

    /// <summary>Where the clothes end in front of a place on the trunk.</summary>
    private float FrontOf(float x, float y)
    {
        float z = 260f;
        // Marches from the front towards the body by half the distance, as joined and cut shapes
        // can overstate it; the least step of 1 makes sure it ends. At distance 100 it goes from
        // 260 to 210. If no cloth is met the result is 0 or less.
        while (z > 0f && Clothes(new Vector3(x, y, z)) > 1f)
        {
            z -= MathF.Max(1f, Clothes(new Vector3(x, y, z)) * 0.5f);
        }

        return z;
    }

    /// <summary>
    /// The same march as in FrontOf, inwards along X from 320 and slightly in front of the middle.
    /// </summary>
    private float SideOf(float y)
    {
        float x = 320f;
        while (x > 0f && Clothes(new Vector3(x, y, 20f)) > 1f)
        {
            x -= MathF.Max(1f, Clothes(new Vector3(x, y, 20f)) * 0.5f);
        }

        return x;
    }

    private void AddApron(Garment garment)
    {
        Color cloth = garment.Cloth;
        Func<Vector3, float> clothes = Clothes;
        // Taken now, so a skirt has to be added before the apron for the panel to follow its
        // shape.
        Sections? skirt = _skirt;
        Painter paint = (Vector3 p, ref Brush brush) =>
        {
            brush.Color = cloth;
            if (p.Z > 0f)
            {
                float x = MathF.Abs(p.X);
                brush.Line(MathF.Max(x - 62f, MathF.Abs(p.Y - 940f) - 46f), 2.2f, cloth * 0.68f, 0.9f);
                brush.Line(p.Y < 1030f ? p.Y - 622f : 100f, 1.8f, cloth * 0.74f, 0.8f);
                PaintPrint(garment, p.X, p.Y, ref brush);
            }
        };
        Add(Layer.Body, "apron", Part.Top, p =>
        {
            float x = MathF.Abs(p.X);
            // Behind, 200 stands for no bib, so there the minimum below leaves just the waistband
            // and the neck strap.
            float bib = p.Z > 0f ? MathF.Max(x - 78f - 60f * Solid.Smooth(1120f, 1030f, p.Y), p.Y - 1300f) : 200f;
            float band = MathF.Abs(p.Y - 1030f) - 9f;
            // Around the neck it lies outside the shirt's neckband.
            float strap = p.Z > -20f ? MathF.Max(MathF.Abs(x - 72f - 16f * Solid.Smooth(1300f, 1440f, p.Y)) - 9f, 1280f - p.Y) : MathF.Max(MathF.Abs(_body.NeckDistance(Body.Mirror(p)) - 33f) - 9f, 1380f - p.Y);
            // Stops at 1010 while the panel below reaches 1036, so the two pieces overlap behind
            // the waistband.
            return Lay(clothes(p), 7f, 2f - MathF.Max(MathF.Min(bib, MathF.Min(band, strap)), 1010f - p.Y));
        }, paint, Range(300f, 1005f, 1500f));

        (float width, float depth, float offset) = _body.TrunkAt(960f);
        // Thighs can be wider apart than the hips, and come forward at every step.
        float thighs = MathF.Max(width, Body.Hip.X + 78f * (1f + 0.22f * _body.Heavy));
        // It keeps close to them, for it lies on them when he sits.
        float front = 78f * (1f + 0.22f * _body.Heavy) + 32f;
        // Heights must cover 600 to 1032, the range asked for below. Mind the precedence: without
        // a skirt the widths still get their 12, as in thighs + 30 + 12 at 600, but "Depth + 12f
        // ?? front" yields front alone.
        var panel = new Sections(
        [
            new(600f, (skirt?[600f].Width ?? thighs + 30f) + 12f, skirt?[600f].Depth + 12f ?? front, skirt?[600f].Offset ?? 0f),
            new(800f, (skirt?[800f].Width ?? thighs + 26f) + 12f, skirt?[800f].Depth + 12f ?? front + 8f, skirt?[800f].Offset ?? 0f),
            new(960f, (skirt?[960f].Width ?? width + 14f) + 17f, (skirt?[960f].Depth ?? depth + 14f) + 17f, skirt?[960f].Offset ?? offset),
            new(1032f, _body.TrunkAt(1032f).Width + 32f, _body.TrunkAt(1032f).Depth + 32f, _body.TrunkAt(1032f).Offset),
        ]);
        _panel = panel;
        // A hem already set by a skirt is kept.
        SkirtHem ??= 600f;
        Func<Vector3, float>? below = _skirtCloth;
        Add(Layer.Skirt, "apron skirt", Part.Top, p =>
        {
            if (below != null)
            {
                // On a skirt it lies and swings with it.
                float inside = MathF.Min(MathF.Min(158f + 30f * _body.Heavy - MathF.Abs(p.X), p.Z - 12f), MathF.Min(p.Y - 600f, 1040f - p.Y));
                return Lay(MathF.Min(below(p), clothes(p)), 10f, inside);
            }

            float d = panel.Distance(p.X, p.Z, Math.Clamp(p.Y, 600f, 1032f));
            // Over wide trousers, and over a shirt that hangs wider than the waist.
            d = Solid.Join(d, clothes(p) - 13f - 6f * Solid.Smooth(840f, 890f, p.Y), 14f);
            // Hollows the solid into a sheet 15 thick: d = -5 stays -5 and is cloth, d = -20
            // becomes 5 and is empty again.
            d = MathF.Max(d, -(d + 15f));
            d = Solid.Common(d, MathF.Abs(p.X) - 168f - 30f * _body.Heavy, 4f);
            // Leaves the front half between hem and waist. Hem and top are cut here because the
            // height was clamped above, and the panel would otherwise go on without end.
            return Solid.Common(Solid.Common(d, 604f - p.Y, 4f), MathF.Max(p.Y - 1036f, 12f - p.Z), 3f);
        }, paint, Range(330f, 596f, 1040f, 0f));
    }
}
