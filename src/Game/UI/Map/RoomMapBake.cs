/*
 * Paints the mesh's triangles white into a black buffer, then has MinimapRoadStyle read that
 * buffer twice, once for the floor and once for its rim, and lays the rim over the floor. The
 * result carries its centre and half sizes in metres, by which MiniMapManager places icons on it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Map;

/// <summary>Draws the map of a room from the ground that one can walk on. It touches nothing of the running game.</summary>
internal static class RoomMapBake
{
    /// <summary>
    /// Fill writes only 255 and leaves the rest 0, so any threshold from 1 to 255 gives the same
    /// map.
    /// </summary>
    private const int Threshold = 100;

    /// <summary>The map ends so many metres outside the ground.</summary>
    private const float Padding = 1.5f;

    private const int RimWidth = 3;

    private static readonly Color s_floor = Color.Parse("FFF9EC"), s_outside = Color.Parse("DCC9A4"), s_rim = Color.Parse("B49A72");

    public static BakedMap Draw(NavigationMesh mesh, int resolution)
    {
        Box bounds = mesh.Bounds.Grown(Padding);
        // Grown bounds of 20 by 10 metres at a resolution of 512 give 25.6 pixels to the metre and
        // a picture of 512 by 256.
        float scale = resolution / MathF.Max(bounds.Size.X, bounds.Size.Z);
        int width = Math.Max(1, (int)(bounds.Size.X * scale)), height = Math.Max(1, (int)(bounds.Size.Z * scale));
        var pixels = new byte[width * height * 4];
        for (int i = 0; i < mesh.TriangleCount; i++)
        {
            (Vector3 a, Vector3 b, Vector3 c, int _) = mesh[i];
            Fill(pixels, width, height, Pixel(a), Pixel(b), Pixel(c));
        }

        byte[] styled = MinimapRoadStyle.Build(pixels, width, height, Threshold, RoadStyleMode.FilledRoads, 1, s_floor, s_outside);
        byte[] edges = MinimapRoadStyle.Build(pixels, width, height, Threshold, RoadStyleMode.OutlinedRoads, RimWidth, s_rim, Color.Black);
        for (int i = 0; i < styled.Length; i += 4)
        {
            // Off the rim red is 0, as the background is black. The rim's colour must therefore
            // keep some red.
            if (edges[i] > 0)
            {
                edges.AsSpan(i, 4).CopyTo(styled.AsSpan(i, 4));
            }
        }

        // The half sizes come from the whole pixels, because the casts above may have cut off a
        // fraction.
        return new BakedMap(new Picture("map of a room", width, height, styled), new Vector2(bounds.Center.X, bounds.Center.Z), width * 0.5f / scale, height * 0.5f / scale);

        // Z is turned round: row 0 is the north edge, at the largest Z.
        Vector2 Pixel(Vector3 place) => new((place.X - bounds.Min.X) * scale, (bounds.Max.Z - place.Z) * scale);
    }

    private static void Fill(byte[] pixels, int width, int height, Vector2 a, Vector2 b, Vector2 c)
    {
        Vector2 least = Vector2.Min(a, Vector2.Min(b, c)), most = Vector2.Max(a, Vector2.Max(b, c));
        // The sign of the winding lets triangles of either direction pass the same test.
        float turn = MathF.Sign(Cross(b - a, c - a));
        for (int y = Math.Max(0, (int)least.Y); y <= Math.Min(height - 1, (int)most.Y); y++)
        {
            for (int x = Math.Max(0, (int)least.X); x <= Math.Min(width - 1, (int)most.X); x++)
            {
                // Half a pixel more on each side, so that no seam stays between neighbours.
                var p = new Vector2(x + 0.5f, y + 0.5f);
                if (IsInside(a, b, p, turn) && IsInside(b, c, p, turn) && IsInside(c, a, p, turn))
                {
                    pixels.AsSpan((y * width + x) * 4, 4).Fill(255);
                }
            }
        }
    }

    /// <summary>
    /// The cross product is the distance from the edge times its length, so the tolerance is
    /// multiplied by the length too.
    /// </summary>
    private static bool IsInside(Vector2 from, Vector2 to, Vector2 p, float turn) => Cross(to - from, p - from) * turn >= -0.5f * (to - from).Length();

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
