using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>Holds the live player. It can be replaced at any time, so ask again instead of keeping it.</summary>
public sealed class PlayerRegistry(Log log) : Registry<PlayerManager>, IPlayerService
{
    /// <summary>Raised when a player has taken the place of the last one.</summary>
    public event Action<PlayerManager>? PlayerRegistered;

    public Func<Vector3?>? Interest { get; set; }

    public bool IsPlayerManagerValid => IsRegistered;

    public bool IsPlayerReady => IsPlayerManagerValid;

    public PlayerManager? PlayerManager => Service;

    public Transform? PlayerTransform => PlayerManager?.Transform;

    public bool IsPlayed(string characterId) => PlayerManager?.character?.characterId == characterId;

    public void RegisterPlayer(PlayerManager manager)
    {
        if (IsPlayerManagerValid)
        {
            log.Warning("[PlayerRegistry] Player already registered, replacing...");
        }

        RegisterImplementation(manager);
        log.Info($"[PlayerRegistry] Player registered: {manager.Name}");
        PlayerRegistered?.Invoke(manager);
    }

    public void SetPlayerControl(bool value)
    {
        if (value)
        {
            EnableAllPlayerInput();
        }
        else
        {
            DisableAllPlayerInput();
        }
    }

    public void DisableAllPlayerInput() => PlayerManager?.DisableAllPlayerInput();

    public void EnableAllPlayerInput() => PlayerManager?.EnableAllPlayerInput();

    public T? GetComponent<T>() where T : class => PlayerManager?.Get<T>();
}
