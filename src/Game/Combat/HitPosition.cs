namespace Corvane.Game.Combat;

/// <summary>Where on the body a blow lands.</summary>
public enum HitPosition
{
    Top = 0,
    Mid = 1,
    Low = 2,
}
