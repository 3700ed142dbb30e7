namespace Corvane.Game.Kit.Style;

/// <summary>Which layers of the game lie on top of which.</summary>
public static class CanvasOrder
{
    public const int HeadsUp = 0;

    /// <summary>A new day or chapter announces itself over the play, never over what somebody reads.</summary>
    public const int Banners = 5;
    public const int Screens = 10;
    public const int Results = 200;
    public const int Dialogs = 300;
    public const int Tutorial = 400;
    public const int Fades = 600;
    public const int CombatIntro = 32767;
    public const int Loading = 40000;
}
