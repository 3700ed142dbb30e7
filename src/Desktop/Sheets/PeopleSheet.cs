using Corvane.Desktop.People;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>All named people, standing and as portraits.</summary>
internal sealed class PeopleSheet : Sheet
{
    public override string Name => "people";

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
            for (int i = 0; i < 3; i++)
            {
                stage.DrawPerson(shape, i, i * 200, 0, 200, 400, -0.05f, 1.9f, i == 0 ? 0f : i == 1 ? 30f : 180f, PersonLight.Morning, default, pose);
            }

            stage.DrawPerson(shape, 0, 600, 0, 340, 400, 1.36f * model.Scale, 1.86f * model.Scale, 0f, PersonLight.Morning, default, pose);
            stage.DrawPerson(shape, 0, 940, 0, 340, 400, 1.36f * model.Scale, 1.86f * model.Scale, -35f, PersonLight.Morning, default, pose);
            stage.DrawPerson(shape, 0, 0, 400, 320, 320, 1.36f * model.Scale, 1.86f * model.Scale, 90f, PersonLight.Morning, default, pose);
            stage.DrawPerson(shape, 0, 320, 400, 320, 320, 1.36f * model.Scale, 1.86f * model.Scale, 160f, PersonLight.Morning, default, pose);
            stage.DrawPerson(shape, 0, 640, 400, 320, 320, 0.8f * model.Scale, 1.4f * model.Scale, 20f, PersonLight.Morning, default, new SheetPose());
            stage.DrawPerson(shape, 0, 960, 400, 320, 320, 0f, 0.9f * model.Scale, 30f, PersonLight.Morning, default, pose);
            stage.Save(Path.Combine(folder, model.Id + ".png"));
        }
    }
}
