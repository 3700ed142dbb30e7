using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Game.Player;

namespace Corvane.Game.Town.Crowd;

/// <summary>Stands where the player stands, for people who find their way themselves: they go round him as they go round each other.</summary>
public sealed class PlayerBerth : Component
{
    [Inject] private IPlayerService _players = null!;

    private NavigationAgent? _agent;

    protected override void OnWake() => _agent = Get<NavigationAgent>();

    protected override void OnFrame()
    {
        Transform? player = _players.PlayerTransform;
        _agent?.Enabled = player != null;
        if (player != null)
        {
            Transform.Position = player.Position;
        }
    }
}
