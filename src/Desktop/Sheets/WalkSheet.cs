using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Films of somebody who sets off, runs, turns and stops, ten pictures a second, over marks on the ground: a foot that slides shows.</summary>
internal sealed class WalkSheet : Sheet
{
    private const int Columns = 8, Width = 200, Height = 200;

    private const float FullSpeed = 5.5f;

    private static readonly Film[] s_films =
    [
        new("walk", t => t is > 0.3f and < 2.2f ? 1.3f : 0f, _ => 0f),
        new("run", t => t is > 0.3f and < 2.2f ? 4.2f : 0f, _ => 0f),
        new("sprint", t => t is > 0.2f and < 2.4f ? 5.5f : 0f, _ => 0f),
        new("turn", _ => 0f, t => t < 0.4f ? 0f : t < 1f ? (t - 0.4f) * 150f : t < 2f ? 90f : MathF.Max(-90f, 90f - (t - 2f) * 360f)),
    ];

    private sealed record Film(string Name, Func<float, float> Speed, Func<float, float> Yaw);

    public override string Name => "walking";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        using var shape = new PersonShape(PersonModel.Load(Path.Combine(content, "people", "arga.person")));
        foreach (Film film in s_films)
        {
            using var host = new Host(new HostOptions { SavesFolder = folder, ContentFolder = content, IsDeterministic = true, Assemblies = [] });
            ClipLibrary clips = host.Animation.Clips;
            Transform body = host.World.Create("Walker").Transform;
            ClipPlayer player = body.Object.Add<ClipPlayer>();
            player.Height = shape.Model.Height;
            ClipState state = player.Play(Mixer.BySpeed(FullSpeed * shape.Model.Scale, clips.Find("idle")!, clips.Find("walk")!, clips.Find("run")!, clips.Find("sprint")!));
            using var stage = new Stage(Columns * Width, 4 * Height, renderer);
            float speed = 0f;
            for (int frame = 0; frame < Columns * 4 * 6; frame++)
            {
                float time = frame / 60f;
                speed += (film.Speed(time) - speed) * 10f / 60f;
                speed = speed < 0.05f ? 0f : speed;
                body.Yaw = film.Yaw(time);
                body.Position += body.Forward * (speed / 60f);
                state.Parameter = speed / FullSpeed;
                host.Frame(1.0 / 60.0);
                if (frame % 6 == 0)
                {
                    int x = frame / 6 % Columns * Width, y = frame / 6 / Columns * Height;
                    float metre = Height / 2.2f;
                    for (float mark = -1f - (body.Position.Z + 100f) % 0.5f; mark < 1.5f; mark += 0.5f)
                    {
                        int at = x + Width / 2 + (int)(mark * metre);
                        if (at > x && at < x + Width)
                        {
                            stage.Fill(at, y + Height - 12, 2, 10, Color.Parse("B08A60"), Color.Parse("B08A60"));
                        }
                    }

                    float side = film.Name == "turn" ? 180f : -90f;
                    stage.DrawPerson(shape, 1, x, y, Width, Height, -0.12f, 2.08f, side + body.Yaw, PersonLight.Morning, default, player.Pose);
                }
            }

            stage.Save(Path.Combine(folder, film.Name + ".png"));
        }
    }
}
