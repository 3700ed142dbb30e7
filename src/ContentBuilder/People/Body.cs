using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// The bare body of one person below the chin, at rest and 1750 mm tall. Most functions take a point of the right half;
/// <see cref="Mirror"/> makes one.
/// </summary>
internal sealed class Body
{
    /// <summary>Height, half-width, front and back for men, the same for women, and what heaviness adds to width and front.</summary>
    private static readonly float[,] s_trunk =
    {
        { 840, 118, 80, 90, 128, 80, 98, 10, 10 },
        { 900, 146, 94, 116, 163, 94, 126, 30, 35 },
        { 960, 149, 98, 110, 164, 96, 120, 42, 70 },
        { 1040, 136, 97, 92, 139, 90, 90, 58, 105 },
        { 1120, 129, 96, 86, 118, 83, 78, 62, 115 },
        { 1220, 142, 108, 98, 130, 94, 86, 50, 80 },
        { 1320, 149, 113, 110, 134, 96, 95, 34, 40 },
        { 1390, 141, 94, 109, 124, 80, 94, 22, 16 },
        { 1424, 126, 74, 100, 109, 64, 88, 16, 10 },
        { 1450, 82, 56, 92, 69, 48, 82, 14, 6 },
        { 1500, 54, 42, 72, 46, 36, 64, 4, 2 },
    };

    private static readonly Section[] s_upperArm = [new(0f, 37, 42), new(0.25f, 38, 43), new(0.55f, 37, 41), new(1f, 33, 35)];
    private static readonly Section[] s_forearm = [new(0f, 34, 36), new(0.28f, 37, 39), new(0.70f, 28, 30), new(1f, 21, 27)];
    private static readonly Section[] s_thigh = [new(0f, 83, 90), new(0.30f, 80, 88), new(0.70f, 62, 68), new(1f, 50, 54)];
    private static readonly Section[] s_shin = [new(0f, 49, 53), new(0.25f, 52, 58, -14), new(0.60f, 40, 44, -10), new(1f, 31, 36)];

    private readonly Sections _trunk;
    private readonly Sections _bridged;
    private readonly float _handSize;
    private readonly Vector3 _handAlong;
    private readonly Vector3 _handThumb;
    private readonly Vector3 _handPalm;
    private LastAnswer _lastTrunk = new(), _lastHanging = new(), _lastHand = new();

    public Body(bool woman, float heavy, float strong)
    {
        (Woman, Heavy, Strong) = (woman, heavy, strong);
        _trunk = Trunk(0f);
        _bridged = Trunk(0.45f);
        Shoulder = new Vector3((woman ? 137f : 152f) + 12f * strong, 1374f, -12f);
        Elbow = Shoulder + 280f * Vector3.Normalize(new Vector3(0.70f, -0.714f, 0f));
        _handAlong = Vector3.Normalize(new Vector3(0.66f, -0.74f, 0.13f));
        Wrist = Elbow + 251f * _handAlong;
        _handThumb = Vector3.Normalize(Vector3.UnitZ - _handAlong * _handAlong.Z);
        _handPalm = Vector3.Cross(_handAlong, _handThumb);
        _handPalm *= MathF.Sign(-_handPalm.X);
        // Fingers bend where everybody's do, and grips are measured once for all: hands may only differ a little.
        _handSize = woman ? 1.03f : 1.07f;
        float arm = (1f + 0.26f * heavy + 0.18f * strong) * (woman ? 0.86f : 1f);
        float leg = 1f + 0.22f * heavy;
        UpperArm = new Limb(Shoulder, Elbow, s_upperArm, arm);
        Forearm = new Limb(Elbow, Wrist, s_forearm, arm);
        Thigh = new Limb(Hip, Knee, s_thigh, leg);
        Shin = new Limb(Knee, Ankle, s_shin, leg);
    }

    public static Vector3 Hip => new(86f, 924f, 0f);

    public static Vector3 Knee => new(88f, 492f, 8f);

    public static Vector3 Ankle => new(90f, 79f, -18f);

    public bool Woman { get; }

    public float Heavy { get; }

    public float Strong { get; }

    public Vector3 Shoulder { get; }

    public Vector3 Elbow { get; }

    public Vector3 Wrist { get; }

    public Limb UpperArm { get; }

    public Limb Forearm { get; }

    public Limb Thigh { get; }

    public Limb Shin { get; }

    public static Vector3 Mirror(Vector3 p) => p with { X = MathF.Abs(p.X) };

    /// <summary>How far along the arm a point lies, from the shoulder; the wrist is at 531.</summary>
    public float AlongArm(Vector3 right)
    {
        float upper = UpperArm.Along(right);
        return upper < UpperArm.Length ? upper : UpperArm.Length + MathF.Max(0f, Forearm.Along(right));
    }

    /// <summary>Chest and belly; cloth that hangs from the chest to the hips takes the straight way.</summary>
    public float TrunkDistance(Vector3 right, bool hanging = false)
    {
        ref LastAnswer last = ref hanging ? ref _lastHanging : ref _lastTrunk;
        if (last.Knows(right, out float known))
        {
            return known;
        }

        float d = (hanging ? _bridged : _trunk).Distance(right.X, right.Z, right.Y);
        return last.Keep(right, Woman ? Solid.Join(d, Solid.Ellipsoid(right, new Vector3(58f, 1285f, 74f), new Vector3(58f, 56f, 44f)), hanging ? 60f : 40f) : d);
    }

    public (float Width, float Depth, float Offset) TrunkAt(float height) => _trunk[height];

    public float NeckDistance(Vector3 right)
    {
        float radius = Woman ? 40f : 48f + 3f * Strong + 6f * Heavy;
        return Solid.Bar(right, new Vector3(0f, 1400f, -32f), new Vector3(0f, 1570f, -10f), radius, radius - 4f);
    }

    public float ArmDistance(Vector3 right, float grown = 0f, float grownAtShoulder = 0f)
    {
        float more = grownAtShoulder == 0f ? 0f : (grown - grownAtShoulder) * (1f - Solid.Smooth(0f, 120f, UpperArm.Along(right)));
        // Shoulders fall off from the neck. An arm that hangs would lift them to a square.
        float slope = 0.95f * (right.Y - 1445f + 0.30f * (right.X - 85f));
        return Solid.Common(Solid.Join(UpperArm.Distance(right), Forearm.Distance(right), 12f), slope, 18f) - grown + more;
    }

    public float LegDistance(Vector3 right, float grownAbove = 0f, float grownBelow = 0f)
    {
        float leg = Solid.Join(Thigh.Distance(right) - grownAbove, Shin.Distance(right) - grownBelow, 16f);
        return right.Y < 870f ? MathF.Max(leg, 7f * Solid.Smooth(870f, 838f, right.Y) - right.X) : leg;
    }

    public float HandDistance(Vector3 right)
    {
        Vector3 q = (right - Wrist) / _handSize;
        if (q.LengthSquared() > 240f * 240f)
        {
            return (q.Length() - 200f) * _handSize;
        }

        if (_lastHand.Knows(right, out float known))
        {
            return known;
        }

        var p = new Vector3(Vector3.Dot(q, _handAlong), Vector3.Dot(q, _handThumb), Vector3.Dot(q, _handPalm));
        (float palm, float fingers) = (float.MaxValue, float.MaxValue);
        foreach (Finger finger in Finger.All)
        {
            // From the wrist the bones of the hand spread to the knuckles, which stand out a little on its back.
            var knuckle = new Vector3(finger.Root.X + 2f, finger.Root.Y, -0.5f);
            palm = Solid.Join(palm, Solid.Bar(p, new Vector3(12f, finger.Root.Y * 0.52f, 1f), knuckle with { X = 74f, Z = 1.5f }, 15.5f, 12.5f), 11f);
            palm = Solid.Join(palm, Vector3.Distance(p, knuckle) - 12f, 5f);
            fingers = Solid.Join(fingers, finger.Distance(p), 2f);
        }

        // The heel of the hand, and the muscle of the thumb.
        palm = Solid.Join(palm, Solid.Ellipsoid(p, new Vector3(32f, -20f, 5f), new Vector3(32f, 17f, 13f)), 10f);
        float thumb = Solid.Bar(p, new Vector3(20f, 20f, 5f), new Vector3(57f, 57f, 12f), 17f, 11.5f);
        thumb = Solid.Join(thumb, Solid.Bar(p, new Vector3(57f, 57f, 12f), new Vector3(92f, 66f, 16f), 11.5f, 8.5f), 5f);
        return _lastHand.Keep(right, Solid.Join(Solid.Join(palm, fingers, 10f), thumb, 12f) * _handSize);
    }

    /// <summary>A boxing glove: a round fist, a thumb beside it, a cuff over the wrist.</summary>
    public float GloveDistance(Vector3 right)
    {
        Vector3 q = right - Wrist;
        if (q.LengthSquared() > 260f * 260f)
        {
            return q.Length() - 200f;
        }

        var p = new Vector3(Vector3.Dot(q, _handAlong), Vector3.Dot(q, _handThumb), Vector3.Dot(q, _handPalm));
        float fist = Solid.Join(Solid.Ellipsoid(p, new Vector3(78f, -4f, 4f), new Vector3(70f, 56f, 52f)), Solid.Ellipsoid(p, new Vector3(34f, 0f, 2f), new Vector3(56f, 46f, 42f)), 18f);
        float thumb = Solid.Bar(p, new Vector3(22f, 40f, 16f), new Vector3(82f, 54f, 26f), 19f, 16f);
        float cuff = Solid.Common(Solid.Bar(p, new Vector3(-90f, 0f, 0f), new Vector3(20f, 0f, 0f), 45f, 40f), -74f - p.X, 4f);
        return Solid.Join(Solid.Join(fist, thumb, 7f), cuff, 9f);
    }

    /// <summary>Nails, knuckles and the folds between the fingers.</summary>
    public void PaintHand(Vector3 right, Color skin, ref Brush brush)
    {
        Vector3 q = (right - Wrist) / _handSize;
        if (q.LengthSquared() > 190f * 190f)
        {
            return;
        }

        var p = new Vector3(Vector3.Dot(q, _handAlong), Vector3.Dot(q, _handThumb), Vector3.Dot(q, _handPalm));

        // All fingers share a narrow strip of the picture, where nails and folds would smear: only their tips are warmer.
        brush.Haze(125f - p.X, 40f, new Color(skin.R * 0.95f, skin.G * 0.82f, skin.B * 0.79f), 0.5f);
    }

    private Sections Trunk(float bridge)
    {
        int count = s_trunk.GetLength(0);
        var rows = new Section[count];
        int column = Woman ? 4 : 1;
        for (int i = 0; i < count; i++)
        {
            float y = s_trunk[i, 0];
            float strong = 12f * Strong * Solid.Smooth(1100f, 1300f, y) * Solid.Smooth(1480f, 1380f, y);
            float width = s_trunk[i, column] + s_trunk[i, 7] * Heavy + strong;
            float front = s_trunk[i, column + 1] + s_trunk[i, 8] * Heavy + strong * 0.5f;
            float back = s_trunk[i, column + 2] + s_trunk[i, 8] * Heavy * 0.35f + strong * 0.3f;
            rows[i] = new Section(y, width, (front + back) / 2f, (front - back) / 2f);
        }

        if (bridge > 0f)
        {
            // From the hips (third row) to the chest (seventh).
            (Section low, Section high) = (rows[2], rows[6]);
            for (int i = 3; i < 6; i++)
            {
                float t = (rows[i].At - low.At) / (high.At - low.At);
                float width = MathF.Max(rows[i].Width, low.Width + (high.Width - low.Width) * t);
                float depth = MathF.Max(rows[i].Depth, low.Depth + (high.Depth - low.Depth) * t);
                rows[i] = rows[i] with { Width = rows[i].Width + (width - rows[i].Width) * bridge, Depth = rows[i].Depth + (depth - rows[i].Depth) * bridge };
            }
        }

        return new Sections(rows, 6f, 4f, boxy: true);
    }
}
