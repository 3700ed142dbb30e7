/*
 * Plays each of the twenty story quests from its beginning and inspects every goal that the kite
 * leads to on the way. Go moves the wanderer until he is near a goal not yet looked at; LookFrom
 * then puts him at three distances from it and compares the offered action with what lies under
 * the kite. Goals are remembered in a set, so the walk goes on after an inspection. Mismatches are
 * gathered in a list, so one run names them all.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Waypoint;

namespace Corvane.Game.Tests.Quests;

/// <summary>
/// The whole story, by somebody who stops three, two and one metre before everything that the kite hangs over, on the side from which
/// he comes, with everybody about who is there then: if the key does anything there, its sign says so.
/// </summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class KeyAtGoalTests : IDisposable
{
    /// <summary>
    /// Both are seconds: how long one quest may take by the host's clock, and how long he stands
    /// still before the sign is read.
    /// </summary>
    private const double Longest = 2400.0, Settles = 0.7;
    /// <summary>
    /// Metres at which an inspection begins, and degrees he may be turned from the goal before a
    /// reading is dropped.
    /// </summary>
    private const float StopsBefore = 6f, Jostled = 60f;

    private static readonly string[] s_story = [.. Enumerable.Range(1, 20).Select(static number => $"M{number:00}")];

    private readonly FollowedKite _wanderer = new(tellsStory: true, picturesASecond: 30);
    /// <summary>
    /// Without this, IsBeforeGoal would hold again right after an inspection and he would not move
    /// on.
    /// </summary>
    private readonly HashSet<object> _seen = [];
    private readonly List<string> _others = [];

    public static TheoryData<string> Story => [.. s_story];

    private PlacesInReach Reach => _wanderer.Game.Service<PlacesInReach>();

    private QuestDirectionIndicatorService Way => _wanderer.Game.Service<QuestDirectionIndicatorService>();

    /// <summary>What the kite hangs over, for which step.</summary>
    private object Goal => (Way.ActiveStep, (object?)Way.ActiveTarget ?? Way.ActiveGoal);

    /// <summary>Whether his legs and his key are his own.</summary>
    private bool IsFree => _wanderer.Game.Registry is { IsLoading: false, IsInteractionLocked: false, IsInMinigame: false } && _wanderer.Game.Service<DialogueNotices>().Running == null
        && !_wanderer.Game.Service<ICombatModeService>().IsCombatModeEnabled && _wanderer.Game.Service<UserInterface>().TopScreen == null && !Reach.AreClosed
        && _wanderer.Player is { IsRiding: false, IsSitting: false, IsHeldByOthers: false, IsMovingToPosition: false };

    /// <summary>
    /// The order matters: the target is brought up to date by TryGetTarget before ActiveGoal and
    /// Goal are read.
    /// </summary>
    private bool IsBeforeGoal => IsFree && _wanderer.Kite.IsFlying && Way.TryGetTarget(out _) && Way.ActiveGoal is { } goal
        && Maths.Level(goal - _wanderer.Player.Transform.Position).Length() < StopsBefore && !_seen.Contains(Goal);

    public void Dispose() => _wanderer.Dispose();

    [Theory]
    [MemberData(nameof(Story))]
    public void The_sign_is_that_of_what_the_kite_hangs_over(string questId)
    {
        // He can't die and wins with one blow, so fights on the way don't end the story early.
        TestSwitches switches = _wanderer.Game.Service<TestSwitches>();
        (switches.Config, switches.OneHitKill) = (new GameDebugConfig { unlimitedHealth = true }, true);
        _wanderer.Quests.ClearAllQuests();
        // For M03 these are M01 and M02; for M01 there are none.
        _wanderer.Game.CompleteQuests([.. s_story.TakeWhile(earlier => earlier != questId)]);
        _wanderer.Quests.StartQuest(questId);
        for (double end = _wanderer.Host.Time.RealNow + Longest; !_wanderer.Quests.IsQuestCompleted(questId);)
        {
            Assert.True(_wanderer.Host.Time.RealNow < end, $"he gets stuck in {Way.ActiveStep}");
            // Go also returns true when the quest is completed, and false after 60 seconds, so the
            // goal is checked again before it is inspected. Either way the loop tries once more
            // until the time is up.
            if (_wanderer.Go(() => IsBeforeGoal || _wanderer.Quests.IsQuestCompleted(questId), 60.0) && IsBeforeGoal)
            {
                // Noted before looking, so a goal is not taken up again even when LookFrom breaks
                // off.
                _seen.Add(Goal);
                LookFrom(Way.ActiveGoal!.Value);
            }
        }

        Assert.Equal([], _others);
    }

    private void LookFrom(Vector3 goal)
    {
        (object now, Vector3 way) = (Goal, Maths.Normalize(Maths.Level(goal - _wanderer.Player.Transform.Position)));
        foreach (float away in (float[])[3f, 2f, 1f])
        {
            // Somewhere to stand must exist within 0.4 m of the wanted spot; a distance without
            // one is left out.
            if (!_wanderer.Host.Navigation.Nearest(goal - way * away, 0.4f, out Vector3 foot))
            {
                continue;
            }

            _wanderer.Player.Teleport(foot, Maths.Look(Maths.Level(goal - foot)));
            _wanderer.Player.LookAhead();
            _wanderer.Game.Seconds(Settles);
            // A talk may have begun or the step moved on while he stood there. What is offered
            // then belongs to another moment, so the nearer distances are dropped as well.
            if (!IsFree || !Way.TryGetTarget(out _) || !Goal.Equals(now))
            {
                return;
            }

            // In a crowd somebody may have jostled him round meanwhile.
            if (Maths.Angle(Reach.Look, Maths.Level(goal - _wanderer.Player.Transform.Position)) > Jostled)
            {
                continue;
            }

            List<Interactable> all = [];
            _wanderer.Host.World.FindAll(all);
            // It counts as a mismatch when something usable and in sight lies under the kite, yet
            // the offer has another name and isn't under the kite itself. Names are compared
            // because two places with one name show the same sign.
            if (all.Find(place => place is { IsActiveAndEnabled: true, IsReady: true, IsInSight: true } && Reach.IsUnderKite(place)) is { } meant
                && Reach.Offered?.objName != meant.objName && !(Reach.Offered is { } offered && Reach.IsUnderKite(offered)))
            {
                _others.Add($"{Way.ActiveStep.ObjectiveId}, {away} m before {meant.Object.Name} '{meant.objName}': {Reach.Offered?.objName ?? "nothing"}");
            }
        }
    }
}
