/*
 * Makes what a figure wears below the waist: for each garment a distance function, negative
 * inside, and a painter that colours a point, both handed to Add. Legs and feet are described for
 * one side and reached through Body.Mirror. Trousers and skirts both set _bottom and
 * _bareLegBelow, so the one added last decides. AddSkirt also leaves its outline in _skirt,
 * _skirtCloth and SkirtHem, and SkirtAt reads the first of these.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

// Trousers, skirts and shoes.
internal sealed partial class Tailor
{
    /// <summary>
    /// SkirtAt prefers this to _panel. One of the two has to be set before it is asked, or it fails
    /// on null.
    /// </summary>
    private Sections? _skirt;
    private Sections? _panel;
    private Func<Vector3, float>? _skirtCloth;

    /// <summary>Half-width, half-depth and offset of what hangs from the waist.</summary>
    public (float Width, float Depth, float Offset) SkirtAt(float height) => (_skirt ?? _panel)![height];

    /// <summary>
    /// Height of the lower edge. For shorts "sport" wins over "long". Only hems below 60, here the
    /// 34, are raised in front by AddTrousers.
    /// </summary>
    private static float LegHemOf(Garment garment) =>
        garment.Name != "shorts" ? garment.Is("rolled") ? 150f : 34f
        : garment.Is("sport") ? 690f
        : garment.Is("long") ? 470f
        : 560f;

    private void AddTrousers(Garment garment)
    {
        float hem = LegHemOf(garment);
        float width = garment.Is("slim") ? -3f : garment.Is("wide") ? 10f : garment.Name is "cargo" ? 6f : garment.Name == "shorts" ? 5f : 0f;
        bool tucked = _person.Wear.Exists(g => g.Is("tucked"));
        _bottom = p =>
        {
            Vector3 q = Body.Mirror(p);
            // Wide legs widen towards the foot.
            float below = 15f + width + (width > 0f ? width * Solid.Smooth(450f, 60f, p.Y) * 1.2f : 0f);
            // Smooth runs downwards here, from 0 at height 450 to 1 at 60. So below is 25 at the
            // knee and 37 at the foot for wide legs, and 12 throughout for slim ones.
            float legs = _body.LegDistance(q, 12f + width * 0.6f, below);
            if (p.Y > 780f)
            {
                // The legs end at 1000 and the hips at 1022, so the waistband comes from the trunk
                // alone. Something tucked in gets 7 more room.
                float hips = Solid.Common(_body.TrunkDistance(q) - (tucked ? 17f : 10f), p.Y - 1022f, 3f);
                legs = Solid.Join(hips, Solid.Common(legs, p.Y - 1000f, 4f), 35f);
            }

            // The hem stands on the shoe, higher in front.
            return Solid.Common(legs, hem + (hem < 60f ? MathF.Max(0f, p.Z) * 0.35f : 0f) - p.Y, 3f);
        };
        _bareLegBelow = hem;
        Add(Layer.Body, garment.Name, Part.Bottom, _bottom, (Vector3 p, ref Brush brush) => PaintTrousers(garment, p, hem, ref brush), Range(330f, hem - 4f, 1030f));
        if (garment.Name == "cargo")
        {
            Add(Layer.Body, "cargo pockets", Part.Bottom, p =>
            {
                Vector3 q = Body.Mirror(p);
                // Cheap answer away from the pocket, whose block spans 112 to 232 in X and 548 to
                // 692 in Y. At 20 or more it stays clearly outside.
                if (q.X < 100f || MathF.Abs(q.Y - 620f) > 90f)
                {
                    return 20f + MathF.Max(100f - q.X, MathF.Abs(q.Y - 620f) - 90f);
                }

                // The pocket stands 11 out from the trousers. _bottom is read when this runs, so
                // it must still hold the trousers then.
                return Solid.Common(_bottom(p) - 11f, Solid.Block(q, new Vector3(172f, 620f, -4f), new Vector3(60f, 72f, 62f), 14f), 4f);
            }, (Vector3 p, ref Brush brush) =>
            {
                brush.Color = garment.Cloth;
                brush.Line(p.Y - 662f, 2.2f, garment.Cloth * 0.62f, 0.9f);
                brush.Fill(Vector2.Distance(new Vector2(p.Z, p.Y), new Vector2(-4f, 650f)) - 5f, garment.Cloth * 0.6f);
            }, Range(330f, 520f, 720f));
        }
    }

    private void AddSkirt(Garment garment)
    {
        float hem = garment.Name switch { "skirt" => 560f, "sarong" => 95f, _ => 75f };
        float flare = garment.Name switch { "skirt" => 66f, "sarong" => 18f, _ => 62f };
        bool tucked = _person.Wear.Exists(g => g.Is("tucked"));
        (float waistWidth, float waistDepth, float waistOffset) = _body.TrunkAt(1015f);
        (float hipWidth, float hipDepth, float hipOffset) = _body.TrunkAt(925f);
        // Thighs can be wider apart than the hips.
        hipWidth = MathF.Max(hipWidth, Body.Hip.X + 78f * (1f + 0.22f * _body.Heavy));
        float more = tucked ? 19f : 12f;
        float legs = 10f * (1f + _body.Heavy);
        float hipHeight = 900f;
        // Heights rise from hem to waist, which needs a hem below 900. For "skirt" they are 560,
        // 747, 900, 960 and 1022, with the flare at full, about half and then none.
        _skirt = new Sections(
        [
            new(hem, hipWidth + legs + flare, hipDepth + legs + flare * 0.9f, hipOffset),
            new(hem + (hipHeight - hem) * 0.55f, hipWidth + legs * 1.6f + flare * 0.52f, hipDepth + legs + flare * 0.45f, hipOffset),
            new(hipHeight, hipWidth + legs + 16f, hipDepth + 18f, hipOffset),
            new(960f, MathF.Max(hipWidth, _body.TrunkAt(960f).Width) + 15f, _body.TrunkAt(960f).Depth + 15f, _body.TrunkAt(960f).Offset),
            new(1022f, waistWidth + more, waistDepth + more, waistOffset),
        ]);
        SkirtHem = hem;
        float low = hem;
        // The functions below capture this local, so they keep this outline even if _skirt is set
        // again.
        Sections profile = _skirt;
        Func<Vector3, float> solid = p =>
        {
            float d = profile.Distance(p.X, p.Z, Math.Clamp(p.Y, low, 1022f));
            // Gathered cloth falls in soft folds that deepen towards the hem.
            float angle = MathF.Atan2(p.X, p.Z);
            float depth = (garment.Name == "sarong" ? 2f : 5f) * Solid.Smooth(920f, low, p.Y);
            // A whole number of folds, 14 or 9, lets the wave close where the angle jumps from π
            // to -π.
            d += depth * MathF.Sin(angle * (garment.Name == "skirt" ? 14f : 9f));
            // Hollow below, so that feet come out of a skirt and not out of a block.
            float hollow = MathF.Max(d + 16f, p.Y - low - 70f);
            // Up to 70 above the hem, whatever lies deeper than 16 is taken out, which leaves a
            // wall. Higher up the skirt stays solid.
            return Solid.Cut(Solid.Common(Solid.Common(d, low - p.Y, 3f), p.Y - 1022f, 3f), hollow, 3f);
        };

        Add(Layer.Skirt, garment.Name, Part.Bottom, solid, (Vector3 p, ref Brush brush) => PaintSkirt(garment, p, low, ref brush), Range(330f, hem - 6f, 1030f));

        // The outline without folds or hollow. Below the hem it goes straight on down, as the
        // height is clamped.
        _skirtCloth = p => MathF.Max(profile.Distance(p.X, p.Z, Math.Clamp(p.Y, low, 1022f)), p.Y - 1022f);

        // The trunk below the shirt, and shorts under short skirts.
        bool isShort = hem > 300f;
        // Under a short skirt the legs end at 640, above the hollow that reaches up to 630, so
        // that edge is hidden in the solid part.
        _bottom = p =>
        {
            Vector3 q = Body.Mirror(p);
            float hips = Solid.Common(_body.TrunkDistance(q) - 3f, p.Y - 1015f, 3f);
            return Solid.Common(Solid.Join(hips, _body.LegDistance(q, 2f, 3f), 20f), (isShort ? 640f : 34f) - p.Y, 3f);
        };
        _bareLegBelow = isShort ? 640f : 34f;
        Color under = garment.Cloth * (isShort ? 0.8f : 0.85f);
        Add(Layer.Body, "under the skirt", Part.Bottom, _bottom, (Vector3 p, ref Brush brush) => brush.Color = under, Range(330f, isShort ? 636f : 30f, 1030f), rank: 0);
    }

    /// <summary>
    /// Takes a mirrored point. X and Z are measured from the ankle, while Y stays the height above
    /// the ground.
    /// </summary>
    private static float FootDistance(Vector3 right)
    {
        Vector3 q = right - new Vector3(Body.Ankle.X, 0f, Body.Ankle.Z);
        float heel = Solid.Ellipsoid(q, new Vector3(0f, 42f, -22f), new Vector3(30f, 42f, 42f));
        float ball = Solid.Ellipsoid(q, new Vector3(2f, 30f, 86f), new Vector3(40f, 22f, 56f));
        float d = Solid.Join(heel, ball, 60f);
        for (int i = 0; i < 5; i++)
        {
            // The big toe lies inside.
            float r = i == 0 ? 11f : 8.5f - i * 0.5f;
            d = Solid.Join(d, Solid.Bar(q, new Vector3(-26f + i * 14.5f, 22f, 118f - i * 4f), new Vector3(-27f + i * 14f, 19f, 150f - i * i * 2.6f), r, r), 4f);
        }

        // Flattens the foot at 12. The sandal's sole reaches up to 15, so the two overlap by 3.
        return Solid.Common(d, 12f - right.Y, 4f);
    }

    private static float ShoeDistance(Vector3 right, float grown, float top, float shaft)
    {
        Vector3 q = right - new Vector3(Body.Ankle.X, 0f, Body.Ankle.Z);
        float heel = Solid.Ellipsoid(q, new Vector3(0f, 46f, -28f), new Vector3(39f, 50f, 56f) + new Vector3(grown));
        float toe = Solid.Ellipsoid(q, new Vector3(3f, 36f, 92f), new Vector3(43f, 34f, 78f) + new Vector3(grown));
        float d = Solid.Join(heel, toe, 55f);
        // Only "high" at 150 and "boots" at 178 get a shaft; the others, at 84 and 94, are just
        // cut off at top.
        if (top > 95f)
        {
            d = Solid.Join(d, Solid.Bar(q, new Vector3(0f, 60f, -8f), new Vector3(0f, top, 0f), shaft, shaft + 2f), 22f);
        }

        return Solid.Common(Solid.Common(d, right.Y - top, 4f), -right.Y, 3f);
    }

    private void AddShoes(Garment garment)
    {
        if (garment.Name == "sandals")
        {
            Add(Layer.Body, "sandals", Part.Shoes, p =>
            {
                Vector3 q = Body.Mirror(p);
                // Seen from above: a circle under the heel, joined to an oval under the ball.
                // Scaling Z by 0.72 makes the oval about 68 long to each side, but 49 wide.
                float outline = Solid.Join(
                    Vector2.Distance(new Vector2(q.X, q.Z), new Vector2(Body.Ankle.X, -40f)) - 38f,
                    Vector2.Distance(new Vector2(q.X, q.Z * 0.72f), new Vector2(Body.Ankle.X + 2f, 60f * 0.72f)) - 49f, 40f);
                float sole = Solid.Common(Solid.Common(outline, p.Y - 15f, 4f), -p.Y, 3f);
                float strap = Solid.Common(FootDistance(q) - 6f, MathF.Abs(p.Z - 62f - p.Y * 0.3f) - 19f, 3f);
                return MathF.Min(sole, strap);
            }, (Vector3 p, ref Brush brush) =>
            {
                brush.Color = p.Y < 14f ? garment.Cloth * 0.72f : garment.Cloth;
                brush.Line(MathF.Abs(p.Z - 62f - p.Y * 0.3f) - 13f, 1.6f, garment.Cloth * 0.62f, 0.8f);
            }, Range(170f, -6f, 90f));
            return;
        }

        float top = garment.Name switch { "high" => 150f, "boots" => 178f, "loafers" => 84f, _ => 94f };
        float grown = garment.Name switch { "boots" => 4f, "loafers" => -4f, _ => 0f };
        // Trousers go into boots, but over high sneakers.
        float shaft = (garment.Name == "boots" ? 57f : 39f) + 13f * _body.Heavy;
        // Goes to the shape and to PaintShoe alike, so the painted sole can end where the ledge of
        // 3.5 does.
        float soleHeight = garment.Name switch { "loafers" => 14f, "boots" => 24f, _ => 26f };
        Add(Layer.Body, garment.Name, Part.Shoes, p =>
        {
            Vector3 q = Body.Mirror(p);
            float d = ShoeDistance(q, grown, top, shaft);
            // The sole stands out a little.
            return MathF.Min(d, Solid.Common(ShoeDistance(q, grown + 3.5f, top, shaft), p.Y - soleHeight, 2f));
        }, (Vector3 p, ref Brush brush) => PaintShoe(garment, Body.Mirror(p), soleHeight, top, ref brush), Range(190f, -6f, top + 6f));
    }
}
