/*
 * Compiles and links a vertex and a fragment shader into one program and returns its id, or
 * throws.
 */
using System.Text;
using Raylib_cs;

namespace Corvane.Desktop.People;

/// <summary>Reads a pair of shader files.</summary>
internal static unsafe class ShaderFile
{
    public static uint Load(string vertexFile, string fragmentFile)
    {
        fixed (byte* vertex = Encoding.UTF8.GetBytes(File.ReadAllText(vertexFile) + "\0"))
        fixed (byte* fragment = Encoding.UTF8.GetBytes(File.ReadAllText(fragmentFile) + "\0"))
        {
            uint program = Rlgl.LoadShaderCode((sbyte*)vertex, (sbyte*)fragment);
            // Raylib can answer a failed compile with its default shader, so that id counts as
            // failure just like 0.
            return program != 0 && program != Rlgl.GetShaderIdDefault()
                ? program
                : throw new InvalidDataException($"The shader '{vertexFile}' or '{fragmentFile}' doesn't compile on this machine; the lines above say why.");
        }
    }
}
