using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using Corvane.Engine.Content;

namespace Corvane.Desktop.Growing;

/// <summary>Where the game is started from its sources, another process makes the content that is missing or out of date.</summary>
internal sealed class ContentMaker : IDisposable
{
    private const string Builder = "Corvane.ContentBuilder";

    private readonly Process _process;
    private readonly ManualResetEventSlim _hasWork = new();
    private readonly List<string> _errors = [];
    private volatile int _percent;

    private ContentMaker(string repository, string program)
    {
        Repository = repository;
        _process = new Process
        {
            StartInfo = new ProcessStartInfo(program, [repository, "--progress"]) { RedirectStandardOutput = true, UseShellExecute = false },
        };
        _process.OutputDataReceived += (_, line) => Read(line.Data);
        _process.Start();

        // Whatever ends the game ends this too, also a signal.
        AppDomain.CurrentDomain.ProcessExit += End;
        _process.BeginOutputReadLine();
    }

    public string Repository { get; }

    public int Percent => _percent;

    public bool HasEnded => _process.HasExited;

    /// <summary>What was wrong with it; empty when all went well.</summary>
    public string Error
    {
        get
        {
            lock (_errors)
            {
                return string.Join('\n', _errors);
            }
        }
    }

    /// <summary>Null where the finished content lies beside the program.</summary>
    public static ContentMaker? Start()
    {
        var own = new DirectoryInfo(AppContext.BaseDirectory);
        if (ContentFolder.IsBeside(own.FullName) || FindRepository(own) is not { } repository)
        {
            return null;
        }

        // Both programs come out of the same build: bin/Debug/net10.0.
        string program = Path.Combine(repository, "src", "ContentBuilder", "bin", own.Parent!.Name, own.Name, Builder + (OperatingSystem.IsWindows() ? ".exe" : ""));
        if (!File.Exists(program))
        {
            return null;
        }

        try
        {
            return new ContentMaker(repository, program);
        }
        catch (Win32Exception problem)
        {
            throw new IOException($"The program that makes the game's content can't be started: {problem.Message} ({program})", problem);
        }
    }

    /// <summary>Whether there is something to wait for; what is up to date is known within half a second.</summary>
    public bool HasWork()
    {
        while (!_hasWork.Wait(20))
        {
            if (_process.HasExited)
            {
                Finish();
                return _hasWork.IsSet;
            }
        }

        return true;
    }

    /// <summary>Waits for its last words.</summary>
    /// <exception cref="InvalidDataException">It couldn't make the content.</exception>
    public void Finish()
    {
        _process.WaitForExit();
        if (_process.ExitCode != 0)
        {
            throw new InvalidDataException($"The game's content couldn't be made.\n{Error}".Trim());
        }
    }

    public void Dispose()
    {
        AppDomain.CurrentDomain.ProcessExit -= End;
        End(null, EventArgs.Empty);
        _process.Dispose();
        _hasWork.Dispose();
    }

    /// <summary>What it has finished stays; the next start goes on from there.</summary>
    private void End(object? sender, EventArgs arguments)
    {
        if (!_process.HasExited)
        {
            _process.Kill(true);
        }
    }

    private static string? FindRepository(DirectoryInfo from)
    {
        for (DirectoryInfo? at = from; at != null; at = at.Parent)
        {
            if (Directory.Exists(Path.Combine(at.FullName, "content", "scenes")) && Directory.Exists(Path.Combine(at.FullName, "src", "ContentBuilder")))
            {
                return at.FullName;
            }
        }

        return null;
    }

    private void Read(string? line)
    {
        if (line == null)
        {
            return;
        }

        if (line.Split(' ') is ["progress", var number])
        {
            _percent = int.Parse(number, CultureInfo.InvariantCulture);
            _hasWork.Set();
            return;
        }

        Console.WriteLine(line);
        if (line.Contains(": error ", StringComparison.Ordinal))
        {
            lock (_errors)
            {
                _errors.Add(line);
            }
        }
    }
}
