using System.Numerics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Collects soft spots and draws them in layers. Without a graphics card a shader computes for each pixel what any kind
/// needs, and the grain of wet ground is dear. So each layer has a shader of its own.
/// </summary>
internal sealed unsafe class SpotBatch : IDisposable
{
    private const int Most = 512;

    private const int Float = 0x1406, One = 1, Zero = 0, OneMinusSourceAlpha = 0x0303, Add = 0x8006;

    /// <summary>What is drawn later lies above. Between halos and shine the order doesn't matter: both only add light.</summary>
    private static readonly SpotKind[][] s_layers = [[SpotKind.Puddle], [SpotKind.Shade, SpotKind.Halo], [SpotKind.Shine]];

    private readonly ShaderProgram[] _shaders;
    private readonly Corner[] _corners = new Corner[Most * 4];
    private readonly SpotKind[] _kinds = new SpotKind[Most];
    private readonly ushort[] _order = new ushort[Most * 6];
    private readonly uint _array, _vertices, _indices;
    private int _count;

    public SpotBatch(string shaders)
    {
        _shaders = Array.ConvertAll(s_layers, layer => new ShaderProgram(shaders, "spots.vs", "spots.fs", layer[0].ToString().ToUpperInvariant()));
        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);
        _vertices = Rlgl.LoadVertexBuffer(null, _corners.Length * sizeof(Corner), true);
        _indices = Rlgl.LoadVertexBufferElement(null, _order.Length * sizeof(ushort), true);
        ReadOnlySpan<int> sizes = [3, 4, 4], offsets = [0, 12, 28];
        for (int i = 0; i < 3; i++)
        {
            Rlgl.SetVertexAttribute((uint)i, sizes[i], Float, false, sizeof(Corner), offsets[i]);
            Rlgl.EnableVertexAttribute((uint)i);
        }

        Rlgl.DisableVertexArray();
    }

    /// <param name="right">From the middle to the right edge.</param>
    /// <param name="up">From the middle to the upper edge.</param>
    public void AddSpot(SpotKind kind, Vector3 middle, Vector3 right, Vector3 up, Vector4 color)
    {
        if (_count == Most)
        {
            return;
        }

        _kinds[_count] = kind;
        Vector2 reach = ReachOf(kind, color.W);
        (right, up) = (right * reach.X, up * reach.Y);
        Span<Corner> corners = _corners.AsSpan(_count++ * 4, 4);
        corners[0] = new Corner(middle - right - up, new Vector4(-reach.X, -reach.Y, (float)kind, 0f), color);
        corners[1] = new Corner(middle + right - up, new Vector4(reach.X, -reach.Y, (float)kind, 0f), color);
        corners[2] = new Corner(middle + right + up, new Vector4(reach.X, reach.Y, (float)kind, 0f), color);
        corners[3] = new Corner(middle - right + up, new Vector4(-reach.X, reach.Y, (float)kind, 0f), color);
    }

    public void Draw(in Matrix4x4 toCube)
    {
        if (_count == 0)
        {
            return;
        }

        Span<int> ends = stackalloc int[s_layers.Length];
        Sort(ends);
        Card.Write<Corner>(_vertices, _corners.AsSpan(0, _count * 4), 0);
        Card.Write<ushort>(_indices, _order.AsSpan(0, _count * 6), 0);

        Rlgl.EnableColorBlend();
        Rlgl.SetBlendFactorsSeparate(One, OneMinusSourceAlpha, Zero, One, Add, Add);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.DisableDepthMask();
        Rlgl.DisableBackfaceCulling();
        Rlgl.EnableVertexArray(_array);
        for (int layer = 0, first = 0; layer < ends.Length; first = ends[layer++])
        {
            if (ends[layer] > first)
            {
                _shaders[layer].Use();
                _shaders[layer].Set("toCube", toCube);
                Card.DrawIndexed(first, ends[layer] - first);
            }
        }

        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
        Rlgl.EnableBackfaceCulling();
        Rlgl.EnableDepthMask();
        _count = 0;
    }

    public void Dispose()
    {
        Array.ForEach(_shaders, static shader => shader.Dispose());
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        Rlgl.UnloadVertexBuffer(_indices);
    }

    /// <summary>
    /// How far from the middle light still brightens a pixel by half a step, across and along; what adds less changes none. By
    /// morning lamps fade for an hour, and most of what they light is such a rim.
    /// </summary>
    private static Vector2 ReachOf(SpotKind kind, float strength)
    {
        const float HalfStep = 0.5f / 255f;
        float least = Math.Clamp(HalfStep / MathF.Max(strength, HalfStep), 0f, 1f);
        return kind switch
        {
            SpotKind.Halo => new Vector2(1f - MathF.Sqrt(least)),
            SpotKind.Shine => new Vector2(1f - MathF.Sqrt(least), MathF.Sqrt(1f - least)),
            _ => Vector2.One,
        };
    }

    /// <summary>Puts the indices of each layer side by side, and tells where it ends.</summary>
    private void Sort(Span<int> ends)
    {
        ReadOnlySpan<int> order = [0, 1, 2, 0, 2, 3];
        int next = 0;
        for (int layer = 0; layer < ends.Length; layer++)
        {
            for (int spot = 0; spot < _count; spot++)
            {
                if (Array.IndexOf(s_layers[layer], _kinds[spot]) < 0)
                {
                    continue;
                }

                foreach (int corner in order)
                {
                    _order[next++] = (ushort)(spot * 4 + corner);
                }
            }

            ends[layer] = next;
        }
    }

    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Corner(Vector3 Position, Vector4 Place, Vector4 Color);
}
