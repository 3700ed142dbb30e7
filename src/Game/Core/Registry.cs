using Corvane.Engine;

namespace Corvane.Game.Core;

/// <summary>
/// Stands before a service that comes and goes or is played by another, so that everybody may call it at any time: while it is
/// missing, the registry answers with something neutral. Its events are its own and tell on what the service tells, so it never
/// matters who comes first, and a service that takes another's place keeps the subscribers. All others are asked for themselves.
/// </summary>
public abstract class Registry<T> where T : class
{
    private T? _service;

    public bool IsRegistered => _service.IsAlive();

    protected T? Service => _service.IsAlive() ? _service : null;

    public void RegisterImplementation(T service)
    {
        if (ReferenceEquals(service, _service))
        {
            return;
        }

        if (_service != null)
        {
            Disconnect(_service);
        }

        _service = service;
        Connect(service);
    }

    /// <summary>Listens to the events that are told on.</summary>
    protected virtual void Connect(T service)
    {
    }

    protected virtual void Disconnect(T service)
    {
    }
}
