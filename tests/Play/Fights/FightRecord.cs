namespace Corvane.Play.Fights;

/// <summary>How a fight went.</summary>
/// <param name="Health">The share that is left to him; 0 when he has lost.</param>
/// <param name="Unseen">Blows that began outside the picture, of all.</param>
/// <param name="InARow">The most blows that he took without a free moment.</param>
/// <param name="Silence">The longest time in which nobody struck, in seconds.</param>
/// <param name="FriendsShare">How much of the opponents' health his friends have taken.</param>
/// <param name="View">What the camera did meanwhile.</param>
public sealed record FightRecord(bool IsWon, float Health, double Seconds, int Blows, int Unseen, int InARow, double Silence, float FriendsShare, FightView View);

/// <summary>How calmly a fight was shown.</summary>
/// <param name="Turning">Degrees by which the view turned by itself in a second, on average.</param>
/// <param name="Widest">The most degrees by which it turned within 0.4 s.</param>
/// <param name="Covered">The share of the time in which the player couldn't see whom he fought, because he stood before him or outside the picture.</param>
/// <param name="Mixed">The share of the time in which somebody else stood right before or behind him.</param>
/// <param name="Astray">The share of the time in which he meant somebody farther away while another one stood right before him.</param>
/// <param name="Flickers">How often he meant somebody for less than half a second, and then again whom he had meant before.</param>
public readonly record struct FightView(float Turning, float Widest, float Covered, float Mixed, float Astray, int Flickers)
{
    /// <summary>The share of the time in which a friend stood between the lens and the player or whom he fought.</summary>
    public float Hidden { get; init; }

    /// <summary>The share of the time in which anybody stood between him and whom he fought.</summary>
    public float Between { get; init; }

    /// <summary>The share of the time in which two stood in each other.</summary>
    public float Entangled { get; init; }

    /// <summary>The share of his blows that met somebody without being seen to touch him.</summary>
    public float Short { get; init; }
}
