namespace Corvane.Engine.Storage;

/// <summary>How a save file lies on the disk. Each mode refuses files of the other.</summary>
public enum SaveMode
{
    Encrypted,
    Plain,
}
