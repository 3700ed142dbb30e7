namespace Corvane.Engine.Storage;

/// <summary>A save file that can't be read: damaged, cut off, of another mode, or written with another key.</summary>
public sealed class SaveFileException(string file, string why, Exception? cause = null) : IOException($"'{file}' {why}", cause);
