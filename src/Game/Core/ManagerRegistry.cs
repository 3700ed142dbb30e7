namespace Corvane.Game.Core;

/// <summary>A registry whose manager others may also hold for a moment, for what only the manager itself can answer.</summary>
public abstract class ManagerRegistry<T> : Registry<T> where T : class
{
    public T? Instance => Service;

    public bool IsValid => IsRegistered;

    public void Register(T manager) => RegisterImplementation(manager);
}
