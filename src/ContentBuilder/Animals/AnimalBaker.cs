/*
 * Turns the animals described in animals.txt into one .person file each. Bake reads the whole
 * description first and only then sculpts, so a broken line stops it before any model is written.
 * Check reads the same description and the clips without baking, and adds a mistake in the clips
 * to the caller's list.
 */
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.People;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Animals;

/// <summary>Makes the animals of the town from content/animals, in the form of people's models.</summary>
internal sealed class AnimalBaker : Baker
{
    public override string Output => AnimalFiles.Folder;

    public override IReadOnlyList<string> Inputs => ["animals/animals.txt"];

    public override float Effort => 34f;

    public override int Megabytes => 250;

    public override IReadOnlyList<string> Sources =>
    [
        "ContentBuilder/Animals", "ContentBuilder/People/Mesher.cs", "ContentBuilder/People/Simplifier.cs", "ContentBuilder/People/Solid.cs", "ContentBuilder/People/Brush.cs",
        "Engine/Animation/Animals/AnimalBone.cs", "Engine/Animation/Animals/AnimalSkeleton.cs", "Engine/Graphics/FaceCells.cs", "Engine/Graphics/MeshData.cs", "Engine/Graphics/MeshPacker.cs", "Engine/Graphics/PersonModel.cs",
    ];

    internal static void Check(string content, List<ContentProblem> problems)
    {
        // The constructor does all the reading and throws on a bad line, so building the object is
        // the whole test.
        _ = new AnimalFile(Path.Combine(content, AnimalFiles.Folder, "animals.txt"));
        try
        {
            AnimalClipReader.Read(File.ReadAllText(Path.Combine(content, AnimalFiles.Folder, AnimalFiles.Clips)), $"{AnimalFiles.Folder}/{AnimalFiles.Clips}");
        }
        catch (ContentException mistake)
        {
            problems.Add(mistake.Problem);
        }
    }

    public override void Bake(BakeContext context)
    {
        List<Animal> animals;
        try
        {
            animals = new AnimalFile(Path.Combine(context.Content, AnimalFiles.Folder, "animals.txt")).Animals;
        }
        catch (BrokenLineException problem)
        {
            // Carries the line number over, so that the report points into the text and not at the
            // baker.
            throw new ContentCheckException([new ContentProblem($"{AnimalFiles.Folder}/{Path.GetFileName(problem.File)}", problem.Line, problem.What)]);
        }

        // Animals can be built side by side because each has its own sculptor and a file named
        // after its id, and AnimalFile refuses an id it already knows. The call returns only when
        // all are written, so the report below comes last.
        Parallel.ForEach(animals, animal =>
        {
            using var writer = new BinaryWriter(File.Create(Path.Combine(context.Output, animal.Id + ".person")));
            new AnimalSculptor(animal).Build().Write(writer);
        });
        context.Report($"{animals.Count} animals");
    }
}
