using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>All named people: standing side by side, and as portraits.</summary>
internal sealed class PeopleSheet : Sheet
{
    private const int InRow = 9;

    private static readonly Color s_ink = Color.Parse("5A3A32");
    private static readonly string[] s_backs = ["EBC0AC", "F2B8B4", "AFC4E4", "B8D8C0", "F0DCA0", "D0B8E0"];

    public override string Name => "people";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        string[] ids = File.ReadAllLines(Path.Combine(content, "people", "named.txt"));
        PersonShape[] shapes = [.. ids.Select(id => new PersonShape(PersonModel.Load(Path.Combine(content, "people", id + ".person"))))];
        SheetPose pose = SheetPose.Standing;
        using (var stage = new Stage(1280, 720, renderer))
        {
            for (int row = 0; row < 2; row++)
            {
                stage.Fill(0, row * 360, 1280, 290, Color.Parse("F0D9B0"), Color.Parse("F6E8CC"));
                stage.Fill(0, row * 360 + 290, 1280, 70, Color.Parse("EBCB9C"), Color.Parse("E8C490"));
            }

            for (int i = 0; i < shapes.Length; i++)
            {
                int x = i % InRow * 1280 / InRow, y = i / InRow * 360;
                stage.DrawPerson(shapes[i], PersonModel.Near, x, y, 1280 / InRow, 340, -0.06f, 1.98f, i % 3 * 12f - 12f, PersonLight.Morning, default, pose);
                stage.Write(shapes[i].Model.Name, x + 640 / InRow, y + 338, 10, s_ink);
            }

            stage.Save(Path.Combine(folder, "people.png"));
        }

        using (var stage = new Stage(1280, 720, renderer))
        {
            for (int i = 0; i < shapes.Length; i++)
            {
                int x = i % 6 * 213, y = i / 6 * 240;
                Color back = Color.Parse(s_backs[(i * 5 + i / 6) % s_backs.Length]);
                stage.Fill(x, y, 214, 240, back, Color.Lerp(back, Color.White, 0.25f));
                float size = shapes[i].Model.Scale;
                stage.DrawPerson(shapes[i], PersonModel.Portrait, x, y, 213, 240, 1.38f * size, 1.83f * size, i % 2 == 0 ? 28f : -24f, PersonLight.Morning, default, pose);
            }

            stage.Save(Path.Combine(folder, "portraits.png"));
        }

        foreach (PersonShape shape in shapes)
        {
            shape.Dispose();
        }
    }
}
