/*
 * Bakes the town's textures into PNG files in the output folder. Bake paints the sheet once from
 * the signs and goods, then the room and prop pictures once for each language, and at last the
 * grounds, which GroundPainter makes without any text file. The file names are put together here.
 */
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Drawing;
using Corvane.ContentBuilder.Fonts;
using Corvane.ContentBuilder.Props;
using Corvane.ContentBuilder.Rooms;
using Corvane.Engine.Localisation;

namespace Corvane.ContentBuilder.Town.Painting;

/// <summary>Paints every texture of the town.</summary>
public sealed class TextureBaker : Baker
{
    public override string Output => "town/textures";

    public override int Megabytes => 550;

    /// <summary>
    /// Keep this in step with Bake, which opens the first three by name; for the props it hands
    /// only the content folder to PropBaker.
    /// </summary>
    public override IReadOnlyList<string> Inputs => ["town/signs.txt", "town/goods.txt", "rooms/pictures.txt", "props/pictures.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Town/Painting", "ContentBuilder/Drawing", "ContentBuilder/Fonts", "ContentBuilder/Town/Sheet.cs", "ContentBuilder/Town/Noise.cs", "ContentBuilder/Rooms/RoomPictures.cs", "ContentBuilder/Props/PropBaker.cs"];

    public override void Bake(BakeContext context)
    {
        IReadOnlyList<Sign> signs = Sign.Read(Path.Combine(context.Content, "town", "signs.txt"));
        new SheetPainter(InterFont.Load("Bold"), InterFont.Load("SemiBold")).Paint(signs, Goods.Read(Path.Combine(context.Content, "town", "goods.txt"))).Save(Path.Combine(context.Output, "sheet.png"));
        for (int language = 0; language < Texts.Languages.Count; language++)
        {
            // The first language has no mark in its file names: rooms.png for language 0, and
            // rooms- with the entry from Texts.Languages for the others.
            string ending = language == 0 ? ".png" : $"-{Texts.Languages[language]}.png";
            RoomPictures.Read(Path.Combine(context.Content, "rooms", "pictures.txt"), language: language).Paint().Save(Path.Combine(context.Output, "rooms" + ending));
            PropBaker.PicturesOf(context.Content, language).Paint().Save(Path.Combine(context.Output, "props" + ending));
        }

        // The only one with colours of its own.
        GroundPainter.Grass().Save(Path.Combine(context.Output, "grass.png"));
        // The list holds methods, not canvases, so each ground is painted only when its turn comes
        // and is saved before the next begins. The name becomes the file name.
        foreach ((string name, Func<Canvas> paint) in (ReadOnlySpan<(string, Func<Canvas>)>)
        [
            ("plaster", GroundPainter.Plaster), ("tiles", GroundPainter.Tiles), ("asphalt", GroundPainter.Asphalt),
            ("paving", GroundPainter.Paving), ("planks", GroundPainter.Planks), ("sand", GroundPainter.Sand),
            ("distemper", GroundPainter.Distemper), ("dado", GroundPainter.Dado), ("halldado", GroundPainter.HallDado), ("rolled", GroundPainter.Rolled), ("floortiles", GroundPainter.FloorTiles), ("checker", GroundPainter.Checker), ("terrazzo", GroundPainter.Terrazzo), ("concrete", GroundPainter.Concrete),
        ])
        {
            paint().Save(Path.Combine(context.Output, name + ".png"), true);
        }
    }
}
