/*
 * Holds one instance per state type and passes each update to the current one; before the first
 * ChangeState there is none, and Update does nothing.
 */
namespace Corvane.Game.Player.States;

/// <summary>Keeps the player in one state at a time.</summary>
public sealed class PlayerStateMachine(PlayerManager player)
{
    private readonly Dictionary<Type, IPlayerState> _states = new(8);

    public IPlayerState? CurrentState { get; private set; }

    public void RegisterState<T>(T state) where T : class, IPlayerState => _states[typeof(T)] = state;

    public void ChangeState<T>() where T : class, IPlayerState
    {
        // A type that was not registered is passed over silently, and the old state stays.
        if (_states.TryGetValue(typeof(T), out IPlayerState? next))
        {
            CurrentState?.Exit(player);
            CurrentState = next;
            next.Enter(player);
        }
    }

    public bool IsInState<T>() where T : class, IPlayerState => CurrentState?.GetType() == typeof(T);

    public void Update() => CurrentState?.Update(player);
}
