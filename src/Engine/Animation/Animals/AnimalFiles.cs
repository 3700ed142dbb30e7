namespace Corvane.Engine.Animation.Animals;

/// <summary>Where animals and their clips lie in the content.</summary>
public static class AnimalFiles
{
    /// <summary>Their folder, in the authored and in the built content.</summary>
    public const string Folder = "animals";

    public const string Clips = "clips.txt";

    private const string Above = Folder + "/";

    public static string NameOf(string animal) => Above + animal;

    /// <summary>The file of a person or an animal below the built content.</summary>
    public static string ModelFile(string contentFolder, string id) =>
        Path.Combine(contentFolder, id.StartsWith(Above, StringComparison.Ordinal) ? id : Path.Combine("people", id)) + ".person";
}
