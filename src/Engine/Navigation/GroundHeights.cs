/*
 * Stores floor heights as shorts in a grid of blocks and answers a height by blending the four
 * places around it. The constructor fills the arrays from a lattice, or Read restores what Write
 * put in a stream; after that they are only looked up. _layers tells which part of _heights
 * belongs to a block, so the two must agree. At leaves it to TryGet to choose, among the layers,
 * the floor nearest to the rough height.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Navigation;

/// <summary>The exact height of the ground below a navigation mesh, in blocks of sixteen by sixteen places; floors above each other are layers of a block.</summary>
internal sealed class GroundHeights
{
    private const int Side = 16;
    /// <summary>
    /// A short thus reaches about 163.8 to either side of zero; heights beyond are clamped.
    /// </summary>
    private const float Step = 0.005f;
    private const short Missing = short.MinValue;

    /// <summary>A floor farther than this from where the height is wanted is another floor.</summary>
    private const float Reach = 0.9f;

    private readonly Vector2 _origin;
    private readonly float _spacing = Lattice.Spacing;
    private readonly int _width;
    private readonly int _depth;
    /// <summary>
    /// Running totals, one entry more than there are blocks: with [0, 2, 2, 3], block 0 owns layers
    /// 0 and 1, block 1 none and block 2 layer 2.
    /// </summary>
    private readonly int[] _layers = [0];
    private readonly short[] _heights = [];

    /// <summary>
    /// Without blocks TryGet refuses each place, so At hands back the rough height.
    /// </summary>
    public GroundHeights()
    {
    }

    public GroundHeights(Lattice lattice, int[] sheets)
    {
        _origin = lattice.Origin;
        // Rounded up, so 17 places need two blocks; the last blocks may stick out beyond the
        // lattice.
        _width = (lattice.Width + Side - 1) / Side;
        _depth = (lattice.Depth + Side - 1) / Side;
        _layers = new int[_width * _depth + 1];
        bool[] isWanted = FindWanted(lattice, sheets);
        var heights = new List<short>();
        var block = new List<short[]>();
        for (int b = 0; b < _width * _depth; b++)
        {
            block.Clear();
            for (int i = 0; i < Side * Side; i++)
            {
                (int first, int end) = lattice.SpotsIn(b % _width * Side + i % Side, b / _width * Side + i / Side);
                // Counts wanted spots of this place only, so the same layer may be a different
                // floor one place further. Lookups therefore go by height, not by layer.
                int layer = 0;
                for (int spot = first; spot < end; spot++)
                {
                    if (!isWanted[spot])
                    {
                        continue;
                    }

                    if (layer == block.Count)
                    {
                        block.Add(new short[Side * Side]);
                        block[^1].AsSpan().Fill(Missing);
                    }

                    // A height of 1.234 is kept as 247 and read as 1.235. The lower limit leaves
                    // out Missing, so a very low floor is not taken for a gap.
                    block[layer++][i] = (short)Math.Clamp(MathF.Round(lattice.HeightOf(spot) / Step), short.MinValue + 1, short.MaxValue);
                }
            }

            foreach (short[] layer in block)
            {
                heights.AddRange(layer);
            }

            _layers[b + 1] = _layers[b] + block.Count;
        }

        _heights = [.. heights];
    }

    private GroundHeights(Vector2 origin, int width, int depth, int[] layers, short[] heights)
    {
        _origin = origin;
        _width = width;
        _depth = depth;
        _layers = layers;
        _heights = heights;
    }

    /// <summary>The height of the ground at a place whose height is roughly known.</summary>
    public float At(float x, float z, float roughly)
    {
        float column = (x - _origin.X) / _spacing;
        float row = (z - _origin.Y) / _spacing;
        int left = (int)MathF.Floor(column);
        int near = (int)MathF.Floor(row);
        float sum = 0f;
        float weights = 0f;
        for (int i = 0; i < 4; i++)
        {
            // The bits of i pick the corners: 0 left near, 1 right near, 2 left far, 3 right far.
            int cx = left + (i & 1);
            int cz = near + (i >> 1);
            float weight = (1f - MathF.Abs(column - cx)) * (1f - MathF.Abs(row - cz));
            // A place exactly on a grid line gives the far corners no weight, and they are not
            // looked up.
            if (weight > 0f && TryGet(cx, cz, roughly, out float height))
            {
                sum += height * weight;
                weights += weight;
            }
        }

        // Dividing by the weights found makes up for missing corners: with weights 0.75 and 0.25
        // and only the first known, its height is the answer undiluted.
        return weights > 0.01f ? sum / weights : roughly;
    }

    /// <summary>
    /// Read must take the fields in this same order. The array lengths are not written: one follows
    /// from width and depth, the other from the last entry of _layers. The spacing is not written
    /// either, so stored data holds only for the same Lattice.Spacing.
    /// </summary>
    public void Write(BinaryWriter to)
    {
        to.Write(_origin.X);
        to.Write(_origin.Y);
        to.Write(_width);
        to.Write(_depth);
        to.Write(MemoryMarshal.AsBytes(_layers.AsSpan()));
        to.Write(MemoryMarshal.AsBytes(_heights.AsSpan()));
    }

    public static GroundHeights Read(BinaryReader from)
    {
        var origin = new Vector2(from.ReadSingle(), from.ReadSingle());
        int width = from.ReadInt32();
        int depth = from.ReadInt32();
        if (width is < 0 or > 10_000 || depth is < 0 or > 10_000)
        {
            throw new InvalidDataException("The navigation mesh is damaged.");
        }

        int[] layers = new int[width * depth + 1];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(layers.AsSpan()));
        for (int i = 0; i < layers.Length - 1; i++)
        {
            // For each block the total may not fall, nor rise by more than MostFloors, because
            // TryGet uses neighbouring entries as a range of layers.
            if (layers[0] != 0 || layers[i + 1] < layers[i] || layers[i + 1] > layers[i] + StandingRoom.MostFloors)
            {
                throw new InvalidDataException("The navigation mesh is damaged.");
            }
        }

        short[] heights = new short[layers[^1] * Side * Side];
        // A stream that ends too early throws here instead of leaving zeros as heights.
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(heights.AsSpan()));
        return new GroundHeights(origin, width, depth, layers, heights);
    }

    /// <summary>Spots of the mesh and the floors right beside them, so that heights hold up to its very edge.</summary>
    private static bool[] FindWanted(Lattice lattice, int[] sheets)
    {
        bool[] isWanted = new bool[sheets.Length];
        for (int spot = 0; spot < sheets.Length; spot++)
        {
            if (sheets[spot] == 0)
            {
                continue;
            }

            int column = lattice.ColumnOf(spot);
            // Covers the three by three places around the spot, its own at i = 4; at the rim this
            // asks SpotsIn for places outside the lattice.
            for (int i = 0; i < 9; i++)
            {
                (int first, int end) = lattice.SpotsIn(column % lattice.Width + i % 3 - 1, column / lattice.Width + i / 3 - 1);
                for (int beside = first; beside < end; beside++)
                {
                    // The or keeps a spot that another neighbour already claimed, while floors
                    // more than a step above or below stay out.
                    isWanted[beside] |= MathF.Abs(lattice.HeightOf(beside) - lattice.HeightOf(spot)) <= Walker.StepHeight;
                }
            }
        }

        return isWanted;
    }

    private bool TryGet(int x, int z, float roughly, out float height)
    {
        height = roughly;
        // Negative places must go before the division, which rounds toward zero and would put -1
        // in block 0.
        if (x < 0 || z < 0 || x >= _width * Side || z >= _depth * Side)
        {
            return false;
        }

        // Mirrors the constructor's order: with three blocks per row, place (19, 18) is in block 4
        // at place 35.
        int block = z / Side * _width + x / Side;
        int place = z % Side * Side + x % Side;
        float least = Reach;
        for (int layer = _layers[block]; layer < _layers[block + 1]; layer++)
        {
            short found = _heights[layer * Side * Side + place];
            float difference = MathF.Abs(found * Step - roughly);
            // Missing times Step is a number like any other, so it must be ruled out by name.
            if (found != Missing && difference < least)
            {
                least = difference;
                height = found * Step;
            }
        }

        return least < Reach;
    }
}
