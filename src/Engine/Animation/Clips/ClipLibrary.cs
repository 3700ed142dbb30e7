/*
 * Collects the clips that ClipReader makes from text files and finds them by name, whatever their
 * case. AddFolder reads a whole folder through Add, passes content mistakes to the caller's tell,
 * and looks for missing partners at the end.
 */
using Corvane.Engine.Content;

namespace Corvane.Engine.Animation;

/// <summary>All clips of the game by name.</summary>
public sealed class ClipLibrary
{
    private readonly Dictionary<string, MotionClip> _clips = new(StringComparer.OrdinalIgnoreCase);

    public IReadOnlyCollection<MotionClip> All => _clips.Values;

    public MotionClip? Find(string? name) => name == null ? null : _clips.GetValueOrDefault(name);

    /// <summary>Reads every clip file of a folder. A file with a mistake is left out and told.</summary>
    public void AddFolder(string folder, Action<ContentProblem> tell)
    {
        // The fixed order decides which of two clips with the same name is kept: the one read
        // first.
        foreach (string file in Directory.EnumerateFiles(folder, "*.txt", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            try
            {
                Add(File.ReadAllText(file), "clips/" + Path.GetRelativePath(folder, file).Replace('\\', '/'));
            }
            catch (ContentException mistake)
            {
                tell(mistake.Problem);
            }
        }

        // Waits until the files are read, because a partner may stand in a later one. A clip
        // without its partner is told but stays.
        foreach (MotionClip clip in All)
        {
            if (clip.Partner != null && Find(clip.Partner) == null)
            {
                tell(new ContentProblem("clips", 1, $"'{clip.Name}' needs the clip '{clip.Partner}', which is missing"));
            }
        }
    }

    public void Add(string text, string file)
    {
        foreach (MotionClip clip in ClipReader.Read(text, file))
        {
            // ClipReader tells "walk" and "Walk" apart, but here they clash.
            if (!_clips.TryAdd(clip.Name, clip))
            {
                throw new ContentException(file, 1, $"there is another clip '{clip.Name}'");
            }
        }
    }
}
