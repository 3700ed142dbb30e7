using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine.Storage;
using Corvane.Game.Things;

namespace Corvane.ContentBuilder.Props;

/// <summary>Builds what people take in their hands: a mesh for each thing, and how each is held.</summary>
public sealed class PropBaker : Baker
{
    private const string Material = "surface/props";
    private const int SheetSize = 2816;

    public override string Output => HoldList.Folder;

    public override IReadOnlyList<string> Inputs => ["props", "rooms/things.txt", "rooms/pictures.txt", "people/marks.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Props", "ContentBuilder/People/Mark.cs", "ContentBuilder/Rooms/PartBuilder.cs", "ContentBuilder/Rooms/RoomThings.cs", "ContentBuilder/Rooms/RoomPictures.cs", "ContentBuilder/Town/MeshBuilder.cs", "ContentBuilder/Town/Paint.cs", "Game/Things/Hold.cs", "Game/Things/HoldList.cs", "Engine/Graphics/MeshPacker.cs"];

    public static RoomPictures PicturesOf(string content, int language = 0) => RoomPictures.Read(Path.Combine(content, "props", "pictures.txt"), Material, SheetSize, language);

    internal static void Check(string content)
    {
        RoomPictures pictures = PicturesOf(content);
        pictures.Paint();
        var things = new RoomThings(Path.Combine(content, "props", "things.txt"), pictures, isHeld: true);
        var stage = new StageParts(content, pictures);
        if (things.All.GroupBy(static thing => thing.Name).FirstOrDefault(static same => same.Count() > 1) is { } twice)
        {
            throw twice.Last().Parts[0].Fault($"there is a thing '{twice.Key}' above already.");
        }

        foreach (RoomThings.Thing thing in things.All)
        {
            stage.Build(new MeshBuilder(Detail.Near), thing);
        }

        foreach (RoomThings.Part part in things.All.SelectMany(thing => thing.Parts).Where(part => part.Word == "hold"))
        {
            part.Return();
            ReadHold(part);
        }
    }

    public override void Bake(BakeContext context)
    {
        RoomPictures pictures = PicturesOf(context.Content);
        var things = new RoomThings(Path.Combine(context.Content, "props", "things.txt"), pictures, isHeld: true);
        var stage = new StageParts(context.Content, pictures);
        var list = new HoldList();
        List<Hold> holds = [];
        foreach (RoomThings.Thing thing in things.All)
        {
            var mesh = new MeshBuilder(Detail.Near) { Step = 50f };
            stage.Build(mesh, thing);
            using (var file = new BinaryWriter(File.Create(Path.Combine(context.Output, thing.Name + ".mesh"))))
            {
                mesh.Meshes()[0].Write(file);
            }

            // What doesn't say how it is held is held like the thing before it.
            List<Hold> own = [.. thing.Parts.Where(part => part.Word == "hold").Select(ReadHold)];
            holds = own.Count > 0 ? own : holds;
            list.things[thing.Name] = [.. holds];
            if (thing.Options.TryGetValue("also", out string? second))
            {
                list.others[second] = thing.Name;
            }
        }

        File.WriteAllText(Path.Combine(context.Output, HoldList.File), new Serializer().ToText(list, true));
        context.Report($"{things.All.Count} things for hands");
    }

    private static Hold ReadHold(RoomThings.Part part) => new()
    {
        hand = part.Names.Count > 0 && Enum.TryParse(part.Names[0], true, out HoldHand hand) ? hand : throw part.Fault("a thing is held right, both or along."),
        point = new(part[0], part[1], part[2]), turn = new(part.Or(3, 0f), part.Or(4, 0f), part.Or(5, 0f)), fingers = part.Or(6, 0.6f),
        isLevel = part.Names.Contains("level"), isStill = part.Names.Contains("still"), isDown = part.Names.Contains("down"), isOnPalms = part.Names.Contains("palms"),
        size = part.Option("size", 1f), apart = part.Option("apart", 0.2f), left = part.Options.GetValueOrDefault("left") ?? "",
    };
}
