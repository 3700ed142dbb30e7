/*
 * Turns one sheet of lattice spots into triangles of the navigation mesh. Fill runs the steps in
 * order: Trace notes short pieces of border, Outlines chains them into closed loops, Simplify
 * thins these, a Triangulation takes them as edges, FollowGround adds points where the ground
 * departs from the triangles, and Take appends the result to _corners, _triangles and _neighbours.
 * The plane counts in whole steps of 1 / Fineness around the sheet's middle and holds no heights,
 * so heights and seamSpots carry the rest by point number for one call. Where a Vector2 is a
 * place, its Y is the world's Z.
 */
using System.Numerics;

namespace Corvane.Engine.Navigation;

internal sealed partial class NavigationBake
{
    /// <summary>A corner of an outline. One that lies on a spot is a seam to another sheet and must stay.</summary>
    private readonly record struct Turning(Vector3 Place, int Spot);

    private void Fill(int sheet)
    {
        (int minX, int minZ, int maxX, int maxZ, Dictionary<int, int> spots) = Extent(sheet);
        // A key is a spot and a way that leads out of the sheet there; its value is the next such
        // pair along the border.
        var links = new Dictionary<(int Spot, int Way), (int Spot, int Way)>();
        // Begins one before the first spot, since squares that touch the sheet only with their far
        // side hold border too. Without them the loops would not close.
        for (int z = minZ - 1; z <= maxZ; z++)
        {
            for (int x = minX - 1; x <= maxX; x++)
            {
                Trace(spots, x, z, links);
            }
        }

        int size = Math.Max(maxX - minX, maxZ - minZ) + 4;
        var middle = new Vector2(_lattice.Origin.X + (minX + maxX) * 0.5f * Lattice.Spacing, _lattice.Origin.Y + (minZ + maxZ) * 0.5f * Lattice.Spacing);
        var plane = new Triangulation((int)(size * Lattice.Spacing * Fineness));
        var heights = new Dictionary<int, float>();
        var seamSpots = new Dictionary<int, int>();
        int Insert(Vector3 place, int spot)
        {
            int point = plane.Insert((int)MathF.Round((place.X - middle.X) * Fineness), (int)MathF.Round((place.Z - middle.Y) * Fineness));
            // Places that round to the same point share its number: the first height stays, while
            // a later seam spot replaces an earlier one.
            heights.TryAdd(point, place.Y);
            if (spot >= 0)
            {
                seamSpots[point] = spot;
            }

            return point;
        }

        var loops = new List<int[]>();
        foreach (List<Turning> outline in Outlines(links))
        {
            loops.Add([.. Simplify(outline).Select(turning => Insert(turning.Place, turning.Spot))]);
        }

        foreach (int[] loop in loops)
        {
            for (int i = 0; i < loop.Length; i++)
            {
                plane.Connect(loop[i], loop[(i + 1) % loop.Length]);
            }
        }

        FollowGround(plane, heights, spots, middle);
        Take(plane, heights, spots, seamSpots, middle);
    }

    private (int MinX, int MinZ, int MaxX, int MaxZ, Dictionary<int, int> Spots) Extent(int sheet)
    {
        var spots = new Dictionary<int, int>();
        (int minX, int minZ, int maxX, int maxZ) = (int.MaxValue, int.MaxValue, int.MinValue, int.MinValue);
        for (int spot = 0; spot < _sheets.Length; spot++)
        {
            if (_sheets[spot] == sheet)
            {
                int column = _lattice.ColumnOf(spot);
                // Add throws on a second spot in one column: a sheet has at most one floor per
                // column, which is why it can be triangulated flat.
                spots.Add(column, spot);
                minX = Math.Min(minX, column % _lattice.Width);
                maxX = Math.Max(maxX, column % _lattice.Width);
                minZ = Math.Min(minZ, column / _lattice.Width);
                maxZ = Math.Max(maxZ, column / _lattice.Width);
            }
        }

        return (minX, minZ, maxX, maxZ, spots);
    }

    /// <summary>Draws the outline through one square of spots, with the sheet to its left.</summary>
    private void Trace(Dictionary<int, int> spots, int x, int z, Dictionary<(int, int), (int, int)> links)
    {
        int Spot(int dx, int dz) => spots.GetValueOrDefault((z + dz) * _lattice.Width + x + dx, -1);
        // Counter-clockwise, so that way n of Lattice.Ways leads from corner n to the corner after
        // it. Trace relies on this to use corner numbers as ways.
        ReadOnlySpan<int> square = [Spot(0, 0), Spot(1, 0), Spot(1, 1), Spot(0, 1)];
        for (int corner = 0; corner < 4; corner++)
        {
            int before = square[(corner + 3) & 3];
            // Only a filled corner after an empty one begins a piece. A full square has none,
            // which also keeps the loop below from circling forever. Two filled corners across
            // from each other give two pieces, so the sheet is not joined over the diagonal.
            if (square[corner] < 0 || before >= 0)
            {
                continue;
            }

            // Here the sheet begins, going counter-clockwise round the square. It ends after its last corner in a row.
            int last = corner;
            while (square[(last + 1) & 3] >= 0)
            {
                last++;
            }

            // Leads from the side where the sheet ends to the side where it began. With only
            // corner 0 filled, that is from the spot's east, way 0, to its north, way 1. Spot and
            // way together fix the square, so no other square writes this key.
            links[(square[last & 3], last & 3)] = (square[corner], (corner + 1) & 3);
        }
    }

    /// <summary>
    /// Follows the links until they come back to where they began, removing each on the way, so no
    /// border is walked twice and the outer loop ends. A hole comes out as a loop of its own.
    /// </summary>
    private IEnumerable<List<Turning>> Outlines(Dictionary<(int Spot, int Way), (int Spot, int Way)> links)
    {
        while (links.Count > 0)
        {
            (int Spot, int Way) first = links.Keys.First();
            var outline = new List<Turning>();
            (int Spot, int Way) at = first;
            while (links.Remove(at, out (int Spot, int Way) next))
            {
                Turning turning = TurningAt(at.Spot, at.Way);
                // A spot with other sheets on two sides gives its own place twice in a row. Such
                // edges without length are dropped, here and where the end meets the start.
                if (outline.Count == 0 || outline[^1].Place != turning.Place)
                {
                    outline.Add(turning);
                }

                at = next;
            }

            if (outline.Count > 1 && outline[^1].Place == outline[0].Place)
            {
                outline.RemoveAt(outline.Count - 1);
            }

            if (outline.Count > 2)
            {
                yield return outline;
            }
        }
    }

    private Turning TurningAt(int spot, int way)
    {
        Vector3 place = _lattice.PlaceOf(spot);
        int beside = _lattice.Step(spot, way);
        if (beside >= 0 && _sheets[beside] != 0)
        {
            return new Turning(place, spot);
        }

        // Reach halves the distance four times, so the rim is found to a sixteenth of the spacing.
        // A share of 0.6875 puts the corner 0.1375 m from the spot.
        float reach = _lattice.Reach(spot, way, out float height) * Lattice.Spacing;
        return new Turning(new Vector3(place.X + Lattice.Ways[way].X * reach, height, place.Z + Lattice.Ways[way].Z * reach), -1);
    }

    /// <summary>Leaves out every corner without which the outline stays nearly the same.</summary>
    private static List<Turning> Simplify(List<Turning> outline)
    {
        // A loop has no ends to start from, so two corners are fixed first: a seam corner, or else
        // the first one, and whichever lies farthest from it.
        int start = Math.Max(0, outline.FindIndex(turning => turning.Spot >= 0));
        int opposite = start;
        float farthest = 0f;
        for (int i = 0; i < outline.Count; i++)
        {
            float distance = Maths.Level(outline[i].Place - outline[start].Place).LengthSquared();
            if (distance > farthest)
            {
                (farthest, opposite) = (distance, i);
            }
        }

        bool[] isKept = new bool[outline.Count];
        isKept[start] = isKept[opposite] = true;
        for (int i = 0; i < outline.Count; i++)
        {
            // Take knows a seam edge by the spots at both its ends, so no seam corner may be lost.
            isKept[i] |= outline[i].Spot >= 0;
        }

        var spans = new Stack<(int From, int To)>();
        int from = start;
        // Runs on to the start again, so that the last span closes the loop.
        for (int i = 1; i <= outline.Count; i++)
        {
            int at = (start + i) % outline.Count;
            if (isKept[at])
            {
                spans.Push((from, at));
                from = at;
            }
        }

        while (spans.TryPop(out (int From, int To) span))
        {
            Vector3 line = Maths.Level(outline[span.To].Place - outline[span.From].Place);
            Vector3 side = Maths.Normalize(new Vector3(line.Z, 0f, -line.X));
            int worst = -1;
            // Errors are counted in tolerances, and only more than one matters. A corner 0.5
            // tolerances aside and 1.2 above has an error of 1.2 and splits the span.
            float most = 1f;
            for (int i = (span.From + 1) % outline.Count; i != span.To; i = (i + 1) % outline.Count)
            {
                Vector3 offset = outline[i].Place - outline[span.From].Place;
                // A span whose ends lie above each other has no side and no length to divide by.
                // Plain distance counts then, and the height is compared with the first end.
                float aside = side == Vector3.Zero ? Maths.Level(offset).Length() : MathF.Abs(Vector3.Dot(offset, side));
                float share = side == Vector3.Zero ? 0f : Vector3.Dot(offset, line) / line.LengthSquared();
                // Compares with the height of a straight line. On a span 2 m long that rises 0.4
                // m, a corner 0.5 m along has a share of 0.25 and is expected 0.1 m up.
                float above = MathF.Abs(offset.Y - share * (outline[span.To].Place.Y - outline[span.From].Place.Y));
                float error = MathF.Max(aside / OutlineTolerance, above / GroundTolerance);
                if (error > most)
                {
                    (most, worst) = (error, i);
                }
            }

            if (worst >= 0)
            {
                isKept[worst] = true;
                spans.Push((span.From, worst));
                spans.Push((worst, span.To));
            }
        }

        return [.. outline.Where((_, i) => isKept[i])];
    }

    /// <summary>Adds corners until the triangles lie near the ground everywhere.</summary>
    private void FollowGround(Triangulation plane, Dictionary<int, float> heights, Dictionary<int, int> spots, Vector2 middle)
    {
        const int stride = 5;
        // Points without a height of their own get one from the nearby spots. It is stored, so
        // later rounds and Take use the same.
        float HeightOf(int point) => heights.TryGetValue(point, out float height) ? height : heights[point] = HeightNear(spots, Place(plane, point, middle));
        bool isChanged = true;
        // Ends when a round adds no new point, at the latest after twelve, whether or not the
        // tolerance is met by then.
        for (int round = 0; isChanged && round < 12; round++)
        {
            isChanged = false;
            bool[] isInside = plane.FindInside();
            // Inserting a point changes the triangles that isInside was made for. So the worst
            // spot of each triangle is only gathered here, and inserted once all spots are tried.
            var worst = new Dictionary<int, (float Error, Vector3 Place)>();
            foreach ((int column, int spot) in spots)
            {
                if (column % _lattice.Width % stride != 0 || column / _lattice.Width % stride != 0)
                {
                    continue;
                }

                Vector3 place = _lattice.PlaceOf(spot);
                int x = (int)MathF.Round((place.X - middle.X) * Fineness);
                int z = (int)MathF.Round((place.Z - middle.Y) * Fineness);
                int triangle = plane.Locate(x, z);
                // Simplify can leave a spot outside the outline, where no triangle that is kept
                // covers it.
                if (!isInside[triangle])
                {
                    continue;
                }

                (int a, int b, int c) = (plane.Corner(triangle, 0), plane.Corner(triangle, 1), plane.Corner(triangle, 2));
                Vector3 share = Shares(plane.Points[a], plane.Points[b], plane.Points[c], x, z);
                float error = MathF.Abs(share.X * HeightOf(a) + share.Y * HeightOf(b) + share.Z * HeightOf(c) - place.Y);
                if (error > GroundTolerance && (!worst.TryGetValue(triangle, out (float Error, Vector3 Place) known) || error > known.Error))
                {
                    worst[triangle] = (error, place);
                }
            }

            foreach ((float _, Vector3 place) in worst.Values)
            {
                int point = plane.Insert((int)MathF.Round((place.X - middle.X) * Fineness), (int)MathF.Round((place.Z - middle.Y) * Fineness));
                isChanged |= heights.TryAdd(point, place.Y);
            }
        }
    }

    /// <summary>
    /// Weighs the three corners by the area opposite each; the shares add up to 1. For (0, 0), (4,
    /// 0), (0, 4) and the point (1, 1), all is 16 and the shares are 0.5, 0.25 and 0.25. Dividing
    /// by the signed whole makes the turning direction irrelevant. A triangle without area gives
    /// everything to its first corner.
    /// </summary>
    private static Vector3 Shares((int X, int Z) a, (int X, int Z) b, (int X, int Z) c, int x, int z)
    {
        double Area((int X, int Z) p, (int X, int Z) q, double rx, double rz) => ((double)q.X - p.X) * (rz - p.Z) - ((double)q.Z - p.Z) * (rx - p.X);
        double all = Area(a, b, c.X, c.Z);
        return all == 0 ? new Vector3(1f, 0f, 0f) : new Vector3((float)(Area(b, c, x, z) / all), (float)(Area(c, a, x, z) / all), (float)(Area(a, b, x, z) / all));
    }

    private static Vector2 Place(Triangulation plane, int point, Vector2 middle)
    {
        (int x, int z) = plane.Points[point];
        return middle + new Vector2(x, z) / Fineness;
    }

    /// <summary>The ground's height where two outlines crossed and made a corner of their own.</summary>
    private float HeightNear(Dictionary<int, int> spots, Vector2 place)
    {
        int x = (int)MathF.Round((place.X - _lattice.Origin.X) / Lattice.Spacing);
        int z = (int)MathF.Round((place.Y - _lattice.Origin.Y) / Lattice.Spacing);
        // Looks in ever wider squares, up to three columns away, and takes the first spot it
        // meets. Height 0 is the answer when there is none.
        for (int ring = 0; ring < 4; ring++)
        {
            for (int dz = -ring; dz <= ring; dz++)
            {
                for (int dx = -ring; dx <= ring; dx++)
                {
                    if (spots.TryGetValue((z + dz) * _lattice.Width + x + dx, out int spot))
                    {
                        return _lattice.HeightOf(spot);
                    }
                }
            }
        }

        return 0f;
    }

    private void Take(Triangulation plane, Dictionary<int, float> heights, Dictionary<int, int> spots, Dictionary<int, int> seamSpots, Vector2 middle)
    {
        bool[] isInside = plane.FindInside();
        int[] numbers = new int[plane.Count];
        int[] corners = new int[plane.Points.Count];
        Array.Fill(corners, -1);
        int count = _triangles.Count;
        // All numbers are given before any triangle is added, because a neighbour may come later
        // in the plane. The loop that adds them must keep this order, or the numbers would miss
        // their places in _triangles.
        for (int i = 0; i < numbers.Length; i++)
        {
            numbers[i] = isInside[i] ? count++ : -1;
        }

        int CornerOf(int point)
        {
            // Made on first use, so points that only outside triangles touch never reach _corners.
            if (corners[point] < 0)
            {
                corners[point] = _corners.Count;
                Vector2 place = Place(plane, point, middle);
                _corners.Add(new Vector3(place.X, heights.TryGetValue(point, out float height) ? height : HeightNear(spots, place), place.Y));
            }

            return corners[point];
        }

        for (int i = 0; i < numbers.Length; i++)
        {
            if (numbers[i] < 0)
            {
                continue;
            }

            _triangles.Add((CornerOf(plane.Corner(i, 0)), CornerOf(plane.Corner(i, 1)), CornerOf(plane.Corner(i, 2))));
            // Grows together with _triangles, so one number fits both. A side that gets no
            // neighbour stays -1.
            _neighbours.Add((-1, -1, -1));
            for (int side = 0; side < 3; side++)
            {
                int neighbour = plane.Neighbour(i, side);
                // Side n lies opposite corner n: side 0 runs from corner 1 to corner 2. Only a
                // side without a neighbour inside the sheet can be a seam, and only if both its
                // ends lie on seam spots.
                if (neighbour >= 0 && numbers[neighbour] >= 0)
                {
                    SetNeighbour(numbers[i], side, numbers[neighbour]);
                }
                else if (seamSpots.TryGetValue(plane.Corner(i, (side + 1) % 3), out int from) && seamSpots.TryGetValue(plane.Corner(i, (side + 2) % 3), out int to))
                {
                    JoinSeam(from, to, numbers[i], side);
                }
            }
        }
    }
}
