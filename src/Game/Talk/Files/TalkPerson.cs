namespace Corvane.Game.Talk.Files;

/// <summary>Somebody whom talk files may name.</summary>
/// <param name="Body">Whose model he has; nothing for those who are only heard.</param>
/// <param name="Names">In the order of the languages.</param>
public sealed record TalkPerson(string Id, string Body, string[] Names);
