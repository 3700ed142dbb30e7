/*
 * Keeps one vertex buffer with a record for each quad and draws them together as instances, six
 * vertices apiece. The constructor makes the vertex array and has Grow add the first buffer; Draw
 * refills that buffer with each call and enlarges it beforehand if the quads don't fit. Draw
 * changes blending, depth writing and culling, and sets them to fixed values afterwards.
 */
using System.Numerics;
using Corvane.Engine.Effects;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws all pieces of all effects in one call.</summary>
internal sealed unsafe class EffectPainter : IDisposable
{
    private const int Float = 0x1406, UnsignedByte = 0x1401, One = 1, OneMinusCover = 0x88FB, Add = 0x8006, Less = 0x800B;
    private const int FirstRoom = 2048;

    private readonly ShaderProgram _shader;
    private readonly uint _array, _map;
    private uint _quads;
    private int _room;

    public EffectPainter(string shaders, WorldTextures textures)
    {
        _shader = new ShaderProgram(shaders, "effects.vs", "effects.fs");
        _map = textures.Load(WorldTextures.EffectShapes);
        _array = Rlgl.LoadVertexArray();
        Grow(FirstRoom);
    }

    public void Draw(ReadOnlySpan<EffectQuad> quads, in Matrix4x4 toCube, Vector3 eye)
    {
        if (quads.Length == 0)
        {
            return;
        }

        if (quads.Length > _room)
        {
            // Twice the need, so that a slowly rising count doesn't call for a new buffer each
            // time: 2049 quads make room for 4098.
            Grow(quads.Length * 2);
        }

        Card.Write(_quads, quads, 0);

        Rlgl.EnableColorBlend();

        // No drawn line shines through what is solid.
        Rlgl.SetBlendFactorsSeparate(One, OneMinusCover, One, One, Add, Less);
        // The factors only take effect with this call, so they have to be set before it.
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.DisableDepthMask();
        Rlgl.DisableBackfaceCulling();
        _shader.Use();
        _shader.Set("toCube", toCube);
        _shader.Set("eye", eye);
        _shader.Set("shapes", 0, _map);
        Rlgl.EnableVertexArray(_array);
        Card.Draw(6, quads.Length);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
        Rlgl.EnableBackfaceCulling();
        Rlgl.EnableDepthMask();
    }

    public void Dispose()
    {
        _shader.Dispose();
        Rlgl.UnloadTexture(_map);
        Rlgl.UnloadVertexArray(_array);
        Rlgl.UnloadVertexBuffer(_quads);
    }

    private void Grow(int room)
    {
        if (_quads != 0)
        {
            Rlgl.UnloadVertexBuffer(_quads);
        }

        _room = room;
        Rlgl.EnableVertexArray(_array);
        _quads = Rlgl.LoadVertexBuffer(null, room * sizeof(EffectQuad), true);
        ReadOnlySpan<int> sizes = [3, 3, 3, 3, 4, 4, 4, 3, 4, 4, 4];
        // Order and sizes must match the fields of EffectQuad: eight float attributes fill bytes 0
        // to 107, three colours of four bytes follow up to 119.
        for (int i = 0, offset = 0; i < sizes.Length; i++)
        {
            bool isColor = i >= 8;
            Rlgl.SetVertexAttribute((uint)i, sizes[i], isColor ? UnsignedByte : Float, isColor, sizeof(EffectQuad), offset);
            Rlgl.EnableVertexAttribute((uint)i);
            Rlgl.SetVertexAttributeDivisor((uint)i, 1);
            offset += isColor ? 4 : sizes[i] * 4;
        }

        Rlgl.DisableVertexArray();
    }
}
