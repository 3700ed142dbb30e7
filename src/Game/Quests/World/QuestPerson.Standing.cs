using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Social;

namespace Corvane.Game.Quests.World;

/// <content>Whoever only waits shifts his weight, folds his arms, looks at his watch; never as somebody beside him does.</content>
public partial class QuestPerson
{
    private const string Waiting = "idle";

    /// <summary>So long he stands in one way.</summary>
    private const float LeastWait = 7f, MostWait = 15f, Settling = 0.6f;

    [Inject] private DialogueNotices _notices = null!;

    private bool? _onlyWaits;
    private double _shiftsAt;

    /// <summary>Whoever has work, carries something or acts in a talk has better things to do with his hands.</summary>
    private bool MayShift => (_onlyWaits ??= rest?.Clip?.Name == Waiting && holds.Length == 0 && !_isAtWork) && Spawn.wants.Length == 0 && !IsTalking && _walk.Length == 0
        && double.IsPositiveInfinity(_restsAt) && _notices.Running == null;

    private void ShiftWeight()
    {
        if (Time.Now < _shiftsAt || !MayShift)
        {
            return;
        }

        _shiftsAt = Time.Now + Host.ShowChance.Between(LeastWait, MostWait);
        if (clips != null)
        {
            rest = new ClipTransition { Clip = Stances.Choose(Host, clips), Fade = Settling };
            clips.Play(rest);
        }
    }
}
