using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Town.Light;

/// <summary>
/// Keeps the light of every mesh by what it was made from: the mesh itself, all that stands near it, and the lamps.
/// Whoever moves a bench waits for the light around that bench only.
/// </summary>
public sealed class LightCache(string folder, string version)
{
    private readonly ConcurrentDictionary<string, bool> _used = [];

    /// <summary>What a mesh's shape and colours boil down to.</summary>
    public static byte[] Mark(MeshData mesh)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(MemoryMarshal.AsBytes<Vector3>(mesh.Positions));
        hash.AppendData(MemoryMarshal.AsBytes<Vector3>(mesh.Normals));
        hash.AppendData(MemoryMarshal.AsBytes<uint>(mesh.Colors));
        hash.AppendData(MemoryMarshal.AsBytes<ushort>(mesh.Indices));
        return hash.GetHashAndReset();
    }

    /// <param name="marks">Of the mesh and of everything around it, in a fixed order.</param>
    public string Name(IEnumerable<byte[]> marks)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(System.Text.Encoding.UTF8.GetBytes(version));
        foreach (byte[] mark in marks)
        {
            hash.AppendData(mark);
        }

        return Convert.ToHexString(hash.GetHashAndReset())[..32];
    }

    public bool Holds(string name, MeshData mesh)
    {
        var file = new FileInfo(Path.Combine(folder, name));
        return file.Exists && file.Length == (long)mesh.Positions.Length * MeshData.LightLayers * sizeof(uint);
    }

    public bool TryRead(string name, MeshData mesh)
    {
        _used[name] = true;
        if (!Holds(name, mesh))
        {
            return false;
        }

        int count = mesh.Positions.Length;
        using FileStream stream = File.OpenRead(Path.Combine(folder, name));
        mesh.Light = new uint[MeshData.LightLayers][];
        for (int layer = 0; layer < MeshData.LightLayers; layer++)
        {
            mesh.Light[layer] = new uint[count];
            stream.ReadExactly(MemoryMarshal.AsBytes(mesh.Light[layer].AsSpan()));
        }

        return true;
    }

    public void Write(string name, MeshData mesh)
    {
        Directory.CreateDirectory(folder);

        // Meshes that are alike and stand alike share a name, and two cores may write them at the same moment.
        string file = Path.Combine(folder, name), draft = $"{file}.{Path.GetRandomFileName()}";
        using (FileStream stream = File.Create(draft))
        {
            foreach (uint[] layer in mesh.Light)
            {
                stream.Write(MemoryMarshal.AsBytes(layer.AsSpan()));
            }
        }

        File.Move(draft, file, true);
    }

    /// <summary>Forgets what nothing asked for this time.</summary>
    public void Clean()
    {
        foreach (string file in Directory.Exists(folder) ? Directory.EnumerateFiles(folder) : [])
        {
            if (!_used.ContainsKey(Path.GetFileName(file)))
            {
                File.Delete(file);
            }
        }
    }
}
