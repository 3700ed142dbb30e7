using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Core.Audio;

/// <summary>Tells everybody when a conversation begins, waits and ends, and the screen what there is to show.</summary>
public sealed class DialogueNotices
{
    public event Action? Started;

    public event Action? Paused;

    /// <summary>Raised for conversations that ended while they waited as well.</summary>
    public event Action? Finished;

    public event Action<SubtitlesRequest>? SubtitlesRequested;

    public event Action<MultipleChoiceRequest>? ChoiceRequested;

    /// <summary>The conversation that holds the screen; one that waits for the player doesn't.</summary>
    public DialogueTree? Running { get; private set; }

    /// <summary>A last scene is over, and its silence isn't.</summary>
    public bool IsSilenceKept { get; set; }

    /// <summary>Whether news may be told: it waits for talks, and for the silence after the last.</summary>
    public bool MayTellNews => Running == null && !IsSilenceKept;

    public void NotifyStarted(DialogueTree? tree = null)
    {
        Running = tree;
        Started?.Invoke();
    }

    public void NotifyPaused(DialogueTree? tree = null)
    {
        Running = null;
        Paused?.Invoke();
    }

    public void NotifyFinished(DialogueTree? tree = null, bool wasPaused = false)
    {
        // One that ends while it waits takes nothing away from the one that runs.
        if (wasPaused && Running != null)
        {
            return;
        }

        Running = null;
        Finished?.Invoke();
    }

    public void Request(SubtitlesRequest request) => SubtitlesRequested?.Invoke(request);

    public void Request(MultipleChoiceRequest request) => ChoiceRequested?.Invoke(request);
}
