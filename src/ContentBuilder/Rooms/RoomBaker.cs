using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Town.Light;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Builds all interiors from their plan: meshes with light, solid shape and places, in a folder for each scene.</summary>
public sealed class RoomBaker : Baker
{
    public override string Output => RoomPlaces.Folder;

    public override IReadOnlyList<string> Inputs => ["rooms"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Rooms", "ContentBuilder/Town/MeshBuilder.cs", "ContentBuilder/Town/Light", "Engine/Graphics/RoomLight.cs", "Engine/Graphics/RoomPeriod.cs", "Engine/Graphics/RoomWindow.cs", "Engine/Graphics/RoomLamp.cs"];

    public override float Effort => 145f;

    /// <summary>Reads the files and builds every room without its light.</summary>
    internal static void Check(string content)
    {
        string folder = Path.Combine(content, "rooms");
        RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
        pictures.Paint();
        var things = new RoomThings(Path.Combine(folder, "things.txt"), pictures);
        things.Check();
        foreach (Room room in Room.Read(Path.Combine(folder, "rooms.txt")))
        {
            new RoomBuilder(room, things, pictures).Build();
            room.Lines.Where(line => line.Keyword is not ("view" or "idea")).ToList().ForEach(line => line.CheckOptions());
        }
    }

    public override void Bake(BakeContext context)
    {
        string folder = Path.Combine(context.Content, "rooms");
        RoomPictures pictures = RoomPictures.Read(Path.Combine(folder, "pictures.txt"));
        var things = new RoomThings(Path.Combine(folder, "things.txt"), pictures);
        string cache = Path.Combine(context.Repository, "artifacts", "cache", "rooms");
        Directory.CreateDirectory(cache);
        var used = new ConcurrentDictionary<string, bool>();
        List<Room> rooms = Room.Read(Path.Combine(folder, "rooms.txt"));
        int done = 0;
        // Two at a time: each keeps several cores busy, and a lot of memory.
        Parallel.ForEach(rooms, new ParallelOptions { MaxDegreeOfParallelism = 2 }, room =>
        {
            var builder = new RoomBuilder(room, things, pictures);
            builder.Build();
            var sheet = new LightSheet(builder.Meshes, room.Corner, room.Size);
            string own = Path.Combine(context.Output, room.Name);
            Directory.CreateDirectory(own);
            int number = 0;
            List<MeshData> meshes = sheet.Meshes();
            meshes.Add(RoomEnds.Build(meshes, room.Corner, room.Size));
            foreach (MeshData mesh in meshes)
            {
                using var file = new BinaryWriter(File.Create(Path.Combine(own, $"room-{++number}.mesh")));
                mesh.Write(file);
            }

            // Whoever moves in, or out, leaves the light as it is.
            float gloss = room.Source.Value("gloss", 0.4f);
            string kept = Path.Combine(cache, Mark(context.Repository, builder, gloss, room.IsDark));
            used[kept] = true;
            if (!File.Exists(kept))
            {
                RoomLight light = new LightTracer(sheet, room.Corner, room.Size, builder.Windows, builder.Lamps, room.IsDark).Trace();
                light.Mirrors = [.. builder.Mirrors];
                light.Gloss = gloss;
                light.Save(kept + ".part");
                File.Move(kept + ".part", kept, true);
            }

            File.Copy(kept, Path.Combine(own, RoomLight.File), true);
            var collision = new CollisionData();
            collision.Boxes.AddRange(builder.Solids);
            using (var file = new BinaryWriter(File.Create(Path.Combine(own, "room.collision"))))
            {
                collision.Write(file);
            }

            using (var file = new BinaryWriter(File.Create(Path.Combine(own, "veils.boxes"))))
            {
                builder.Veils.Write(file);
            }

            File.WriteAllText(Path.Combine(own, RoomPlaces.File), new Serializer().ToText(builder.Places, true));
            RoomCheck.Complaints(builder.Places, collision.Boxes).ForEach(context.Report);
            context.Report($"{room.Name}: {sheet.TriangleCount} triangles, light {sheet.Width} × {sheet.Height}");
            context.Advance((float)Interlocked.Increment(ref done) / rooms.Count);
        });
        foreach (string old in Directory.EnumerateFiles(cache).Where(file => !used.ContainsKey(file)).ToArray())
        {
            File.Delete(old);
        }
    }

    /// <summary>What a room's light follows from.</summary>
    private static string Mark(string repository, RoomBuilder builder, float gloss, bool isDark)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach ((int wall, MeshData mesh) in builder.Meshes)
        {
            hash.AppendData([(byte)wall, .. LightCache.Mark(mesh)]);
        }

        hash.AppendData(Encoding.UTF8.GetBytes($"{gloss}{(isDark ? " dark" : "")} {string.Join(' ', builder.Windows)} {string.Join(' ', builder.Lamps)} {string.Join(' ', builder.Mirrors)}"));
        foreach (string file in (ReadOnlySpan<string>)["LightSheet.cs", "LightTracer.cs"])
        {
            hash.AppendData(File.ReadAllBytes(Path.Combine(repository, "src", "ContentBuilder", "Rooms", file)));
        }

        return Convert.ToHexString(hash.GetHashAndReset())[..32];
    }
}
