namespace Corvane.Soak.Friends;

/// <summary>What somebody mostly does with his evenings.</summary>
internal enum PlayerKind
{
    Story,
    Friends,
    Fights,
    Everything,
    TenMinutes,
    MoneyFirst,
}
