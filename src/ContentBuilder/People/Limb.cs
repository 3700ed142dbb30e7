/*
 * Gives the distance from a point to a limb by turning the point into the bone's own frame of
 * side, front and length, then asking the Sections built in that frame.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>Cross-sections along a bone that points anywhere.</summary>
internal sealed class Limb
{
    private readonly Vector3 _start;
    private readonly Vector3 _axis;
    private readonly Vector3 _front;
    private readonly Vector3 _side;
    private readonly Sections _sections;
    private LastAnswer _last = new();

    public Limb(Vector3 start, Vector3 end, ReadOnlySpan<Section> shares, float thickness)
    {
        _start = start;
        Length = Vector3.Distance(start, end);
        _axis = (end - start) / Length;
        // This is Z with its share along the bone taken out, so it stands square to the axis; a
        // bone along Z itself would leave nothing to normalize.
        _front = Vector3.Normalize(Vector3.UnitZ - _axis * _axis.Z);
        _side = Vector3.Cross(_axis, _front);
        Section[] rows = new Section[shares.Length];
        for (int i = 0; i < rows.Length; i++)
        {
            // At is a share of the length, so 0.5 on a bone 300 long becomes 150, while Offset is
            // passed on unscaled.
            rows[i] = new Section(shares[i].At * Length, shares[i].Width * thickness, shares[i].Depth * thickness, shares[i].Offset);
        }

        _sections = new Sections(rows);
    }

    public float Length { get; }

    public float Along(Vector3 p) => Vector3.Dot(p - _start, _axis);

    /// <summary>The angle about the bone, from the front, in radians.</summary>
    public float Around(Vector3 p) => MathF.Atan2(Vector3.Dot(p - _start, _side), Vector3.Dot(p - _start, _front));

    public float Distance(Vector3 p)
    {
        if (_last.Knows(p, out float known))
        {
            return known;
        }

        Vector3 q = p - _start;
        return _last.Keep(p, _sections.Distance(Vector3.Dot(q, _side), Vector3.Dot(q, _front), Vector3.Dot(q, _axis)));
    }
}
