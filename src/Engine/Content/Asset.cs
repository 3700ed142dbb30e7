namespace Corvane.Engine.Content;

/// <summary>
/// Authored data that the game shares by reference. An asset object stays for the whole run, because assets are
/// compared by identity.
/// </summary>
public abstract class Asset
{
    /// <summary>The file's path below its folder, without ending, or the name that the file states.</summary>
    public string Key { get; internal set; } = "";

    public string Name { get; internal set; } = "";

    /// <summary>Once, after all references of all loaded assets are filled.</summary>
    protected internal virtual void OnLoaded() { }

    public override string ToString() => Name.Length > 0 ? Name : GetType().Name;
}
