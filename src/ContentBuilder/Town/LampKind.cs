namespace Corvane.ContentBuilder.Town;

public enum LampKind
{
    Street,
    Shop,
    Hanging,
    Stall,
    Lantern,
    Pink,
    Cyan,
    Green,
}
