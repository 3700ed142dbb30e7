using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Player;

/// <summary>The one player, for everybody who freezes, moves or looks at it.</summary>
public interface IPlayerService
{
    PlayerManager? PlayerManager { get; }

    Transform? PlayerTransform { get; }

    bool IsPlayerReady { get; }

    /// <summary>What he has come for, or has before him: there he looks where nobody is near.</summary>
    Func<Vector3?>? Interest { get; set; }

    /// <summary>Whether the player is somebody just now, so that he can't be met.</summary>
    bool IsPlayed(string characterId);

    void SetPlayerControl(bool value);

    void DisableAllPlayerInput();

    void EnableAllPlayerInput();

    T? GetComponent<T>() where T : class;
}
