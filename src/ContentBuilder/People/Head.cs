using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>The bare head, in its own space: millimetres above the chin, 0 at the neck's axis. <see cref="ToHead"/> leads there.</summary>
internal sealed class Head
{
    /// <summary>Heads are this much larger than the body's scale, as in a drawing.</summary>
    public const float Scale = 1.14f;

    public const float ChinHeight = 1493f;

    private static readonly float[] s_heights = [2, 13, 31, 53, 80, 108, 135, 165];
    private static readonly float[] s_men = [21, 32, 44, 54, 63, 69, 71, 69];
    private static readonly float[] s_women = [22, 33, 45, 55, 63, 67, 70, 69];
    private static readonly float[] s_front = [76, 83, 80, 87, 87, 84, 89, 85];
    private static readonly float[] s_back = [44, 18, -14, -42, -66, -80, -84, -84];
    private static readonly float[] s_jaw = [7, 10, 11, 8, 3, 0, 0, 0];
    private static readonly float[] s_cheek = [2, 5, 8, 8, 4, 1, 0, 0];
    private static readonly float[] s_bone = [-1, -1.5f, -1, 1, 5, 3, 0, 0];
    private static readonly float[] s_heavy = [4, 7, 9, 9, 6, 2, 0, 0];

    private readonly bool _woman;
    private readonly float _heavy;
    private readonly Sections _profile;
    private readonly Vector3 _size;
    private readonly float _noseWidth;
    private readonly float _lips;
    private readonly float _mouth;
    private readonly float _boneSlider;
    private readonly float _bridgeSlider;
    private readonly float _cheekSlider;
    private readonly float _chinSlider;
    private readonly float _earsSlider;
    private readonly float _ridgeSlider;
    private readonly float _tipSlider;
    private readonly float _upSlider;
    private LastAnswer _lastBare = new(), _lastCovered = new(), _lastSkull = new();

    public Head(Face face, bool woman, float heavy)
    {
        (_woman, _heavy) = (woman, heavy);
        _size = new Vector3(1f + 0.055f * face["wide"], 1f + 0.06f * face["long"], 1f);
        _noseWidth = (woman ? 0.88f : 1f) * (1f + 0.28f * face["nose"]);
        _lips = 1f + 0.45f * face["lips"];
        _mouth = 1f + 0.13f * face["mouth"];
        var rows = new Section[s_heights.Length];
        for (int i = 0; i < rows.Length; i++)
        {
            float width = (woman ? s_women[i] : s_men[i]) + s_jaw[i] * face["jaw"] + s_cheek[i] * face["cheek"] + s_bone[i] * face["bone"] + s_heavy[i] * MathF.Max(0f, heavy);
            float front = s_front[i] + (i < 3 ? 7f * face["chin"] * (1f - i * 0.3f) : 0f);
            float back = s_back[i] - (i is 1 or 2 or 3 ? 6f * face["jaw"] : 0f);
            rows[i] = new Section(s_heights[i] + (woman && i == 0 ? 3f : 0f), width, (front - back) / 2f, (front + back) / 2f);
        }

        _profile = new Sections(rows, 3.5f, 1f, boxy: true);
        _boneSlider = face["bone"];
        _bridgeSlider = face["bridge"];
        _cheekSlider = face["cheek"];
        _chinSlider = face["chin"];
        _earsSlider = face["ears"];
        _ridgeSlider = face["ridge"];
        _tipSlider = face["tip"];
        _upSlider = face["up"];
    }

    public static Vector3 ToHead(Vector3 p) => new Vector3(p.X, p.Y - ChinHeight, p.Z) / Scale;

    public static Vector3 ToBody(Vector3 q) => q * Scale + new Vector3(0f, ChinHeight, 0f);

    /// <summary>From a point of this head to the same place on the average one, where pictures are painted.</summary>
    public Vector3 ToAverage(Vector3 q) => q / _size;

    /// <summary>How much wider than the average head.</summary>
    public float Width => _size.X;

    /// <summary>Half the jaw's width at a height above the chin.</summary>
    public float WidthAt(float height) => _profile[height].Width * _size.X;

    /// <summary>The skull without face or ears; hair and hats sit on it.</summary>
    public float Skull(Vector3 q)
    {
        if (_lastSkull.Knows(q, out float known))
        {
            return known;
        }

        Vector3 p = q / _size;
        float d = _profile.Distance(MathF.Abs(p.X), p.Z, p.Y);
        return _lastSkull.Keep(q, Solid.Join(d, Solid.Ellipsoid(p, new Vector3(0f, 152f, -10f), new Vector3(79f, 93f, 96f)), 30f));
    }

    /// <summary>Skull and full chin, without what stands out of the face: all that keeps light off the throat.</summary>
    public float Shelter(Vector3 q) => MathF.Min(Skull(q), FullChin(q / _size));

    /// <param name="coveredEars">Scarves and hoods lie closer than ears stand.</param>
    public float Distance(Vector3 q, bool coveredEars = false)
    {
        ref LastAnswer last = ref coveredEars ? ref _lastCovered : ref _lastBare;
        return last.Knows(q, out float known) ? known : last.Keep(q, Measure(q, coveredEars));
    }

    private float Measure(Vector3 q, bool coveredEars)
    {
        Vector3 p = q / _size;
        p.X = MathF.Abs(p.X);
        float d = _profile.Distance(p.X, p.Z, p.Y);
        d = Solid.Join(d, Solid.Ellipsoid(p, new Vector3(0f, 152f, -10f), new Vector3(79f, 93f, 96f)), 30f);
        // It reaches down to where the skull is already far away.
        float fullChin = FullChin(p);
        if (d > 45f)
        {
            return MathF.Min(d - 22f, fullChin);
        }

        float bone = MathF.Max(0f, _boneSlider);
        if (p.Z > 10f && d > -30f)
        {
            float cheek = _cheekSlider;
            d = Solid.Join(d, Solid.Ellipsoid(p, new Vector3(38f, 78f - 4f * cheek, 57f + 4f * cheek), new Vector3(24f)), 26f);
            if (bone > 0f)
            {
                d = Solid.Join(d, Solid.Ellipsoid(p, new Vector3(49f, 90f, 48f), new Vector3(17f, 10f, 16f)) + 5f * (1f - bone), 16f);
            }

            float ridge = _ridgeSlider;
            if (ridge > 0f)
            {
                d = Solid.Join(d, Solid.Ellipsoid(p, new Vector3(26f, 129f, 78f), new Vector3(24f, 9f, 12f)) + 5f * (1f - ridge), 14f);
            }

            // Eyes lie between the nose and a rim of bone at the side, which is what one sees of it in three quarters.
            d = Solid.Join(d, Solid.Bar(p, new Vector3(54f, 94f, 51f), new Vector3(54f, 124f, 49f), 13f, 12f), 16f);
            d = Solid.Cut(d, Solid.Ellipsoid(p, new Vector3(31f, 112f, 97f - 1.5f * MathF.Max(0f, ridge)), new Vector3(24f, 14f, 20f)), 10f);

            // Below the cheek the face draws in, so that chin and jaw stand by themselves.
            d = Solid.Cut(d, Solid.Ellipsoid(p, new Vector3(56f, 46f, 78f), new Vector3(18f, 19f, 24f)) + (_woman ? 5f : 3.5f) + 3f * MathF.Max(0f, cheek) + 12f * MathF.Max(0f, _heavy), 14f);

            float bridge = 2.6f * _bridgeSlider;
            float tip = _tipSlider;
            float up = 3.5f * _upSlider;
            var nose = new Vector3(p.X / _noseWidth, p.Y, p.Z + (_woman ? 4f * Solid.Smooth(115f, 85f, p.Y) : 0f));
            d = Solid.Join(d, Solid.Bar(nose, new Vector3(0f, 119f, 83f + bridge), new Vector3(0f, 85f + up - 2f * tip, 101f + 2.5f * tip), 6f, 8.6f), 12f);
            d = Solid.Join(d, Solid.Ellipsoid(nose, new Vector3(0f, 81f + up - 4f * tip, 106.5f + 2.5f * tip), new Vector3(9f, 8f, 8f)), 6f);
            d = Solid.Join(d, Solid.Ellipsoid(nose, new Vector3(8.5f, 78f + up * 0.5f - 2f * tip, 96f), new Vector3(7.6f, 7f, 9f)), 6f);

            var lips = new Vector3(p.X / _mouth, p.Y, p.Z);
            d = Solid.Join(d, Solid.Ellipsoid(lips, new Vector3(0f, 49.5f, 83f), new Vector3(20f, 6f * _lips, 10f)), 6f);
            d = Solid.Join(d, Solid.Ellipsoid(lips, new Vector3(0f, 40f, 81f), new Vector3(15f, 6f * _lips, 10f)), 6f);
            Vector3 chin = _woman ? new Vector3(11f, 9f, 11f) : new Vector3(15f, 11f, 13f);
            d = Solid.Join(d, Solid.Ellipsoid(p, new Vector3(0f, 14f, 75f + 7f * _chinSlider), chin), _woman ? 20f : 14f);
        }

        if (fullChin < 65f)
        {
            d = Solid.Join(d, fullChin, 20f);
        }

        return coveredEars ? d : Solid.Join(d, Ear(p), 5f);
    }

    /// <summary>What heavy people have under the jaw.</summary>
    private float FullChin(Vector3 p) =>
        _heavy > 0.45f ? Solid.Ellipsoid(p, new Vector3(0f, 3f, 40f), new Vector3(40f, 23f, 34f)) + 10f * (1f - _heavy) : float.MaxValue;

    private float Ear(Vector3 p)
    {
        float size = 1f + 0.18f * _earsSlider;
        Vector3 q = p - new Vector3(76f + 2f * _earsSlider, 102f, -14f);
        if (q.LengthSquared() > 60f * 60f)
        {
            return q.Length() - 30f;
        }

        // Turned 20 degrees: the back edge stands off the head, the top leans back.
        q = new Vector3(q.X * 0.94f + q.Z * 0.34f, q.Y, q.Z * 0.94f - q.X * 0.34f);
        q = new Vector3(q.X, q.Y * 0.985f - q.Z * 0.17f, q.Z * 0.985f + q.Y * 0.17f) / size;
        float ear = Solid.Ellipsoid(q, Vector3.Zero, new Vector3(7.5f, 27f, 16f));
        return Solid.Cut(ear, Solid.Ellipsoid(q, new Vector3(8.5f, 2f, 1f), new Vector3(6f, 17f, 9.5f)), 3f) * size;
    }
}
