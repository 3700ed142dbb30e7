namespace Corvane.ContentBuilder.Rooms;

/// <summary>When the story first leads into each room.</summary>
internal static class RoomOrder
{
    private const int FirstQuests = 4;

    /// <summary>Rooms whose light has to be there when the game begins.</summary>
    public static IEnumerable<string> FirstOf(string content) => All(content).Where(room => room.Quest < FirstQuests).Select(room => room.Name);

    /// <summary>Everything after that, in the story's order; rooms that it leaves out come last.</summary>
    public static IEnumerable<string> LaterOf(string content) => All(content).Where(room => room.Quest >= FirstQuests).OrderBy(room => room.Quest).Select(room => room.Name);

    private static IEnumerable<(string Name, int Quest)> All(string content)
    {
        string[] quests = [.. Directory.EnumerateFiles(Path.Combine(content, "quests", "story"), "M*.json").Order(StringComparer.Ordinal).Select(File.ReadAllText)];
        return Room.Read(Path.Combine(content, "rooms", "rooms.txt")).Select(room =>
        {
            int quest = Array.FindIndex(quests, text => text.Contains($"\"{room.Name}\"", StringComparison.Ordinal) || text.Contains($"\"{room.Name}/", StringComparison.Ordinal));
            return (room.Name, quest < 0 ? quests.Length : quest);
        });
    }
}
