/*
 * Compares the parts that NamedParts reports as missing with a list of those that may stay away,
 * each with its reason. The comparison goes both ways: a missing part without an entry fails, and
 * so does an entry for a part that isn't missing. Whoever adds a part therefore either lets a
 * player meet it or gives a reason here, and takes the reason out again once the part is used.
 */
using Corvane.Play.Meeting;

namespace Corvane.Game.Tests.Content;

/// <summary>
/// What is built is met: each step, action, condition, effect and part of the game that content can name is named by something
/// that a player comes to, and not only by what testers play. Whatever stays away says here why.
/// </summary>
public sealed class MetTests
{
    /// <summary>
    /// Reasons that several entries share. The test reads only the names; the reasons are for
    /// whoever reads the list.
    /// </summary>
    private const string InTalks = "for writers: no talk needs it now, and TalkTaskTests plays it", InFormat = "what a talk's own lines are made of";

    /// <summary>
    /// Keys have to be spelled exactly as in NamedParts.Missing. Entries are set by index, so a
    /// name written twice doesn't throw but keeps the last reason.
    /// </summary>
    private static readonly Dictionary<string, string> s_absent = new()
    {
        ["StatementNode"] = InFormat, ["MultipleChoiceNode"] = InFormat, ["ConditionNode"] = InFormat, ["CallAction"] = InFormat,
        ["CheckRelationshipLevel"] = InTalks, ["CheckRelationshipStage"] = InTalks, ["GetRelationshipLevel"] = InTalks, ["SetRelationshipLevel"] = InTalks,
        ["IsCurrentGirlfriend"] = InTalks, ["IsDatingCharacter"] = InTalks, ["IsGameFlagSet"] = InTalks, ["SetGameFlagNode"] = InTalks,
        ["IsObjectiveComplete"] = InTalks, ["IsQuestActive"] = InTalks, ["IsQuestCompleted"] = InTalks, ["StartSideQuestNode"] = InTalks, ["WaitForObjectiveNode"] = InTalks,
        ["MoveAgentToTransformAction"] = InTalks, ["MoveAgentGroupAction"] = InTalks, ["PlayAnimationClipAction"] = InTalks, ["PlayAnimationClipLoopAction"] = InTalks,
        ["PlayAnimationRotateAction"] = InTalks, ["StopCharacterClipAction"] = InTalks, ["SetDialogueUIVisibleAction"] = InTalks, ["DespawnActiveEnemiesAction"] = InTalks, ["SwitchSceneNode"] = InTalks,
        ["AnimatedStatementNode"] = "a line's own marks say how its speaker moves",
        ["EnableAllyFollowAction"] = "friends come along by the friends' menu and by quests",
        ["ComingSoon"] = "stands for a quest that isn't finished",
        ["DefendLocation"] = "fights in waves hold a place already, as KillEnemies and SurviveTime",
        ["ProtectAlly"] = "whoever needs protection belongs to nobody's gang: ProtectNPC",
        ["RecruitAlly"] = "each friend joins by a quest of his own",
        ["ReachRelationshipStage"] = "nobody is told how much he has to like somebody",
        ["Cutscene"] = "talks with pictures of their own say it in their lines",
        ["DialogueTrigger"] = "whoever talks in the street is a friend or belongs to a quest",
        ["FadingObject"] = "the camera goes round what stands in its way",
        ["HiddenObjectInteractable"] = "quests hide their things as QuestObject",
        ["Interactor"] = "every place has a volume of its own",
        ["HitEffectProvider"] = "each blow names its effect itself",
        ["SocialMediaButton"] = "the game has no pages elsewhere",
    };

    [Fact]
    public void Everything_that_content_can_name_is_met_by_a_player()
    {
        IReadOnlyList<string> missing = new NamedParts().Missing;
        // If Missing held Cutscene and a new NewAction, unmet would be NewAction alone. If content
        // began to use Cutscene, it would drop out of Missing and turn up in excused.
        string[] unmet = [.. missing.Except(s_absent.Keys)], excused = [.. s_absent.Keys.Except(missing)];
        // Names are joined into the message, so one run shows all that are unmet; the second list
        // is only judged when this one is empty.
        Assert.True(unmet.Length == 0, "No player ever meets\n" + string.Join('\n', unmet));
        Assert.True(excused.Length == 0, "These are met, and need no reason for staying away\n" + string.Join('\n', excused));
    }
}
