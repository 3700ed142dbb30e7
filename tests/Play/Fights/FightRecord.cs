namespace Corvane.Play.Fights;

/// <summary>How a fight went.</summary>
/// <param name="Health">The share that is left to him; 0 when he has lost.</param>
/// <param name="Unseen">Blows that began outside the picture, of all.</param>
/// <param name="InARow">The most blows that he took without a free moment.</param>
/// <param name="Silence">The longest time in which nobody struck, in seconds.</param>
/// <param name="FriendsShare">How much of the opponents' health his friends have taken.</param>
public sealed record FightRecord(bool IsWon, float Health, double Seconds, int Blows, int Unseen, int InARow, double Silence, float FriendsShare);
