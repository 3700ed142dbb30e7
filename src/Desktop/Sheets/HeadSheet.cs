/*
 * Draws large heads of chosen people, four to a page, with a row for each person. Four columns
 * turn the head by the angles in s_turns, and a fifth takes in more of the body. The choice comes
 * from an environment variable, matched against the ids of the cast.
 */
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Heads from the front, three quarters, the side and behind, and shoulders, four people a page. CORVANE_PEOPLE chooses whose, as it does for the build.</summary>
internal sealed class HeadSheet : Sheet
{
    private const int Rows = 4, Size = 320;

    private static readonly float[] s_turns = [0f, -38f, 90f, 165f];

    public override string Name => "heads";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] wanted = (Environment.GetEnvironmentVariable("CORVANE_PEOPLE") ?? "").Split(',');
        // Words are beginnings of ids, with case and spaces counting: "arga,town" takes each id
        // that starts with either. People come in the order of the cast, not of the variable, and
        // once even if two words fit.
        string[] ids = [.. cast.AllIds.Where(id => Array.Exists(wanted, word => id.StartsWith(word, StringComparison.Ordinal)))];
        for (int page = 0; page * Rows < ids.Length; page++)
        {
            using var stage = new Stage((s_turns.Length + 1) * Size, Rows * Size, cast.Renderer);
            for (int row = 0; row < Rows && page * Rows + row < ids.Length; row++)
            {
                using PersonShape shape = cast.Load(ids[page * Rows + row]);
                Pose pose = cast.PoseOf(shape.Model, "stand_rest", 0f);
                float scale = shape.Model.Scale;
                for (int i = 0; i < s_turns.Length; i++)
                {
                    stage.DrawPerson(shape, PersonModel.Portrait, i * Size, row * Size, Size, Size, 1.35f * scale, 1.83f * scale, s_turns[i], PersonLight.Morning, default, pose);
                }

                // This column covers 0.64 units of height instead of 0.48, so at scale 1 a unit
                // takes 500 pixels here and about 667 in the others.
                stage.DrawPerson(shape, PersonModel.Portrait, s_turns.Length * Size, row * Size, Size, Size, 1.02f * scale, 1.66f * scale, -14f, PersonLight.Morning, default, pose);
                stage.Write(shape.Model.Id, 40, row * Size + 4, 10, Color.Parse("5A3A32"));
            }

            stage.Save(Path.Combine(folder, $"heads-{page + 1}.png"));
        }
    }
}
