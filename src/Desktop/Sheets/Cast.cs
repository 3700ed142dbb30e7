/*
 * Opens the content folder once and keeps the renderer and the clips that sheets share. Ids come
 * from a list of people or from the names of costume files, and an id leads to a shape, whose
 * model in turn can be posed at a moment of a clip. Shapes are made anew at each call and belong
 * to the caller; disposing this object releases just the renderer.
 */
using Corvane.Desktop.People;
using Corvane.Engine.Animation;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>What sheets of people need: the renderer, the clips, and people by their group.</summary>
internal sealed class Cast : IDisposable
{
    private readonly string _content, _people;

    public Cast()
    {
        string content = _content = ContentFolder.Find();
        _people = Path.Combine(content, "people");
        // A problem in a clip stops the constructor here, before there is a renderer to release.
        Clips.AddFolder(Path.Combine(content, "data", "clips"), problem => throw new ContentException(problem));
        Renderer = new PersonRenderer(Path.Combine(content, "data", "shaders"));
    }

    public PersonRenderer Renderer { get; }

    public ClipLibrary Clips { get; } = new();

    /// <summary>
    /// The blank after the group keeps longer names out: for "ab", the line "ab x" gives "x", but
    /// "abc x" is passed over.
    /// </summary>
    public string[] IdsOf(string group) =>
        [.. File.ReadLines(Path.Combine(_people, "people.txt")).Where(line => line.StartsWith(group + " ", StringComparison.Ordinal)).Select(line => line[(group.Length + 1)..])];

    /// <summary>
    /// Every line needs a blank, or the index 1 is out of range.
    /// </summary>
    public string[] AllIds => [.. File.ReadLines(Path.Combine(_people, "people.txt")).Select(line => line.Split(' ')[1])];

    /// <summary>All parts of costumes, as LEADER-PART-NAME.</summary>
    public string[] PartIds => [.. ((string[])[_people, _content]).SelectMany(folder => Directory.EnumerateFiles(Path.Combine(folder, "parts"), "*.person")).Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)];

    /// <param name="isFromAfar">Whether he gets the picture that the game shows from some steps away.</param>
    public PersonShape Load(string id, bool isFromAfar = false) => new(new PreparedPerson(PersonModel.Load(AnimalFiles.ModelFile(_content, id.Replace('\\', '/'))), isFromAfar));

    /// <summary>A moment of a clip on this body.</summary>
    public Pose PoseOf(PersonModel model, string clip, float time)
    {
        MotionClip motion = Clips.All.FirstOrDefault(c => c.Name == clip) ?? throw new ArgumentException($"There is no clip '{clip}'.");
        motion.Sample(time, out Stance stance);
        // The stance is adjusted to the girth before solving, since the pose is worked out from
        // it.
        Manner.KeepOff(model.Girth, ref stance);
        var pose = new Pose();
        PoseSolver.Solve(stance, pose);
        return pose;
    }

    public Pose Standing(PersonModel model, float time = 0f) => PoseOf(model, model.Standing, time);

    public void Dispose() => Renderer.Dispose();
}
