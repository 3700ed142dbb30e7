using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Storage;
using Corvane.Game.Things;

namespace Corvane.ContentBuilder.Props;

/// <summary>Builds what people take in their hands: a mesh for each thing, and how each is held.</summary>
public sealed class PropBaker : Baker
{
    private const string Material = "surface/props";
    private const int SheetSize = 4992;

    /// <summary>What is thinner, in metres, is held at its edge, and so much of it lies under the thumb.</summary>
    private const float Sheet = 0.024f, UnderThumb = 0.026f;

    private const float AsHighAsHand = 0.12f;

    /// <summary>What is thicker isn't held at its edges. Those who read have it there so far above its lower end, as a share of its height, and no higher than this.</summary>
    private const float Thick = 0.06f, Low = 0.3f, Highest = 0.045f;

    /// <summary>What is higher than this would hide the face behind it: it hangs from hands that are so far below its upper edge.</summary>
    private const float Tall = 0.4f, BelowTop = 0.2f;

    /// <summary>So far a thing comes nearer until a palm touches it.</summary>
    private const float IntoFist = 0.014f, IntoHands = 0.05f;

    /// <summary>The fists below a plate are so much nearer to each other than it is wide.</summary>
    private const float InsideRim = 0.07f;

    /// <summary>What is so many times as long as it is wide is a handle. It lies at most so many degrees aslant in a fist.</summary>
    private const float Handle = 2.2f, AcrossFist = 14f;

    public override string Output => HoldList.Folder;

    public override IReadOnlyList<string> Inputs => ["props", "rooms/things.txt", "rooms/pictures.txt", "people/marks.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Props", "ContentBuilder/People/Finger.cs", "ContentBuilder/People/Mark.cs", "ContentBuilder/Rooms/PartBuilder.cs", "ContentBuilder/Rooms/PartBuilder.Shirt.cs", "ContentBuilder/Rooms/RoomThings.cs", "ContentBuilder/Rooms/RoomPictures.cs", "ContentBuilder/Drawing/Handwriting.cs", "ContentBuilder/Town/MeshBuilder.cs", "ContentBuilder/Town/Paint.cs", "Game/Things/Hold.cs", "Game/Things/HoldList.cs", "Engine/Animation/Grasp.cs", "Engine/Graphics/MeshPacker.cs"];

    public static RoomPictures PicturesOf(string content, int language = 0) => RoomPictures.Read(Path.Combine(content, "props", "pictures.txt"), Material, SheetSize, language, isHeld: true);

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
        RoomThings.Part[] held = [];
        List<(Hold[] Holds, MeshData Mesh)> found = [];
        foreach (RoomThings.Thing thing in things.All)
        {
            var mesh = new MeshBuilder(Detail.Near) { Step = 50f };
            stage.Build(mesh, thing);
            MeshData built = mesh.Meshes()[0];
            using (var file = new BinaryWriter(File.Create(Path.Combine(context.Output, thing.Name + ".mesh"))))
            {
                built.Write(file);
            }

            // What doesn't say how it is held is held like the thing before it.
            RoomThings.Part[] own = [.. thing.Parts.Where(part => part.Word == "hold")];
            held = own.Length > 0 ? own : held;
            list.things[thing.Name] = Array.ConvertAll(held, ReadHold);
            found.Add((list.things[thing.Name], built));
            if (thing.Options.TryGetValue("also", out string? second))
            {
                list.others[second] = thing.Name;
            }
        }

        Parallel.ForEach(found, static one => Array.ForEach(one.Holds, hold => LayInHand(hold, one.Mesh)));
        File.WriteAllText(Path.Combine(context.Output, HoldList.File), new Serializer().ToText(list, true));
        context.Report($"{things.All.Count} things for hands");
    }

    /// <summary>Finds out where a thing touches the palm and how far the fingers close round it.</summary>
    internal static void LayInHand(Hold hold, MeshData mesh)
    {
        if (hold.hand == HoldHand.Both && (!hold.isLevel || IsThin(hold, mesh.Bounds.Size)))
        {
            TakeAtEdges(hold, mesh);
            return;
        }

        if (hold is { hand: HoldHand.Right, isOnPalms: true } || hold.hand is HoldHand.Along or HoldHand.Chest)
        {
            return;
        }

        hold.lean = hold.hand == HoldHand.Both || hold.isDown || hold.isInTips ? 0f : LeanOf(hold, mesh.Bounds.Size);
        if (hold is { hand: HoldHand.Both, isOnPalms: true })
        {
            hold.apart = MathF.Max(hold.apart, mesh.Bounds.Size.X * hold.size - InsideRim);
        }

        GraspFinder finder = HandAt(hold, mesh);
        Vector3? seat = hold.isInTips ? Hold.BetweenTips
            : IsSheet(hold, mesh.Bounds.Size) ? Hold.BetweenTips - OutOf(Vector3.Transform((EdgeOf(mesh.Bounds, hold) - PointOf(hold)) * hold.size, hold.TurnInHand))
            : finder.Seat(hold.hand == HoldHand.Both ? IntoHands : IntoFist) is { } moved ? new Vector3(0f, 0f, moved) : null;

        // A wide box keeps the fingers of two hands farther out than their palms. Cloth is crumpled in a fist that lies as it is written.
        for (float away = 0f; seat is { } found && away <= (hold.hand == HoldHand.Both ? IntoHands : 0f); away += 0.004f)
        {
            found.Z += away;
            if (finder.Close(found) is { } grasp)
            {
                (hold.seat, hold.bend, hold.tips, hold.thumb) = (found, grasp.Bend, IsSheet(hold, mesh.Bounds.Size) ? Behind(grasp.Tips) : grasp.Tips, grasp.Thumb);
                return;
            }
        }
    }

    /// <summary>Paper and books that he reads lie between the thumbs and fingers of both hands.</summary>
    private static void TakeAtEdges(Hold hold, MeshData mesh)
    {
        Vector3[] corners = Array.ConvertAll(mesh.Positions, corner => Vector3.Transform(corner, hold.OnSide));
        Vector3 least = corners.Aggregate(Vector3.Min), most = corners.Aggregate(Vector3.Max), size = (most - least) * hold.size;
        if (size.Z > Thick || hold.isStill || hold.isDown)
        {
            return;
        }

        float under = MathF.Min(UnderThumb / hold.size, 0.4f * MathF.Min(most.X - least.X, most.Y - least.Y));
        Vector3[] edge = [.. corners.Where(corner => corner.X > most.X - under)];
        float high = size.Y > Tall ? most.Y - BelowTop / hold.size : least.Y + Math.Clamp(Low * (most.Y - least.Y), under, Highest / hold.size);
        hold.rim = new Vector3(most.X - under, high, (edge.Min(static corner => corner.Z) + edge.Max(static corner => corner.Z)) * 0.5f);
        if (HandAt(hold, mesh).Close(Vector3.Zero) is { } grasp)
        {
            (hold.bend, hold.tips, hold.thumb) = (grasp.Bend, Behind(grasp.Tips), grasp.Thumb);
        }
        else
        {
            hold.rim = Vector3.Zero;
        }
    }

    /// <summary>The right hand as the thing is written to lie in it.</summary>
    internal static GraspFinder HandAt(Hold hold, MeshData mesh)
    {
        if (hold.IsAtEdges)
        {
            Quaternion atEdge = Quaternion.Conjugate(Hold.TurnAtEdge);
            return new GraspFinder(mesh, corner => OutOf(Vector3.Transform((Vector3.Transform(corner, hold.OnSide) - hold.rim) * hold.size, atEdge)) + Hold.Fist + Hold.BetweenTips);
        }

        Quaternion turn = hold.TurnInHand;
        Vector3 point = PointOf(hold);
        return new GraspFinder(mesh, corner => OutOf(Vector3.Transform((corner - point) * hold.size, turn)) + Hold.Fist);
    }

    /// <summary>What lies in the right fist. Half of the way between two fists runs to his right, however the thing is turned.</summary>
    private static Vector3 PointOf(Hold hold) => hold.point with { Z = -hold.point.Z }
        + (hold.hand == HoldHand.Both ? Vector3.Transform(new Vector3(hold.apart * 0.5f / hold.size, 0f, 0f), Quaternion.Conjugate(hold.OwnTurn)) : Vector3.Zero);

    private static Vector3 OutOf(Vector3 inHand) => new(inHand.Z, inHand.Y, -inHand.X);

    /// <summary>The bent tips of the outer fingers would look through a sheet that they only just touch.</summary>
    private static float Behind(float tips) => MathF.Max(0f, tips - 18f);

    /// <summary>Paper, cards and phones have the thumb on their front and the fingers behind it.</summary>
    private static bool IsSheet(Hold hold, Vector3 size) => hold is { hand: HoldHand.Right, isDown: false, turn: { X: 0f, Z: 0f } } && IsThin(hold, size);

    private static bool IsThin(Hold hold, Vector3 size) => size.Z * hold.size < Sheet && MathF.Min(size.X, size.Y) * hold.size > 2f * Sheet;

    private static Vector3 EdgeOf(Box thing, Hold hold)
    {
        float rim = MathF.Min(UnderThumb / hold.size, 0.4f * MathF.Min(thing.Size.X, thing.Size.Y));
        // All fingers find room behind a low one only where it is held in the middle.
        float high = thing.Size.Y * hold.size < AsHighAsHand ? thing.Center.Y : hold.point.Y;
        return new Vector3(thing.Max.X - rim, Math.Clamp(high, thing.Min.Y + rim, thing.Max.Y - rim), -hold.point.Z);
    }

    /// <summary>Fingers close round a handle only where it lies across them.</summary>
    private static float LeanOf(Hold hold, Vector3 size)
    {
        if (size.Y < Handle * MathF.Max(size.X, size.Z))
        {
            return 0f;
        }

        Vector3 way = Vector3.Transform(Vector3.UnitY, hold.TurnInHand);
        float ahead = MathF.Atan2(way.Z, way.Y) * Maths.RadiansToDegrees;
        ahead -= 180f * MathF.Round(ahead / 180f);
        return Math.Clamp(ahead, -AcrossFist, AcrossFist) - ahead;
    }

    internal static Hold ReadHold(RoomThings.Part part) => new()
    {
        hand = part.Names.Count > 0 && Enum.TryParse(part.Names[0], true, out HoldHand hand) ? hand : throw part.Fault("a thing is held right, both, along or chest."),
        point = new(part[0], part[1], part[2]), turn = new(part.Or(3, 0f), part.Or(4, 0f), part.Or(5, 0f)), fingers = part.Or(6, 0.6f),
        isLevel = part.Names.Contains("level"), isStill = part.Names.Contains("still"), isDown = part.Names.Contains("down"), isOnPalms = part.Names.Contains("palms"),
        isInTips = part.Names.Contains("tips"),
        size = part.Option("size", 1f), apart = part.Option("apart", 0.2f), left = part.Options.GetValueOrDefault("left") ?? "",
    };
}
