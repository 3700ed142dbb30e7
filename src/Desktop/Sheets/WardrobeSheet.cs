/*
 * Draws up to twenty outfits, eight to a page, each in three moments of movement side by side.
 * Draw takes lists of model ids, either from OwnOutfits with a single id each or from MixedOutfits
 * with five parts each. It calls DrawPart for every part of an outfit with the same place and the
 * same moments, so that the parts come together as one body. The Cast supplies renderer, models,
 * clips and poses, and has to outlive all pages.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Twenty outfits in idle, run and kick: no gaps, no skin through cloth.</summary>
/// <param name="mixed">Costumes put together from random parts, or people of the town in their own clothes.</param>
internal sealed class WardrobeSheet(string name, bool mixed) : Sheet
{
    private const int Outfits = 20, Columns = 4, OnPage = 8, Width = 560, Height = 450;

    private static readonly string[] s_parts = ["head", "hair", "top", "bottom", "shoes"];

    /// <summary>A clip, how far it has run, how the person is turned, and where he stands in his part of the picture.</summary>
    private static readonly (string Clip, float Share, float Turn, int X, int Width)[] s_moments =
        [("idle", 0.1f, 15f, 0, 140), ("run", 0.62f, -75f, 130, 190), ("street_round", 0.46f, -75f, 250, 310)];

    public override string Name => name;

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        string[][] outfits = mixed ? MixedOutfits(cast) : OwnOutfits(cast);
        // Twenty outfits make three pages, the last with four; with no outfits no page is written.
        for (int page = 0; page * OnPage < outfits.Length; page++)
        {
            using var stage = new Stage(Columns * Width, OnPage / Columns * Height, cast.Renderer);
            for (int i = 0; i < OnPage && page * OnPage + i < outfits.Length; i++)
            {
                PersonShape[] parts = [.. outfits[page * OnPage + i].Select(id => cast.Load(id))];
                foreach (PersonShape part in parts)
                {
                    DrawPart(cast, stage, part, i % Columns * Width, i / Columns * Height);
                    part.Dispose();
                }
            }

            stage.Save(Path.Combine(folder, $"{name}-{page + 1}.png"));
        }
    }

    private static string[][] OwnOutfits(Cast cast)
    {
        string[] ids = cast.AllIds;
        // Spreads the choice over the whole cast: 50 ids give a step of 2 and the ids 0, 2 and so
        // on to 38. Below 40 ids the step is 1, which takes the first twenty, or all if there are
        // fewer.
        int step = Math.Max(1, ids.Length / Outfits);
        return [.. ids.Where((_, i) => i % step == 0).Take(Outfits).Select(id => new[] { id })];
    }

    private static string[][] MixedOutfits(Cast cast)
    {
        // A fixed seed, so that the same part ids give the same costumes again and two runs can be
        // compared.
        var random = new Random(5);
        string[] parts = cast.PartIds;
        string[] leaders = [.. parts.Select(id => id[..id.IndexOf('-')]).Distinct()];
        var outfits = new string[Outfits][];
        for (int i = 0; i < Outfits; i++)
        {
            string leader = leaders[i % leaders.Length];
            outfits[i] = [.. s_parts.Select(part =>
            {
                // A costume keeps to the parts of one leader. Each leader in use needs at least
                // one id for every name in s_parts, since an empty choice makes the index below
                // throw.
                string[] choice = [.. parts.Where(id => id.StartsWith($"{leader}-{part}-", StringComparison.Ordinal))];
                return Path.Combine("parts", choice[random.Next(choice.Length)]);
            })];
        }

        return outfits;
    }

    private static void DrawPart(Cast cast, Stage stage, PersonShape shape, int left, int top)
    {
        var hanging = new Hanging(shape.Model);
        var bones = new Matrix4x4[PersonRenderer.MostBones];
        foreach ((string name, float share, float turn, int x, int width) in s_moments)
        {
            MotionClip clip = cast.Clips.All.First(c => c.Name == name);

            // What hangs has to swing for a while before it hangs as it would.
            hanging.Reset();
            // Counts down to frame 0, which is the very moment to be drawn. A model with columns
            // gets 41 steps, beginning 40/60 s earlier; without them a single pose is enough.
            for (int frame = shape.Model.Columns.Length > 0 ? 40 : 0; frame >= 0; frame--)
            {
                float time = clip.Length * share - frame / 60f;
                // Going back can pass the clip's start. In a loop of 1 s at share 0.1, frame 40
                // gives -0.57, plus 8 is 7.43, which leaves 0.43; a clip that doesn't loop waits
                // at 0.
                time = clip.IsLooping ? (time + clip.Length * 8f) % clip.Length : MathF.Max(0f, time);
                shape.Model.WriteBones(cast.PoseOf(shape.Model, name, time), Matrix4x4.CreateRotationY(turn * Maths.DegreesToRadians), bones);
                hanging.Move(1f / 60f, bones);
            }

            stage.DrawBones(shape, PersonModel.Near, bones.AsSpan(0, shape.Model.BoneCount), left + x, top, width, Height, -0.1f, 2f, PersonLight.Morning, default);
        }
    }
}
