using System.Globalization;

namespace Corvane.Desktop;

/// <summary>What the program was asked for on its command line.</summary>
public sealed class StartOptions
{
    /// <summary>Turns on everything that is only for makers.</summary>
    public bool IsDeveloper { get; private set; }

    /// <summary>Draws as a graphics card does, also without one.</summary>
    public bool IsFine { get; private set; }

    /// <summary>Where saved games lie; by default a folder of the player's own.</summary>
    public string SavesFolder { get; private set; } =
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Corvane Army");

    /// <summary>Ends the program after so many seconds, for tests of the finished program.</summary>
    public double? Seconds { get; private set; }

    /// <summary>Where the last picture goes when the program ends.</summary>
    public string? LastPicture { get; private set; }

    /// <summary>The maker's tool to run instead of the game, with its own arguments.</summary>
    public string? Tool { get; private set; }

    public IReadOnlyList<string> ToolArguments { get; private set; } = [];

    /// <summary>Whether somebody sits before it who wants to play, and no test or maker's tool runs.</summary>
    public bool IsForPlayer => Tool == null && Seconds == null;

    public static StartOptions Read(IReadOnlyList<string> arguments)
    {
        var options = new StartOptions();
        for (int i = 0; i < arguments.Count; i++)
        {
            string word = arguments[i];
            switch (word)
            {
                case "--dev":
                    options.IsDeveloper = true;
                    break;
                case "--fine" when options.IsDeveloper:
                    options.IsFine = true;
                    break;
                case "--saves":
                    options.SavesFolder = Path.GetFullPath(Next());
                    break;
                case "--seconds":
                    options.Seconds = double.Parse(Next(), CultureInfo.InvariantCulture);
                    break;
                case "--picture":
                    options.LastPicture = Path.GetFullPath(Next());
                    break;
                default:
                    if (!options.IsDeveloper || !word.StartsWith("--", StringComparison.Ordinal))
                    {
                        throw new ArgumentException($"'{word}' is no option of this game. There is --saves FOLDER.");
                    }

                    options.Tool = word[2..];
                    options.ToolArguments = [.. arguments.Skip(i + 1)];
                    return options;
            }

            string Next() => ++i < arguments.Count ? arguments[i] : throw new ArgumentException($"'{word}' needs something behind it.");
        }

        return options;
    }
}
