using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Lays a person's surface flat, each limb unrolled about its bone. The place depends on the position only, so that all
/// versions of a body share one picture.
/// </summary>
internal sealed class Atlas
{
    private static readonly Vector3 s_headMiddle = new(0f, 112f, -8f);

    /// <summary>What lies farther back stands off the head.</summary>
    private const float BehindHead = -124f;

    private readonly Body _body;
    private readonly Head _head;
    private readonly float _skirtHem;
    private readonly PictureArea[] _areas;
    private readonly bool _skirted;
    private readonly bool _isLayered;
    private readonly bool _longHair;
    private readonly float _hairTop;
    private readonly float _tailTop;

    public Atlas(Tailor tailor)
    {
        (_body, _head) = (tailor.Body, tailor.Head);
        _isLayered = tailor.IsLayered;
        _longHair = tailor.Hair?.IsLong == true;
        // A ponytail begins high up.
        (_hairTop, _tailTop) = tailor.Hair?.Style == "ponytail" ? (1840f, 300f) : (1668f, 150f);
        _skirtHem = tailor.SkirtHem ?? 560f;
        bool isLong = _skirtHem < 300f;
        _areas = new PictureArea[(int)Chart.Skirt + 1];
        _areas[(int)Chart.Face] = FaceCells.Face;
        // Without a skirt its place goes to the arms, and theirs to the trunk.
        _skirted = tailor.SkirtHem != null;
        _areas[(int)Chart.Trunk] = new(0, 430, _skirted ? 420 : 700, 270);
        _areas[(int)Chart.RightArm] = _skirted ? new(420, 430, 140, 270) : new(380, 700, 167, 324);
        _areas[(int)Chart.LeftArm] = _skirted ? new(560, 430, 140, 270) : new(547, 700, 167, 324);
        _areas[(int)Chart.Back] = new(700, 430, 270, 270);
        // Under a long skirt legs need no room.
        _areas[(int)Chart.RightLeg] = isLong ? new(934, 700, 44, 110) : new(0, 700, 190, 196);
        _areas[(int)Chart.LeftLeg] = isLong ? new(978, 700, 44, 110) : new(190, 700, 190, 196);
        _areas[(int)Chart.Skirt] = isLong ? new(0, 700, 714, 234) : new(380, 700, 334, 324);
        // Collars frame the face, so they get more room than their size.
        _areas[(int)Chart.Collar] = isLong ? new(0, 934, 380, 90) : new(0, 896, 380, 128);
        _areas[(int)Chart.RightFoot] = new(714, 700, 110, 110);
        _areas[(int)Chart.LeftFoot] = new(824, 700, 110, 110);
        _areas[(int)Chart.Hair] = new(714, 810, 310, 134);
        _areas[(int)Chart.Neck] = new(714, 944, 310, 80);
    }

    public PictureArea AreaOf(Chart chart) => _areas[(int)chart];

    /// <summary>How many millimetres a pixel covers, about.</summary>
    public float PixelOf(Chart chart) => chart switch
    {
        Chart.Face => Head.Scale / FaceCells.Scale,
        Chart.Back => 1.4f,
        Chart.Neck => 1.9f,
        Chart.Collar => 1.6f,
        Chart.Trunk => _skirted ? 3.2f : 2.8f,
        Chart.Hair => 3.6f,
        _ => 2.6f,
    };

    public Chart Choose(Vector3 middle, Vector3 normal, Layer layer, Piece piece)
    {
        Stuff stuff = piece.Stuff;
        if (layer == Layer.Skirt)
        {
            return Chart.Skirt;
        }

        if (layer == Layer.Head)
        {
            Vector3 q = Head.ToHead(middle);
            if (stuff == Stuff.Hair && q.Z < BehindHead && q.Y < _tailTop)
            {
                // A ponytail hangs before the back of the head, whose place it would share.
                return Chart.Hair;
            }

            if (stuff == Stuff.Hair && (_longHair ? q.Y < 150f && q.Z < 62f : q.Y < 92f && (MathF.Abs(q.X) > 62f || q.Y < 30f)))
            {
                // Locks beside the face need a place of their own.
                return Chart.Hair;
            }

            if (stuff == Stuff.Skin)
            {
                // Up to the fold under the jaw; a full chin may hang lower than that.
                if ((q.Y < -14f || q.Y < 26f && q.Z < 40f) && _body.NeckDistance(Body.Mirror(middle)) < 8f)
                {
                    return Chart.Neck;
                }
            }
            else if (q.Y < (piece.Name == "headscarf" ? -3f : -14f))
            {
                return Chart.Hair;
            }

            bool nose = MathF.Abs(q.X) < 24f && q.Z > 70f && q.Y < 130f;
            return (normal.Z > 0.22f || nose) && q.Z > 14f && q.Y < 184f && MathF.Abs(q.X) < 84f ? Chart.Face : Chart.Back;
        }

        bool right = middle.X >= 0f;
        Vector3 m = Body.Mirror(middle);
        float neck = _body.NeckDistance(m);
        // Under the chin, whose shadow reaches there, it goes a little further out.
        if (stuff == Stuff.Skin && middle.Y > 1436f && neck < (middle.Z > 0f && m.X < 50f ? 34f : 16f))
        {
            return Chart.Neck;
        }

        // With a jacket on, everything here shares the trunk's place: there its open edges, which run downwards, are finer.
        if (!_isLayered && IsInCollar(middle))
        {
            return Chart.Collar;
        }

        if (m.Y > 700f && m.X > 118f + MathF.Max(0f, 1290f - m.Y) * 0.55f)
        {
            float along = _body.AlongArm(m);
            if (along > 14f && _body.ArmDistance(m) < _body.TrunkDistance(m) + 8f || m.X > 290f)
            {
                return right ? Chart.RightArm : Chart.LeftArm;
            }
        }

        if (m.Y > 850f)
        {
            return Chart.Trunk;
        }

        // What stands in a trouser leg must not share its place.
        bool foot = piece.Part == Part.Shoes && piece.Name != "socks" || stuff == Stuff.Skin && m.Y < 115f;
        return foot ? right ? Chart.RightFoot : Chart.LeftFoot : right ? Chart.RightLeg : Chart.LeftLeg;
    }

    /// <summary>The place in the picture, in pixels; beyond a chart's seam it may lie one <see cref="TurnOf"/> away.</summary>
    public Vector2 Place(Chart chart, Vector3 p)
    {
        PictureArea area = _areas[(int)chart];
        float radius;
        switch (chart)
        {
            case Chart.Face:
                Vector3 q = _head.ToAverage(Head.ToHead(p));
                return new Vector2((q.X + 88f) * FaceCells.Scale, (190f - q.Y) * FaceCells.Scale);
            case Chart.Back:
                Vector3 way = Vector3.Normalize(Head.ToHead(p) - s_headMiddle);
                float off = MathF.Acos(Math.Clamp(-way.Z, -1f, 1f)) / (162f * Maths.DegreesToRadians);
                Vector2 flat = new(way.X, -way.Y);
                flat = flat.LengthSquared() > 1e-8f ? Vector2.Normalize(flat) : Vector2.Zero;
                return new Vector2(area.X, area.Y) + new Vector2(area.Width, area.Height) * (flat * (off * 0.5f) + new Vector2(0.5f));
            case Chart.Neck:
                return Wrapped(area, MathF.Atan2(p.X, p.Z + 15f), (1534f - p.Y) / 156f);
            case Chart.Hair:
                radius = MathF.Sqrt(p.X * p.X + (p.Z + 34f) * (p.Z + 34f));
                return Wrapped(area, MathF.Atan2(p.X, p.Z + 34f), (_hairTop - p.Y + 0.5f * MathF.Max(0f, radius - 115f)) / 500f);
            case Chart.Trunk:
                float z = p.Z + 18f * Solid.Smooth(1300f, 1430f, p.Y);
                radius = MathF.Sqrt(p.X * p.X + z * z);
                // Shoulders are nearly level, and the inside of a collar stands behind its outside: seen from the chest, all have room.
                float y = p.Y > 1250f ? 1250f + 260f * MathF.Atan2(p.Y - 1250f, radius) : p.Y;
                return Wrapped(area, MathF.Atan2(p.X, z), (1625f - y) / 835f);
            case Chart.Collar:
                return Wrapped(area, MathF.Atan2(p.X, p.Z + 24f), AlongCollar(p));
            case Chart.RightArm or Chart.LeftArm:
                Vector3 m = Body.Mirror(p);
                float along = _body.AlongArm(m);
                float around = along < 280f ? _body.UpperArm.Around(m) : _body.Forearm.Around(m);
                return Wrapped(area, around, (along + 30f) / 790f);
            case Chart.RightLeg or Chart.LeftLeg:
                m = Body.Mirror(p);
                return Wrapped(area, MathF.Atan2(m.X - 88f, m.Z + 4f), (865f - m.Y) / 850f);
            case Chart.RightFoot or Chart.LeftFoot:
                m = Body.Mirror(p) - new Vector3(Body.Ankle.X + 2f, 34f, 20f);
                float r = MathF.Sqrt(m.X * m.X + m.Y * m.Y);
                float length = m.Z + MathF.Sign(m.Z) * Solid.Smooth(20f, 80f, MathF.Abs(m.Z)) * MathF.Max(0f, 48f - r) * 0.9f;
                // High shafts are upright in front and behind; leaning them spreads them out.
                length -= 0.9f * MathF.Max(0f, m.Y - 36f);
                return Wrapped(area, MathF.Atan2(m.X, -m.Y), (length + 240f) / 450f);
            default:
                return Wrapped(area, MathF.Atan2(p.X, p.Z), (1046f - p.Y) / (1056f - _skirtHem));
        }
    }

    /// <summary>The face is only as large as its place in the picture. Below the chin the trunk's cloth begins, and must not shine through.</summary>
    public bool IsInFace(Vector3 p)
    {
        Vector3 q = _head.ToAverage(Head.ToHead(p));
        return MathF.Abs(q.X) < 88f && q.Y is > -14f and < 190f;
    }

    /// <summary>Whether a place lies around the neck, where collars are.</summary>
    public bool IsInCollar(Vector3 p) => p.Y > 1300f && AlongCollar(p) is > 0f and < 1f;

    /// <summary>From the rim down the neck and out over the shoulders.</summary>
    private float AlongCollar(Vector3 p) => (0.6f * (1500f - 0.36f * p.Z - p.Y) + 0.8f * _body.NeckDistance(Body.Mirror(p)) - 4f) / 135f;

    /// <summary>How far apart the two ends of an unrolled limb lie; 0 for charts that aren't unrolled.</summary>
    public float TurnOf(Chart chart) => chart is Chart.Face or Chart.Back ? 0f : _areas[(int)chart].Width / 1.16f;

    /// <summary>The outermost rows stay free: pixels are read together with those beside them, where the next chart begins.</summary>
    private static Vector2 Wrapped(PictureArea area, float angle, float down) =>
        new(area.X + area.Width * (0.5f + angle / MathF.Tau / 1.16f), area.Y + 1f + (area.Height - 2f) * Math.Clamp(down, 0f, 1f));
}
