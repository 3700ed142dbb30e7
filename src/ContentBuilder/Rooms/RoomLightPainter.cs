/*
 * Traces a room's light only when something it depends on has changed, and otherwise copies it
 * from a cache below the repository. Paint asks Mark for a hash of those things and puts it into
 * the name of the cache entry, so that a different room, gloss or tracer finds no file and is
 * traced anew. Every result, traced or copied, is first written under a draft name and then moved
 * into place.
 */
using System.Security.Cryptography;
using System.Text;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Follows the light through rooms, and keeps what it found: whoever moves in, or out, leaves the light as it is.</summary>
internal sealed class RoomLightPainter
{
    private readonly string _repository, _cache;

    public RoomLightPainter(string repository)
    {
        _repository = repository;
        _cache = Path.Combine(repository, "artifacts", "cache", "rooms");
        Directory.CreateDirectory(_cache);
    }

    public void Paint(Room room, RoomBuilder builder, LightSheet sheet, string file)
    {
        float gloss = room.Source.Value("gloss", 0.4f);
        // The ".part" name never equals the kept one, so a save that broke off is not taken for a
        // finished entry.
        string kept = Path.Combine(_cache, $"{room.Name}-{Mark(builder, gloss, room.IsDark)}"), draft = kept + ".part";
        if (!File.Exists(kept))
        {
            foreach (string old in Directory.GetFiles(_cache, room.Name + "-*"))
            {
                File.Delete(old);
            }

            RoomLight light = new LightTracer(sheet, room.Corner, room.Size, builder.Windows, builder.Lamps, room.IsDark).Trace();
            light.Mirrors = [.. builder.Mirrors];
            light.Gloss = gloss;
            light.Save(draft);
            File.Move(draft, kept);
        }

        // Whole at once: somebody may be waiting at the door.
        File.Copy(kept, draft, true);
        File.Move(draft, file, true);
    }

    /// <summary>What a room's light follows from.</summary>
    private string Mark(RoomBuilder builder, float gloss, bool isDark)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        // The wall's number goes in before its mesh, so the same mesh on another wall gives
        // another mark.
        foreach ((int wall, MeshData mesh) in builder.Meshes)
        {
            hash.AppendData([(byte)wall, .. LightCache.Mark(mesh)]);
        }

        hash.AppendData(Encoding.UTF8.GetBytes($"{gloss}{(isDark ? " dark" : "")} {string.Join(' ', builder.Windows)} {string.Join(' ', builder.Lamps)} {string.Join(' ', builder.Mirrors)} {string.Join(' ', RoomPeriod.All)} {string.Join(' ', RoomPeriod.All.Select(period => period.ToSun(builder.Windows)))}"));
        foreach (string file in (ReadOnlySpan<string>)["LightSheet.cs", "LightTracer.cs"])
        {
            hash.AppendData(File.ReadAllBytes(Path.Combine(_repository, "src", "ContentBuilder", "Rooms", file)));
        }

        // The first 32 hex digits stand for 16 of the hash's 32 bytes, which keeps file names
        // short.
        return Convert.ToHexString(hash.GetHashAndReset())[..32];
    }
}
