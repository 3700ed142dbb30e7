using System.Text.Json;

namespace Corvane.Engine.Input;

/// <summary>Reads the controls: a file for each map, in which each action names its keys and buttons.</summary>
internal static class ActionFile
{
    private static readonly JsonDocumentOptions s_options = new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip };

    public static IEnumerable<ActionMap> ReadAll(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal).Select(Read) : [new ActionMap(Actions.Player), new ActionMap(Actions.Interface)];

    private static ActionMap Read(string file)
    {
        try
        {
            using JsonDocument document = JsonDocument.Parse(File.ReadAllText(file), s_options);
            var map = new ActionMap(document.RootElement.GetProperty("map").GetString()!);
            foreach (JsonProperty action in document.RootElement.GetProperty("actions").EnumerateObject())
            {
                map.Actions.Add(new InputAction(action.Name, map) { Binding = ReadBinding(action.Value) });
            }

            return map;
        }
        catch (Exception problem) when (problem is JsonException or KeyNotFoundException or InvalidOperationException or FormatException)
        {
            throw new InvalidDataException($"{Path.GetFileName(file)}: {problem.Message}", problem);
        }
    }

    private static ActionBinding ReadBinding(JsonElement action)
    {
        var keys = new List<Key>();
        var mouse = new List<MouseButton>();
        var pad = new List<PadButton>();
        var triggers = new List<PadAxis>();
        foreach (string name in Names(action, "buttons"))
        {
            if (name.StartsWith("Mouse", StringComparison.Ordinal) && Enum.TryParse(name[5..], out MouseButton button))
            {
                mouse.Add(button);
            }
            else
            {
                keys.Add(Name<Key>(name));
            }
        }

        foreach (string name in Names(action, "pad"))
        {
            if (Enum.TryParse(name, out PadButton button))
            {
                pad.Add(button);
            }
            else
            {
                triggers.Add(Name<PadAxis>(name));
            }
        }

        return new ActionBinding
        {
            Keys = [.. keys],
            MouseButtons = [.. mouse],
            PadButtons = [.. pad],
            Triggers = [.. triggers],
            Directions = [.. Names(action, "directions").Select(Name<Key>)],
            HasPadDirections = Switch(action, "padDirections"),
            IsRightStick = Text(action, "stick") switch { "Right" => true, "Left" => false, "" => null, var other => throw new FormatException($"There is no stick '{other}'.") },
            Slow = Text(action, "slow") is { Length: > 0 } slow ? Name<Key>(slow) : Key.None,
            IsLook = Switch(action, "look"),
            GoesOn = Switch(action, "goesOn"),
            PadWhile = Text(action, "padWhile"),
            With = Text(action, "with"),
        };
    }

    private static IEnumerable<string> Names(JsonElement action, string property) =>
        action.TryGetProperty(property, out JsonElement list) ? list.EnumerateArray().Select(name => name.GetString() ?? "") : [];

    private static string Text(JsonElement action, string property) =>
        action.TryGetProperty(property, out JsonElement text) ? text.GetString() ?? "" : "";

    private static bool Switch(JsonElement action, string property) => action.TryGetProperty(property, out JsonElement value) && value.GetBoolean();

    private static T Name<T>(string name) where T : struct, Enum =>
        Enum.TryParse(name, out T value) && !char.IsDigit(name[0]) ? value : throw new FormatException($"There is no key or button '{name}'.");
}
