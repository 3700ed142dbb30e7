namespace Corvane.ContentBuilder.Baking;

/// <summary>
/// Makes finished files out of authored ones. A baker runs again only when one of its inputs changed:
/// the files it names below content/, or its own source folder.
/// </summary>
public abstract class Baker
{
    /// <summary>Its folder below artifacts/content, which it has for itself.</summary>
    public abstract string Output { get; }

    /// <summary>Files or folders below content/ that it reads.</summary>
    public abstract IReadOnlyList<string> Inputs { get; }

    /// <summary>Folders below src/ whose code decides what comes out.</summary>
    public abstract IReadOnlyList<string> Sources { get; }

    /// <summary>Bakers whose output this one reads; they run first.</summary>
    public virtual IReadOnlyList<Type> After => [];

    /// <summary>Most keep all cores busy by themselves and take turns: side by side they would only hold each other up.</summary>
    public virtual bool TakesAllCores => true;

    /// <summary>It tells all mistakes of the authors within seconds. The others may stumble over them meanwhile, but say it worse or later.</summary>
    public virtual bool TellsFirst => false;

    /// <summary>It finds its earlier output again and sees itself to what is out of date, because making all of it takes long.</summary>
    public virtual bool KeepsOutput => false;

    /// <summary>Its files, below its folder, when nobody needs them in the game's first hour: who starts the game for the first time plays while they are made.</summary>
    public virtual IEnumerable<string> Later(string content) => [];

    /// <summary>About how many seconds of one core all of it takes, for whoever shows how far the bake is.</summary>
    public virtual float Effort => 2f;

    /// <summary>The same for what it makes while somebody waits for the game, where it leaves out the rest.</summary>
    public virtual float FirstEffort => Effort;

    /// <summary>About how much memory it takes at most: only as many run side by side as there is room for.</summary>
    public virtual int Megabytes => 100;

    /// <summary>The same while somebody waits for the game.</summary>
    public virtual int FirstMegabytes => Megabytes;

    /// <summary>Names the part that is made when somebody tries out a piece of the whole; empty for everything.</summary>
    public virtual string Excerpt => "";

    /// <summary>What the rest of the content asks of it, where reading all of that as input would say too much.</summary>
    public virtual string Wishes(string content) => "";

    public abstract void Bake(BakeContext context);
}
