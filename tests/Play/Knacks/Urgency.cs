namespace Corvane.Play.Knacks;

/// <summary>What a game comes before.</summary>
internal enum Urgency
{
    /// <summary>A clock runs: even before reading.</summary>
    AtOnce,

    /// <summary>Before he leaves a screen, or rides on.</summary>
    Soon,

    /// <summary>Before he fights.</summary>
    Usual,

    /// <summary>Once nobody fights him.</summary>
    InPeace,
}
