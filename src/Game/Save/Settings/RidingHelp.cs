namespace Corvane.Game.Save.Settings;

/// <summary>How much a rider does by himself, by the numbers that are kept on the device.</summary>
public enum RidingHelp
{
    /// <summary>Keys and stick turn and drive the motorcycle as they are.</summary>
    Off = 0,

    /// <summary>He eases into corners, no tighter than his tyres hold.</summary>
    Corners = 1,

    /// <summary>He also keeps off walls, and settles before he gets there.</summary>
    Full = 2,
}
