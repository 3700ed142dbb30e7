namespace Corvane.Game.Talk.Files;

internal static class TalkTeam
{
    /// <summary>Everybody who is seen or heard in a talk: those found there first, then who comes.</summary>
    public static IReadOnlyList<string> Of(TalkScript talk) =>
        [.. talk.People.OfType<PersonMark>().Select(mark => mark.Person)
            .Concat(talk.Rows.SelectMany(row => row.Others.Select(mark => mark.Person).Prepend(row.Kind == TalkRowKind.Say ? row.Who : "")))
            .Where(id => id.Length > 0).Distinct()];
}
