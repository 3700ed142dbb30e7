/*
 * Computes the look of one point of a face seen from the front. Paint takes a place in the head's
 * front view and passes the brush by reference through skin, nose, mouth, beard, eye, brow and
 * marks, so later layers lie over earlier ones. The shapes are distances, negative inside: Max
 * cuts one shape with another and Min joins them. Paired features use the absolute value of x, so
 * one formula serves both sides, while light, scar and freckles keep the signed x. The sliders are
 * read once in the constructor, and the painting methods change nothing but the brush.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// A face as it is drawn: eyes, brows, nose, mouth and what life left on it, on the average head seen from the front
/// (x to his left cheek's side as in the head's space, y above the chin).
/// </summary>
internal sealed class FacePicture
{
    private static readonly Color s_white = Color.Parse("F4EEE8");
    private static readonly Color s_teeth = Color.Parse("F6F0E6");

    private readonly Face _face;
    private readonly Color _skin;
    private readonly Color _line;
    private readonly Color _brows;
    private readonly Color _lash;
    private readonly bool _woman;
    private readonly int _age;
    private readonly float _gap;
    private readonly float _width;
    private readonly float _height;
    private readonly float _archSlider;
    private readonly float _boneSlider;
    private readonly float _cheekSlider;
    private readonly float _blushSlider;
    private readonly float _browSlider;
    private readonly float _browangleSlider;
    private readonly float _browupSlider;
    private readonly float _foldSlider;
    private readonly float _frecklesSlider;
    private readonly float _goateeSlider;
    private readonly float _lashSlider;
    private readonly float _lipsSlider;
    private readonly float _lipstickSlider;
    private readonly float _moleSlider;
    private readonly float _moustacheSlider;
    private readonly float _mouthSlider;
    private readonly float _noseSlider;
    private readonly float _plasterSlider;
    private readonly float _scarSlider;
    private readonly float _stubbleSlider;
    private readonly float _tiltSlider;
    private readonly float _tipSlider;
    private readonly float _upSlider;

    public FacePicture(Face face, Color skin, Color hair, bool woman, int age)
    {
        (_face, _skin, _woman, _age) = (face, skin, woman, age);
        // Squaring the skin's channels darkens a dark skin's lines more than a light one's: red
        // 0.9 gives 0.34, red 0.5 gives 0.105. Red keeps the largest factor, so the lines stay
        // warm.
        _line = new Color(skin.R * skin.R * 0.42f, skin.G * skin.G * 0.30f, skin.B * skin.B * 0.30f);
        _brows = face.Brows ?? Color.Lerp(hair, _line, 0.25f);
        _lash = new Color(0.11f, 0.075f, 0.085f);
        // Distance of each eye's middle from the face's middle line. Eyes and brows both measure
        // from it, so they move together.
        _gap = 32f + 2f * face["gap"];
        // Age narrows the eye from 40 on, down to 0.88 of its height at 72. The width takes half
        // of that loss, so it ends at 0.94.
        float old = 1f - 0.12f * Solid.Smooth(40f, 72f, age);
        // No wider than what a blink changes.
        _width = MathF.Min(18.8f * (1f + 0.11f * face["eyes"]) * (old * 0.5f + 0.5f), (57f - _gap) / 1.22f);
        // The height takes the whole loss of age. It is the unit for the lids, the iris and the
        // fold, so a change here moves them all.
        _height = (woman ? 14.2f : 12.3f) * (1f + 0.20f * face["eyes"]) * old;
        _archSlider = face["arch"];
        _boneSlider = face["bone"];
        _cheekSlider = face["cheek"];
        _blushSlider = face["blush"];
        _browSlider = face["brow"];
        _browangleSlider = face["browangle"];
        _browupSlider = face["browup"];
        _foldSlider = face["fold"];
        _frecklesSlider = face["freckles"];
        _goateeSlider = face["goatee"];
        _lashSlider = face["lash"];
        _lipsSlider = face["lips"];
        _lipstickSlider = face["lipstick"];
        _moleSlider = face["mole"];
        _moustacheSlider = face["moustache"];
        _mouthSlider = face["mouth"];
        _noseSlider = face["nose"];
        _plasterSlider = face["plaster"];
        _scarSlider = face["scar"];
        _stubbleSlider = face["stubble"];
        _tiltSlider = face["tilt"];
        _tipSlider = face["tip"];
        _upSlider = face["up"];
    }

    public void Paint(float x, float y, in Expression look, ref Brush brush)
    {
        // The order carries meaning: the moustache has to cover the upper lip, and the plaster has
        // to cover the nose and its lit bridge.
        PaintSkin(x, y, ref brush);
        PaintNose(x, y, ref brush);
        PaintMouth(x, y, look, ref brush);
        PaintBeard(x, y, ref brush);
        PaintEye(x, y, look, ref brush);
        PaintBrow(x, y, look, ref brush);
        PaintMarks(x, y, ref brush);
    }

    private void PaintSkin(float x, float y, ref Brush brush)
    {
        float ax = MathF.Abs(x);
        Color warm = new(MathF.Min(1f, _skin.R * 1.04f), _skin.G * 0.74f, _skin.B * 0.70f);
        float blush = (_woman ? 0.24f : 0.14f) + 0.45f * _blushSlider;
        // Stretching y by 1.15 in both points makes the patch a little wider than high. The
        // subtracted 10 sets the radius at which the distance is zero.
        brush.Haze(Vector2.Distance(new Vector2(ax, y * 1.15f), new Vector2(44f, 79f * 1.15f)) - 10f, 14f, warm, blush);
        // Light lies on the cheekbones and the chin, and the cheek turns away below them.
        Color shade = new(_skin.R * 0.80f, _skin.G * 0.63f, _skin.B * 0.62f), light = Color.Lerp(_skin, new Color(1f, 0.92f, 0.80f), 0.5f);
        // The term in ax slants the light: its long axis climbs by 0.6 / 1.7, about 0.35, for each
        // step outwards. The 28 makes up for that slant at ax 47, so the middle still lies at a
        // height of 93.
        brush.Haze(Vector2.Distance(new Vector2(ax, y * 1.7f - ax * 0.6f), new Vector2(47f, 93f * 1.7f - 28f)) - 6f, 11f, light, 0.30f);
        // Strong bones deepen the hollow and full cheeks fill it. Bone 1 with cheek 0 gives 0.40,
        // cheek 1 with bone 0 gives 0.18, and the clamp keeps the strength between 0.14 and 0.40.
        float hollow = 0.27f + 0.13f * Math.Clamp(_boneSlider - 0.7f * _cheekSlider, -1f, 1f);
        brush.Haze(Solid.Bar(new Vector3(ax, y, 0f), new Vector3(70f, 74f, 0f), new Vector3(46f, 42f, 0f), 5f, 2f), 14f, shade, hollow);
        brush.Haze((new Vector2(x, (y - 17f) * 1.25f).Length() - 7f), 8f, light, 0.26f);
        // A little red at the nose and ears, a cooler shade under the lower lip and at the temples.
        brush.Haze(Vector2.Distance(new Vector2(x, y), new Vector2(0f, 82f)) - 6f, 9f, warm, 0.22f);
        brush.Haze(MathF.Max(MathF.Abs(y - 31.5f) - 2.2f, ax - 9f), 3.5f, new Color(_skin.R * 0.76f, _skin.G * 0.56f, _skin.B * 0.53f), 0.62f);
    }

    private void PaintNose(float x, float y, ref Brush brush)
    {
        float ax = MathF.Abs(x);
        float wide = (_woman ? 0.88f : 1f) * (1f + 0.28f * _noseSlider);
        // The height from which nostrils, wings and the shadow of the tip are hung. The up slider
        // raises it and the tip slider lowers it: up 1 gives 74, tip 1 gives 69.5.
        float low = 72f + 2f * _upSlider - 2.5f * _tipSlider;
        brush.Stroke(new Vector2(ax, y), new Vector2(2.4f * wide, low - 0.5f), new Vector2(9.6f * wide, low + 1.4f), 2.4f, _line, 0.8f, 0.8f);
        // The tip's own small shadow gives the nose a shape from the front.
        float under = MathF.Max(MathF.Abs(y - low + 2.6f) - 3.2f, ax - (7.5f * wide + 0.8f * (y - low)));
        // A wedge from 0.6 above low to 5.8 below it. For a man with the nose slider at 0 its half
        // width shrinks on the way down from about 8 to 2.9.
        brush.Fill(under, new Color(_skin.R * 0.80f, _skin.G * 0.60f, _skin.B * 0.57f), 0.6f);
        // One side of the bridge is lit and the other shaded, by the same sun as the eyes.
        float bridge = 4.2f + 4.5f * Solid.Smooth(118f, 84f, y) * wide, along = MathF.Abs(y - 104f) - 12f;
        // Here x keeps its sign, so the shade falls on one side alone. With ax it would appear on
        // both and the light would have no direction.
        brush.Haze(MathF.Max(along, MathF.Abs(x + bridge) - 2.2f), 4f, new Color(_skin.R * 0.80f, _skin.G * 0.62f, _skin.B * 0.60f), 0.5f);
        brush.Haze(MathF.Max(along + 1f, MathF.Abs(x - 1.2f) - 1.6f), 3f, Color.Lerp(_skin, new Color(1f, 0.93f, 0.82f), 0.55f), 0.4f);
        // The wing and the bridge are solid. Lines on their steep sides would be smudges for whoever looks at them from there: a breath of shade is enough.
        brush.Haze(Vector2.Distance(new Vector2(ax, y), new Vector2(12.5f * wide, low + 5f)) - 2f, 4f, _line, 0.13f);
    }

    private void PaintMouth(float x, float y, in Expression look, ref Brush brush)
    {
        // Half the mouth's width before the expression changes it. The limits below and the cheek
        // fold use it instead of half, so they stay put when the face smiles or speaks.
        float calm = (_woman ? 22.5f : 25f) * (1f + 0.13f * _mouthSlider);
        // An open mouth whose corners hang is an O.
        float pursed = look.Teeth ? 0f : MathF.Max(0f, look.Open) * MathF.Max(0f, -look.Smile);
        // Nor wider than the mouth's own part of the picture, or its corners would stay behind as specks when it changes.
        const float Widest = 31.6f;
        // A woman's mouth with sliders at 0 is 21.4 at rest and 27 at smile 1. With teeth as well
        // it would be 32.4, and is held at 31.6. Open 1 with smile -1 and no teeth purses it to
        // 6.8.
        float half = MathF.Min(Widest, calm * (0.95f + 0.25f * MathF.Max(0f, look.Smile)) * (look.Teeth ? 1.2f : 1f - 0.16f * look.Open * (1f - Math.Clamp(look.Smile, 0f, 1f))) * (1f - 0.62f * pursed));
        float lips = 1f + 0.45f * _lipsSlider;
        // Place across the mouth in units of its half width: 0 in the middle, 1 and -1 at the
        // corners. Curves written in t stretch with the mouth.
        float t = x / half;
        float ax = MathF.Abs(t);
        if (MathF.Abs(x) > 1.5f * calm || y < 10f || y > 68f)
        {
            return;
        }

        // A pursed mouth keeps as little as a fifth of the droop, so the O stays round instead of
        // hanging at its ends.
        float corner = 9f * look.Smile * (1f - MathF.Min(0.8f, 1.5f * pursed));
        // Taking 0.35 from the square lets a smile bend the line about its own height: at smile 1
        // the middle sinks by 3.15 and the corners rise by 5.85. The last two terms press a dip
        // into the middle and a small swell on either side of it. Skew tilts the whole line.
        float line = 46.5f + 4.2f * look.Skew * Math.Clamp(t, -1f, 1f) + corner * (MathF.Min(ax, 1.1f) * MathF.Min(ax, 1.1f) - 0.35f) - 1.2f * MathF.Exp(-t * t * 22f) + 0.6f * MathF.Exp(-(ax - 0.34f) * (ax - 0.34f) * 26f);
        float round = MathF.Sqrt(MathF.Max(0f, 1f - ax * ax));
        float open = 15f * look.Open;
        // The lower lip does most of the opening. At Open 1 the upper edge rises by 3.75 in the
        // middle and the lower one falls by 14.25; round is 0 at the corners, so there the two
        // edges meet.
        float upperEdge = line + open * 0.25f * round;
        float lowerEdge = line - open * 0.95f * round;

        Color red = _woman ? new Color(0.80f, 0.34f, 0.34f) : new Color(0.62f, 0.30f, 0.28f);
        Color lip = Color.Lerp(new Color(_skin.R * 0.84f, _skin.G * 0.59f, _skin.B * 0.57f), red, _woman ? 0.25f : 0.10f);
        float tint = _woman ? 0.76f : 0.66f;
        if (_lipstickSlider > 0f)
        {
            lip = Color.Lerp(lip, new Color(0.78f, 0.16f, 0.22f), _lipstickSlider);
            // The larger strength wins, so a faint lipstick does not make the lips paler: at 0.5
            // it would give 0.475, and a woman's 0.76 stays.
            tint = MathF.Max(tint, 0.95f * _lipstickSlider);
        }

        // Upper lip with its bow, lower lip fuller.
        float bow = (4.6f - 1.4f * MathF.Exp(-t * t * 40f) + 0.9f * MathF.Exp(-(ax - 0.26f) * (ax - 0.26f) * 30f)) * lips;
        // Each lip lies between its outer outline and the edge of the opening. The inner MathF.Max
        // keeps the base of the power from going negative beyond the corners, where a fractional
        // exponent would give NaN.
        float upperLip = MathF.Max(y - upperEdge - bow * MathF.Pow(MathF.Max(0f, 1f - ax), 0.75f), upperEdge - y);
        float lowerLip = MathF.Max(lowerEdge - y - 6.4f * lips * MathF.Pow(MathF.Max(0f, 1f - ax * ax), 0.8f), y - lowerEdge);
        if (ax < 1f)
        {
            // The upper lip lies in its own shade, the lower one catches light.
            brush.Haze(upperLip, 0.7f, lip * 0.88f, tint);
            brush.Haze(lowerLip, 0.9f, lip, tint * 0.9f);
            brush.Haze(Vector2.Distance(new Vector2(x * 0.42f, y), new Vector2(1.2f, lowerEdge - 3f * lips)) - 1.2f, 1.8f, Color.White, 0.22f + 0.25f * _lipstickSlider);
        }

        if (open > 0.5f && ax < 1f)
        {
            float inside = MathF.Max(y - upperEdge, lowerEdge - y);
            brush.Fill(inside, new Color(0.30f, 0.08f, 0.10f));
            // The tongue hangs from the lower lip's height, so it sinks as the mouth opens, and it
            // is cut by the opening. Scaling x by 0.7 makes it wider than high.
            brush.Fill(MathF.Max(inside, Vector2.Distance(new Vector2(x * 0.7f, y), new Vector2(0f, 46.5f - open * 0.95f - 3f)) - 7f), new Color(0.80f, 0.36f, 0.36f));
            if (look.Teeth)
            {
                // The teeth stop at 0.86 of the half width. Multiplying by half turns that share
                // back into a distance in the picture's measure, which can be compared with
                // inside.
                brush.Fill(MathF.Max(inside + 0.6f, (ax - 0.86f) * half), s_teeth);
                brush.Line(MathF.Max(MathF.Abs(y - (upperEdge + lowerEdge) * 0.5f), (ax - 0.86f) * half), 1f, _line, 0.7f);
            }
            else if (open > 5f && pursed < 0.2f)
            {
                // The upper row is an arc in the lip's shade that ends before the corners: a bar from one to the other looks like a fault.
                float row = ax / (0.62f + 0.2f * MathF.Max(0f, look.Smile));
                // Beyond row 1 the root is 0 and the arc would run on as a thin band along the
                // upper lip, so its strength is set to 0 there.
                brush.Haze(MathF.Max(inside + 0.5f, upperEdge - open * 0.46f * MathF.Sqrt(MathF.Max(0f, 1f - row * row)) - y), 0.7f, Color.Lerp(s_teeth, lip, 0.12f), row < 1f ? 1f : 0f);
            }
        }

        Color dark = new(_line.R * 0.75f, _line.G * 0.65f, _line.B * 0.7f);
        float thick = 1.7f + 2f * MathF.Sqrt(MathF.Max(0f, 1f - ax * ax));
        if (ax < 1.04f)
        {
            // This line is drawn for a closed mouth too. The lower one needs an opening, for
            // otherwise both would lie on the same place.
            brush.Fill(MathF.Abs(y - upperEdge) - thick * 0.5f, dark, 0.92f);
            if (open > 0.5f)
            {
                brush.Fill(MathF.Abs(y - lowerEdge) - 0.5f, dark, 0.7f);
            }
        }

        // The corner digs in where he smiles, and a cheek fold answers.
        const float Furthest = 32.8f;
        // The mark is full while its place stays below 30.8 and gone at 32.8. A mouth with half at
        // 27 keeps it, one at the limit of 31.6 loses it. The 0.25 leaves a trace at rest.
        float dimple = MathF.Max(0.25f, look.Smile) * Solid.Smooth(Furthest, Furthest - 2f, half * 1.02f + 1.9f);
        // The 0.65 is what the mouth line's square less 0.35 gives at t = 1, so the corner follows
        // the line; change both together. Skew needs the sign of x because the place itself is
        // mirrored.
        var cornerAt = new Vector2(half * 1.02f, 46.5f + corner * 0.65f + 4.2f * look.Skew * MathF.Sign(x));
        brush.Stroke(new Vector2(MathF.Abs(x), y), cornerAt + new Vector2(0.5f, 2.6f), cornerAt + new Vector2(1.2f, -2.8f), 1.5f, _line, 0.55f * dimple, -0.8f);
        if (_age > 28)
        {
            float fold = Solid.Smooth(28f, 58f, _age) * 0.5f + 0.12f;
            brush.Stroke(new Vector2(MathF.Abs(x), y), new Vector2(17f, 76f), new Vector2(calm + 6f, 48f), 1.9f, _line, fold, -2.5f);
        }
    }

    private void PaintBeard(float x, float y, ref Brush brush)
    {
        float ax = MathF.Abs(x);
        if (_stubbleSlider > 0f && y < 78f)
        {
            // The beard's upper border climbs outwards, from 30 at the middle to 54.8 at ax 40.
            float cheek = y - (30f + ax * 0.62f);
            float lip = MathF.Max(MathF.Abs(y - 60f) - 7f, ax - 26f);
            // Keeps the mouth free of stubble: 1 at a height of 44, falling to 0 at 13 above or
            // below and, since x is scaled by 0.6, about 21.7 to the sides.
            float free = MathF.Max(0f, 1f - Vector2.Distance(new Vector2(x * 0.6f, y), new Vector2(0f, 44f)) / 13f);
            brush.Haze(MathF.Min(cheek, lip), 15f, _brows, 0.32f * _stubbleSlider * (1f - free) * Solid.Smooth(62f, 42f, ax));
        }

        if (_moustacheSlider > 0f)
        {
            float fall = 62f - ax * ax * 0.012f;
            // Two halves that taper outwards and are cut at 27, with a gap of 2.4 at the middle
            // from the last term. The sine in the next step frays their edge, and being fed the
            // signed x it frays the two sides differently.
            float shape = MathF.Max(MathF.Max(MathF.Abs(y - fall) - 4.4f * MathF.Pow(MathF.Max(0f, 1f - ax / 29f), 0.5f), ax - 27f), 1.2f - ax);
            brush.Fill(shape + 0.7f * MathF.Sin(x * 2.1f + y), _brows, 0.92f * _moustacheSlider);
        }

        if (_goateeSlider > 0f)
        {
            // Round on the chin, with a small tuft below the lip; single hairs make its edge.
            float chin = (new Vector2(x / 13.5f, (y - 10f) / 14f).Length() - 1f) * 13f;
            float tuft = MathF.Max(ax - 3.4f, MathF.Abs(y - 28f) - 6f);
            float hairs = 1.5f * MathF.Sin(x * 1.7f + y * 0.25f);
            // The same waves shift both outlines, weaker on the tuft, which is too narrow for the
            // full 1.5.
            brush.Haze(chin + hairs, 2.4f, _brows, 0.85f * _goateeSlider);
            brush.Haze(tuft + hairs * 0.4f, 1.4f, _brows, 0.75f * _goateeSlider);
        }
    }

    private void PaintEye(float x, float y, in Expression look, ref Brush brush)
    {
        float side = x < 0f ? -1f : 1f;
        // From here u is 0 in the eye's middle, negative towards the nose and positive towards the
        // temple, on both sides of the face. That makes inner and outer corners the same for both
        // eyes.
        float u = MathF.Abs(x) - _gap;
        float tilt = 2.6f * _tiltSlider + (_woman ? 0.8f : 0.3f);
        // Height above the eye's axis. The axis climbs outwards and at the outer corner has risen
        // by tilt, 3.4 for a woman with the slider at 1.
        float v = y - 111.5f - tilt * u / _width;
        if (MathF.Abs(u) > _width * 1.75f || MathF.Abs(v) > 27f)
        {
            return;
        }

        (u, v) = Enlarged(u, v);

        float t = u / _width;
        float at = MathF.Min(MathF.Abs(t), 1f);
        // The lid's highest point lies inward, the lower lid's outward.
        float upperShape = MathF.Pow(MathF.Max(0f, 1f - MathF.Pow(MathF.Abs((t + 0.10f) / (t + 0.10f > 0f ? 1.10f : 0.90f)), 2.3f)), 0.72f);
        // The divisor changes at the curve's extreme so that the curve still ends at both corners:
        // 0.84 / 0.84 at t = 1 and -1.16 / 1.16 at t = -1 both give 0. The upper lid does the same
        // around -0.10.
        float lowerShape = MathF.Pow(MathF.Max(0f, 1f - MathF.Pow(MathF.Abs((t - 0.16f) / (t - 0.16f > 0f ? 0.84f : 1.16f)), 2.2f)), 0.8f);
        float lid = Math.Clamp(look.Lid, 0f, 1.2f) * 0.94f;
        float smileLift = MathF.Max(0f, look.Smile) * 1.3f;
        float bottom = -_height * 0.66f * lowerShape + smileLift * lowerShape * MathF.Min(1f, lid);
        // Where the upper lid comes to rest when lid is 0. It lies below the axis, so the upper
        // lid travels most of the way in a blink.
        float closed = -_height * 0.40f * lowerShape;
        // The lid moves between closed and its full arc; above lid 1 it goes past the arc. Anger
        // then presses down its inner part, and negative anger its outer part. Multiplying by
        // upperShape keeps the corners in place.
        float top = closed + (_height * upperShape - closed) * lid - (4.5f * MathF.Max(0f, look.Anger) * Math.Clamp(0.25f - t, 0f, 1f) + 3f * MathF.Max(0f, -look.Anger) * Math.Clamp(0.2f + t, 0f, 1f)) * upperShape;
        // In a laugh cheeks push the lower lid up, until the eye is a bow.
        float laugh = MathF.Max(0f, look.Smile - 1.1f);
        bottom += 1.02f * _height * upperShape * laugh;
        bool inX = MathF.Abs(t) < 1f;
        // Beyond the corners the lid curves mean nothing, so the distance starts at 1 and grows,
        // and the place counts as outside.
        float slit = inX ? MathF.Max(v - top, bottom - v) : 1f + (MathF.Abs(t) - 1f) * _width;

        // The lid's soft shadow, then the eye itself.
        Color shade = new(_skin.R * 0.80f, _skin.G * 0.66f, _skin.B * 0.64f);
        brush.Haze(MathF.Sqrt(t * t * 0.9f + v * v / (_height * _height * 2.1f)) * 12f - 12f, 4f, shade, laugh > 0f ? 0.15f : 0.35f);
        // At lid 0 the two lid curves still lie 0.26 of the height apart, so it is this test that
        // shuts the eye. It passes once look.Lid exceeds about 0.128.
        if (lid > 0.12f && inX)
        {
            brush.Fill(slit, s_white);
            // Places between the lids are marked as eye. The lash and lid lines painted later have
            // to set them back to skin.
            brush.Stuff = slit < 0f ? Stuff.Eye : brush.Stuff;
            float iris = Vector2.Distance(new Vector2(u, v), new Vector2(0f, 0.6f));
            Color color = _face.Iris;
            float inside = slit;
            // The iris shrinks with a low eye: 11.3 for a man's height of 12.3, while a woman's
            // 14.2 reaches the limit of 11.6.
            float radius = MathF.Min(11.6f, _height * 0.92f);
            // Rim, iris and pupil are ever smaller discs laid over each other, so their order
            // matters. The cut with inside lets the lids cover them.
            brush.Fill(MathF.Max(inside, iris - radius), new Color(color.R * 0.38f, color.G * 0.34f, color.B * 0.36f));
            float glow = Solid.Smooth(4f, -8f, v);
            Color lit = Color.Lerp(color, new Color(MathF.Min(1f, color.R * 1.9f), MathF.Min(1f, color.G * 1.8f), MathF.Min(1f, color.B * 1.7f)), glow);
            brush.Fill(MathF.Max(inside, iris - radius * 0.84f), lit);
            brush.Fill(MathF.Max(inside, iris - radius * 0.44f), new Color(0.07f, 0.05f, 0.06f));
            brush.Haze(MathF.Max(inside, top - 3.2f - v), 1.2f, new Color(0.36f, 0.27f, 0.33f), 0.5f);
            // The same side in both eyes, for there is one sun.
            brush.Fill(MathF.Max(inside, Vector2.Distance(new Vector2(u * side, v), new Vector2(3f, 3.4f)) - 2.4f), Color.White);
            // A fainter second glint, opposite the first. Multiplying u by side undoes the
            // mirroring for both.
            brush.Fill(MathF.Max(inside, Vector2.Distance(new Vector2(u * side, v), new Vector2(-3.4f, -3.6f)) - 1.2f), Color.White, 0.55f);
            brush.Haze(MathF.Max(inside, Vector2.Distance(new Vector2(u, v), new Vector2(-_width, 0f)) - 2.6f), 1f, new Color(0.86f, 0.55f, 0.50f), 0.8f);
        }

        // Lashes: thin at the nose, thick outside.
        float swell = 1.1f + 1.9f * Solid.Smooth(-1f, 0.75f, t) + 1.6f * laugh;
        float lash = _woman ? 1.5f + 0.5f * _lashSlider : 1.15f;
        // The band sits a quarter of swell above the lid's edge, so it grows upwards more than
        // into the eye. Its thickness falls to 0 at the corners.
        float upper = MathF.Abs(v - top - swell * 0.25f) - swell * lash * 0.5f * (at < 1f ? MathF.Sqrt(MathF.Max(0f, 1f - at * at * at * at)) + 0.15f : 0f);
        if (t is > -1.0f and < 1.0f)
        {
            brush.Fill(upper, _lash);
            brush.Stuff = upper < 0f ? Stuff.Skin : brush.Stuff;
            float lower = MathF.Abs(v - bottom) - 0.45f;
            // With the eye shut this line takes the skin's colour, since the upper lashes already
            // draw the closed lid.
            brush.Fill(lower, lid > 0.12f ? _line : _skin, 0.55f * Solid.Smooth(-0.7f, 0.3f, t));
            // The lids' lines stay where they are when the eye moves.
            brush.Stuff = lower < 0.5f ? Stuff.Skin : brush.Stuff;
        }

        if (_woman || _lashSlider > 0f)
        {
            // Beyond this a blink changes nothing.
            const float Furthest = 58f;
            float lashes = 4f + 4f * _lashSlider;
            // The stroke at the outer corner points up on an open eye and down on a shut one, as
            // the lashes go with the lid.
            brush.Stroke(new Vector2(u, v), new Vector2(_width * 0.82f, lid < 0.12f ? -_height * 0.2f : _height * 0.22f), new Vector2(_width + lashes, (lid < 0.12f ? -_height * 0.35f : _height * 0.28f) + lashes * 0.5f), 2.4f, _lash, Solid.Smooth(Furthest, Furthest - 1.5f, MathF.Abs(x)), -0.6f);
        }

        // The fold above the lid tells people apart more than the eye does.
        int fold = (int)_foldSlider;
        if (fold > 0)
        {
            // Kind 1 lies higher and is thinner than the others. The slider was cut to a whole
            // number, so anything below 1 draws no fold.
            float gap = fold == 1 ? 4.4f : 2.5f;
            float raised = Math.Clamp(0.25f + 0.75f * lid, 0f, 1.1f);
            float y0 = _height * upperShape * raised + gap * (0.72f + 0.28f * t);
            if (t is > -0.86f and < 1.06f)
            {
                float thick = (fold == 1 ? 1.15f : 1.5f) * Solid.Smooth(-0.9f, -0.1f, t) * Solid.Smooth(1.1f, 0.7f, t);
                // A line thinner than a pixel is made fainter instead: thick 1.15 at a pixel of
                // 2.3 is painted at half its strength.
                brush.Fill(MathF.Abs(v - y0) - thick * 0.5f, _line, 0.62f * MathF.Min(1f, thick / brush.Pixel));
            }
        }

        if (_age > 38)
        {
            float old = Solid.Smooth(38f, 66f, _age);
            var p = new Vector2(u, v);
            for (int i = -1; i <= 1; i++)
            {
                brush.Stroke(p, new Vector2(_width + 4f, i * 2.5f), new Vector2(_width + 13f, i * 6.5f + 1f), 1.2f, _line, 0.42f * old);
            }

            brush.Stroke(p, new Vector2(-_width * 0.7f, -_height * 1.0f), new Vector2(_width * 0.8f, -_height * 0.95f), 1.5f, _line, 0.36f * old, -2.6f);
        }
    }

    /// <summary>Eyes are drawn larger than life, in their middle most; towards the brow and the nose the face keeps its measures.</summary>
    private static (float Across, float Up) Enlarged(float across, float up)
    {
        // Dividing the place enlarges what is drawn there. At 10 across and 0 up the share is
        // 0.26, below Whole, so the eye is read at 10 / 1.36 = 7.35. The growth fades until the
        // edge of the ellipse, where places stay as they are, so no seam shows.
        const float Wide = 1.36f, High = 1.66f, ReachAcross = 38f, ReachUp = 25f, Whole = 0.42f;
        float grown = 1f - Solid.Smooth(Whole, 1f, new Vector2(across / ReachAcross, up / ReachUp).Length());
        return (across * Maths.Lerp(1f, 1f / Wide, grown), up * Maths.Lerp(1f, 1f / High, grown));
    }

    private void PaintBrow(float x, float y, in Expression look, ref Brush brush)
    {
        float u = MathF.Abs(x) - _gap;
        if (u < -26f || u > 32f || y < 116f || y > 172f)
        {
            return;
        }

        // Another expression is painted only up to here: a brow that rose beyond would be torn in two.
        const float Highest = 37.8f, Arched = 0.6f;
        float thickest = (_woman ? 5.2f : 7.4f) * (1f + 0.38f * _browSlider);
        float angle = 2.2f * _browangleSlider, frown = MathF.Max(0f, look.Anger), grief = MathF.Max(0f, -look.Anger);
        float up = (_woman ? 1f : -0.6f) + 2.6f * _browupSlider + (look.Raise > 0f ? 8f : 3f) * look.Raise + 4f * look.Skew * MathF.Sign(x);
        // Lowers the whole brow so that the higher of its inner and middle points stays under the
        // limit. A man with sliders at 0 may rise by 7.5: Raise 1 asks for 7.4 and fits, but with
        // browup 1 it asks for 10 and is held.
        up = MathF.Min(up, Highest - Arched - thickest * 0.5f - MathF.Max(26f + 1.7f * _archSlider, 21f - angle + 7f * grief) - 2f * grief);
        Vector2 inner = new(-18f - 1.5f * frown, 21f + up - angle - 7.5f * frown + 7f * grief);
        Vector2 middle = new(2f, 26f + up + 1.7f * _archSlider - 2.5f * frown);
        Vector2 outer = new(23f, 20f + up + angle + frown - 3.5f * grief);
        float t = Math.Clamp((u - inner.X) / (outer.X - inner.X), 0f, 1f);
        // A curve through the three points.
        float share = (middle.X - inner.X) / (outer.X - inner.X);
        // Solves for the bend that takes the curve through middle at t = share. With sliders at 0
        // share is 20 / 41 and arch about 22. Inner stays left of middle and middle left of outer,
        // so the divisor is not 0.
        float arch = (middle.Y - inner.Y - (outer.Y - inner.Y) * share) / (share * (1f - share));
        float line = inner.Y + (outer.Y - inner.Y) * t + arch * t * (1f - t);
        // The brow starts at 0.72 of its thickness, is full from t 0.12 and runs out to 0.20 at
        // the temple.
        float thick = thickest * (t < 0.12f ? 0.72f + t * 2.3f : 1f - 0.80f * Solid.Smooth(0.42f, 1f, t));
        float beyond = MathF.Max(inner.X - u, u - outer.X);
        brush.Fill(MathF.Max(MathF.Abs(y - 111.5f - line) - thick * 0.5f, beyond), _brows, 0.94f);
        if (frown > 0.4f)
        {
            brush.Stroke(new Vector2(MathF.Abs(x), y), new Vector2(4.5f, 124f), new Vector2(5.5f, 138f), 1.6f, _line, 0.6f * frown, 0.8f);
        }
    }

    private void PaintMarks(float x, float y, ref Brush brush)
    {
        if (_age > 38 && y > 140f)
        {
            float old = 0.32f * Solid.Smooth(38f, 70f, _age);
            brush.Stroke(new Vector2(x, y), new Vector2(-30f, 153f), new Vector2(30f, 153f), 1.5f, _line, old, 1.5f);
            brush.Stroke(new Vector2(x, y), new Vector2(-26f, 162f), new Vector2(27f, 161f), 1.4f, _line, old * 0.8f, 1.5f);
        }

        if (_frecklesSlider > 0f && y is > 70f and < 104f)
        {
            Color spot = new(_skin.R * 0.72f, _skin.G * 0.52f, _skin.B * 0.44f);
            for (int i = 0; i < 15; i++)
            {
                // The remainders scatter the spots without chance, so a face gets the same ones at
                // each call. Spot 1 lies at 10.85 across and 87 up. Heights run from 81 to 97,
                // well within the band tested above.
                var at = new Vector2(((i * 37 % 61) - 30f) * 1.55f, 81f + (i * 23 % 17));
                brush.Fill(Vector2.Distance(new Vector2(x, y), at) - 0.8f - (i % 3) * 0.3f, spot, 0.6f * _frecklesSlider);
            }
        }

        if (_moleSlider != 0f)
        {
            // The slider's sign picks the cheek and its size the distance from the middle: 1 puts
            // the mole at 33, -0.5 at -16.5.
            brush.Fill(Vector2.Distance(new Vector2(x, y), new Vector2(33f * _moleSlider, 57f)) - 1.2f, Color.Lerp(_line, _skin, 0.25f), 0.9f);
        }

        if (_scarSlider > 0f)
        {
            brush.Stroke(new Vector2(x, y), new Vector2(42f, 146f), new Vector2(33f, 124f), 3.2f, new Color(MathF.Min(1f, _skin.R * 1.25f), _skin.G * 1.12f, _skin.B * 1.1f), 0.9f * _scarSlider, 1f);
        }

        if (_plasterSlider > 0f)
        {
            // Across the bridge of the nose, a little askew.
            var q = new Vector2(x, y - 103f - x * 0.10f);
            float strip = MathF.Max(MathF.Abs(q.X) - 19f, MathF.Abs(q.Y) - 5.2f);
            // From the largest to the smallest: the outline reaches 0.9 past the strip, the strip
            // covers its inside, then come the pad and the holes.
            brush.Fill(strip - 0.9f, _line, 0.45f);
            brush.Fill(strip, Color.Parse("EFD3A4"));
            brush.Fill(MathF.Max(MathF.Abs(q.X) - 6.5f, MathF.Abs(q.Y) - 5.2f), Color.Parse("F8E6C4"));
            for (int i = -1; i <= 1; i++)
            {
                brush.Fill(Vector2.Distance(new Vector2(MathF.Abs(q.X), q.Y), new Vector2(13f, i * 2.6f)) - 0.55f, _line, 0.4f);
            }
        }
    }
}
