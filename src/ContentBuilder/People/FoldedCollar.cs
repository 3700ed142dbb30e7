using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// A folded collar: a thin sheet that stands up around the neck, folds over and lies down in two leaves. A solid as thin and
/// as bent as that would come out of the grid in shreds, so its triangles are laid row by row.
/// </summary>
internal sealed class FoldedCollar(Body body, Func<Vector3, float> below, Color color)
{
    /// <summary>How deep its edge reaches into what is below.</summary>
    private const float Depth = 1.5f;

    private const int StepsOfLeaf = 20;

    public Color Color => color;

    /// <summary>The edge is the collar's drawn line.</summary>
    public Color EdgeColor => new(color.R * 0.50f, color.G * 0.46f, color.B * 0.50f);

    /// <summary>How high the sheet lies over what is below.</summary>
    public float Height { get; init; } = 5f;

    /// <summary>How far below the fold the lining meets the neck. It hides the rim of what the collar belongs to.</summary>
    public float Lining { get; init; } = 22f;

    /// <summary>How far from the neck it folds, and the height of the fold, which sinks towards the front.</summary>
    public required float Grown { get; init; }

    public required float Top { get; init; }

    /// <summary>How long the leaves are behind, and at their points.</summary>
    public required float Low { get; init; }

    public required float Points { get; init; }

    /// <summary>How far from the middle the leaves begin, and how much they part on their way down.</summary>
    public required float Gap { get; init; }

    public float Lean { get; init; } = 0.55f;

    /// <summary>Whether it goes all round the neck, without an opening.</summary>
    public bool IsClosed => Gap == 0f;

    /// <summary>How many triangles both halves have, with their edges.</summary>
    public static int CountTriangles((int Columns, int Rows) grid) => 4 * (grid.Columns * (grid.Rows + 4) + 2 * (grid.Rows + 1));

    /// <summary>One half of the sheet: for each column, from the back to the front, its points from the lining over the fold to the edge, each with its way out.</summary>
    public (Vector3 Place, Vector3 Normal)[][] Half(int columns, int rows)
    {
        var sheet = new (Vector3 Place, Vector3 Normal)[columns + 1][];
        float front = FrontAngle;
        for (int i = 0; i <= columns; i++)
        {
            // The points need more columns than the back.
            float share = i / (float)columns;
            float angle = MathF.PI + (front - MathF.PI) * share * (1.35f - 0.35f * share);
            sheet[i] = Column(angle, Solid.Smooth(0.55f, 1f, share), rows);
            if (i == 0 || i == columns && IsClosed)
            {
                // Here both halves meet.
                sheet[i] = [.. sheet[i].Select(static at => (at.Place with { X = 0f }, Vector3.Normalize(at.Normal with { X = 0f })))];
            }
        }

        return sheet;
    }

    /// <summary>Where the sheet ends, and stands on what is below.</summary>
    public Vector3 Foot((Vector3 Place, Vector3 Normal) edge) => edge.Place - edge.Normal * (Height + Depth);

    /// <summary>Where the sheet's open end in front comes down on the shirt, under the fold.</summary>
    public Vector3 End => AtFold(FrontAngle, -4f, -46f);

    private float FrontAngle => MathF.Asin(Math.Clamp(Gap / AtFold(0f, Grown, 0f).Z, 0f, 0.95f));

    private (Vector3 Place, Vector3 Normal)[] Column(float angle, float toFront, int rows)
    {
        Vector3 away = new(MathF.Sin(angle), 0f, MathF.Cos(angle)), back = new(MathF.Cos(angle), 0f, -MathF.Sin(angle));
        var column = new (Vector3, Vector3)[4 + rows];
        float thick = Height / 5f;
        column[0] = (AtFold(angle, -8f, -Lining), Vector3.Normalize(Vector3.UnitY - away));
        column[1] = (AtFold(angle, Grown - 3f * thick, MathF.Max(-5f * thick, -0.5f * Lining)), -away);
        column[2] = (AtFold(angle, Grown, 0f), Vector3.UnitY);
        Vector3 p = AtFold(angle, Grown + 3.5f * thick, -3f * thick);
        column[3] = (p, Vector3.Normalize(away + Vector3.UnitY * 0.4f));
        float step = (Low + (Points - Low) * toFront) / StepsOfLeaf;
        for (int i = 1; i <= StepsOfLeaf; i++)
        {
            Vector3 normal = Mesher.Gradient(Under, p, 6f);
            Vector3 way = away - Vector3.UnitY;
            way = Vector3.Normalize(way - normal * Vector3.Dot(way, normal));
            p += (way + back * (Lean * toFront)) * step;
            p -= Mesher.Gradient(Under, p, 2f) * Math.Clamp(Under(p) - Height, -4f, 2.5f);
            if (i * rows % StepsOfLeaf < rows)
            {
                column[3 + i * rows / StepsOfLeaf] = (p, Mesher.Gradient(Under, p, 12f));
            }
        }

        return column;
    }

    /// <summary>What the leaves lie on: the cloth, and the collar's own upright part.</summary>
    private float Under(Vector3 p)
    {
        Vector3 q = Body.Mirror(p);
        return Solid.Join(below(p), body.NeckDistance(q) - Grown + 2f, 22f);
    }

    /// <summary>A place around the neck, so far from its skin, and so much higher than the fold.</summary>
    private Vector3 AtFold(float angle, float grown, float higher)
    {
        Vector3 away = new(MathF.Sin(angle), 0f, MathF.Cos(angle));
        Vector3 p = new Vector3(0f, Top, -15f) + away * 55f;
        for (int i = 0; i < 8; i++)
        {
            p.Y = Top + higher - 0.36f * p.Z;
            p += away * (grown - body.NeckDistance(Body.Mirror(p)));
        }

        return p;
    }
}
