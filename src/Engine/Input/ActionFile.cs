/*
 * Turns the JSON files of a folder into action maps, one file to a map, in the ordinal order of
 * their paths. ReadAll is lazy: a file is opened, and its mistake raised, only when the caller's
 * enumeration reaches it. Read splits a file into named actions, and ReadBinding checks the
 * property names of an action before it builds the binding. Without the folder there are two maps
 * without actions; a folder that holds no such file gives no maps at all.
 */
using Corvane.Engine.Content;

namespace Corvane.Engine.Input;

/// <summary>Reads the controls: a file for each map, in which each action names its keys and buttons.</summary>
internal static class ActionFile
{
    /// <summary>
    /// A property that ReadBinding learns to read has to be added here too, or files that use it
    /// are refused.
    /// </summary>
    private static readonly string[] s_properties = ["buttons", "pad", "directions", "padDirections", "stick", "slow", "look", "goesOn", "padWhile", "with", "follows"];

    /// <summary>Raises <see cref="ContentException"/> for the first mistake.</summary>
    public static IEnumerable<ActionMap> ReadAll(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal).Select(Read) : [new ActionMap(Actions.Player), new ActionMap(Actions.Interface)];

    private static ActionMap Read(string file)
    {
        ContentValue record = ContentParser.Parse(File.ReadAllText(file), "input/" + Path.GetFileName(file));
        var map = new ActionMap(record.TextOf("map") ?? throw new ContentException(record.Problem("a file of controls needs a \"map\" and its \"actions\"")));
        ContentValue actions = record["actions"] ?? throw new ContentException(record.Problem("a file of controls needs \"actions\""));
        for (int i = 0; i < actions.Names.Count; i++)
        {
            ActionBinding binding = ReadBinding(actions.Items[i]);
            // Both bindings start as one object. Changing a key puts a copy into Binding, so
            // FirstBinding keeps what the file said.
            map.Actions.Add(new InputAction(actions.Names[i], map) { Binding = binding, FirstBinding = binding });
        }

        return map;
    }

    private static ActionBinding ReadBinding(ContentValue action)
    {
        // Without this check a misspelt property would pass for a missing one and silently get its
        // default.
        if (action.Names.FirstOrDefault(name => !s_properties.Contains(name)) is string unknown)
        {
            throw new ContentException(action.Problem($"an action has no '{unknown}'{Suggestion.For(unknown, s_properties)}"));
        }

        var keys = new List<Key>();
        var mouse = new List<MouseButton>();
        var pad = new List<PadButton>();
        var triggers = new List<PadAxis>();
        foreach (ContentValue given in Names(action, "buttons"))
        {
            // The rest after "Mouse" is looked up among the mouse buttons; where that fails, the
            // whole text is tried as a key.
            if (given.Text.StartsWith("Mouse", StringComparison.Ordinal) && Enum.TryParse(given.Text[5..], out MouseButton button))
            {
                mouse.Add(button);
            }
            else
            {
                keys.Add(Name<Key>(given));
            }
        }

        foreach (ContentValue given in Names(action, "pad"))
        {
            if (Enum.TryParse(given.Text, out PadButton button))
            {
                pad.Add(button);
            }
            else
            {
                // What is no button has to be a trigger, so the suggestion for a misspelt name
                // comes from the axes.
                triggers.Add(Name<PadAxis>(given));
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
            IsRightStick = Text(action, "stick") switch { "Right" => true, "Left" => false, "" => null, var other => throw new ContentException(action.Problem($"there is no stick '{other}'")) },
            Slow = action["slow"] is { } slow ? Name<Key>(slow) : Key.None,
            IsLook = Switch(action, "look"),
            GoesOn = Switch(action, "goesOn"),
            PadWhile = Text(action, "padWhile"),
            With = Text(action, "with"),
            Follows = Text(action, "follows"),
        };
    }

    private static IReadOnlyList<ContentValue> Names(ContentValue action, string property) => action[property]?.Items ?? [];

    private static string Text(ContentValue action, string property) => action.TextOf(property) ?? "";

    private static bool Switch(ContentValue action, string property) => action[property]?.IsTrue ?? false;

    /// <summary>
    /// Enum.TryParse also takes numbers, so "13" would pass as a value without the look at the
    /// first character. An empty text fails to parse before that character is asked for.
    /// </summary>
    private static T Name<T>(ContentValue given) where T : struct, Enum =>
        Enum.TryParse(given.Text, out T value) && !char.IsDigit(given.Text[0]) ? value
        : throw new ContentException(given.Problem($"there is no key or button '{given.Text}'{Suggestion.For(given.Text, Enum.GetNames<T>())}"));
}
