/*
 * Turns a thing's list of parts into geometry in one mesh. The ordinary parts go first, in a
 * single call to one of two builders, and then a second pass handles the words "room", "jacket"
 * and "slab", which that call is not given. A "room" part brings in a whole piece of furniture
 * from the rooms' own files, with the rooms' pictures instead of the caller's.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Props;

/// <summary>Builds things from their parts, and with them what only talks need: large walls with a surface, the furniture of the rooms, and clothes that nobody wears.</summary>
internal sealed class StageParts
{
    private readonly RoomPictures _pictures, _roomPictures;
    private readonly RoomThings _furniture;
    /// <summary>
    /// Read when the first jacket is built and then kept, so things without jackets never need
    /// marks.txt.
    /// </summary>
    private readonly Lazy<Dictionary<string, Mark>> _marks;

    public StageParts(string content, RoomPictures pictures)
    {
        string rooms = Path.Combine(content, "rooms");
        (_pictures, _roomPictures) = (pictures, RoomPictures.Read(Path.Combine(rooms, "pictures.txt")));
        _furniture = new RoomThings(Path.Combine(rooms, "things.txt"), _roomPictures);
        _marks = new(() => Mark.ReadAll(Path.Combine(content, "people", "marks.txt")));
    }

    public void Build(MeshBuilder mesh, RoomThings.Thing thing)
    {
        // A word handled in the loop below must be excluded here too, or its part is also passed
        // to the ordinary builder.
        IEnumerable<RoomThings.Part> plain = thing.Parts.Where(static part => part.Word is not ("room" or "slab" or "jacket"));
        var style = new PartStyle(_pictures, thing.Color);
        if (NearParts.IsNear(thing))
        {
            new NearParts(mesh, style).Build(plain);
        }
        else
        {
            RoomThings.Build(mesh, plain, style, Matrix4x4.Identity);
        }

        foreach (RoomThings.Part part in thing.Parts)
        {
            part.Return();
            if (part.Word == "room")
            {
                Furnish(mesh, part);
            }
            else if (part.Word == "jacket")
            {
                new EmptyJacket(mesh, part, _marks.Value).Build();
            }
            else if (part.Word == "slab")
            {
                // The files' front looks towards +z, the town's towards -Z.
                float x = part[0], y = part[1], z = part[2], w = part[3] / 2f, h = part[4], d = part[5];
                // x is the middle, y the bottom, and depth grows towards the front: z=1 with d=0.2
                // fills -1.2 to -1 here.
                mesh.Box(SurfaceOf(part), new(x - w, y, -z - d), new(x + w, y + h, -z));
            }
        }
    }

    private void Furnish(MeshBuilder mesh, RoomThings.Part part)
    {
        string name = part.Names.Count > 0 ? part.Names[0] : throw part.Fault("a piece of furniture is: room NAME x y z yaw.");
        // Among things of one name, each flag scores +1 if the part names it and -1 if not, and
        // each equal option adds 1. Asked for flag a, a thing with only a scores 1, one with a and
        // b scores 0. The first wins a tie.
        RoomThings.Thing thing = _furniture.All.Where(thing => thing.Name == name).MaxBy(thing => thing.Flags.Count(part.Names.Contains) * 2 - thing.Flags.Count
            + thing.Options.Count(option => part.Options.TryGetValue(option.Key, out string? wanted) && wanted == option.Value)) ?? throw part.Fault($"no room has a '{name}'.");
        Color color = part.Options.TryGetValue("col", out string? own) ? Color.Parse(own) : thing.Color;
        // Turned before it is moved, so yaw, in degrees, spins the piece about its own origin.
        Matrix4x4 place = Matrix4x4.CreateRotationY(part.Or(3, 0f) * Maths.DegreesToRadians) * Matrix4x4.CreateTranslation(part[0], part[1], part[2]);
        RoomThings.Build(mesh, thing.Parts, new PartStyle(_roomPictures, color), place);
    }

    private static Paint SurfaceOf(RoomThings.Part part)
    {
        Color color = Color.Parse(part.Tone);
        // A slab without a name ends in the fault as well, since no surface is the default.
        return (part.Names.Count > 0 ? part.Names[0] : "") switch
        {
            "plaster" => Paint.Plaster(color),
            "tiles" => Paint.Tiles(color),
            "paving" => Paint.Paving(color),
            "planks" => Paint.Planks(color),
            "asphalt" => Paint.Asphalt(color),
            "grass" => Paint.Grass(color),
            _ => throw part.Fault("a slab is of plaster, tiles, paving, planks, asphalt or grass."),
        };
    }
}
