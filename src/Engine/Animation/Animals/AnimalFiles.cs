using Corvane.Engine.Content;

namespace Corvane.Engine.Animation.Animals;

/// <summary>Where animals and their clips lie in the content.</summary>
public static class AnimalFiles
{
    /// <summary>Their folder, in the authored and in the built content.</summary>
    public const string Folder = "animals";

    public const string Clips = "clips.txt";

    private const string Above = Folder + "/", Parts = "parts/";

    public static string NameOf(string animal) => Above + animal;

    /// <summary>The file of a person, a part of his clothes or an animal below the built content.</summary>
    public static string ModelFile(string contentFolder, string id)
    {
        string file = Path.Combine(contentFolder, id.StartsWith(Above, StringComparison.Ordinal) ? id : Path.Combine("people", id)) + ".person";

        // Only the first leader's clothes lie with the people; the others' are made later.
        return id.StartsWith(Parts, StringComparison.Ordinal) && !ComingFiles.Exists(file) ? Path.Combine(contentFolder, id) + ".person" : file;
    }
}
