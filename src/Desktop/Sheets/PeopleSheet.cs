using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>People side by side, with their names, and their portraits.</summary>
internal sealed class PeopleSheet(string name, string group, int most) : Sheet
{
    private static readonly Color s_ink = Color.Parse("5A3A32");
    private static readonly string[] s_backs = ["EBC0AC", "F2B8B4", "AFC4E4", "B8D8C0", "F0DCA0", "D0B8E0"];

    public override string Name => name;

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        string[] ids = [.. File.ReadAllLines(Path.Combine(content, "people", "people.txt")).Where(line => line.StartsWith(group + " ", StringComparison.Ordinal)).Select(line => line[(group.Length + 1)..]).Take(most)];
        for (int page = 0; page * 20 < ids.Length; page++)
        {
            PersonShape[] shapes = [.. ids.Skip(page * 20).Take(20).Select(id => new PersonShape(PersonModel.Load(Path.Combine(content, "people", id + ".person"))))];
            string number = ids.Length > 20 ? $"-{page + 1}" : "";
            DrawStanding(renderer, shapes, Path.Combine(folder, $"{name}{number}.png"));
            DrawPortraits(renderer, shapes, Path.Combine(folder, $"{name}{number}-portraits.png"));
            foreach (PersonShape shape in shapes)
            {
                shape.Dispose();
            }
        }
    }

    private static void DrawStanding(PersonRenderer renderer, PersonShape[] shapes, string file)
    {
        using var stage = new Stage(1280, 720, renderer);
        for (int row = 0; row < 2; row++)
        {
            stage.Fill(0, row * 360, 1280, 290, Color.Parse("F0D9B0"), Color.Parse("F6E8CC"));
            stage.Fill(0, row * 360 + 290, 1280, 70, Color.Parse("EBCB9C"), Color.Parse("E8C490"));
        }

        SheetPose pose = SheetPose.Standing;
        int inRow = (shapes.Length + 1) / 2;
        for (int i = 0; i < shapes.Length; i++)
        {
            int x = i % inRow * 1280 / inRow, y = i / inRow * 360;
            stage.DrawPerson(shapes[i], PersonModel.Near, x, y, 1280 / inRow, 340, -0.06f, 1.98f, i % 3 * 12f - 12f, PersonLight.Morning, default, pose);
            stage.Write(shapes[i].Model.Name, x + 640 / inRow, y + 338, 10, s_ink);
        }

        stage.Save(file);
    }

    private static void DrawPortraits(PersonRenderer renderer, PersonShape[] shapes, string file)
    {
        using var stage = new Stage(1280, 720, renderer);
        SheetPose pose = SheetPose.Standing;
        int columns = shapes.Length > 18 ? 7 : 6;
        for (int i = 0; i < shapes.Length; i++)
        {
            int x = i % columns * 1280 / columns, y = i / columns * 240;
            Color back = Color.Parse(s_backs[(i * 5 + i / columns) % s_backs.Length]);
            stage.Fill(x, y, 1280 / columns + 1, 240, back, Color.Lerp(back, Color.White, 0.25f));
            float size = shapes[i].Model.Scale;
            stage.DrawPerson(shapes[i], PersonModel.Portrait, x, y, 1280 / columns, 240, 1.38f * size, 1.83f * size, i % 2 == 0 ? 28f : -24f, PersonLight.Morning, default, pose);
        }

        stage.Save(file);
    }
}
