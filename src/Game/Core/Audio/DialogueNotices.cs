namespace Corvane.Game.Core.Audio;

/// <summary>Tells everybody when a conversation begins, waits and ends.</summary>
public sealed class DialogueNotices
{
    public event Action? Started;

    public event Action? Paused;

    public event Action? Finished;

    public void NotifyStarted() => Started?.Invoke();

    public void NotifyPaused() => Paused?.Invoke();

    public void NotifyFinished() => Finished?.Invoke();
}
