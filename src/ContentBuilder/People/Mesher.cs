/*
 * Samples a distance function, negative inside a solid, on a grid and returns points and triangle
 * indices. Mesh picks the blocks of cells near the surface, fills their samples, finds the
 * crossings on grid edges, gathers these as planes in one CellPlanes per cell, solves a point for
 * each and joins the four points around a crossed edge. Each stage needs the one before it
 * complete. Gradient supplies the normals and also steers Settle, which moves single points
 * without the grid.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Turns a distance function into triangles: one point for each cell that the surface passes, placed where the planes
/// of the surface meet, so that edges stay edges.
/// </summary>
internal static class Mesher
{
    private const int BlockCells = 3;

    /// <summary>Blocks are looked for in groups of so many each way.</summary>
    private const int GroupBlocks = 3;

    /// <summary>How strongly a point is drawn to the middle of its cell's crossings, where planes are nearly parallel.</summary>
    private const float Pull = 0.06f;

    /// <summary>
    /// Kept between calls on each thread and replaced only by a longer one. The distance function
    /// must not call Mesh itself, or it would overwrite these samples.
    /// </summary>
    [ThreadStatic]
    private static float[]? t_samples;

    /// <summary>
    /// For each cell, by the index of its low corner, its slot in the sums, or -1. Replaced
    /// together with the samples, so one length check covers both.
    /// </summary>
    [ThreadStatic]
    private static int[]? t_cells;

    /// <summary>
    /// The box has to leave room around the solid, since a crossed edge yields triangles only with
    /// a cell on each of its four sides.
    /// </summary>
    public static Surface Mesh(Func<Vector3, float> distance, Box box, float cell)
    {
        const int GroupCells = BlockCells * GroupBlocks;
        // Rounded up to whole groups: 100 units in cells of 4 are 25 cells, so 3 groups, 27 cells
        // and 28 samples. The grid may reach beyond the box's high corner.
        int gx = (int)MathF.Ceiling(box.Size.X / cell / GroupCells);
        int gy = (int)MathF.Ceiling(box.Size.Y / cell / GroupCells);
        int gz = (int)MathF.Ceiling(box.Size.Z / cell / GroupCells);
        int nx = gx * GroupCells + 1, ny = gy * GroupCells + 1, nz = gz * GroupCells + 1;
        int count = nx * ny * nz;
        if (t_samples == null || t_samples.Length < count)
        {
            t_samples = new float[count];
            t_cells = new int[count];
        }

        float[] samples = t_samples;
        int[] cells = t_cells!;
        // A buffer may be longer than this grid and still hold the last one. NaN marks a sample
        // not measured yet.
        Array.Fill(samples, float.NaN, 0, count);
        Array.Fill(cells, -1, 0, count);

        int Index(int x, int y, int z) => (z * ny + y) * nx + x;
        Vector3 Corner(int x, int y, int z) => box.Min + new Vector3(x, y, z) * cell;

        var blocks = new List<(int X, int Y, int Z)>();
        for (int z = 0; z < gz; z++)
        {
            for (int y = 0; y < gy; y++)
            {
                for (int x = 0; x < gx; x++)
                {
                    (int x0, int y0, int z0) = (x * GroupCells, y * GroupCells, z * GroupCells);
                    if (!MayCross(x0, y0, z0, GroupCells))
                    {
                        continue;
                    }

                    // One counter for three axes: 14 is block 2, 1, 1 of the group.
                    for (int i = 0; i < GroupBlocks * GroupBlocks * GroupBlocks; i++)
                    {
                        (int bx, int by, int bz) = (x0 + i % GroupBlocks * BlockCells, y0 + i / GroupBlocks % GroupBlocks * BlockCells, z0 + i / (GroupBlocks * GroupBlocks) * BlockCells);
                        if (MayCross(bx, by, bz, BlockCells))
                        {
                            blocks.Add((bx, by, bz));
                        }
                    }
                }
            }
        }

        // Melted solids can lie nearer than they say, so twice the half diagonal.
        bool MayCross(int x, int y, int z, int cells) =>
            MathF.Abs(distance(Corner(x, y, z) + new Vector3(cells * cell * 0.5f))) < cells * cell * MathF.Sqrt(3f);

        // Where a distance says too much, blocks would be missing in the middle of the surface: it is followed into them.
        var known = new HashSet<(int X, int Y, int Z)>(blocks);
        // An index and not foreach, because Follow adds to the list while it is walked; the loop
        // ends once no new block is found.
        for (int i = 0; i < blocks.Count; i++)
        {
            (int x0, int y0, int z0) = blocks[i];
            for (int z = z0; z <= z0 + BlockCells; z++)
            {
                for (int y = y0; y <= y0 + BlockCells; y++)
                {
                    int row = Index(x0, y, z);
                    for (int x = 0; x <= BlockCells; x++)
                    {
                        if (float.IsNaN(samples[row + x]))
                        {
                            samples[row + x] = distance(Corner(x0 + x, y, z));
                        }
                    }
                }
            }

            // Only now are all samples of the block known, which Follow compares.
            Follow((x0 - BlockCells, y0, z0), Index(x0, y0, z0), nx, nx * ny);
            Follow((x0 + BlockCells, y0, z0), Index(x0 + BlockCells, y0, z0), nx, nx * ny);
            Follow((x0, y0 - BlockCells, z0), Index(x0, y0, z0), 1, nx * ny);
            Follow((x0, y0 + BlockCells, z0), Index(x0, y0 + BlockCells, z0), 1, nx * ny);
            Follow((x0, y0, z0 - BlockCells), Index(x0, y0, z0), 1, nx);
            Follow((x0, y0, z0 + BlockCells), Index(x0, y0, z0 + BlockCells), 1, nx);
        }

        // The side of a block that lies on another one, from its first sample along two axes.
        void Follow((int X, int Y, int Z) next, int from, int across, int up)
        {
            // The last sample each way only closes the cell before it, so no block begins there. A
            // known block added again would count its crossings twice.
            if (next.X < 0 || next.Y < 0 || next.Z < 0 || next.X >= nx - 1 || next.Y >= ny - 1 || next.Z >= nz - 1 || known.Contains(next))
            {
                return;
            }

            // One of the 16 samples with another sign than the first is enough: the surface passes
            // through this side into the next block.
            bool isInside = samples[from] < 0f;
            for (int k = 1; k < (BlockCells + 1) * (BlockCells + 1); k++)
            {
                if (samples[from + k % (BlockCells + 1) * across + k / (BlockCells + 1) * up] < 0f != isInside)
                {
                    known.Add(next);
                    blocks.Add(next);
                    return;
                }
            }
        }

        // Where the surface crosses the edges of the grid; the four cells around an edge share its plane.
        var sums = new List<CellPlanes>();
        var edges = new List<(int Sample, int Axis, bool Leaving)>();
        int[] steps = [1, nx, nx * ny];
        foreach ((int x0, int y0, int z0) in blocks)
        {
            for (int z = z0; z < z0 + BlockCells; z++)
            {
                for (int y = y0; y < y0 + BlockCells; y++)
                {
                    for (int x = x0; x < x0 + BlockCells; x++)
                    {
                        int at = Index(x, y, z);
                        float a = samples[at];
                        // Only the three edges that start at the low corner; the others belong to
                        // neighbouring cells, so no edge is handled twice.
                        for (int axis = 0; axis < 3; axis++)
                        {
                            float b = samples[at + steps[axis]];
                            // Exactly zero counts as outside. Past this check the signs differ, so
                            // a - b can't be zero.
                            if (a < 0f == b < 0f)
                            {
                                continue;
                            }

                            (int u, int v) = axis == 0 ? (1, 2) : axis == 1 ? (2, 0) : (0, 1);
                            Vector3 step = (axis == 0 ? Vector3.UnitX : axis == 1 ? Vector3.UnitY : Vector3.UnitZ) * cell;
                            Vector3 from = Corner(x, y, z);
                            // A straight line between the samples gives a first guess, and the
                            // distance there narrows it once more. With a = -1 and b = 3, t is
                            // 0.25; if d is -0.5, the surface lies further on, at 0.25 + 0.75 *
                            // 0.5 / 3.5, about 0.36.
                            float t = a / (a - b);
                            Vector3 p = from + step * t;
                            float d = distance(p);
                            t = d < 0f == a < 0f ? t + (1f - t) * d / (d - b) : t * a / (a - d);
                            p = from + step * t;
                            Vector3 normal = Gradient(distance, p, 0.5f);
                            for (int side = 0; side < 4; side++)
                            {
                                int corner = at - ((side & 1) != 0 ? steps[u] : 0) - ((side & 2) != 0 ? steps[v] : 0);
                                if (corner < 0)
                                {
                                    continue;
                                }

                                int slot = cells[corner];
                                // The first crossing beside a cell opens its slot, so Solve never
                                // divides by a count of zero.
                                if (slot < 0)
                                {
                                    slot = cells[corner] = sums.Count;
                                    sums.Add(new CellPlanes(corner));
                                }

                                sums[slot].Add(p, normal);
                            }

                            edges.Add((at, axis, a < 0f));
                        }
                    }
                }
            }
        }

        Vector3[] points = new Vector3[sums.Count];
        for (int i = 0; i < points.Length; i++)
        {
            int corner = sums[i].Corner;
            Vector3 low = Corner(corner % nx, corner / nx % ny, corner / (nx * ny));
            points[i] = sums[i].Solve(low, low + new Vector3(cell), Pull);
        }

        var triangles = new List<int>(edges.Count * 6);
        foreach ((int at, int axis, bool leaving) in edges)
        {
            (int u, int v) = axis == 0 ? (1, 2) : axis == 1 ? (2, 0) : (0, 1);
            // The cells in turn around the edge. An index before the grid's start or a cell
            // without planes gives no triangles.
            int a = cells[at], b = at >= steps[u] ? cells[at - steps[u]] : -1;
            int c = at >= steps[u] + steps[v] ? cells[at - steps[u] - steps[v]] : -1, d = at >= steps[v] ? cells[at - steps[v]] : -1;
            if (a < 0 || b < 0 || c < 0 || d < 0)
            {
                continue;
            }

            // The surface faces along the axis if the edge starts inside, and against it
            // otherwise; the swap keeps the winding the same seen from outside.
            if (leaving)
            {
                (b, d) = (d, b);
            }

            if (Vector3.DistanceSquared(points[a], points[c]) <= Vector3.DistanceSquared(points[b], points[d]))
            {
                triangles.AddRange([a, b, c, a, c, d]);
            }
            else
            {
                triangles.AddRange([a, b, d, b, c, d]);
            }
        }

        return new Surface(points, triangles.ToArray());
    }

    /// <summary>The outward direction at a point near the surface.</summary>
    public static Vector3 Gradient(Func<Vector3, float> distance, Vector3 p, float reach)
    {
        // Four points of a tetrahedron give the slope along all axes.
        float a = distance(p + new Vector3(reach, -reach, -reach));
        float b = distance(p + new Vector3(-reach, -reach, reach));
        float c = distance(p + new Vector3(-reach, reach, -reach));
        float d = distance(p + new Vector3(reach));
        // For a distance of p.X alone and a reach of 0.5 this is (2, 0, 0); only the direction is
        // kept.
        var slope = new Vector3(a - b - c + d, -a - b + c + d, -a + b - c + d);
        float length = slope.Length();
        return length < 1e-9f ? Vector3.UnitY : slope / length;
    }

    /// <summary>Moves a point onto the surface.</summary>
    public static Vector3 Settle(Func<Vector3, float> distance, Vector3 p, int steps, float furthest)
    {
        Vector3 start = p;
        for (int i = 0; i < steps; i++)
        {
            float d = distance(p);
            if (MathF.Abs(d) < 0.05f)
            {
                break;
            }

            p -= Gradient(distance, p, 0.5f) * Math.Clamp(d, -furthest, furthest);
        }

        // A point that ends more than twice the furthest from its start goes back there: with 3,
        // beyond 6 units. If the steps run out, it may still lie off the surface.
        return Vector3.DistanceSquared(p, start) > furthest * furthest * 4f ? start : p;
    }

    /// <summary>
    /// Sums the planes of one cell's crossings into a least squares problem, so no crossing has to
    /// be kept. It has to stay a class: Add on a struct in a list would change a copy.
    /// </summary>
    private sealed class CellPlanes(int corner)
    {
        private Vector3 _sum;
        private int _count;
        private float _xx, _xy, _xz, _yy, _yz, _zz;
        private Vector3 _right;

        public int Corner { get; } = corner;

        public void Add(Vector3 p, Vector3 n)
        {
            _sum += p;
            _count++;
            _xx += n.X * n.X;
            _xy += n.X * n.Y;
            _xz += n.X * n.Z;
            _yy += n.Y * n.Y;
            _yz += n.Y * n.Z;
            _zz += n.Z * n.Z;
            _right += n * Vector3.Dot(n, p);
        }

        public Vector3 Solve(Vector3 low, Vector3 high, float pull)
        {
            Vector3 mean = _sum / _count;
            // Measured from the mean, so that the pull draws towards it and not towards the
            // origin.
            Vector3 right = _right - new Vector3(
                _xx * mean.X + _xy * mean.Y + _xz * mean.Z, _xy * mean.X + _yy * mean.Y + _yz * mean.Z, _xz * mean.X + _yz * mean.Y + _zz * mean.Z);
            // The pull makes flat cells solvable at little cost to corners. Two crossings with
            // normal X at (1, 0) and two with normal Y at (0, 1) have their mean at (0.5, 0.5);
            // each offset is 1 / 2.06, so the point comes to (0.985, 0.985), close to where the
            // planes meet.
            float a = _xx + pull, b = _yy + pull, c = _zz + pull;
            float determinant = a * (b * c - _yz * _yz) - _xy * (_xy * c - _yz * _xz) + _xz * (_xy * _yz - b * _xz);
            if (MathF.Abs(determinant) < 1e-9f)
            {
                return mean;
            }

            var offset = new Vector3(
                right.X * (b * c - _yz * _yz) + right.Y * (_xz * _yz - _xy * c) + right.Z * (_xy * _yz - _xz * b),
                right.X * (_yz * _xz - _xy * c) + right.Y * (a * c - _xz * _xz) + right.Z * (_xy * _xz - a * _yz),
                right.X * (_xy * _yz - b * _xz) + right.Y * (_xy * _xz - a * _yz) + right.Z * (a * b - _xy * _xy)) / determinant;
            // Nearly parallel planes may meet far away; this holds the point within its own cell.
            return Vector3.Clamp(mean + offset, low, high);
        }
    }
}
