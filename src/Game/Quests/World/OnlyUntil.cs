using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <summary>Whoever comes after an hour has missed a step, and goes on with the next one.</summary>
public sealed class OnlyUntil : StepPart
{
    public float hour = 18f;

    [Inject] private TimeManager _time = null!;
    [Inject] private DialogueNotices _notices = null!;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Step.IsOpen && _notices.Running == null && (_time.CurrentTime >= hour || _time.CurrentTimeOfDay == TimeOfDay.Night))
        {
            Step.Complete();
        }
    }
}
