using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <content>Whoever only waits shifts his weight, folds his arms, looks at his watch; never as somebody beside him does.</content>
public partial class QuestPerson
{
    private const string Waiting = "idle";

    /// <summary>So long he stands in one way, and from so near one sees two who stand alike.</summary>
    private const float LeastWait = 7f, MostWait = 15f, BesideHim = 5f, Settling = 0.6f;

    private static readonly string[] s_stances = [Waiting, "stand_rest", "stand_hips", "stand_folded", "stand_behind", "stand_pocket", "stand_wrist", "stand_belly", "stand_chin", "stand_neck", "stand_elbow", "stand_cross"];

    [Inject] private DialogueNotices _notices = null!;

    private readonly List<QuestPerson> _others = [];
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
        _others.Clear();
        World.FindAll(_others);
        int first = Host.ShowChance.Whole(0, s_stances.Length);
        for (int i = 0; i < s_stances.Length; i++)
        {
            string stance = s_stances[(first + i) % s_stances.Length];
            if (!IsTaken(stance))
            {
                rest = new ClipTransition { Clip = Host.Animation.ClipOf(stance), Fade = Settling };
                clips?.Play(rest);
                return;
            }
        }
    }

    private bool IsTaken(string stance)
    {
        foreach (QuestPerson other in _others)
        {
            if (other.rest?.Clip?.Name == stance && Vector3.DistanceSquared(other.Transform.Position, Transform.Position) < BesideHim * BesideHim)
            {
                return true;
            }
        }

        return false;
    }
}
