/*
 * Turns a vertex and a fragment file into one program on the graphics card, and hands values to it
 * by name. The constructor builds both texts with Read, which pastes included files in through
 * Append, and throws if no usable program comes of them. Use has to come before Set: a value goes
 * to whichever program is enabled, while its place is looked up in this one.
 */
using System.Numerics;
using System.Text;
using Corvane.Engine;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A shader from content/shaders. Files may take in others with <c>#include "name"</c>, and get words defined by the caller.</summary>
public sealed unsafe class ShaderProgram : IDisposable
{
    private readonly uint _id;
    /// <summary>
    /// Also keeps −1, so a name that the shader doesn't read is asked for just once.
    /// </summary>
    private readonly Dictionary<string, int> _places = [];

    public ShaderProgram(string folder, string vertex, string fragment, params ReadOnlySpan<string> words)
    {
        long begun = Effort.Begin();
        Name = words.Length == 0 ? fragment : fragment + " " + string.Join(' ', words);
        _id = Leftovers.LoadShader(Read(folder, vertex, words), Read(folder, fragment, words));
        // The id of the library's default shader counts as failure too, or that one would draw in
        // place of this.
        if (_id == 0 || _id == Rlgl.GetShaderIdDefault())
        {
            throw new InvalidDataException($"The shader '{Name}' doesn't compile on this machine; the lines above say why.");
        }

        Effort.End(begun, "reading shader", Name);
    }

    public string Name { get; }

    public void Use()
    {
        Card.Shader = Name;
        Rlgl.EnableShader(_id);
    }

    /// <summary>Where a value goes; −1, which takes any value silently, for one that this variant doesn't read.</summary>
    public int this[string name]
    {
        get
        {
            if (!_places.TryGetValue(name, out int place))
            {
                // The library reads up to a zero byte, which a .NET string doesn't bring along in
                // its bytes.
                fixed (byte* text = Encoding.ASCII.GetBytes(name + "\0"))
                {
                    _places[name] = place = Rlgl.GetLocationUniform(_id, (sbyte*)text);
                }
            }

            return place;
        }
    }

    public void Set(string name, float value) => Rlgl.SetUniform(this[name], &value, (int)ShaderUniformDataType.Float, 1);

    public void Set(string name, int value) => Rlgl.SetUniform(this[name], &value, (int)ShaderUniformDataType.Int, 1);

    public void Set(string name, ReadOnlySpan<Vector4> values)
    {
        // The count is in vectors, not in floats.
        fixed (Vector4* first = values)
        {
            Rlgl.SetUniform(this[name], first, (int)ShaderUniformDataType.Vec4, values.Length);
        }
    }

    public void Set(string name, ReadOnlySpan<Vector3> values)
    {
        fixed (Vector3* first = values)
        {
            Rlgl.SetUniform(this[name], first, (int)ShaderUniformDataType.Vec3, values.Length);
        }
    }

    public void Set(string name, Vector2 value) => Rlgl.SetUniform(this[name], &value, (int)ShaderUniformDataType.Vec2, 1);

    public void Set(string name, Vector3 value) => Rlgl.SetUniform(this[name], &value, (int)ShaderUniformDataType.Vec3, 1);

    public void Set(string name, Vector4 value) => Rlgl.SetUniform(this[name], &value, (int)ShaderUniformDataType.Vec4, 1);

    /// <summary>
    /// System.Numerics keeps a shift in the fourth row; transposed it stands in the fourth column,
    /// as matrix * vector needs in a shader.
    /// </summary>
    public void Set(string name, in Matrix4x4 value) => Rlgl.SetUniformMatrix(this[name], Matrix4x4.Transpose(value));

    /// <summary>Reads a texture through one of the card's slots.</summary>
    public void Set(string name, int slot, uint texture)
    {
        // The shader gets the number of the slot, not the texture's id. The slot has to be active
        // before the texture is bound, since binding goes to the active one.
        Rlgl.SetUniform(this[name], &slot, (int)ShaderUniformDataType.Int, 1);
        Rlgl.ActiveTextureSlot(slot);
        Rlgl.EnableTexture(texture);
    }

    public void Dispose() => Rlgl.UnloadShaderProgram(_id);

    private static string Read(string folder, string file, ReadOnlySpan<string> words)
    {
        // GLSL wants the version before all else, and the defines have to precede the code that
        // tests them.
        var text = new StringBuilder("#version 330\n");
        if (Card.Pictures > 1)
        {
            text.Append("#define CARD\n");
        }

        foreach (string word in words)
        {
            text.Append("#define ").Append(word).Append('\n');
        }

        Append(text, folder, file);
        return text.ToString();
    }

    private static void Append(StringBuilder text, string folder, string file)
    {
        foreach (string line in File.ReadLines(Path.Combine(folder, file)))
        {
            if (line.StartsWith("#include \"", StringComparison.Ordinal))
            {
                // Of #include "a.fs" the piece between the quotes is number 1. It is looked for in
                // the same folder, and may include others itself.
                Append(text, folder, line.Split('"')[1]);
            }
            else if (!line.StartsWith("#version", StringComparison.Ordinal))
            {
                // A version line in a file is left out, because Read has already written one.
                text.Append(line).Append('\n');
            }
        }
    }
}
