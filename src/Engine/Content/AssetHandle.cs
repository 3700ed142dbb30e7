using System.Runtime.CompilerServices;

namespace Corvane.Engine.Content;

/// <summary>A load on its way. It can be polled, awaited and yielded; giving it back twice is harmless.</summary>
public sealed class AssetHandle<T> : IOperation where T : class
{
    private readonly Func<T?> _finish;
    private readonly Action<T?> _release;
    private Action<AssetHandle<T>>? _completed;

    internal AssetHandle(Func<T?> finish, Action<T?> release)
    {
        _finish = finish;
        _release = release;
    }

    public bool IsDone { get; private set; }

    public bool Succeeded => IsDone && Result != null;

    public T? Result { get; private set; }

    /// <summary>Why there is no result, once it is done.</summary>
    public string? Error { get; private set; }

    /// <summary>False once it was given back.</summary>
    public bool IsValid { get; private set; } = true;

    /// <summary>Raised once; whoever subscribes to a finished load is called inside that call.</summary>
    public event Action<AssetHandle<T>>? Completed
    {
        add
        {
            if (IsDone)
            {
                value?.Invoke(this);
            }
            else
            {
                _completed += value;
            }
        }

        remove => _completed -= value;
    }

    /// <summary>Finishes the load inside this call.</summary>
    public T? Wait()
    {
        if (!IsDone)
        {
            IsDone = true;
            if (IsValid)
            {
                try
                {
                    Result = _finish();
                    Error = Result == null ? "it is missing" : null;
                }
                catch (Exception failure)
                {
                    Error = failure.Message;
                }
            }

            Action<AssetHandle<T>>? completed = _completed;
            _completed = null;
            completed?.Invoke(this);
        }

        return Result;
    }

    public void Release()
    {
        if (IsValid)
        {
            IsValid = false;
            _release(Result);
        }
    }

    public Awaiter GetAwaiter() => new(this);

    public readonly struct Awaiter(AssetHandle<T> handle) : INotifyCompletion
    {
        public bool IsCompleted => handle.IsDone;

        public T? GetResult() => handle.Result;

        public void OnCompleted(Action continuation)
        {
            SynchronizationContext? context = SynchronizationContext.Current;
            handle.Completed += _ =>
            {
                if (context == null)
                {
                    continuation();
                }
                else
                {
                    context.Post(static next => ((Action)next!)(), continuation);
                }
            };
        }
    }
}
