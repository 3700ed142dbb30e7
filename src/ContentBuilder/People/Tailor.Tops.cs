/*
 * Builds upper-body clothing as distance functions, negative inside the cloth, and passes each one
 * with its painter to Add. AddTop and AddOuter both start from TopSolid, then cut hems, armholes
 * and openings out of it. They read _skirtCloth or _bottom while building, so Dress has to make
 * skirts and trousers first. AddTop leaves its solid in _top; AddOuter wraps that solid and then
 * stores the union of both there. Both also record in _bareArmFrom how far the sleeves reach,
 * which tells AddSkin how much arm to make.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Shirts, jackets and what is worn over them.
internal sealed partial class Tailor
{
    /// <summary>How far from the middle the leaves of a buttoned collar begin.</summary>
    private const float Buttoned = 0.6f;

    /// <summary>
    /// The length is measured along the arm, and an option beats the garment's name: a plain shirt
    /// gets 205, a rolled one 330. If several options are set, the first one tested wins. Zero
    /// means no sleeve, and TopSolid then leaves the arm out.
    /// </summary>
    private static float SleeveOf(Garment garment) =>
        garment.Is("long") ? 512f
        : garment.Is("rolled") ? 330f
        : garment.Is("short") ? 215f
        : garment.Name switch
        {
            "tank" or "vest" or "vestjacket" => 0f,
            "tee" => 185f,
            "jersey" => 165f,
            "shirt" or "polo" or "uniform" => 205f,
            _ => 512f,
        };

    /// <summary>
    /// Cloth is kept above this height, so a smaller number makes a longer garment: a blazer ends
    /// at 862, a vest at 945. The tunic option overrides the name.
    /// </summary>
    private static float HemOf(Garment garment) =>
        garment.Is("tunic") ? 800f
        : garment.Name switch
        {
            "blazer" => 862f,
            "kebaya" => 868f,
            "hoodie" => 905f,
            "cardigan" or "overshirt" => 885f,
            "vest" => 945f,
            "jersey" or "tank" or "uniform" => 915f,
            _ => 925f,
        };

    /// <summary>The solid of something worn on the trunk, with sleeves that end along the arm.</summary>
    private Func<Vector3, float> TopSolid(float grown, float sleeve, float sleeveGrown, float hem, bool hanging, float neckGrown, float neckTop)
    {
        float arms = _body.Strong * 2f;
        return p =>
        {
            Vector3 q = Body.Mirror(p);
            float d = _body.TrunkDistance(q, hanging) - grown;
            if (sleeve > 0f && q.X > 80f)
            {
                float along = _body.AlongArm(q);
                float arm = _body.ArmDistance(q, sleeveGrown + arms, 6f + (grown - 11f) * 0.5f) - Falling(along, sleeve);
                // The arm is cut at the sleeve's end before it joins the trunk. Cutting the joined
                // solid would put the trunk under the sleeve's limit too.
                d = Solid.Join(d, Solid.Common(arm, along - sleeve, 3f), 36f);
            }

            if (q.Y > 1340f)
            {
                d = Solid.Join(d, _body.NeckDistance(q) - neckGrown, 30f);
                // The neckline is a tilted plane, lower in front: at Z = 60 it lies 21.6 below
                // neckTop. The factor 0.94 is about 1 / sqrt(1 + 0.36 * 0.36), which turns the
                // height difference back into a true distance.
                d = Solid.Common(d, (p.Y - neckTop + 0.36f * p.Z) * 0.94f, 3f);
            }

            return d;
        };
    }

    /// <summary>Cloth stands off the arm at the hem of a short sleeve, and is wider and pushed together from the elbow down, where hands lie in crossed arms.</summary>
    private static float Falling(float along, float sleeve) => sleeve < 260f
        ? 5f * Solid.Smooth(90f, sleeve, along)
        : 5f * Solid.Smooth(205f, 250f, along) * Solid.Smooth(460f, 340f, along) + 4f * (Fold(along - 252f) + 0.8f * Fold(along - 306f)) - 3f * Solid.Smooth(120f, 190f, along) * Solid.Smooth(240f, 200f, along);

    /// <summary>One round fold, a thumb's breadth to each side.</summary>
    private static float Fold(float away)
    {
        // Clamped before squaring, or the fold would rise again farther out: at 44 away the
        // bracket is -3, which would square to 9. At 11 away the result is 0.75 squared, about
        // 0.56.
        float near = MathF.Max(0f, 1f - away * away / (22f * 22f));
        return near * near;
    }

    private void AddTop(Garment garment)
    {
        float sleeve = SleeveOf(garment);
        float hem = HemOf(garment);
        bool tucked = garment.Is("tucked");
        bool loose = garment.Name is not ("tank" or "jersey" or "longtee") || !_body.Woman;
        float grown = garment.Name == "sweater" ? 15f : 11f;
        Func<Vector3, float> solid = TopSolid(grown, sleeve, 10f, hem, loose, 8f, garment.Name is "tee" or "longtee" or "jersey" or "sweater" ? NeckPlane - 20f : garment.Name == "kebaya" ? NeckPlane : NeckPlane - 14f);
        // A skirt is preferred to trousers. The choice is held in a local, so the closure keeps it
        // whatever the fields hold later.
        Func<Vector3, float>? bottom = _skirtCloth ?? _bottom;
        Func<Vector3, float> top = p =>
        {
            float d = solid(p);
            if (garment.Name == "tank")
            {
                d = CutArmholes(p, d);
            }

            if (tucked)
            {
                // A tucked top stops at 985 and skips both the join with the bottom and the hem.
                return MathF.Max(d, 985f - p.Y);
            }

            if (bottom != null && p.Y < 1060f)
            {
                // The bottom, grown by 5, becomes part of the shirt here, so that hips and
                // waistband don't poke through. The hem cut has to come afterwards, or the shirt
                // would follow the trousers down the legs.
                d = Solid.Join(d, bottom(p) - 5f, 16f);
            }

            return Solid.Common(d, hem - p.Y, 3f);
        };

        _top = top;
        // AddSkin starts the arms 60 before this place, so for a tee with 185 they begin at 125
        // and run on under the sleeve.
        _bareArmFrom = sleeve;
        // The box reaches a little below the cut, to 980 for 985 when tucked and 4 under the hem
        // otherwise, so that the lower edge lies within it.
        Add(Layer.Body, garment.Name, Part.Top, top, (Vector3 p, ref Brush brush) => PaintTop(garment, p, sleeve, hem, ref brush), Range(760f, tucked ? 980f : hem - 4f, 1500f));
        if (garment.Name is "shirt" or "polo" or "uniform")
        {
            _collars.Add(new FoldedCollar(_body, top, garment.Name == "polo" ? garment.Trim : garment.Cloth) { Grown = 11f, Top = NeckPlane + 15f, Low = 32f, Points = 58f, Gap = Buttoned });
        }
        else if (garment.Name is "tee" or "longtee" or "jersey" or "sweater")
        {
            AddNeckband(garment, top);
        }
    }

    /// <summary>A round neckline ends in a band of its own: painted on a few triangles its rim would be torn.</summary>
    private void AddNeckband(Garment garment, Func<Vector3, float> top) =>
        _collars.Add(new FoldedCollar(_body, top, garment.HasTrim ? garment.Trim : garment.Cloth * 0.88f) { Grown = 8f, Top = NeckPlane - 17f, Height = 2.2f, Lining = 2f, Low = 17f, Points = 17f, Gap = 0f, Lean = 0f });

    private float CutArmholes(Vector3 p, float d)
    {
        if (p.Y < 1190f)
        {
            return d;
        }

        Vector3 q = Body.Mirror(p);
        float skin = Solid.Join(Solid.Join(_body.TrunkDistance(q), _body.ArmDistance(q), 40f), _body.NeckDistance(q), 26f);
        // Inside the outline the limit rises above the skin, outside it sinks below: 20 inside
        // gives 8 above, 10 outside gives 4 under. The cloth so thins out and vanishes into the
        // skin at the armhole.
        return Solid.Common(d, Lay(skin, 60f, InsideTank(p)), 4f);
    }

    /// <summary>How far a place on the trunk lies inside the edges of a sleeveless shirt.</summary>
    private float InsideTank(Vector3 p)
    {
        // Both branches give 112 at 1300, so the edge has no step there. It widens to 202 at 1205
        // and to 122 at 1440.
        float edge = p.Y > 1300f ? 112f + 10f * Solid.Smooth(1400f, 1440f, p.Y) : 112f + 90f * Solid.Smooth(1300f, 1205f, p.Y);
        // The neckline is an oval around height 1478, narrowed sideways by the 1.15. Its radius is
        // 80 at the back and 98 in front, so it dips to 1380 there.
        float neck = Vector2.Distance(new Vector2(p.X * 1.15f, p.Y), new Vector2(0f, 1478f)) - 80f - 18f * Solid.Smooth(-40f, 30f, p.Z);
        return MathF.Min(edge + 12f * _body.Strong + 20f * _body.Heavy - MathF.Abs(p.X), neck);
    }

    private void AddOuter(Garment garment)
    {
        bool vest = garment.Name == "vest";
        // A vest counts as closed for its collar and lower front, yet the test further down still
        // lets it show the shirt at the neck.
        bool closed = garment.Is("closed") || garment.Name is "hoodie" || vest;
        float sleeve = SleeveOf(garment);
        // A waistcoat ends above the belt, so that it can be seen.
        float hem = vest && _person.Wear.Exists(g => g.Name == "belt") ? 1016f : HemOf(garment);
        float grown = garment.Name switch { "vest" => 17f, "cardigan" or "overshirt" => 19f, "blazer" => 19f, "hoodie" => 22f, _ => 22f };
        Func<Vector3, float> solid = TopSolid(grown, sleeve, garment.Name is "cardigan" or "overshirt" or "blazer" ? 13f : 15f, hem, hanging: true, 14f, NeckPlane - (vest ? 10f : garment.Name is "blazer" or "cardigan" or "hoodie" ? 4f : 12f));
        // Read once, so a top must come before the jacket in Wear. Otherwise the jacket is built
        // as if nothing were under it.
        Func<Vector3, float>? inner = _top;
        Func<Vector3, float>? bottom = _skirtCloth ?? _bottom;
        bool sleeveless = garment.Name is "vest" or "vestjacket";
        Func<Vector3, float> outer = p =>
        {
            float d = solid(p);
            Vector3 q = Body.Mirror(p);
            if (bottom != null && p.Y < 1040f)
            {
                d = Solid.Join(d, bottom(p) - 8f, 18f);
            }

            if (inner != null)
            {
                float below = inner(p);
                float covered = below - (sleeveless ? 8f : 5f);
                if (sleeve > 0f)
                {
                    // Limits the wrapping to the jacket's own sleeve, so that a longer shirt
                    // sleeve comes out at its end.
                    covered = MathF.Max(covered, _body.AlongArm(q) - sleeve);
                }

                d = Solid.Join(d, covered, 18f);
                if ((!closed || vest) && p.Z > 0f && q.X < 160f)
                {
                    // Towards the opening the jacket thins down onto the shirt: 40 outside the
                    // edge it may stand 16 above it, 10 outside only 4, and within the opening it
                    // lies below the shirt's surface.
                    d = Solid.Common(d, Lay(below, 60f, -OpeningAt(garment, p)), 4f);
                }
            }

            if (sleeveless)
            {
                float edge = 128f + 12f * _body.Strong + 20f * _body.Heavy + 80f * Solid.Smooth(1290f, 1200f, p.Y);
                d = Solid.Common(d, q.X - edge, 4f);
            }

            d = Solid.Common(d, hem - p.Y, 4f);
            // With nothing underneath to sink into, the opening is cut right through the cloth.
            return !closed && inner == null ? Solid.Common(d, OpeningAt(garment, p), 4f) : d;
        };

        Add(Layer.Body, garment.Name, Part.Top, outer, (Vector3 p, ref Brush brush) => PaintOuter(garment, p, sleeve, hem, ref brush), Range(760f, hem - 4f, 1510f));
        _top = inner == null ? outer : p => MathF.Min(outer(p), inner(p));
        // The longer sleeve counts: a short jacket of 215 over a shirt of 512 leaves 512, or skin
        // would be made under the shirt's sleeve.
        _bareArmFrom = MathF.Max(_bareArmFrom, sleeve);
        switch (garment.Name)
        {
            case "jacket" or "varsity" or "track-top":
                AddJacketCollar(garment.Trim, 36f, 46f);
                break;
            case "overshirt":
                AddJacketCollar(garment.Cloth, 36f, 66f);
                break;
            case "vestjacket":
                // The shirt's collar lies over it: two would stand in each other like petals.
                FoldedCollar? shirts = _collars.Find(static collar => !collar.IsClosed);
                _collars.RemoveAll(collar => collar == shirts);
                // The removed collar hands on its colour. If none was found, the garment's trim is
                // used.
                AddJacketCollar(shirts?.Color ?? garment.Trim, 33f, 58f);
                break;
            case "blazer":
                AddLapels(garment, outer);
                break;
            case "hoodie":
                AddLoweredHood(garment, outer);
                break;
        }

        // It lies on jacket and shirt, so that its points may hang over the opening.
        void AddJacketCollar(Color color, float low, float points) =>
            _collars.Add(new FoldedCollar(_body, inner == null ? outer : p => Solid.Join(outer(p), inner(p), 8f), color) { Grown = 17f, Top = NeckPlane + 15f, Low = low, Points = points, Gap = closed ? Buttoned : 30f, Lean = closed ? 0.55f : 0.45f });
    }

    /// <summary>Positive where an open jacket leaves the shirt to be seen.</summary>
    private float OpeningAt(Garment garment, Vector3 p)
    {
        if (p.Z < -10f)
        {
            return -100f;
        }

        float x = MathF.Abs(p.X);
        // Half the width of the gap at this height. A negative value means the fronts meet: a vest
        // has -2 up to 1270 and opens to 60 at 1450. A blazer spreads again below 1060, but over a
        // skirt it stays shut.
        float half = garment.Name switch
        {
            "vest" => 62f * Solid.Smooth(1270f, 1450f, p.Y) - 2f,
            "blazer" => p.Y > 1120f ? 74f * Solid.Smooth(1110f, 1400f, p.Y) : IsSkirted ? -2f - 100f * Solid.Smooth(1110f, 1050f, p.Y) : 46f * Solid.Smooth(1060f, 860f, p.Y) - 2f,
            "cardigan" => 40f + 14f * Solid.Smooth(1100f, 1350f, p.Y),
            _ => 50f + 8f * Solid.Smooth(1000f, 1300f, p.Y) - 8f * Solid.Smooth(1380f, 1470f, p.Y),
        };
        return half - x;
    }

    private void AddLapels(Garment garment, Func<Vector3, float> outer) =>
        Add(Layer.Body, "lapels", Part.Top, p =>
        {
            // Leaves early with at least 10, which is outside the solid, before the costlier
            // distances are measured.
            if (p.Y < 1120f)
            {
                return 1130f - p.Y;
            }

            float x = MathF.Abs(p.X);
            float inner = OpeningAt(garment, p);
            // Widest below the collar, with a notch.
            float width = 12f + 46f * Solid.Smooth(1130f, 1330f, p.Y) - (p.Y > 1338f ? 14f : 0f) + 14f * Solid.Smooth(1346f, 1400f, p.Y);
            // Negative within a slanted slot 7 high that starts 78 from the middle. Taking the
            // minimum with it below cuts the slot out of the strip beside the opening.
            float notch = MathF.Max(MathF.Abs(p.Y - 1340f + (x - 90f) * 0.35f) - 3.5f, 78f - x);
            float front = MathF.Min(notch, MathF.Min(-inner, width + inner));
            return Lay(outer(p), 6f, p.Z > -20f ? front : 44f - _body.NeckDistance(Body.Mirror(p)));
        }, (Vector3 p, ref Brush brush) =>
        {
            brush.Color = garment.Cloth * 1.06f;
            brush.Line(-OpeningAt(garment, p) - 5f, 1.6f, garment.HasTrim && garment.Trim != garment.Cloth ? garment.Trim : garment.Cloth * 0.7f, 0.85f);
        }, Range(200f, 1118f, 1510f));

    private void AddLoweredHood(Garment garment, Func<Vector3, float> outer) =>
        Add(Layer.Body, "hood", Part.Top, p =>
        {
            if (p.Y < 1290f)
            {
                return 1310f - p.Y;
            }

            Vector3 q = Body.Mirror(p);
            // A thick roll around the neck that hangs in the back.
            float hang = Solid.Smooth(30f, -90f, p.Z);
            // A tilted ring of radius 76 around an axis 26 behind the middle: its centre line is
            // at about 1472 at the back and 1408 in front.
            var ring = new Vector2(MathF.Sqrt(p.X * p.X + (p.Z + 26f) * (p.Z + 26f)) - 76f, p.Y - (1440f - 0.42f * (p.Z + 26f)));
            float roll = ring.Length() - (17f + 13f * hang);
            float bag = Solid.Ellipsoid(q, new Vector3(0f, 1395f, -118f), new Vector3(92f, 72f, 34f));
            float d = Solid.Join(roll, bag, 24f);
            // Parts the roll in front by 10 to each side, and wider above 1420: at 1460 it is 22.
            return p.Z > 0f ? Solid.Common(d, 10f - q.X + MathF.Max(0f, p.Y - 1420f) * 0.3f, 8f) : d;
        }, (Vector3 p, ref Brush brush) =>
        {
            brush.Color = garment.Cloth;
            // The roll's centre line is 76 from the axis, so the lining's colour begins 10 inside
            // it, on the side facing the neck.
            float inside = MathF.Sqrt(p.X * p.X + (p.Z + 26f) * (p.Z + 26f)) - 66f;
            brush.Fill(inside, garment.HasTrim ? garment.Trim : garment.Cloth * 0.7f);
        }, Range(180f, 1290f, 1520f));
}
