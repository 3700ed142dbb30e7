/*
 * Sets the named people against a fixed list of looks: a row for each person, a column for each
 * look, five people to a page. Draw loads one shape at a time, draws its head once for each look
 * and releases it, then writes the captions along the foot and saves the page.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Every state of eyes and mouth on the faces of the named people.</summary>
internal sealed class FaceSheet : Sheet
{
    private const int Rows = 5, Size = 170;

    /// <summary>
    /// The order here is the order of the columns, and the captions are read by the same index. The
    /// page takes its width from the count, so twelve looks of 170 pixels make 2040.
    /// </summary>
    private static readonly (string Name, PersonLook Look)[] s_looks =
    [
        ("at rest", new(Eyes.Rest, Mouth.Rest)), ("aside", new PersonLook { Gaze = FaceCells.IrisAt(new Vector2(32f, 0f)) }), ("up", new PersonLook { Gaze = FaceCells.IrisAt(new Vector2(-18f, 18f)) }), ("blink", new(Eyes.Blink, Mouth.Rest)), ("half", new(Eyes.Half, Mouth.Ajar)), ("talk", new(Eyes.Rest, Mouth.Open)),
        ("oh", new(Eyes.Surprise, Mouth.Round)), ("smile", new(Eyes.Rest, Mouth.Smile)), ("laugh", new(Eyes.Happy, Mouth.Laugh)), ("rage", new(Eyes.Rage, Mouth.Rage)),
        ("sad", new(Eyes.Sad, Mouth.Sad)), ("hit", new(Eyes.Blink, Mouth.Rage, Color.White.WithAlpha(0.45f))),
    ];

    public override string Name => "faces";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] ids = cast.IdsOf("named");
        // Twelve people make pages of 5, 5 and 2; with nobody in the group no file is written.
        for (int page = 0; page * Rows < ids.Length; page++)
        {
            using var stage = new Stage(s_looks.Length * Size, Rows * Size + 16, cast.Renderer);
            for (int row = 0; row < Rows && page * Rows + row < ids.Length; row++)
            {
                using PersonShape shape = cast.Load(ids[page * Rows + row]);
                float scale = shape.Model.Scale;
                for (int i = 0; i < s_looks.Length; i++)
                {
                    // The range follows the person's scale, so the head fills its cell alike for
                    // tall and small people.
                    stage.DrawPerson(shape, PersonModel.Portrait, i * Size, row * Size, Size, Size, 1.46f * scale, 1.80f * scale, 8f, PersonLight.Morning, s_looks[i].Look, cast.PoseOf(shape.Model, "stand_rest", 0f));
                }
            }

            for (int i = 0; i < s_looks.Length; i++)
            {
                // The captions stand at 853, in the 16 pixels left under the five rows.
                stage.Write(s_looks[i].Name, i * Size + Size / 2, Rows * Size + 3, 10, Color.Parse("5A3A32"));
            }

            stage.Save(Path.Combine(folder, $"faces-{page + 1}.png"));
        }
    }
}
