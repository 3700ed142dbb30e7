using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Files;

/// <summary>All talks and the people in them, by id.</summary>
internal sealed class TalkLibrary
{
    public Dictionary<string, TalkScript> Talks { get; } = [];

    public Dictionary<string, TalkPerson> People { get; } = [];

    public void Add(IEnumerable<TalkScript> talks, Action<ContentProblem> tell)
    {
        foreach (TalkScript talk in talks)
        {
            if (!Talks.TryAdd(talk.Id, talk))
            {
                tell(new ContentProblem(talk.File, talk.Line, $"the talk '{talk.Id}' stands already in {Talks[talk.Id].File}({Talks[talk.Id].Line})"));
            }
        }
    }

    /// <summary>Lines such as: wulan tantewulan Aunt Wulan = Tante Wulan. A - has no body.</summary>
    public void ReadPeople(string text, string file, Action<ContentProblem> tell)
    {
        int number = 0;
        foreach (string line in text.Split('\n'))
        {
            number++;
            if (line.Trim().Length == 0 || line[0] == '#')
            {
                continue;
            }

            string[] parts = line.Split(' ', 3, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            if (parts.Length < 3)
            {
                tell(new ContentProblem(file, number, "a person is: ID BODY English name = Indonesian name"));
            }
            else if (!People.TryAdd(parts[0], new TalkPerson(parts[0], parts[1] == "-" ? "" : parts[1], parts[2].Split(" = "))))
            {
                tell(new ContentProblem(file, number, $"'{parts[0]}' stands here twice"));
            }
        }
    }
}
