/*
 * Draws a group of the cast in pages of at most twenty, each page as two pictures: one with
 * everybody standing in two rows, one with portraits. Draw loads the shapes of a page, hands the
 * same array to DrawStanding and DrawPortraits, and disposes them before it loads the next page.
 * Standing people share one fixed range of heights, whereas portraits scale theirs by the model,
 * so that each face fills its cell alike.
 */
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>People side by side, with their names, and their portraits.</summary>
internal sealed class PeopleSheet(string name, string group) : Sheet
{
    /// <summary>
    /// Both layouts depend on this: two rows of ten standing, and at most 7 × 3 = 21 portrait
    /// cells.
    /// </summary>
    private const int OnPage = 20;

    private static readonly Color s_ink = Color.Parse("5A3A32");
    private static readonly string[] s_backs = ["EBC0AC", "F2B8B4", "AFC4E4", "B8D8C0", "F0DCA0", "D0B8E0"];

    public override string Name => name;

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] ids = cast.IdsOf(group);
        for (int page = 0; page * OnPage < ids.Length; page++)
        {
            PersonShape[] shapes = [.. ids.Skip(page * OnPage).Take(OnPage).Select(id => cast.Load(id))];
            // Twenty people give a plain name; twenty-one give "-1" and "-2".
            string number = ids.Length > OnPage ? $"-{page + 1}" : "";
            DrawStanding(cast, shapes, Path.Combine(folder, $"{name}{number}.png"));
            DrawPortraits(cast, shapes, Path.Combine(folder, $"{name}{number}-portraits.png"));
            foreach (PersonShape shape in shapes)
            {
                shape.Dispose();
            }
        }
    }

    private static void DrawStanding(Cast cast, PersonShape[] shapes, string file)
    {
        using var stage = new Stage(1280, 720, cast.Renderer);
        for (int row = 0; row < 2; row++)
        {
            stage.Fill(0, row * 360, 1280, 290, Color.Parse("F0D9B0"), Color.Parse("F6E8CC"));
            stage.Fill(0, row * 360 + 290, 1280, 70, Color.Parse("EBCB9C"), Color.Parse("E8C490"));
        }

        // Rounded up, so that an odd one goes into the first row: 19 people stand as 10 and 9.
        int inRow = (shapes.Length + 1) / 2;
        for (int i = 0; i < shapes.Length; i++)
        {
            // Multiplying before dividing spreads the remainder over the row: with seven in a row,
            // the fourth starts at 3 × 1280 / 7 = 548.
            int x = i % inRow * 1280 / inRow, y = i / inRow * 360;
            // Arms may reach over to the neighbours.
            stage.DrawPerson(shapes[i], PersonModel.Near, x - 40, y, 1280 / inRow + 80, 340, -0.06f, 1.98f, i % 3 * 8f - 8f, PersonLight.Morning, default, cast.Standing(shapes[i].Model));
            stage.Write(inRow < 10 ? shapes[i].Model.Name : shapes[i].Model.Id, x + 640 / inRow, y + 338, 10, s_ink);
        }

        stage.Save(file);
    }

    private static void DrawPortraits(Cast cast, PersonShape[] shapes, string file)
    {
        using var stage = new Stage(1280, 720, cast.Renderer);
        // Three rows of 240 fill the height, so six columns hold 18 portraits and seven are needed
        // beyond that.
        int columns = shapes.Length > 18 ? 7 : 6;
        for (int i = 0; i < shapes.Length; i++)
        {
            int x = i % columns * 1280 / columns, y = i / columns * 240;
            // A step of 5 through six colours gives neighbours in a row different backs.
            Color back = Color.Parse(s_backs[(i * 5 + i / columns) % s_backs.Length]);
            // One pixel wider than the cell, because whole-number division can leave a gap: 1280 /
            // 7 is 182, yet some cells start 183 apart.
            stage.Fill(x, y, 1280 / columns + 1, 240, back, Color.Lerp(back, Color.White, 0.25f));
            PersonModel model = shapes[i].Model;
            stage.DrawPerson(shapes[i], PersonModel.Portrait, x, y, 1280 / columns, 240, 1.36f * model.Scale, 1.81f * model.Scale, i % 2 == 0 ? 28f : -24f, PersonLight.Morning, default, cast.PoseOf(model, "stand_rest", 0f));
        }

        stage.Save(file);
    }
}
