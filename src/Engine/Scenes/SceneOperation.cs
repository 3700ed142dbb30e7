/*
 * Carries one load or unload from request to end. World stores the reading task, the building
 * iterator and the progress in it, then calls Finish once. Whoever polls looks at IsDone, while
 * await leaves a continuation for Finish to run.
 */
using System.Runtime.CompilerServices;

namespace Corvane.Engine;

/// <summary>A scene on its way in or out. It can be polled, awaited and yielded.</summary>
public sealed class SceneOperation(string name, bool isLoad) : IOperation
{
    private Action? _continuations;

    public string Name { get; } = name;

    public bool IsLoad { get; } = isLoad;

    public float Progress { get; internal set; }

    public bool IsDone { get; private set; }

    public bool Failed { get; private set; }

    public Scene? Scene { get; internal set; }

    internal Task<Func<Scene, System.Collections.IEnumerator>>? Reading { get; set; }

    internal System.Collections.IEnumerator? Building { get; set; }

    /// <summary>
    /// The outcome is set before the continuations run, so they see it. Progress reaches 1 after a
    /// failure too.
    /// </summary>
    internal void Finish(bool failed)
    {
        Progress = 1f;
        Failed = failed;
        IsDone = true;
        _continuations?.Invoke();
        _continuations = null;
    }

    public Awaiter GetAwaiter() => new(this);

    public readonly struct Awaiter(SceneOperation operation) : INotifyCompletion
    {
        public bool IsCompleted => operation.IsDone;

        /// <summary>
        /// A failure raises nothing here; whoever awaits has to look at Failed.
        /// </summary>
        public SceneOperation GetResult() => operation;

        public void OnCompleted(Action continuation)
        {
            SynchronizationContext? context = SynchronizationContext.Current;
            // With a context the continuation is posted there; without one it runs inside Finish.
            operation._continuations += context == null ? continuation : () => context.Post(_ => continuation(), null);
        }
    }
}
