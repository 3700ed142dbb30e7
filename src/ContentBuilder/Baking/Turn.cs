namespace Corvane.ContentBuilder.Baking;

/// <summary>A file that one process at a time holds; the others wait for it.</summary>
internal static class Turn
{
    public static IDisposable Take(string path)
    {
        while (true)
        {
            try
            {
                return new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(100);
            }
        }
    }
}
