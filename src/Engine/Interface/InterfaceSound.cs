namespace Corvane.Engine.Interface;

/// <summary>What the interface does that can be heard, whatever screen it is.</summary>
public enum InterfaceSound
{
    FocusMoved,
    ScreenOpened,
    ScreenClosed,
    /// <summary>Something locked or switched off was pressed.</summary>
    Refused,
}
