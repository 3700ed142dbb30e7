namespace Corvane.Game.Kit.Style;

/// <summary>Whose bar it is; friends and rivals also keep to different places.</summary>
public enum BarKind
{
    Health,
    Friend,
    Experience,
    Posture,
    Guard,
    Progress,
}
