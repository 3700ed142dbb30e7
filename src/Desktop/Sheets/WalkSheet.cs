/*
 * Renders contact sheets of walking people as PNG files, so that the gait can be judged by eye.
 * Draw gives each film a host of its own and steps it at 60 frames a second, while the film's
 * speed and yaw drive both the walker's place and the mix of clips; every sixth frame goes into
 * the next cell, left to right and then down. DrawManners then puts eight townsfolk side by side,
 * all in one host. Place and Parameter are set before host.Frame, and player.Pose is drawn after
 * it, so that feet and ground belong to the same step.
 */
using System.Numerics;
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

    /// <summary>
    /// Steps of 1/60 s from one picture to the next. It also sets how long a film runs: 8 columns
    /// by 4 rows by 6 steps are 192 steps, or 3.2 s, and the times in s_films have to fit into
    /// that.
    /// </summary>
    private const int FramesBetween = 6;

    private const float FullSpeed = 5.5f;

    /// <summary>
    /// Speed is in metres a second and yaw in degrees, both asked for by the seconds since the film
    /// began. The turn climbs from 0.4 s to 90 degrees at 1 s, holds until 2 s, then swings back
    /// and stops at -90 at 2.5 s.
    /// </summary>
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
            using Host host = NewHost(folder, content);
            (ClipPlayer player, ClipState state) = AddWalker(host, shape.Model.Id);
            Transform body = player.Transform;
            using var stage = new Stage(Columns * Width, 4 * Height, renderer);
            float speed = 0f;
            for (int frame = 0; frame < Columns * 4 * FramesBetween; frame++)
            {
                float time = frame / 60f;
                // Each step closes a sixth of the gap to the wanted speed: towards 1.3 it gives
                // 0.22, then 0.40.
                speed += (film.Speed(time) - speed) * 10f / 60f;
                // Easing alone would only creep towards zero. The cut at 0.05 brings a full stop,
                // 18 steps after a walk at 1.3 ends.
                speed = speed < 0.05f ? 0f : speed;
                body.Yaw = film.Yaw(time);
                body.Position += body.Forward * (speed / 60f);
                state.Parameter = speed / FullSpeed;
                host.Frame(1.0 / 60.0);
                if (frame % FramesBetween == 0)
                {
                    // Frame 54 is picture 9, so column 1 of row 1: x = 200, y = 200.
                    int x = frame / FramesBetween % Columns * Width, y = frame / FramesBetween / Columns * Height;
                    DrawMarks(stage, x, y, body.Position.Z);
                    float side = film.Name == "turn" ? 180f : -90f;
                    stage.DrawPerson(shape, PersonModel.Near, x, y, Width, Height, -0.12f, 2.08f, side + body.Yaw, PersonLight.Morning, default, player.Pose);
                }
            }

            stage.Save(Path.Combine(folder, film.Name + ".png"));
        }

        DrawManners(folder, content, renderer);
    }

    /// <summary>Townsfolk who stand, and then walk at the same speed: each in his own way.</summary>
    private static void DrawManners(string folder, string content, PersonRenderer renderer)
    {
        using Host host = NewHost(folder, content);
        using var stage = new Stage(Columns * Width, 4 * Height, renderer);
        for (int column = 0; column < Columns; column++)
        {
            using var shape = new PersonShape(PersonModel.Load(Path.Combine(content, "people", $"townsfolk{column + 1:00}.person")));
            (ClipPlayer player, ClipState state) = AddWalker(host, shape.Model.Id);
            for (int row = 0; row < 4; row++)
            {
                // The first row stands. The other three walk on from the pose before, 16 steps
                // further each, and the speed jumps to 1.3 without easing.
                float speed = row == 0 ? 0f : 1.3f;
                state.Parameter = speed / FullSpeed;
                for (int frame = 0; frame < 16; frame++)
                {
                    player.Transform.Position += new Vector3(0f, 0f, speed / 60f);
                    host.Frame(1.0 / 60.0);
                }

                stage.DrawPerson(shape, PersonModel.Near, column * Width, row * Height, Width, Height, -0.12f, 2.08f, row % 2 == 1 ? -90f : -20f, PersonLight.Morning, default, player.Pose);
            }
        }

        stage.Save(Path.Combine(folder, "manners.png"));
    }

    private static Host NewHost(string folder, string content) =>
        new(new HostOptions { SavesFolder = folder, ContentFolder = content, IsDeterministic = true, Assemblies = [] });

    /// <summary>
    /// The state is returned too, because callers steer the mix through its Parameter, the speed as
    /// a share of FullSpeed.
    /// </summary>
    private static (ClipPlayer Player, ClipState State) AddWalker(Host host, string person)
    {
        SceneObject walker = host.World.Create("Walker");
        ClipPlayer player = walker.Add<ClipPlayer>();
        PersonFigure figure = walker.Add<PersonFigure>();
        figure.HasManner = person.StartsWith("townsfolk", StringComparison.Ordinal);
        figure.Person = person;
        AnimationRoom clips = host.Animation;
        return (player, player.Play(Mixer.BySpeed(FullSpeed, clips.ClipOf("idle"), clips.ClipOf("walk"), clips.ClipOf("run"), clips.ClipOf("sprint"))));
    }

    private static void DrawMarks(Stage stage, int x, int y, float way)
    {
        // The person is drawn from -0.12 to 2.08, which is 2.2 m over the cell's height. Marks
        // need the same scale, about 91 pixels a metre, or good feet would seem to slide.
        const float Metre = Height / 2.2f;
        // Marks lie half a metre apart and move back as the walker goes on: at way 0.2 the first
        // is at -1.2, at 0.5 again at -1. Adding 100 keeps the remainder from turning negative
        // while way is above -100.
        for (float mark = -1f - (way + 100f) % 0.5f; mark < 1.5f; mark += 0.5f)
        {
            int at = x + Width / 2 + (int)(mark * Metre);
            // All cells share one stage, so a mark that starts outside its own is left out: 1.3 m
            // would lie at x + 218, beyond the width of 200.
            if (at > x && at < x + Width)
            {
                stage.Fill(at, y + Height - 12, 2, 10, Color.Parse("B08A60"), Color.Parse("B08A60"));
            }
        }
    }
}
