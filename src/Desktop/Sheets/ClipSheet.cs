/*
 * Draws each clip of the clips folder as one picture: eight columns of time, a row turned by -90
 * degrees and below it a row at 0. A clip whose partner is found goes through DrawPair, which
 * places two bodies against each other; others are sampled alone at the origin. Both ways end in
 * the private Draw, which solves a stance into the shared _pose. It also reads _top, so the loop
 * has to set that before anybody is drawn.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Eight moments of each clip, from the side and from the front, one picture for each clip; clips for two show both.</summary>
internal sealed class ClipSheet : Sheet
{
    private const int Moments = 8, Width = 200, Height = 200;

    /// <summary>
    /// Overwritten for each person, also for the second of a pair, so a stage has to be done with
    /// it when DrawPerson returns.
    /// </summary>
    private readonly Pose _pose = new();
    private float _top;

    public override string Name => "clips";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        var clips = new ClipLibrary();
        // The callback throws, so the first problem reported in the clip files ends the run.
        clips.AddFolder(Path.Combine(content, "data", "clips"), problem => throw new ContentException(problem));
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        using var one = new PersonShape(PersonModel.Load(Path.Combine(content, "people", "arga.person")));
        using var other = new PersonShape(PersonModel.Load(Path.Combine(content, "people", "townsfolk01.person")));
        foreach (MotionClip clip in clips.All)
        {
            // Two people need more room.
            _top = clip.Partner == null ? 2.08f : 2.9f;
            using var stage = new Stage(Moments * Width, 2 * Height + 20, renderer);
            stage.Write(clip.Name, 60, 4, 10, Color.Parse("3A2C3E"));
            // For a clip of 2 seconds, a loop is shown from 0.00 to 1.75 in steps of 0.25, and any
            // other clip from 0.00 to 2.00 in steps of 2/7.
            for (int i = 0; i < Moments; i++)
            {
                // A loop ends where it began, so its last moment would say nothing new.
                float time = clip.Length * i / (clip.IsLooping ? Moments : Moments - 1);
                if (clips.Find(clip.Partner) is { } partner)
                {
                    DrawPair(stage, one, other, clip, partner, i, time);
                }
                else
                {
                    clip.Sample(time, out Stance stance);
                    Draw(stage, one, stance, Matrix4x4.Identity, i);
                }

                stage.Write(time.ToString("0.00", CultureInfo.InvariantCulture), i * Width + Width / 2, 2 * Height + 6, 8, Color.Parse("3A2C3E"));
            }

            stage.Save(Path.Combine(folder, clip.Name + ".png"));
        }
    }

    private void DrawPair(Stage stage, PersonShape one, PersonShape other, MotionClip clip, MotionClip partner, int moment, float time)
    {
        Matrix4x4 body = BodyOf(clip, time);
        // Row vectors apply the left matrix first: the partner moves in his own space, is turned
        // by half a circle to face the other, then set off by the distance.
        Matrix4x4 held = BodyOf(partner, time) * Matrix4x4.CreateRotationY(MathF.PI) * Matrix4x4.CreateTranslation(0f, 0f, clip.PartnerDistance);
        // Taking the same middle from both centres the pair without changing how they stand to
        // each other: z 0 and 1.2 become -0.6 and 0.6.
        Vector3 middle = (body.Translation + held.Translation) / 2f;
        body.Translation -= middle;
        held.Translation -= middle;
        // The partner comes first, because the clip's own stance is sampled against his. The
        // matrix between them leads from his space into the other body's space.
        partner.Sample(time, out Stance victim);
        Matrix4x4.Invert(body, out Matrix4x4 toBody);
        Matrix4x4 between = held * toBody;
        clip.Sample(time, new PartnerBody(victim, between, Quaternion.CreateFromRotationMatrix(between)), out Stance stance);
        Draw(stage, one, stance, body, moment);
        Draw(stage, other, victim, held, moment);
    }

    private static Matrix4x4 BodyOf(MotionClip clip, float time)
    {
        RootStep way = clip.Move(0.0, time / clip.Length, false);
        return Matrix4x4.CreateRotationY(way.Yaw * Maths.DegreesToRadians) * Matrix4x4.CreateTranslation(way.Move);
    }

    private void Draw(Stage stage, PersonShape shape, in Stance stance, in Matrix4x4 body, int moment)
    {
        PoseSolver.Solve(stance, _pose);
        // The same 200 pixels cover 2.2 units of height for one person (-0.12 to 2.08) and 3.02
        // for a pair, who therefore look smaller.
        stage.DrawPerson(shape, 0, moment * Width, 10, Width, Height, -0.12f, _top, -90f, PersonLight.Morning, default, _pose, body);
        stage.DrawPerson(shape, 0, moment * Width, 10 + Height, Width, Height, -0.12f, _top, 0f, PersonLight.Morning, default, _pose, body);
    }
}
