/*
 * Paints the cloth of a figure point by point: a method gets one place on the body, works out how
 * far it lies from a seam, fold, button or digit, and hands that distance with a colour to the ref
 * brush. The shapes are built so that the distance is negative inside them and zero on the edge,
 * in body units. PaintTop, PaintOuter, PaintTrousers, PaintSkirt and PaintShoe first set
 * brush.Color to the cloth and then add details over it, so the order of calls decides what lies
 * on top. Mirrored points give both halves of the body the same details, while details that belong
 * to one side use the unmirrored point. The body's measures, the person and the marks are only
 * read here.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Seams, folds, buttons and prints: a few drawn lines say more than modelled cloth.
internal sealed partial class Tailor
{
    /// <summary>
    /// The index is the digit itself, and its points are joined in order into one pen line, in a
    /// cell 1 wide and 2 high with Y upwards. Two equal points in a row would make PaintNumber
    /// divide zero by zero, and the NaN would stay in its minimum.
    /// </summary>
    private static readonly Vector2[][] s_digits =
    [
        [new(0, 0), new(1, 0), new(1, 2), new(0, 2), new(0, 0)],
        [new(0.1f, 1.6f), new(0.6f, 2), new(0.6f, 0)],
        [new(0, 2), new(1, 2), new(1, 1), new(0, 1), new(0, 0), new(1, 0)],
        [new(0, 2), new(1, 2), new(0.4f, 1.1f), new(1, 1), new(1, 0), new(0, 0)],
        [new(0.7f, 0), new(0.7f, 2), new(0, 0.7f), new(1, 0.7f)],
        [new(1, 2), new(0, 2), new(0, 1), new(1, 1), new(1, 0), new(0, 0)],
        [new(1, 2), new(0, 1.2f), new(0, 0), new(1, 0), new(1, 1), new(0, 1)],
        [new(0, 2), new(1, 2), new(0.35f, 0)],
        [new(0, 0), new(1, 0), new(1, 2), new(0, 2), new(0, 0), new(0, 1), new(1, 1)],
        [new(1, 1), new(0, 1), new(0, 2), new(1, 2), new(1, 0.8f), new(0.1f, 0)],
    ];

    /// <summary>Dark folds take the cloth's own colour, deeper.</summary>
    private static Color FoldOf(Color cloth) => new(cloth.R * 0.74f, cloth.G * 0.72f, cloth.B * 0.77f);

    /// <summary>
    /// Takes a point already mirrored to the right side. The last test leans towards the arm by 12:
    /// at 10 from the arm and 0 from the trunk, the point still counts as sleeve. The value of
    /// along is set even when the answer is false.
    /// </summary>
    private bool IsSleeve(Vector3 right, out float along)
    {
        along = _body.AlongArm(right);
        return right.X > 118f && along > 14f && _body.ArmDistance(right) < _body.TrunkDistance(right) + 12f;
    }

    /// <summary>A drawn fold, and below it the soft shade that it throws, which is what is left of it from afar.</summary>
    private static void Crease(ref Brush brush, Vector2 at, Vector2 from, Vector2 to, float thick, Color fold, float strength, float bend)
    {
        // Adding to the sampled Y moves the stroke to a lower Y. With a thickness of 5 the shade
        // is 18 wide, lies 7.5 lower and has 0.68 of the strength. It goes first so that the sharp
        // fold stays on top.
        brush.Stroke(at with { Y = at.Y + thick * 1.5f }, from, to, thick * 3.6f, fold, strength * 0.68f, bend);
        brush.Stroke(at, from, to, thick, fold, strength, bend);
    }

    /// <summary>
    /// The folds are placed by hand in the plane of around and along, so they keep their distance
    /// from the start of the arm whatever the length of the sleeve.
    /// </summary>
    private void PaintArmFolds(Vector3 right, float along, Color cloth, ref Brush brush)
    {
        Color fold = FoldOf(cloth);
        // Upper arm and forearm have their own direction around, and the change comes at 280, near
        // the elbow. PaintTop and PaintOuter switch at the same length for their prints, so change
        // them together.
        float around = along < 280f ? _body.UpperArm.Around(right) : _body.Forearm.Around(right);
        // The end points below are written for this factor of 46. The prints use 52 and 58 for the
        // same turn, so their values can't be passed in here.
        var at = new Vector2(around * 46f, along);
        // Around the inside of the elbow, and where the sleeve turns at the armpit.
        Crease(ref brush, at, new Vector2(-58f, 262f), new Vector2(34f, 284f), 5f, fold, 0.9f, 7f);
        Crease(ref brush, at, new Vector2(-48f, 292f), new Vector2(46f, 276f), 4.5f, fold, 0.8f, 6f);
        Crease(ref brush, at, new Vector2(8f, 318f), new Vector2(74f, 296f), 4f, fold, 0.7f, 5f);
        Crease(ref brush, at, new Vector2(-30f, 232f), new Vector2(48f, 248f), 3.5f, fold, 0.6f, 6f);
        Crease(ref brush, at, new Vector2(-80f, 60f), new Vector2(-14f, 112f), 5f, fold, 0.7f, 8f);
        Crease(ref brush, at, new Vector2(86f, 66f), new Vector2(16f, 128f), 4.5f, fold, 0.65f, -8f);
        Crease(ref brush, at, new Vector2(-50f, 470f), new Vector2(30f, 482f), 4f, fold, 0.7f, 5f);
        Crease(ref brush, at, new Vector2(-10f, 448f), new Vector2(62f, 440f), 3.5f, fold, 0.6f, -5f);
    }

    /// <summary>
    /// Uses the unmirrored point, so the left and right folds differ as they would on a real body.
    /// </summary>
    private static void PaintTrunkFolds(Vector3 p, Color cloth, float hem, ref Brush brush)
    {
        Color fold = FoldOf(cloth);
        var at = new Vector2(p.X, p.Y);
        bool front = p.Z > 0f;
        // Flips some ends between front and back. The fold that starts at X -158 ends at -64 in
        // front, but at 64 on the back, where it crosses the spine.
        float side = front ? 1f : -1f;
        Crease(ref brush, at, new Vector2(-150f, 1262f), new Vector2(-72f, 1222f), 5f, fold, 0.85f, 8f);
        Crease(ref brush, at, new Vector2(152f, 1270f), new Vector2(80f, 1214f), 5f, fold, 0.85f, -8f);
        Crease(ref brush, at, new Vector2(146f, 1232f), new Vector2(96f, 1176f), 4f, fold, 0.7f, -7f);
        Crease(ref brush, at, new Vector2(-158f, 1080f), new Vector2(-64f * side, 1040f), 5f, fold, 0.8f, -10f);
        Crease(ref brush, at, new Vector2(158f, 1066f), new Vector2(58f, 1050f), 5f, fold, 0.85f, 9f);
        Crease(ref brush, at, new Vector2(-150f, 1040f), new Vector2(-86f, 1006f), 4f, fold, 0.7f, -6f);
        // The one fold here that follows the garment's length: with a hem at 900 it runs from 906
        // up to 992.
        Crease(ref brush, at, new Vector2(34f * side, hem + 6f), new Vector2(66f * side, hem + 92f), 4f, fold, 0.65f, 6f);
        if (!front)
        {
            Crease(ref brush, at, new Vector2(-64f, 1330f), new Vector2(58f, 1316f), 4f, fold, 0.5f, -10f);
            Crease(ref brush, at, new Vector2(-126f, 1322f), new Vector2(-62f, 1196f), 5f, fold, 0.8f, 12f);
            Crease(ref brush, at, new Vector2(124f, 1310f), new Vector2(70f, 1180f), 5f, fold, 0.8f, -12f);
            Crease(ref brush, at, new Vector2(-20f, 1090f), new Vector2(74f, 1064f), 5f, fold, 0.7f, 9f);
        }
    }

    /// <summary>The seam from the neck to the sleeve, the one around the arm, and the folds that run from there over the chest.</summary>
    private void PaintShoulder(Vector3 right, Color cloth, ref Brush brush)
    {
        if (right.Y < 1180f)
        {
            return;
        }

        Color fold = FoldOf(cloth);
        PaintArmhole(right, cloth, ref brush);
        // The seam is the plane Z = ShoulderSeam, which also cuts through the flanks, so the
        // height limit keeps it on top of the shoulder. The haze is centred 5 behind the line, as
        // a soft shade beside the stitching.
        if (right.Y > 1330f)
        {
            brush.Haze(MathF.Abs(right.Z - ShoulderSeam + 5f) - 1f, 6f, fold, 0.4f);
            brush.Line(right.Z - ShoulderSeam, 2.6f, cloth * 0.66f, 0.8f);
        }

        var at = new Vector2(right.X, right.Y);
        Crease(ref brush, at, new Vector2(168f, 1306f), new Vector2(104f, 1284f), 4.5f, fold, 0.75f, 6f);
        Crease(ref brush, at, new Vector2(158f, 1340f), new Vector2(116f, 1326f), 3.5f, fold, 0.5f, 4f);
    }

    /// <summary>The seam that goes around the arm, from the shoulder to the armpit.</summary>
    private void PaintArmhole(Vector3 right, Color cloth, ref Brush brush)
    {
        const float Lowest = 1262f;
        if (right.Y > Lowest && right.X > 100f)
        {
            // Zero on the seam. With the sine at 0, at heights 1262 and 1392, the seam lies 9
            // inside Shoulder.X + 18 * Heavy; halfway, at 1327, it lies 18 inside, which bows it
            // towards the neck. The clamp holds it straight above 1392. Sleeve and trunk both
            // paint it, so that it stays whole across their border.
            float armhole = right.X - _body.Shoulder.X - 18f * _body.Heavy + 9f + 9f * MathF.Sin(Math.Clamp((right.Y - Lowest) / 130f, 0f, 1f) * MathF.PI);
            brush.Haze(MathF.Abs(armhole - 4f) - 2f, 8f, FoldOf(cloth), 0.38f);
            brush.Line(armhole, 3f, cloth * 0.64f, 0.85f);
        }
    }

    private static void PaintLegFolds(Vector3 right, Color cloth, ref Brush brush)
    {
        Color fold = FoldOf(cloth);
        // Measures from the middle of the leg at X 88, so negative values are towards the other
        // leg. Since the point is mirrored, both legs get the same folds: at the knee and hip by
        // front or back, and at the ankle all round.
        float side = right.X - 88f;
        var at = new Vector2(side, right.Y);
        if (right.Z > 0f)
        {
            Crease(ref brush, at, new Vector2(-60f, 520f), new Vector2(28f, 500f), 5f, fold, 0.85f, -7f);
            Crease(ref brush, at, new Vector2(64f, 486f), new Vector2(-22f, 466f), 5f, fold, 0.85f, 6f);
            Crease(ref brush, at, new Vector2(-50f, 450f), new Vector2(12f, 436f), 4f, fold, 0.6f, -5f);
            Crease(ref brush, at, new Vector2(-70f, 852f), new Vector2(22f, 896f), 5f, fold, 0.85f, -8f);
            Crease(ref brush, at, new Vector2(-74f, 828f), new Vector2(-4f, 850f), 4f, fold, 0.7f, -5f);
        }
        else
        {
            Crease(ref brush, at, new Vector2(-60f, 474f), new Vector2(56f, 490f), 5f, fold, 0.85f, 8f);
            Crease(ref brush, at, new Vector2(-50f, 510f), new Vector2(40f, 500f), 4f, fold, 0.7f, 7f);
            Crease(ref brush, at, new Vector2(-60f, 842f), new Vector2(66f, 862f), 5f, fold, 0.7f, 12f);
        }

        Crease(ref brush, at, new Vector2(-54f, 112f), new Vector2(34f, 96f), 5f, fold, 0.85f, -6f);
        Crease(ref brush, at, new Vector2(56f, 84f), new Vector2(-26f, 70f), 4.5f, fold, 0.8f, 6f);
        Crease(ref brush, at, new Vector2(-46f, 152f), new Vector2(8f, 138f), 3.5f, fold, 0.6f, -4f);
    }

    /// <summary>
    /// Splits into two paths: a sleeve gets print, folds, cuff and armhole and returns, while the
    /// trunk goes on to front details, collar, number, mark and hem. The values sleeve and hem are
    /// the length along the arm and the height where the cloth ends.
    /// </summary>
    private void PaintTop(Garment garment, Vector3 p, float sleeve, float hem, ref Brush brush)
    {
        Vector3 q = Body.Mirror(p);
        bool onSleeve = IsSleeve(q, out float along);
        Color cloth = onSleeve && garment.Is("arms") ? garment.GetColor("arms", garment.Cloth) : garment.Cloth;
        brush.Color = cloth;
        Color seam = cloth * 0.72f;
        if (onSleeve)
        {
            float around = (along < 280f ? _body.UpperArm.Around(q) : _body.Forearm.Around(q)) * 52f;
            // The print expects its second value to grow upwards, while along grows towards the
            // hand, hence the minus.
            PaintPrint(garment, around, -along, ref brush);
            PaintArmFolds(q, along, cloth, ref brush);
            if (garment.Is("rolled"))
            {
                // Negative where along passes sleeve - 34, so the last 34 of the sleeve become the
                // turned-up cloth, and the line below marks its edge.
                brush.Fill(sleeve - 34f - along, cloth * 0.92f);
                brush.Line(along - sleeve + 34f, 2.6f, seam, 0.9f);
            }
            else if (garment.Name is "jersey" or "polo" && garment.HasTrim)
            {
                brush.Fill(sleeve - 22f - along, garment.Trim);
            }
            else
            {
                brush.Line(along - sleeve + (sleeve > 500f ? 44f : 15f), 1.8f, seam, 0.8f);
            }

            PaintArmhole(q, cloth, ref brush);
            return;
        }

        float turn = MathF.Atan2(p.X, p.Z);
        PaintPrintOnTrunk(garment, p, ref brush);
        PaintTrunkFolds(p, cloth, hem, ref brush);
        PaintShoulder(q, cloth, ref brush);
        float x = p.X;
        switch (garment.Name)
        {
            case "shirt" or "uniform" or "kebaya":
                if (p.Z > 0f)
                {
                    float placket = MathF.Abs(x) - 13f;
                    if (garment.Name == "kebaya")
                    {
                        brush.Fill(placket + 2f, garment.Trim, 0.9f);
                    }

                    brush.Line(placket, 1.5f, seam, 0.8f);
                    // IEEERemainder gives the signed distance to the nearest multiple, so buttons
                    // sit at 1020, 1098, 1176 and so on. At a height of 1100 the remainder is 2,
                    // which is within the button's radius of 4.2.
                    float button = MathF.Abs(MathF.IEEERemainder(p.Y - 1020f, 78f));
                    // Pale cloth, with channels adding up to more than 2, gets darker buttons and
                    // other cloth gets light ones, so that they stand out either way.
                    brush.Fill(new Vector2(x, button).Length() - 4.2f, garment.Name == "kebaya" ? Color.Parse("E8C890") : cloth.R + cloth.G + cloth.B > 2f ? cloth * 0.72f : new Color(0.85f, 0.82f, 0.78f));
                    if (garment.Name != "kebaya")
                    {
                        // The larger of two offsets is negative only where both are, which makes a
                        // box: here 62 wide and 70 high around (-76, 1236). The unmirrored x keeps
                        // it on one side of the chest.
                        float pocket = MathF.Max(MathF.Abs(x + 76f) - 31f, MathF.Abs(p.Y - 1236f) - 35f);
                        brush.Line(pocket, 1.7f, seam, 0.85f);
                        // The first part is never below zero, so the result reaches zero only at
                        // height 1257 within the pocket's width: a line across it, not a box.
                        brush.Line(MathF.Max(MathF.Abs(p.Y - 1257f), MathF.Abs(x + 76f) - 31f), 1.4f, seam, 0.8f);
                        if (garment.Name == "uniform")
                        {
                            brush.Fill(MathF.Max(MathF.Abs(x + 76f) - 15f, MathF.Abs(p.Y - 1228f) - 14f), garment.HasTrim ? garment.Trim : Color.Parse("3A6A9A"));
                            brush.Fill(MathF.Max(MathF.Abs(x - 76f) - 26f, MathF.Abs(p.Y - 1286f) - 5f), Color.Parse("2A2A32"));
                        }
                    }
                }

                break;
            case "polo":
                if (p.Z > 0f && p.Y > 1300f)
                {
                    brush.Line(MathF.Abs(x) - 13f, 1.6f, seam, 0.9f);
                    brush.Fill(new Vector2(x, MathF.IEEERemainder(p.Y - 1330f, 46f)).Length() - 4f, Color.Parse("F1ECE4"));
                }

                // The band over the chest appears only when the garment names a third colour.
                if (garment.Colors.Count > 2)
                {
                    brush.Fill(MathF.Abs(p.Y - 1180f) - 14f, garment.Colors[2]);
                }

                break;
            case "jersey":
                PaintJersey(garment, p, ref brush);
                break;
            case "sweater":
                brush.Line(MathF.Abs(MathF.IEEERemainder(turn * 165f, 13f)), 2f, seam, 0.25f);
                brush.Fill(p.Y - hem - 42f, cloth * 0.93f);
                break;
            case "tank":
                Color edge = garment.HasTrim ? garment.Trim : cloth * 0.86f;
                // Strength 0 below 1190 keeps the edging to the upper part, around neck and arms.
                brush.Fill(InsideTank(p) - 13f, edge, p.Y > 1190f ? 1f : 0f);
                brush.Line(InsideTank(p) - 13f, 1.6f, seam, p.Y > 1190f ? 0.8f : 0f);
                if (garment.Is("stripe"))
                {
                    brush.Fill(MathF.Abs(MathF.Abs(x) - 118f) - 9f, garment.GetColor("stripe", edge));
                }

                break;
        }

        if (garment.Name is "tee" or "longtee" or "jersey" or "sweater")
        {
            Color rib = garment.HasTrim ? garment.Trim : cloth * 0.88f;
            float collar = _body.NeckDistance(q) - 21f;
            // The rib reaches 21 out from the neck. The height test drops it at 1340 and below.
            brush.Fill(collar, rib, p.Y > 1340f ? 1f : 0f);
            brush.Line(collar, 1.8f, seam, p.Y > 1340f ? 0.8f : 0f);
        }

        if (garment.Is("no"))
        {
            PaintNumber(garment, p, ref brush);
        }

        PaintMark(garment, p, ref brush);
        brush.Line(p.Y - hem - 15f, 1.7f, seam, 0.8f);
    }

    private static void PaintJersey(Garment garment, Vector3 p, ref Brush brush)
    {
        Color second = garment.Colors.Count > 2 ? garment.Colors[2] : garment.Trim * 0.8f;
        float x = MathF.Abs(p.X);
        // The panel lies below a slightly rising edge and outside an inner one, which moves from
        // 94 to 68 from the middle as Smooth goes from 0 to 1. The band in the next fill is 16
        // high and its lower edge falls exactly on the panel's top: 1226 at the middle, 1231 at x
        // = 100.
        float panel = MathF.Max(p.Y - 1226f - x * 0.05f, 94f - 26f * Solid.Smooth(1200f, 1000f, p.Y) - x);
        brush.Fill(panel, garment.Trim);
        brush.Fill(MathF.Abs(p.Y - 1234f - x * 0.05f) - 8f, second);
    }

    private static void PaintNumber(Garment garment, Vector3 p, ref Brush brush)
    {
        bool front = p.Z > 0f;
        string text = garment.Get("no") ?? "";
        Color ink = garment.GetColor("ink", garment.HasTrim ? garment.Trim : garment.Cloth * 0.4f);
        float size = front ? 30f : 56f;
        float middle = front ? 1150f : 1190f;
        // Digits advance by 1.4 and are 1 wide, so n of them take 1.4n - 0.4, and half of that is
        // the shift that centres them. Two digits are 2.4 wide and shift by 1.2. X is negated in
        // front so that the number reads the right way round.
        float x = (front ? -p.X : p.X) / size + text.Length * 0.7f - 0.2f;
        float y = (p.Y - middle) / size + 1f;
        // The digits reach from 0 to 2 and their ink 0.17 beyond, so the margin of 0.3 leaves room
        // for a soft edge and spares the loop the rest of the trunk.
        if (y is < -0.3f or > 2.3f)
        {
            return;
        }

        for (int i = 0; i < text.Length; i++)
        {
            // Anything but 0 to 9 is skipped yet keeps its place, because the position comes from
            // i.
            int digit = text[i] - '0';
            if (digit is < 0 or > 9)
            {
                continue;
            }

            var at = new Vector2(x - i * 1.4f, y);
            float d = float.MaxValue;
            for (int k = 1; k < s_digits[digit].Length; k++)
            {
                Vector2 a = s_digits[digit][k - 1], ab = s_digits[digit][k] - a;
                // Distance to the nearest place on the stroke: the projection is clamped to 0 to
                // 1, so beyond an end the end point itself counts, which rounds the ends.
                d = MathF.Min(d, Vector2.Distance(at, a + ab * Math.Clamp(Vector2.Dot(at - a, ab) / ab.LengthSquared(), 0f, 1f)));
            }

            // Scaling back after taking off half the pen's width gives Fill a distance in body
            // units. The pen is about 10 wide in front and 19 on the back.
            brush.Fill((d - 0.17f) * size, ink);
        }
    }

    /// <summary>
    /// Front and back have separate keys, and a missing key paints nothing. An unknown name throws
    /// once a point on that side is painted.
    /// </summary>
    private void PaintMark(Garment garment, Vector3 p, ref Brush brush)
    {
        bool front = p.Z > 0f;
        string? name = garment.Get(front ? "mark" : "back");
        if (name == null)
        {
            return;
        }

        if (!_marks.TryGetValue(name, out Mark? mark))
        {
            throw new FormatException($"{_person.Id}: there is no mark '{name}' in marks.txt.");
        }

        bool big = front && garment.Is("big");
        float size = front ? big ? 128f : 62f : 230f;
        Vector2 middle = front ? big ? new Vector2(0f, 1232f) : new Vector2(-86f, 1262f) : new Vector2(0f, 1215f);
        // Whoever stands before him has his left hand on the right.
        float x = (front ? middle.X - p.X : p.X - middle.X) / size + 0.5f;
        float y = (p.Y - middle.Y) / size + 0.5f;
        // The mark fills the square from 0 to 1, with height growing upwards. The margin of 0.1
        // lets its edge fade out instead of being cut, and is 6.2 wide on the small chest mark.
        if (x is > -0.1f and < 1.1f && y is > -0.1f and < 1.1f)
        {
            brush.Fill(mark.Distance(x, y) * size, garment.GetColor("ink", Color.Parse("F1ECE4")));
        }
    }

    private void PaintOuter(Garment garment, Vector3 p, float sleeve, float hem, ref Brush brush)
    {
        Vector3 q = Body.Mirror(p);
        bool onSleeve = IsSleeve(q, out float along);
        Color cloth = onSleeve && garment.Is("arms") ? garment.GetColor("arms", garment.Cloth) : garment.Cloth;
        Color seam = cloth * 0.68f;
        brush.Color = cloth;
        bool ribbed = garment.Name is "jacket" or "varsity" or "track-top" or "hoodie";
        if (onSleeve)
        {
            float around = (along < 280f ? _body.UpperArm.Around(q) : _body.Forearm.Around(q)) * 58f;
            PaintPrint(garment, around, -along, ref brush);
            PaintArmFolds(q, along, cloth, ref brush);
            if (garment.Is("bands"))
            {
                Color band = garment.GetColor("bands", garment.Trim);
                // The two bands cover 167 to 185 and 199 to 217 along the arm, which leaves a gap
                // of 14 between them.
                brush.Fill(MathF.Abs(along - 176f) - 9f, band);
                brush.Fill(MathF.Abs(along - 208f) - 9f, band);
            }

            if (garment.Name == "track-top")
            {
                // Two stripes, 12 wide, run down the arm at 92 to either side of its zero line. If
                // the arms have a colour of their own, the stripes take that of the body.
                brush.Fill(MathF.Abs(around) > 60f ? MathF.Abs(MathF.Abs(around) - 92f) - 6f : 10f, garment.Is("arms") ? garment.Cloth : garment.Trim);
            }

            if (ribbed)
            {
                float rib = sleeve - 42f - along;
                brush.Fill(rib, garment.Trim);
                // A groove comes at steps of 9 around the arm, and only inside the cuff, where rib
                // is negative.
                brush.Line(MathF.Abs(MathF.IEEERemainder(around, 9f)), 2f, garment.Trim * 0.72f, rib < 0f ? 0.5f : 0f);
                brush.Line(rib, 2f, seam, 0.8f);
            }
            else if (garment.Is("rolled"))
            {
                brush.Line(along - sleeve + 36f, 2.6f, seam, 0.9f);
            }
            else
            {
                brush.Line(along - sleeve + 20f, 1.7f, seam, 0.8f);
            }

            PaintArmhole(q, cloth, ref brush);
            return;
        }

        float turn = MathF.Atan2(p.X, p.Z);
        PaintPrintOnTrunk(garment, p, ref brush);
        // Ribbing covers the lowest part, so the fold that rises from the hem starts 42 higher.
        PaintTrunkFolds(p, cloth, hem + (ribbed ? 42f : 0f), ref brush);
        bool closed = garment.Is("closed");
        // For open garments the value is zero at the front edge and grows into the cloth. The seam
        // below thus runs 9 in from the edge and follows its shape.
        float edge = garment.Name is "hoodie" or "vest" ? -200f : -OpeningAt(garment, p);
        if (p.Z > 0f)
        {
            if (closed)
            {
                brush.Line(p.X, 3f, garment.Trim, 0.95f);
                brush.Line(MathF.Abs(p.X) - 7f, 1.4f, seam, 0.7f);
            }
            else if (garment.Name is not ("blazer" or "vest" or "hoodie"))
            {
                brush.Line(edge - 9f, 1.6f, seam, 0.85f);
                if (garment.Name == "varsity")
                {
                    brush.Fill(new Vector2(edge - 7f, MathF.IEEERemainder(p.Y - 1010f, 70f)).Length() - 4.5f, garment.Trim);
                }
            }

            switch (garment.Name)
            {
                case "hoodie":
                    // Half the pocket's width shrinks from 96 to 62 between heights 1010 and 1080,
                    // which gives the slanted hand openings. The mirrored X makes both halves
                    // alike.
                    float pouch = MathF.Max(q.X - 96f + 34f * Solid.Smooth(1010f, 1080f, p.Y), MathF.Abs(p.Y - 1022f) - 62f);
                    brush.Line(pouch, 2.2f, seam, 0.9f);
                    brush.Stroke(new Vector2(q.X, p.Y), new Vector2(28f, 1400f), new Vector2(24f, 1292f), 8f, Color.Parse("F1ECE4"), 1f, 2f);
                    break;
                case "vest":
                    brush.Line(p.X, 1.8f, seam, p.Y < 1270f ? 0.9f : 0f);
                    brush.Fill(new Vector2(p.X - 10f, MathF.IEEERemainder(p.Y - 1040f, 62f)).Length() - 4.5f, Color.Parse("E8D8B0"), p.Y < 1262f ? 1f : 0f);
                    break;
                case "blazer":
                    brush.Line(MathF.Max(MathF.Abs(q.X - 104f) - 34f, MathF.Abs(p.Y - 985f)), 4f, seam, 0.9f);
                    brush.Fill(Vector2.Distance(new Vector2(p.X, p.Y), new Vector2(14f, 1080f)) - 6f, Color.Parse("D9B24A"));
                    break;
                case "cardigan":
                    // The button band is the first 22 from the opening, and the buttons sit in it
                    // 12 from the edge, so they follow the edge too.
                    brush.Fill(edge - 22f, cloth * 0.90f);
                    brush.Fill(new Vector2(edge - 12f, MathF.IEEERemainder(p.Y - 960f, 84f)).Length() - 5f, garment.Trim);
                    break;
                case "overshirt" or "vestjacket":
                    float flap = MathF.Max(MathF.Abs(q.X - 104f) - 32f, MathF.Abs(p.Y - 1236f) - 38f);
                    brush.Line(flap, 1.9f, seam, 0.9f);
                    brush.Line(MathF.Max(MathF.Abs(q.X - 104f) - 32f, MathF.Abs(p.Y - 1252f)), 2f, seam, 0.9f);
                    break;
                default:
                    brush.Stroke(new Vector2(q.X, p.Y), new Vector2(122f, 1078f), new Vector2(88f, 996f), 7f, garment.Trim, 0.95f);
                    break;
            }
        }

        if (ribbed)
        {
            float rib = p.Y - hem - 44f;
            brush.Fill(rib, garment.Trim);
            brush.Line(MathF.Abs(MathF.IEEERemainder(turn * 172f, 10f)), 2f, garment.Trim * 0.72f, rib < 0f ? 0.5f : 0f);
            brush.Line(rib, 2f, seam, 0.8f);
        }
        else
        {
            brush.Line(p.Y - hem - 14f, 1.7f, seam, 0.8f);
        }

        PaintMark(garment, p, ref brush);
        PaintArmhole(q, cloth, ref brush);
    }

    private void PaintTrousers(Garment garment, Vector3 p, float hem, ref Brush brush)
    {
        Vector3 q = Body.Mirror(p);
        Color cloth = garment.Cloth;
        Color seam = cloth * 0.66f;
        brush.Color = cloth;
        float side = q.X - 88f;
        bool jeans = garment.Name == "jeans";
        if (jeans)
        {
            // Worn over thigh and knee.
            Color worn = Color.Lerp(cloth, Color.White, 0.22f);
            if (p.Z > 0f)
            {
                // The factors stretch the patch: its core is about 22 to either side but 87 up and
                // down, along the thigh. The knee's patch in the next haze is about 18 by 28.
                brush.Haze(MathF.Sqrt(side * side * 1.4f + (p.Y - 700f) * (p.Y - 700f) * 0.09f) - 26f, 26f, worn, 0.75f);
                brush.Haze(MathF.Sqrt(side * side + (p.Y - 486f) * (p.Y - 486f) * 0.4f) - 18f, 22f, worn, 0.6f);
            }
        }

        PaintLegFolds(q, cloth, ref brush);
        if (garment.Is("torn") && p.Z > 0f)
        {
            // The tears differ by leg, at height 512 where X is positive and 470 on the other. The
            // squared term narrows them sideways: half the height is 11 in the middle and 6 at
            // side 25.
            float tear = MathF.Max(MathF.Abs(side + (p.X > 0f ? 4f : -6f)) - 30f, MathF.Abs(p.Y - (p.X > 0f ? 512f : 470f)) - 11f + side * side * 0.008f);
            brush.Fill(tear, _person.Skin * 0.9f);
            brush.Line(MathF.Abs(MathF.IEEERemainder(p.Y, 7f)), 2f, Color.Parse("E9E5DD"), tear < 0f ? 0.85f : 0f);
            brush.Line(tear, 2.5f, Color.Parse("DCE2E8"), 0.8f);
        }

        if (garment.Name is "track" or "shorts" && garment.HasTrim)
        {
            // A stripe down the outside.
            float angle = MathF.Atan2(side, p.Z + 4f) * 74f;
            // A quarter turn times 74 is about 116, so the stripe lies on the outer side of the
            // leg. The mirrored point makes positive side mean outwards on both legs.
            brush.Fill(MathF.Abs(angle - 116f) - 8f, garment.Trim, p.Y < 1000f ? 1f : 0f);
            if (garment.Name == "track")
            {
                brush.Fill(MathF.Abs(angle - 90f) - 3f, garment.Trim, p.Y < 1000f ? 1f : 0f);
            }
        }
        else if (garment.Name != "slacks")
        {
            brush.Line(MathF.Atan2(side, p.Z + 4f) * 74f - 116f, 1.7f, seam, 0.7f);
        }

        if (garment.Name is "slacks" && p.Z > 0f)
        {
            brush.Line(side + 4f, 1.8f, Color.Lerp(cloth, Color.White, 0.16f), p.Y < 880f ? 0.8f : 0f);
        }

        if (p.Y > 840f)
        {
            brush.Line(p.Y - 988f, 1.9f, seam, 0.85f);
            if (p.Z > 0f)
            {
                brush.Line(p.X, 1.7f, seam, p.Y is > 868f and < 988f ? 0.9f : 0f);
                brush.Stroke(new Vector2(q.X, p.Y), new Vector2(82f, 990f), new Vector2(146f, 906f), 3.5f, seam, 0.95f, jeans ? 14f : 0f);
                if (jeans)
                {
                    brush.Fill(Vector2.Distance(new Vector2(p.X, p.Y), new Vector2(0f, 1004f)) - 5.5f, Color.Parse("D9B24A"));
                }
            }
            else
            {
                // Below 900 the added term counts the way down a little more, so the bottom edge
                // sits at about 872 instead of 866.
                float pocket = MathF.Max(MathF.Abs(q.X - 76f) - 44f, MathF.Abs(p.Y - 912f) - 46f + MathF.Max(0f, 900f - p.Y) * 0.2f);
                brush.Line(pocket, 2f, seam, garment.Name is "jeans" or "cargo" or "trousers" ? 0.85f : 0f);
                brush.Line(p.X, 1.7f, seam, 0.8f);
            }
        }

        if (garment.Is("rolled"))
        {
            brush.Fill(p.Y - hem - 40f, Color.Lerp(cloth, Color.White, 0.14f));
            brush.Line(p.Y - hem - 40f, 2.5f, seam, 0.9f);
        }
        else
        {
            brush.Line(p.Y - hem - 16f, 1.8f, seam, 0.7f);
        }

        // The print comes last here, after the seams and folds, so its ink lies over them, unlike
        // on tops and outer garments.
        PaintPrint(garment, MathF.Atan2(side, p.Z) * 74f, p.Y, ref brush);
    }

    private void PaintSkirt(Garment garment, Vector3 p, float hem, ref Brush brush)
    {
        Color cloth = garment.Cloth;
        brush.Color = cloth;
        float turn = MathF.Atan2(p.X, p.Z);
        PaintPrint(garment, turn * 190f, p.Y, ref brush);
        Color fold = FoldOf(cloth);
        var at = new Vector2(turn * 190f, p.Y);
        if (garment.Name == "skirt")
        {
            // Fourteen pleats divide the full turn evenly, so the pattern closes at the back
            // without a jump. They are about 85 apart at this radius, and the line below widens
            // from 1 to 5 towards the hem.
            float pleat = MathF.Abs(MathF.IEEERemainder(turn + 0.11f, MathF.Tau / 14f)) * 190f;
            brush.Line(pleat, 4f * Solid.Smooth(990f, hem, p.Y) + 1f, fold, 0.75f);
        }
        else
        {
            for (int i = 0; i < 9; i++)
            {
                // The remainders give uneven but repeatable places and heights. They must not be
                // random, as the loop runs anew for the next point, which has to find the same
                // nine folds. For i = 1 the fold starts at -378 and ends 373 above the hem.
                float x = (i - 4) * 128f + (i * 37 % 31);
                brush.Stroke(at, new Vector2(x, hem + 4f), new Vector2(x * 0.94f, hem + 320f + (i * 53 % 190)), 6f, fold, 0.75f, 6f);
            }
        }

        if (garment.Name == "sarong" && p.Z > 0f)
        {
            // The edge of the wrap slants: X is -46 at height 600 and -66 at 1000.
            brush.Line(p.X + 46f + (p.Y - 600f) * 0.05f, 3f, fold, 0.9f);
        }

        brush.Fill(MathF.Abs(p.Y - 1008f) - 14f, cloth * 0.88f);
        brush.Line(p.Y - hem - 18f, 1.9f, fold, 0.85f);
    }

    private static void PaintShoe(Garment garment, Vector3 right, float soleHeight, float top, ref Brush brush)
    {
        // X and Z are taken from the ankle, with Z towards the toes, while heights keep using
        // right.Y.
        Vector3 q = right - new Vector3(Body.Ankle.X, 0f, Body.Ankle.Z);
        Color cloth = garment.Cloth;
        Color dark = cloth * 0.62f;
        brush.Color = cloth;
        bool sporty = garment.Name is "sneakers" or "high";
        Color trim = garment.HasTrim ? garment.Trim : sporty ? Color.Parse("F1ECE4") : cloth * 0.5f;
        if (sporty)
        {
            // A cap over the toes, laces, and a flash on the side.
            brush.Fill(Vector2.Distance(new Vector2(q.X * 1.1f, q.Z), new Vector2(2f, 152f)) - 44f, garment.Name == "high" ? trim : cloth * 0.92f);
            brush.Line(Vector2.Distance(new Vector2(q.X * 1.1f, q.Z), new Vector2(2f, 152f)) - 44f, 2f, dark, 0.7f);
            float tongue = MathF.Max(MathF.Abs(q.X - 1f) - 15f, MathF.Max(28f - q.Z, q.Z - 108f));
            brush.Fill(tongue, cloth * 0.86f, right.Y > 46f ? 1f : 0f);
            // Adding a part of the distance from the middle bends the laces into shallow V shapes.
            // They show only on the tongue and 3 around it, and above 46, clear of the lower
            // parts.
            brush.Line(MathF.Abs(MathF.IEEERemainder(q.Z + MathF.Abs(q.X) * 0.3f, 15f)), 4.5f, Color.Parse("F4F0E8"), tongue < 3f && right.Y > 46f ? 1f : 0f);
            // Drawn in the plane of length and height, so one stroke serves both flanks; the test
            // on X keeps it off the top of the foot.
            brush.Stroke(new Vector2(q.Z, right.Y), new Vector2(-40f, 66f), new Vector2(66f, 40f), 11f, trim, MathF.Abs(q.X) > 26f ? 1f : 0f, -6f);
        }
        else if (garment.Name == "boots")
        {
            brush.Line(MathF.Abs(MathF.IEEERemainder(right.Y, 17f)), 4f, Color.Parse("D8C090"), q.Z > 10f && MathF.Abs(q.X) < 16f && right.Y > 70f ? 0.95f : 0f);
            brush.Line(Vector2.Distance(new Vector2(q.X, q.Z), new Vector2(2f, 150f)) - 48f, 2f, dark, 0.7f);
        }
        else
        {
            brush.Line(MathF.Max(MathF.Abs(q.X) - 30f, MathF.Abs(q.Z - 62f) - 9f), 2f, dark, right.Y > 40f ? 0.9f : 0f);
        }

        Color sole = sporty ? trim : cloth * 0.45f;
        // The sole comes after the upper's details and covers whatever of them reaches below
        // soleHeight.
        brush.Fill(right.Y - soleHeight, sole);
        brush.Line(right.Y - soleHeight, 2.2f, dark, 0.85f);
        if (sporty)
        {
            brush.Line(right.Y - soleHeight * 0.5f, 1.6f, sole * 0.8f, 0.8f);
        }

        // Only a shoe reaching above 120 gets the darker edge, over its topmost 12.
        if (top > 120f)
        {
            brush.Fill(top - 12f - right.Y, cloth * 0.82f);
        }
    }
}
