namespace Corvane.ContentBuilder.Town;

public enum LampKind
{
    Street,
    Shop,

    /// <summary>Below the ceiling of an open shop: it burns by day, too.</summary>
    Counter,

    /// <summary>The same where a shutter comes down late in the evening.</summary>
    CounterByDay,

    Hanging,
    Stall,
    Lantern,
    Pink,
    Cyan,
    Green,
}
