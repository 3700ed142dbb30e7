/*
 * Checks the content as a whole: each talk must have a way that leads to it, and no quest may
 * leave one of the phone friends behind at its place.
 */
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

public sealed class UnheardTests
{
    [Fact]
    public void Every_line_can_be_heard_by_somebody()
    {
        using OpenGame game = new OpenGame().InTheMenu();
        // FindMissing yields lazily; collecting it first lets the message name all gaps at once.
        string[] missing = [.. new WaysToTalks(game.Host).FindMissing()];
        Assert.True(missing.Length == 0, "No way leads to\n" + string.Join('\n', missing));

        // Whom a quest that is over keeps at its place never has time for anybody again.
        QuestManager quests = game.Host.World.Find<QuestManager>()!;
        string[] friends = [.. game.Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts.Select(static friend => friend.npcId)];
        // The quest's id goes along with the person so that a failure tells which quest to change.
        Assert.DoesNotContain(quests.questDatabase!.AllQuests.Concat(quests.sideQuestDatabase!.AllQuests).OfType<QuestSO>()
            .SelectMany(static quest => quest.leavesBehind.Select(spawn => (quest.questId, spawn.person))), left => friends.Contains(left.person));
    }
}
