namespace Corvane.Game.Save.Records;

/// <summary>Something that was heard in this game: which words, when last, and how often.</summary>
public sealed class SaidLine
{
    public uint line;
    public int day;
    public int times;
}
