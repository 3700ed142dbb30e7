using System.Globalization;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Eight moments of each clip, from the side and from the front, one picture for each clip.</summary>
internal sealed class ClipSheet : Sheet
{
    private const int Moments = 8, Width = 200, Height = 200;

    private const string Actor = "arga";

    public override string Name => "clips";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        var clips = new ClipLibrary();
        clips.AddFolder(Path.Combine(content, "data", "clips"), problem => throw new ContentException(problem));
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        using var shape = new PersonShape(PersonModel.Load(Path.Combine(content, "people", Actor + ".person")));
        var pose = new Pose();
        foreach (MotionClip clip in clips.All)
        {
            using var stage = new Stage(Moments * Width, 2 * Height + 20, renderer);
            stage.Write(clip.Name, 60, 4, 10, Color.Parse("3A2C3E"));
            for (int i = 0; i < Moments; i++)
            {
                // A loop ends where it began, so its last moment would say nothing new.
                float time = clip.Length * i / (clip.IsLooping ? Moments : Moments - 1);
                clip.Sample(time, out Stance stance);
                PoseSolver.Solve(stance, pose);
                stage.DrawPerson(shape, 0, i * Width, 10, Width, Height, -0.12f, 2.08f, -90f, PersonLight.Morning, default, pose);
                stage.DrawPerson(shape, 0, i * Width, 10 + Height, Width, Height, -0.12f, 2.08f, 0f, PersonLight.Morning, default, pose);
                stage.Write(time.ToString("0.00", CultureInfo.InvariantCulture), i * Width + Width / 2, 2 * Height + 6, 8, Color.Parse("3A2C3E"));
            }

            stage.Save(Path.Combine(folder, clip.Name + ".png"));
        }
    }
}
