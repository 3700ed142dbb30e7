namespace Corvane.Game.Combat;

/// <summary>A dodge moves the body itself.</summary>
public interface IPlayerDodge
{
    bool IsDodging { get; }
}
