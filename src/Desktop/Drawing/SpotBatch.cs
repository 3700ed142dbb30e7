using System.Numerics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Collects soft spots and draws them in one call.</summary>
internal sealed unsafe class SpotBatch : IDisposable
{
    private const int Most = 512;

    private const int Float = 0x1406, One = 1, Zero = 0, OneMinusSourceAlpha = 0x0303, Add = 0x8006;

    private readonly ShaderProgram _shader;
    private readonly Corner[] _corners = new Corner[Most * 4];
    private readonly uint _array, _vertices, _indices;
    private int _count;

    public SpotBatch(string shaders)
    {
        _shader = new ShaderProgram(shaders, "spots.vs", "spots.fs");
        var indices = new ushort[Most * 6];
        for (int i = 0; i < Most; i++)
        {
            ReadOnlySpan<int> order = [0, 1, 2, 0, 2, 3];
            for (int j = 0; j < 6; j++)
            {
                indices[i * 6 + j] = (ushort)(i * 4 + order[j]);
            }
        }

        _array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_array);
        _vertices = Rlgl.LoadVertexBuffer(null, _corners.Length * sizeof(Corner), true);
        fixed (ushort* data = indices)
        {
            _indices = Rlgl.LoadVertexBufferElement(data, indices.Length * sizeof(ushort), false);
        }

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

        Span<Corner> corners = _corners.AsSpan(_count++ * 4, 4);
        corners[0] = new Corner(middle - right - up, new Vector4(-1f, -1f, (float)kind, 0f), color);
        corners[1] = new Corner(middle + right - up, new Vector4(1f, -1f, (float)kind, 0f), color);
        corners[2] = new Corner(middle + right + up, new Vector4(1f, 1f, (float)kind, 0f), color);
        corners[3] = new Corner(middle - right + up, new Vector4(-1f, 1f, (float)kind, 0f), color);
    }

    public void Draw(in Matrix4x4 toCube)
    {
        if (_count == 0)
        {
            return;
        }

        fixed (Corner* data = _corners)
        {
            Rlgl.UpdateVertexBuffer(_vertices, data, _count * 4 * sizeof(Corner), 0);
        }

        Rlgl.EnableColorBlend();
        Rlgl.SetBlendFactorsSeparate(One, OneMinusSourceAlpha, Zero, One, Add, Add);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.DisableDepthMask();
        Rlgl.DisableBackfaceCulling();
        _shader.Use();
        _shader.Set("toCube", toCube);
        Rlgl.EnableVertexArray(_array);
        Card.DrawIndexed(0, _count * 6);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
        Rlgl.EnableBackfaceCulling();
        Rlgl.EnableDepthMask();
        _count = 0;
    }

    public void Dispose()
    {
        _shader.Dispose();
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_vertices);
        Rlgl.UnloadVertexBuffer(_indices);
    }

    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct Corner(Vector3 Position, Vector4 Place, Vector4 Color);
}
