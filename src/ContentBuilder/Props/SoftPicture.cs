using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Props;

/// <summary>A picture on something that bends, seen from both sides: paper between fingers, or a cloth that hangs from a fist.</summary>
internal sealed class SoftPicture(MeshBuilder mesh, IPictures pictures, RoomThings.Part part)
{
    private const int Front = 1, Back = -1;

    /// <summary>Cloth goes so far up through the fist that holds it, in metres, and is so thin there.</summary>
    private const float Tuft = 0.055f, Gathered = 0.016f;

    /// <summary>From the file's space, whose front looks towards +z, to the town's.</summary>
    private static readonly Vector3 s_turned = new(1f, 1f, -1f);

    private readonly string _picture = part.Names.Count > 0 ? part.Names[0] : throw part.Fault("which picture is on it?");

    /// <summary>A sheet is lit as one: each of its strips by itself would be bright or dark, and cut what is printed in two.</summary>
    public void Paper(Matrix4x4 place)
    {
        // What is stuck on a sheet follows these strips: the player's answers in his exam.
        const int Strips = 4;
        const float Round = 0.06f;
        float bend = part.Or(5, 0f);
        Build(place, bend == 0f ? 1 : Strips, 1, (u, v) =>
        {
            float aside = 2f * u - 1f;
            return (new Vector3(part[0] + (u - 0.5f) * part[3], part[1] + (1f - v) * part[4], part[2] + bend * (1f - aside * aside)), new Vector3(Round * 4f * bend / part[3] * aside, 0f, 1f));
        });
    }

    /// <summary>Gathered in the fist, it opens into folds down to the hem, whose corners hang the lowest.</summary>
    public void Cloth(Matrix4x4 place)
    {
        const int Columns = 84, Rows = 20, Folds = 7;
        const float Step = 0.003f;
        float wide = part[3], length = part[4], deep = part[5];
        Build(place, Columns, Rows, (u, v) =>
        {
            Vector3 across = At(u + Step, v) - At(u - Step, v), down = At(u, v + Step) - At(u, v - Step);
            return (At(u, v), Vector3.Normalize(Vector3.Cross(across, -down)));
        });

        Vector3 At(float u, float v)
        {
            float below = v * length - Tuft, open = Maths.SmoothStep(0.01f, length * 0.8f, below), flared = Maths.SmoothStep(-0.025f, -Tuft, below);
            float angle = (0.5f - 2f * u) * MathF.PI, fold = 1f + (0.05f + 0.17f * open + 0.2f * flared) * MathF.Cos(angle * Folds + 0.9f * MathF.Sin(angle * 2f));
            (float sin, float cos) = MathF.SinCos(angle + 0.5f * MathF.PI);
            float half = Maths.Lerp(Gathered, wide * 0.5f, open) + 0.014f * flared, thick = Maths.Lerp(Gathered * 0.9f, deep, open) + 0.010f * flared;
            float corner = 0.12f * length * open * MathF.Pow(MathF.Abs(MathF.Cos(angle + 0.9f)), 3f);
            return new Vector3(part[0] + half * cos * fold, part[1] - below - corner, part[2] + thick * sin * fold);
        }
    }

    private void Build(Matrix4x4 place, int columns, int rows, Func<float, float, (Vector3 Place, Vector3 Normal)> at)
    {
        var paint = new Paint(pictures.Material, PartBuilder.Tone(part.Tone, Color.White) * 0.75f);
        foreach (int side in (ReadOnlySpan<int>)[Front, Back])
        {
            var seen = new List<Vector2>();
            int first = 0;
            for (int row = 0; row <= rows; row++)
            {
                for (int column = 0; column <= columns; column++)
                {
                    (float u, float v) = (column / (float)columns, row / (float)rows);
                    (Vector3 corner, Vector3 normal) = at(u, v);
                    int last = mesh.Corner(paint, Vector3.Transform(corner, place) * s_turned, Maths.Normalize(Vector3.TransformNormal(normal * side, place) * s_turned));
                    first = last - seen.Count;

                    // From behind, too, one can read it.
                    seen.Add(pictures.At(_picture, side == Front ? u : 1f - u, v));
                }
            }

            List<MeshBuilder.BuiltCorner> corners = mesh.Batches.First(batch => batch.Material == paint.Material).Vertices;
            for (int i = 0; i < seen.Count; i++)
            {
                corners[first + i] = corners[first + i] with { TexCoord = seen[i] };
            }

            for (int row = 0; row < rows; row++)
            {
                for (int column = 0; column < columns; column++)
                {
                    int a = first + row * (columns + 1) + column, b = a + 1, c = b + columns + 1, d = c - 1;
                    (b, d) = side == Front ? (d, b) : (b, d);
                    mesh.Face(paint, a, b, c);
                    mesh.Face(paint, a, c, d);
                }
            }
        }
    }
}
