namespace Corvane.Game.Talk.Files;

/// <summary>Somebody whom talk files may name.</summary>
/// <param name="Body">Whose model he has; nothing for those who are only heard.</param>
/// <param name="Names">In the order of the languages.</param>
/// <param name="IsOneOfMany">Whether he is known by what he does, so that another one may stand somewhere else.</param>
public sealed record TalkPerson(string Id, string Body, string[] Names, bool IsOneOfMany = false)
{
    /// <summary>What he is dressed for: the body that he has while all of its conditions hold.</summary>
    public List<(string Body, string[] While)> Occasions { get; } = [];
}
