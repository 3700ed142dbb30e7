using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using Corvane.Engine.Content;

namespace Corvane.Desktop.Growing;

/// <summary>
/// Where the game is started from its sources, another process makes the content that is missing or out of date: first what
/// the game needs at once, and the rest behind it, while it is played.
/// </summary>
internal sealed class ContentMaker : IDisposable
{
    private const string Builder = "Corvane.ContentBuilder", Later = "later ";

    private readonly string _program;
    private Process _process;
    private readonly ManualResetEventSlim _hasWork = new();
    private readonly List<string> _errors = [], _later = [];
    private volatile int _percent;

    private ContentMaker(string repository, string program, bool isWhole)
    {
        (Repository, _program) = (repository, program);
        _process = Start(isWhole ? ["--progress"] : ["--progress", "--first"]);

        // Whatever ends the game ends this too, also a signal.
        AppDomain.CurrentDomain.ProcessExit += End;
    }

    private Process Start(string[] options)
    {
        var process = new Process
        {
            StartInfo = new ProcessStartInfo(_program, [Repository, .. options]) { RedirectStandardInput = true, RedirectStandardOutput = true, UseShellExecute = false },
            EnableRaisingEvents = true,
        };
        process.OutputDataReceived += (_, line) => Read(line.Data);
        process.Start();
        process.BeginOutputReadLine();
        return process;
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
    /// <param name="isWhole">Whether nothing may come later.</param>
    public static ContentMaker? Start(bool isWhole)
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
            return new ContentMaker(repository, program, isWhole);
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

    /// <summary>Goes on with what nobody needs at once, where there is any. The game may be played meanwhile.</summary>
    public void MakeRest()
    {
        if (_later.Count == 0)
        {
            return;
        }

        _later.ForEach(ComingFiles.Expect);
        _process.Dispose();
        _percent = 0;
        _process = Start(["--progress", "--behind"]);
        _process.Exited += (_, _) => ComingFiles.ExpectNoMore();
        ComingFiles.Awaited += Ask;
        if (_process.HasExited)
        {
            ComingFiles.ExpectNoMore();
        }
    }

    public void Dispose()
    {
        ComingFiles.Awaited -= Ask;
        AppDomain.CurrentDomain.ProcessExit -= End;
        End(null, EventArgs.Empty);
        _process.Dispose();
        _hasWork.Dispose();
    }

    private void Ask(string file)
    {
        // Whoever writes content sees what had better be made earlier.
        Console.WriteLine($"content: the game waits for {Path.GetRelativePath(Path.Combine(Repository, "artifacts", "content"), file)}");
        try
        {
            _process.StandardInput.WriteLine(Path.GetFullPath(file));
            _process.StandardInput.Flush();
        }
        catch (IOException)
        {
            // It has just ended; whoever waits notices that by himself.
        }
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

        if (line.StartsWith(Later, StringComparison.Ordinal))
        {
            _later.Add(line[Later.Length..]);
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
