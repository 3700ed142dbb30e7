using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Twenty outfits in idle, run and kick: no gaps, no skin through cloth.</summary>
internal sealed class WardrobeSheet : Sheet
{
    private static readonly (string Clip, float Share)[] s_moments = [("idle", 0.1f), ("run", 0.62f), ("street_round", 0.46f)];

    public override string Name => "wardrobe";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[] ids = cast.AllIds;
        int step = Math.Max(1, ids.Length / 20);
        using var stage = new Stage(1600, 1200, cast.Renderer);
        var bones = new Matrix4x4[PersonRenderer.MostBones];
        for (int i = 0; i < 20 && i * step < ids.Length; i++)
        {
            using PersonShape shape = cast.Load(ids[i * step]);
            var hanging = new Hanging(shape.Model);
            for (int k = 0; k < s_moments.Length; k++)
            {
                MotionClip clip = cast.Clips.All.FirstOrDefault(c => c.Name == s_moments[k].Clip) ?? throw new ArgumentException($"There is no clip '{s_moments[k].Clip}'.");

                // What hangs has to swing for a while before it hangs as it would.
                hanging.Reset();
                for (int frame = 40; frame >= 0; frame--)
                {
                    float time = clip.Length * s_moments[k].Share - frame / 60f;
                    time = clip.IsLooping ? (time + clip.Length * 8f) % clip.Length : MathF.Max(0f, time);
                    shape.Model.WriteBones(cast.PoseOf(shape.Model, clip.Name, time), Matrix4x4.CreateRotationY((k == 0 ? 15f : 62f) * Maths.DegreesToRadians), bones);
                    hanging.Move(1f / 60f, bones);
                }

                stage.DrawBones(shape, PersonModel.Near, bones.AsSpan(0, shape.Model.BoneCount), i % 5 * 320 + k * 106, i / 5 * 300, 106, 300, -0.1f, 2f, PersonLight.Morning, default);
            }
        }

        stage.Save(Path.Combine(folder, "wardrobe.png"));
    }
}
