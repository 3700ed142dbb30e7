namespace Corvane.Game.Combat;

/// <summary>From which side something comes, seen by whom it meets.</summary>
public enum HitSide
{
    Front,
    Right,
    Back,
    Left,
}
