namespace Corvane.Game.Player.States;

/// <summary>One way of being on foot.</summary>
public interface IPlayerState
{
    void Enter(PlayerManager player);

    void Update(PlayerManager player);

    void Exit(PlayerManager player);
}
