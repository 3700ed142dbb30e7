using Corvane.Engine;

namespace Corvane.Desktop;

/// <summary>Writes the log beside the saved games and keeps those of the last five runs. Warnings and errors also go to the console.</summary>
public sealed class LogFile : IDisposable
{
    private const int KeptRuns = 5;

    private readonly Lock _gate = new();
    private readonly Log _log;
    private readonly StreamWriter? _file;
    private bool _hasFailed;

    public LogFile(Log log, string folder)
    {
        _log = log;
        try
        {
            Directory.CreateDirectory(folder);
            foreach (string old in Directory.GetFiles(folder, "*.log").OrderDescending(StringComparer.Ordinal).Skip(KeptRuns - 1))
            {
                File.Delete(old);
            }

            // Without a buffer nothing is left over that would fail again when the file is closed.
            string path = Path.Combine(folder, $"{DateTime.Now:yyyy-MM-dd HH-mm-ss.fff}.log");
            _file = new StreamWriter(new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.Read, bufferSize: 0)) { AutoFlush = true };
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            _log.Warning($"[LogFile] The log can't be kept in a file: {problem.Message}");
        }

        // Damaged settings are found before there is a file to tell of them.
        Array.ForEach(_log.Lines, Write);
        _log.Written += Write;
    }

    public void Dispose()
    {
        _log.Flush(true);
        _log.Written -= Write;
        _file?.Dispose();
    }

    private void Write(LogLine line)
    {
        lock (_gate)
        {
            if (line.Level != LogLevel.Info)
            {
                Console.Error.WriteLine(line.Text);
            }

            try
            {
                _file?.WriteLine($"{line.Frame,7} {line.Level,-7} {line.Text}");
            }
            catch (IOException problem)
            {
                if (!_hasFailed)
                {
                    Console.Error.WriteLine($"[LogFile] Lines are missing from the log's file: {problem.Message}");
                }

                _hasFailed = true;
            }
        }
    }
}
