namespace Corvane.Game.Combat.Blows;

/// <summary>A dodge moves the body itself.</summary>
public interface IPlayerDodge
{
    bool IsDodging { get; }
}

public enum DodgeDirection
{
    Forward = 0,
    Backward = 1,
}
