/*
 * Checks the finished town for signs whose letters are hidden, and returns a sentence for each.
 * Find gathers the triangles of the near meshes into one tree and picks out the boards whose
 * texture is a sign. For each board Look casts rays from points on the letters towards eyes in the
 * street and counts those that are blocked close by. If too many are, At names what probably
 * stands in the way.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Finds names that nobody can read from the street, because something hangs, stands or juts out before their letters.</summary>
/// <remarks>Like <see cref="BareWalls"/> it looks at what has been built and not at how.</remarks>
public static class CoveredSigns
{
    /// <summary>What is farther from a sign than this stands in the street: a step to the side, and one sees past it.</summary>
    private const float Beside = 1.5f;

    /// <summary>
    /// The least area of a board in square metres, the eyes' height above the land, their distance
    /// from the sign, and the share of blocked rays above which it is reported.
    /// </summary>
    private const float LeastArea = 0.12f, Eyes = 2f, Away = 7f, Hidden = 0.35f;

    /// <summary>Where letters are on a sign, from its left to its right edge and from below.</summary>
    private static readonly float[] s_across = [0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 0.9f], s_up = [0.22f, 0.42f, 0.62f, 0.8f];

    public static IEnumerable<string> Find(TownLayout layout, TownScene scene)
    {
        // Wires and closing surfaces are left out, so they never count as cover.
        MeshBuilder.Batch[] batches = [.. scene.Cells.Where(static cell => !cell.IsHorizon).SelectMany(static cell => cell.Near.Batches).Where(static batch => !batch.Material.StartsWith("wire/", StringComparison.Ordinal) && batch.Material != Paint.Closing)];
        // Indices are resolved into plain positions, three in a row for each triangle, as the tree
        // is built from them.
        Vector3[] corners = [.. batches.SelectMany(static batch => batch.Indices.Select((_, i) => batch[i].Position))];
        var tree = new TriangleTree(corners);
        // Boards are looked at in parallel but reported in their order, so two runs can be
        // compared. Look returns null for a readable sign, and OfType drops it.
        return [.. batches.Where(static batch => batch.Material == Paint.Surface).SelectMany(Signs).AsParallel().AsOrdered().Select(sign => Look(layout, tree, sign)).OfType<string>()];
    }

    private static IEnumerable<Board> Signs(MeshBuilder.Batch batch)
    {
        for (int i = 0; i + 5 < batch.Indices.Count; i += 3)
        {
            // Two faces make a board; the second begins where the first does.
            MeshBuilder.BuiltCorner a = batch[i], b = batch[i + 1], c = batch[i + 2], d = batch[i + 5];
            // a and c lie on the diagonal, so halfway between them is the middle of the picture,
            // well away from the borders of its cell.
            int sign = SignAt((a.TexCoord + c.TexCoord) / 2f);
            if (sign >= 0 && batch[i + 3].Position == a.Position && Vector3.Cross(b.Position - a.Position, c.Position - a.Position).Length() > LeastArea)
            {
                yield return new Board(sign, a.Position, b.Position - a.Position, d.Position - a.Position, a.Normal);
                // Together with the loop's own step this skips the second face, which belongs to
                // the same board.
                i += 3;
            }
        }
    }

    private static int SignAt(Vector2 at)
    {
        // Texture coordinates become pixels here, because the cells are measured in those.
        Vector2 pixel = at * new Vector2(Sheet.Width, Sheet.Height);
        for (int i = 0; i < Sheet.Signs; i++)
        {
            SheetCell cell = Sheet.Sign(i);
            if (pixel.X > cell.X && pixel.Y > cell.Y && pixel.X < cell.X + cell.Width && pixel.Y < cell.Y + cell.Height)
            {
                return i;
            }
        }

        return -1;
    }

    private static string? Look(TownLayout layout, TriangleTree tree, Board board)
    {
        int hidden = 0, all = 0;
        Vector3 blocker = default, middle = board.Corner + (board.Right + board.Up) / 2f, along = Maths.Normalize(Vector3.Cross(board.Normal, Vector3.UnitY));
        // Five people stand 7 m before the sign, up to 5 m to either side. Where one would be
        // outside the open land, that place counts neither for nor against the sign.
        foreach (float aside in (ReadOnlySpan<float>)[-5f, -2.5f, 0f, 2.5f, 5f])
        {
            Vector3 eye = middle + board.Normal * Away + along * aside;
            Vector2 place = new(eye.X, eye.Z);
            if (layout.Land.Open.Sample(place) > 0f)
            {
                continue;
            }

            eye.Y = layout.Land.At(place) + Eyes;
            foreach (float x in s_across)
            {
                foreach (float y in s_up)
                {
                    Vector3 seen = board.Corner + board.Right * x + board.Up * y, way = Maths.Normalize(eye - seen);
                    // Nearest takes the limit in this variable and leaves the distance of the hit
                    // in it, so it is set anew for each ray.
                    float distance = Beside;
                    all++;
                    // The ray starts 12 mm off the board, or it would hit the board itself.
                    if (tree.Nearest(seen + way * 0.012f, way, ref distance) >= 0)
                    {
                        hidden++;
                        // Only the last hit is kept; the report names that one even if several
                        // things are in the way.
                        blocker = seen + way * distance;
                    }
                }
            }
        }

        // Five eyes and 36 points make 180 rays, so 64 blocked ones are enough for a report, which
        // gives 35 %. If no eye had a place, 0 > 0 is false and the division isn't reached.
        return hidden > all * Hidden ? $"{hidden * 100 / all} % of '{layout.SignName(board.Sign)}' at {middle.X:0.0}, {middle.Z:0.0}, {middle.Y - layout.Land.At(new(middle.X, middle.Z)):0.0} m up, are hidden by {At(layout, blocker)}" : null;
    }

    /// <summary>What stands there.</summary>
    private static string At(TownLayout layout, Vector3 place)
    {
        const float Rim = 1.2f, Crown = 3f;
        PlacedThing? thing = layout.Things.Where(static thing => Things.Thing.Exists(thing.Kind)).MinBy(thing => Maths.Level(thing.Pose.Origin - place).LengthSquared());
        // Half the depth is taken off the distance to a house's middle, so a deep house isn't at a
        // disadvantage against a shallow one.
        PlacedHouse? house = layout.Houses.MinBy(house => Maths.Level(house.Pose.Point(new Vector3(house.House.Width / 2f, 0f, house.House.Depth / 2f)) - place).Length() - house.House.Depth / 2f);
        // A thing goes before a house, but only within 1.2 m, or 3 m if it grows, since its crown
        // reaches farther than its stem.
        return thing != null && Maths.Level(thing.Pose.Origin - place).Length() < (Things.Thing.Grows(thing.Kind) ? Crown : Rim) ? $"the {thing.Kind} beside it" : house != null ? $"a house ({house.House.Style}) at {house.Pose.Origin.X:0.0}, {house.Pose.Origin.Z:0.0}" : "something";
    }

    /// <summary>
    /// Right and Up are whole edges, not unit vectors, so shares from 0 to 1 along them reach any
    /// point of the board from Corner.
    /// </summary>
    private sealed record Board(int Sign, Vector3 Corner, Vector3 Right, Vector3 Up, Vector3 Normal);
}
