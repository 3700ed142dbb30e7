/*
 * Builds columns of points for a skirt and for hair that hangs, then blends the bone weights of
 * places on the body towards them. The constructor adds the skirt's eight columns first and those
 * of the hair behind them, and Weigh relies on that order to find a column by its index. Places
 * and heights come in thousandths of the unit that the columns are stored in. The bones of the
 * columns are numbered on from those of the skeleton.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>Finds what hangs on somebody, and which of its places follow which stiff piece.</summary>
internal sealed class Drape
{
    /// <summary>Over so much of its length a column takes over from the body.</summary>
    private const float Fade = 0.28f;

    private const float SkirtTop = 975f;

    private readonly List<HangingColumn> _columns = [];
    private readonly Hair? _hair;
    /// <summary>
    /// Index of the first hair column; equal to the number of columns when no hair hangs.
    /// </summary>
    private readonly int _hairStart;
    private readonly bool _skirted;

    public Drape(Tailor tailor)
    {
        // An apron without a skirt under it lies on the thighs.
        if (tailor.IsSkirted && tailor.SkirtHem is float hem)
        {
            _skirted = true;
            for (int i = 0; i < 8; i++)
            {
                (float sin, float cos) = MathF.SinCos((24f + i * 45f) * Maths.DegreesToRadians);
                Vector3 At(float height)
                {
                    (float width, float depth, float offset) = tailor.SkirtAt(height);
                    return new Vector3(sin * width, height, cos * depth + offset) / 1000f;
                }

                // A hem below 300 gets a point at 500 as well, so a long skirt can bend halfway.
                Vector3[] points = hem < 300f ? [At(SkirtTop), At(500f), At(hem)] : [At(SkirtTop), At(hem)];
                Add(HangingKind.Cloth, Bone.Hips, points);
            }
        }

        _hairStart = _columns.Count;
        _hair = tailor.Hair;
        switch (_hair?.Style)
        {
            case "ponytail":
                AddHair([new(0f, 250f, -134f), new(0f, 166f, -172f), new(0f, 82f, -164f), new(0f, 2f, -142f)]);
                break;
            case "braids":
                // The braid on the side of positive X comes first, as Weigh expects.
                AddHair([new(82f, 66f, -26f), new(94f, -60f, 4f), new(96f, -196f, 26f)]);
                AddHair([new(-82f, 66f, -26f), new(-94f, -60f, 4f), new(-96f, -196f, 26f)]);
                break;
            case "long" or "straight" or "longwave":
                for (int i = 0; i < 5; i++)
                {
                    (float sin, float cos) = MathF.SinCos((96f + i * 42f) * Maths.DegreesToRadians);
                    AddHair([new(sin * 88f, 30f, cos * 84f - 26f), new(sin * 92f, -60f, cos * 66f - 34f), new(sin * 88f, -165f, cos * 52f - 34f)]);
                }

                break;
        }
    }

    public HangingColumn[] Columns => [.. _columns];

    /// <summary>
    /// Lists joints in the same order in which Add gives out bone numbers.
    /// </summary>
    public IEnumerable<Vector3> Joints => _columns.SelectMany(column => column.Points.Take(column.BoneCount));

    /// <summary>Hands a place over to the columns beside it, as far as it hangs.</summary>
    public void Weigh(Vector3 p, Layer layer, Piece piece, Span<(int Bone, float Weight)> weights)
    {
        if (_skirted && p.Y < SkirtTop && (layer == Layer.Skirt || piece.Part == Part.Top && piece.Stuff == Stuff.Cloth && MathF.Abs(p.X) < 300f))
        {
            // Turns the angle around the body into a place among the columns, which start at 24
            // degrees and stand 45 apart. At -10 degrees it is 326 / 45 = 7.24, so the place lies
            // between columns 7 and 0, about a quarter of the way.
            float place = (MathF.Atan2(p.X, p.Z) * Maths.RadiansToDegrees - 24f + 720f) % 360f / 45f;
            int first = (int)place % 8;
            Share(p, first, (first + 1) % 8, place - (int)place, weights);
            return;
        }

        if (layer != Layer.Head || piece.Stuff != Stuff.Hair || _hairStart == _columns.Count)
        {
            return;
        }

        Vector3 q = Head.ToHead(p);
        switch (_hair?.Style)
        {
            case "ponytail" when q.Z < -80f && q.Y < 250f && _hair.StandsOff(q):
                Share(p, _hairStart, _hairStart, 0f, weights);
                break;
            case "braids" when q.Y < 66f && MathF.Abs(q.X) > 58f:
                int side = _hairStart + (q.X > 0f ? 0 : 1);
                Share(p, side, side, 0f, weights);
                break;
            case "long" or "straight" or "longwave" when q.Y < 30f:
                float turn = ((MathF.Atan2(q.X, q.Z + 34f) * Maths.RadiansToDegrees + 360f) % 360f - 96f) / 42f;
                // Hair in front of the outermost columns follows the nearest one. At 4, left stays
                // 3 and the share of column 4 becomes 1, so left + 1 always exists.
                turn = Math.Clamp(turn, 0f, 4f);
                int left = Math.Min((int)turn, 3);
                Share(p, _hairStart + left, _hairStart + left + 1, turn - left, weights);
                break;
        }
    }

    private void AddHair(ReadOnlySpan<Vector3> points)
    {
        var places = new Vector3[points.Length];
        for (int i = 0; i < places.Length; i++)
        {
            places[i] = Head.ToBody(points[i]) / 1000f;
        }

        Add(HangingKind.Hair, Bone.Head, places);
    }

    /// <summary>
    /// The sum is taken before the column joins the list, so its first bone comes right behind
    /// those of the columns before it.
    /// </summary>
    private void Add(HangingKind kind, Bone anchor, Vector3[] points) =>
        _columns.Add(new HangingColumn(kind, anchor, Skeleton.BoneCount + _columns.Sum(column => column.BoneCount), points));

    /// <summary>
    /// Height and joints are read from the first column only, so both columns need the same number
    /// of bones and joints at like heights.
    /// </summary>
    private void Share(Vector3 p, int first, int second, float between, Span<(int Bone, float Weight)> weights)
    {
        HangingColumn column = _columns[first];
        float height = p.Y / 1000f;
        float top = column.Points[0].Y, bottom = column.Points[^1].Y;
        float hanging = Solid.Smooth(0f, Fade, (top - height) / (top - bottom));
        if (hanging <= 0f)
        {
            return;
        }

        // The stiff piece at this height, going over to the next around the joint.
        int piece = 0;
        while (piece < column.BoneCount - 1 && height < column.Points[piece + 1].Y)
        {
            piece++;
        }

        int next = piece;
        float over = 0f;
        // The change between pieces is spread over 0.22 of the length, centred on the joint. Both
        // branches give 0.5 at the joint and 0 at the edge of the band, so the weights don't jump.
        float band = 0.22f * (top - bottom);
        if (piece < column.BoneCount - 1 && height < column.Points[piece + 1].Y + band * 0.5f)
        {
            (next, over) = (piece + 1, 0.5f - (height - column.Points[piece + 1].Y) / band);
        }
        else if (piece > 0 && height > column.Points[piece].Y - band * 0.5f)
        {
            (next, over) = (piece - 1, 0.5f - (column.Points[piece].Y - height) / band);
        }

        // The old weights shrink to 1 - hanging, and the four new ones add up to hanging.
        Span<(int Bone, float Weight)> all = stackalloc (int, float)[weights.Length + 4];
        for (int i = 0; i < weights.Length; i++)
        {
            all[i] = (weights[i].Bone, weights[i].Weight * (1f - hanging));
        }

        int a = _columns[first].FirstBone, b = _columns[second].FirstBone;
        all[^4] = (a + piece, hanging * (1f - between) * (1f - over));
        all[^3] = (b + piece, hanging * between * (1f - over));
        all[^2] = (a + next, hanging * (1f - between) * over);
        all[^1] = (b + next, hanging * between * over);
        // Sorted with the heaviest first, so that cutting back to the caller's length drops the
        // smallest.
        all.Sort((x, y) => y.Weight.CompareTo(x.Weight));
        float sum = 0f;
        for (int i = 0; i < weights.Length; i++)
        {
            weights[i] = all[i];
            sum += all[i].Weight;
        }

        // What was dropped is made up for, so the weights add up to 1 again. The sum is above 0
        // because hanging is.
        for (int i = 0; i < weights.Length; i++)
        {
            weights[i].Weight /= sum;
        }
    }
}
