namespace Corvane.Engine.Content;

/// <summary>
/// Authored data that the game shares by reference. An asset object stays for the whole run, because assets are
/// compared by identity.
/// </summary>
public abstract class Asset
{
    /// <summary>From the same series as the ids of objects and components.</summary>
    public int Id { get; internal set; }

    /// <summary>The file's path below the content folder, without ending, or the key that the file states.</summary>
    public string Key { get; internal set; } = "";

    /// <summary>The last part of the key.</summary>
    public string Name { get; internal set; } = "";

    /// <summary>Whether what changed in a running game outlasts it, because the next one starts with it too.</summary>
    protected internal virtual bool KeepsChanges => false;

    /// <summary>Once, after all references of all assets that came with it are filled. It may run on any thread.</summary>
    protected internal virtual void OnLoaded() { }

    public override string ToString() => Name.Length > 0 ? Name : GetType().Name;
}
