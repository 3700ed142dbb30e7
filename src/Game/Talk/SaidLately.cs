using Corvane.Game.Core;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk;

/// <summary>Remembers on which day of the game something was said, also in saved games, so that nobody goes on repeating himself.</summary>
public sealed class SaidLately(SaveSystemManager saves, TimeManager time)
{
    /// <summary>So many days later a line may be heard again.</summary>
    public const int Rest = 3;

    /// <summary>Whoever has something else to say lets it rest for so long.</summary>
    public const int LongRest = 7;

    private const string Anything = "anything";
    private const uint Basis = 2166136261, Prime = 16777619;

    private readonly Dictionary<uint, SaidLine> _lines = [];
    private List<SaidLine>? _record;

    /// <summary>Whether it hasn't been said for so many days. From now on it has.</summary>
    public bool IsNew(string talk, string when, int days = 1)
    {
        uint id = IdOf(talk, when);
        if (!IsRested(id, days))
        {
            return false;
        }

        Note(id);
        return true;
    }

    public bool IsFresh(string talk, int days = Rest, string when = "") => IsRested(IdOf(talk, when), days);

    public bool IsFresh(TalkRow line, int days = Rest) => IsRested(IdOf(line), days);

    /// <summary>How often this game has heard a line.</summary>
    public int TimesOf(TalkRow line) => Find(IdOf(line))?.times ?? 0;

    internal void Note(string talk, string when = "") => Note(IdOf(talk, when));

    internal void Note(TalkRow line)
    {
        Note(IdOf(line));
        Note(line.Who, Anything);
    }

    /// <summary>Whether somebody hasn't had a word for the player for so many days.</summary>
    public bool HasBeenSilent(string who, int days) => IsFresh(who, days, Anything);

    /// <summary>By its words: whoever rewrites a line has a new one.</summary>
    private static uint IdOf(TalkRow line) => IdOf(line.Who, line.Texts.Length > 0 ? line.Texts[0].Text : "");

    private static uint IdOf(string first, string second)
    {
        uint id = Basis;
        foreach (char letter in first)
        {
            id = (id ^ letter) * Prime;
        }

        id = (id ^ '/') * Prime;
        foreach (char letter in second)
        {
            id = (id ^ letter) * Prime;
        }

        return id;
    }

    private bool IsRested(uint id, int days) => Find(id) is not { } line || Math.Abs(time.CurrentDay - line.day) >= days;

    private void Note(uint id)
    {
        SaidLine? line = Find(id);
        if (line == null)
        {
            _lines.Add(id, line = new SaidLine { line = id });
            _record?.Add(line);
        }

        line.day = time.CurrentDay;
        line.times++;
    }

    private SaidLine? Find(uint id)
    {
        if (saves.GetSaveData()?.Friends.said is { } record && record != _record)
        {
            // Another game: other people, other days.
            _record = record;
            _lines.Clear();
            foreach (SaidLine line in record)
            {
                _lines[line.line] = line;
            }
        }

        return _lines.GetValueOrDefault(id);
    }
}
