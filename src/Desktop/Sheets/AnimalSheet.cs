/*
 * Paints two pictures into the given folder. The first is a grid with one standing animal for each
 * model file, the second a row of moments for each clip, with two clips side by side. One renderer
 * serves both stages, and each body is loaded for its own cell or strip and disposed after it.
 * Both pictures go through the same private drawing method, which poses the skeleton and scales
 * the view to the animal.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>All animals side by side, and eight moments of each of their clips.</summary>
internal sealed class AnimalSheet : Sheet
{
    private const int Columns = 7, Size = 182, Moments = 8, Row = 120;

    private static readonly Color s_ink = Color.Parse("5A3A32");

    public override string Name => "animals";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        IReadOnlyList<AnimalClip> clips = AnimalClipReader.Read(File.ReadAllText(Path.Combine(content, "data", AnimalFiles.Folder, AnimalFiles.Clips)), AnimalFiles.Clips);
        // Sorted by ordinal because the file system promises no order; an animal thus keeps its
        // cell while the set of files is the same.
        string[] ids = [.. Directory.GetFiles(Path.Combine(content, AnimalFiles.Folder), "*.person").Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)];
        // The rows are rounded up: 8 animals in 7 columns give (8 + 6) / 7 = 2.
        using (var stage = new Stage(Columns * Size, (ids.Length + Columns - 1) / Columns * Size, renderer))
        {
            for (int i = 0; i < ids.Length; i++)
            {
                using PersonShape shape = Load(content, ids[i]);
                AnimalClip stand = clips.First(clip => clip.Name == (IsBird(ids[i]) ? "bird_stand" : "beast_stand"));
                Draw(stage, shape, stand, 0f, i % Columns * Size, i / Columns * Size, Size, 40f);
                stage.Write(ids[i], i % Columns * Size + Size / 2, i / Columns * Size + Size - 14, 10, s_ink);
            }

            stage.Save(Path.Combine(folder, "animals.png"));
        }

        using var films = new Stage(Moments * Row * 2, (clips.Count + 1) / 2 * Row, renderer);
        for (int i = 0; i < clips.Count; i++)
        {
            AnimalClip clip = clips[i];
            using PersonShape shape = Load(content, clip.Name.StartsWith("bird", StringComparison.Ordinal) ? "hen" : clip.Name.StartsWith("cat", StringComparison.Ordinal) ? "cat" : "dog");
            // Even clips go left and odd ones right: clip 3 starts at x = 960, y = 120.
            int x = i % 2 * Moments * Row, y = i / 2 * Row;
            for (int moment = 0; moment < Moments; moment++)
            {
                // The moments are eighths of the clip from 0 to 7/8, so its very end isn't drawn.
                Draw(films, shape, clip, clip.Length * moment / Moments, x + moment * Row, y, Row, 60f);
            }

            films.Write(clip.Name, x + 40, y + 2, 10, s_ink);
        }

        films.Save(Path.Combine(folder, "animals-clips.png"));
    }

    private static bool IsBird(string id) => id is "hen" or "pigeon";

    private static PersonShape Load(string content, string id) => new(new PreparedPerson(PersonModel.Load(AnimalFiles.ModelFile(content, AnimalFiles.NameOf(id)))));

    private static void Draw(Stage stage, PersonShape shape, AnimalClip clip, float time, int x, int y, int size, float turn)
    {
        // The stack space is freed when this method returns, so the loops that call it don't pile
        // it up.
        Span<Matrix4x4> bones = stackalloc Matrix4x4[AnimalSkeleton.BoneCount];
        clip.WriteBones(shape.Model, time, Matrix4x4.CreateRotationY(-turn * Maths.DegreesToRadians), bones);
        // The floor of 0.3 keeps small animals from filling the view; it is then at least 0.435
        // high.
        float height = MathF.Max(0.3f, shape.Model.HeadTop * shape.Model.Scale) * 1.45f;
        stage.DrawBones(shape, PersonModel.Portrait, bones, x, y, size, size, -0.12f * height, height, PersonLight.Morning, default);
    }
}
