using Corvane.Desktop.People;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>Everybody from all sides, one picture each, to find what is wrong with somebody.</summary>
internal sealed class CloseUpSheet : Sheet
{
    public override string Name => "closeups";

    public override void Draw(string folder)
    {
        string content = ContentFolder.Find();
        using var renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
        foreach (string file in Directory.EnumerateFiles(Path.Combine(content, "people"), "*.person").Order(StringComparer.Ordinal))
        {
            PersonModel model = PersonModel.Load(file);
            using var shape = new PersonShape(model);
            using var stage = new Stage(1280, 720, renderer);
            SheetPose pose = SheetPose.Standing;
            float size = model.Scale;
            Span<float> turns = [0f, 35f, 180f];
            for (int i = 0; i < 3; i++)
            {
                stage.DrawPerson(shape, i, i * 200, 0, 200, 400, -0.05f, 1.9f, turns[i], PersonLight.Morning, default, pose);
            }

            Show(0, 600, 0, 340, 400, 1.36f, 1.86f, 0f, pose);
            Show(0, 940, 0, 340, 400, 1.36f, 1.86f, -35f, pose);
            Show(0, 0, 400, 320, 320, 1.36f, 1.86f, 90f, pose);
            Show(0, 320, 400, 320, 320, 1.36f, 1.86f, 160f, pose);
            Show(0, 640, 400, 320, 320, 0.8f, 1.4f, 20f, new SheetPose());
            Show(0, 960, 400, 320, 320, 0f, 0.9f, 30f, pose);
            stage.Save(Path.Combine(folder, model.Id + ".png"));

            void Show(int level, int x, int y, int width, int height, float bottom, float top, float turn, SheetPose how) =>
                stage.DrawPerson(shape, level, x, y, width, height, bottom * size, top * size, turn, PersonLight.Morning, default, how);
        }
    }
}
