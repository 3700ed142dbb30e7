/*
 * Draws each clip whose name begins with "stand_" at its first moment, twice side by side: from
 * the front and turned by -50 degrees. Bodies come from the named cast in turn and start over when
 * there are more poses than people, so that group must not be empty.
 */
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Every way to stand, from the front and aslant, each on another body.</summary>
internal sealed class PoseSheet : Sheet
{
    private const int Columns = 10, Width = 190, Height = 260;

    public override string Name => "poses";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] ids = cast.IdsOf("named");
        MotionClip[] poses = [.. cast.Clips.All.Where(clip => clip.Name.StartsWith("stand_", StringComparison.Ordinal))];
        // Rows are rounded up: 23 poses need (23 + 9) / 10 = 3.
        using var stage = new Stage(Columns * Width, (poses.Length + Columns - 1) / Columns * Height, cast.Renderer);
        for (int i = 0; i < poses.Length; i++)
        {
            using PersonShape shape = cast.Load(ids[i % ids.Length]);
            int x = i % Columns * Width, y = i / Columns * Height;
            Pose pose = cast.PoseOf(shape.Model, poses[i].Name, 0f);
            stage.DrawPerson(shape, PersonModel.Near, x, y, Width / 2, Height - 20, -0.06f, 2.02f, 0f, PersonLight.Morning, default, pose);
            stage.DrawPerson(shape, PersonModel.Near, x + Width / 2, y, Width / 2, Height - 20, -0.06f, 2.02f, -50f, PersonLight.Morning, default, pose);
            // Cuts off the six characters of "stand_", which the filter above guarantees.
            stage.Write(poses[i].Name[6..], x + Width / 2, y + Height - 18, 10, Color.Parse("5A3A32"));
        }

        stage.Save(Path.Combine(folder, "poses.png"));
    }
}
