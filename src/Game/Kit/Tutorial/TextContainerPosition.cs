namespace Corvane.Game.Kit.Tutorial;

/// <summary>The side of the bright place on which its text stands.</summary>
public enum TextContainerPosition
{
    Above = 0,
    Below = 1,
    Left = 2,
    Right = 3,
}
