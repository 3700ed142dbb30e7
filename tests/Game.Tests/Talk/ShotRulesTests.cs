/*
 * Checks how ShotRules picks a shot from those already shown. Choose only proposes; the rules
 * learn what was on the screen through Showed, so each choice is reported before the next.
 */
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Tests.Talk;

/// <summary>Which picture follows which, where nobody has chosen one.</summary>
public sealed class ShotRulesTests
{
    /// <summary>Two talk, and each line would have the face of whoever says it.</summary>
    [Theory]
    [InlineData(true, "wide over over two over over alone over over two")]
    [InlineData(false, "wide over over alone over over alone over over alone")]
    public void After_two_faces_the_camera_steps_back(bool areNear, string pictures)
    {
        // The first picture is wide. After two "over" in a row comes a step back, which alternates
        // between "two" and "alone" when they are near and is "alone" each time when they aren't.
        var rules = new ShotRules();
        var seen = new List<string>();
        for (int i = 0; i < 10; i++)
        {
            seen.Add(rules.Choose(new TalkRow { Kind = TalkRowKind.Say, Who = i % 2 == 0 ? "arga" : "intan" }, isNear: areNear));
            rules.Showed(seen[^1]);
        }

        Assert.Equal(pictures, string.Join(' ', seen));
    }

    [Fact]
    public void What_was_chosen_by_hand_and_a_turn_keep_their_picture()
    {
        var rules = new ShotRules();
        // Five faces in a row would call for a step back, but a named shot and a turn both
        // override that.
        for (int i = 0; i < 5; i++)
        {
            rules.Showed("close");
        }

        Assert.Equal("over", rules.Choose(new TalkRow { Kind = TalkRowKind.Say, Who = "arga", Shot = "over" }));
        Assert.Equal("close", rules.Choose(new TalkRow { Kind = TalkRowKind.Say, Who = "arga", IsTurn = true }));
    }
}
