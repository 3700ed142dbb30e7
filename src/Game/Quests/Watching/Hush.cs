using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.Watching;

/// <summary>From its step on there is no music, and nobody calls what belongs elsewhere, until another step of the quest is done.</summary>
public sealed class Hush : StepPart
{
    /// <summary>The last step without music.</summary>
    public string until = "";

    [Inject] private AudioManager _audio = null!;
    [Inject] private Talks _talks = null!;

    private bool _isQuiet;

    public override bool MayLeave => !IsWanted;

    private bool IsWanted => !Step.IsToCome && Step.Quest is { status: QuestStatus.Active } quest && quest.GetObjective(until) is { isCompleted: false };

    protected override void OnFrame()
    {
        base.OnFrame();
        bool isWanted = IsWanted;
        _talks.QuietFor = isWanted ? Step.QuestId : "";
        if (isWanted && !_audio.HasTalkMusic && _audio.IsMusicPlaying())
        {
            _isQuiet = true;
            _audio.PauseMusic();
        }
        else if (!isWanted)
        {
            Resume();
        }
    }

    protected override void OnDisable()
    {
        _talks.QuietFor = "";
        Resume();
        base.OnDisable();
    }

    private void Resume()
    {
        if (_isQuiet)
        {
            _isQuiet = false;
            _audio.ResumeMusic();
        }
    }
}
