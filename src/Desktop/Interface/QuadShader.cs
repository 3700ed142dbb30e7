/*
 * Builds a shader program from texts embedded in the assembly: one vertex shader shared by all,
 * and a fragment shader joined from a common part and the named one. The constructor looks up the
 * uniforms and ties the samplers to their texture slots once. Begin must come before SetClip,
 * which writes to whichever program is in use.
 */
using System.Numerics;
using System.Text;
using Corvane.Desktop.Drawing;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>One of the interface's shaders with the places of its values.</summary>
internal sealed unsafe class QuadShader : IDisposable
{
    private readonly uint _id;
    private readonly int _toClip, _clipArea, _clipCorner;
    private readonly string _name;

    public QuadShader(string name)
    {
        _name = "display " + name;
        _id = Leftovers.LoadShader(Read("quad.vertex.glsl"), Read("common.glsl") + Read(name + ".glsl"));
        // rlgl can answer a failed build with its default shader, so that id counts as failure
        // too.
        if (_id == 0 || _id == Rlgl.GetShaderIdDefault())
        {
            throw new InvalidDataException($"The interface's shader '{name}' can't be built; the console tells why.");
        }

        _toClip = Place("toClip");
        _clipArea = Place("clipArea");
        _clipCorner = Place("clipCorner");
        // Uniforms are written to the program in use and stay with it, so the slots needn't be set
        // again in Begin.
        Rlgl.EnableShader(_id);
        SetSlot("picture", 0);
        SetSlot("letters", 1);
        SetSlot("distances", 2);
        Rlgl.DisableShader();
    }

    public void Begin(Matrix4x4 toClip)
    {
        Card.Shader = _name;
        Rlgl.EnableShader(_id);
        // System.Numerics keeps a translation in the fourth row, raylib in the fourth column.
        Rlgl.SetUniformMatrix(_toClip, Matrix4x4.Transpose(toClip));
    }

    /// <summary>Rounds the corners of a part of the window, in its pixels from below.</summary>
    public void SetClip(Vector4 area, float corner)
    {
        // A place is -1 where this shader doesn't use the uniform.
        if (_clipArea >= 0)
        {
            Rlgl.SetUniform(_clipArea, &area, (int)ShaderUniformDataType.Vec4, 1);
        }

        if (_clipCorner >= 0)
        {
            Rlgl.SetUniform(_clipCorner, &corner, (int)ShaderUniformDataType.Float, 1);
        }
    }

    public void Dispose() => Rlgl.UnloadShaderProgram(_id);

    private void SetSlot(string sampler, int slot)
    {
        int place = Place(sampler);
        if (place >= 0)
        {
            Rlgl.SetUniform(place, &slot, (int)ShaderUniformDataType.Int, 1);
        }
    }

    private int Place(string uniform)
    {
        // OpenGL reads the name up to a zero byte, so "toClip" goes over as seven bytes.
        fixed (byte* name = Encoding.UTF8.GetBytes(uniform + "\0"))
        {
            return Rlgl.GetLocationUniform(_id, (sbyte*)name);
        }
    }

    private static string Read(string file)
    {
        using Stream stream = typeof(QuadShader).Assembly.GetManifestResourceStream(file)
            ?? throw new InvalidDataException($"The program lacks its shader '{file}'.");
        return new StreamReader(stream).ReadToEnd();
    }
}
