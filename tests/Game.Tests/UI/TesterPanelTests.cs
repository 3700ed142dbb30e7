/*
 * Uses the panel that F2 opens for developers to jump to a quest, take a thing and gold, and
 * travel, and checks that the same key shows nothing to players. Choose looks for a button by its
 * caption and turns the pages of all three lists until Press finds it.
 */
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Economy;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Things;
using Corvane.Game.UI.Menus;
using Corvane.Game.UI.Phone;
using Corvane.Game.UI.Testers;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class TesterPanelTests
{
    [Fact]
    public void Two_clicks_lead_to_any_quest_place_and_thing()
    {
        using OpenGame game = new OpenGame(isDeveloper: true).InTheStreet();
        QuestManager quests = game.The<QuestManager>();
        TesterCheatPanel panel = game.The<TesterCheatPanel>();
        game.Press(Key.F2);
        Choose("M08");
        // Choosing M08 also completes M07 before it, and M01 must no longer be active.
        Assert.Equal((true, true, false, false), (quests.IsQuestActive("M08"), quests.IsQuestCompleted("M07"), quests.IsQuestActive("M01"), game.Service<SaveSystemManager>().GetGameFlag(PhoneOpener.AwayFlag)));
        Assert.Equal(2, quests.CurrentChapter);
        Choose("Soap");
        Choose("+100,000 gold");
        Assert.Equal((100_000, "soap"), (game.Service<MoneyManager>().Gold, Assert.Single(game.Service<IInventoryService>().GetOwnedItems()).itemID));
        Choose("Bukit Pandang");
        game.Until(() => !game.Registry.IsLoading);
        game.Seconds(0.2);
        Assert.Equal("City_Central", game.Registry.CurrentScene!.sceneName);
        // Arriving within 30 units of the place is enough.
        Assert.InRange((game.Registry.GetPlayer()!.Transform.Position - new System.Numerics.Vector3(66f, 0f, 133f)).Length(), 0f, 30f);

        // The title says how far he is.
        game.Leave();
        Assert.Contains("2", game.The<MainMenuUI>().chapterText!.Text);

        void Choose(string caption)
        {
            // Of three pages that go round each is at most one click away.
            TestPages[] lists = [panel.quests!, panel.places!, panel.things!];
            Assert.All(lists, static pages => Assert.InRange(pages.PageCount, 1, 3));
            // Tries the pages as they stand, then pages 0, 1 and 2. If the fourth try fails too,
            // the assertion stops the loop and names the caption.
            for (int i = 0; !Press(caption); i++)
            {
                Assert.True(i < 3, caption);
                Array.ForEach(lists, pages => pages.Show(i));
            }

            game.Frames(2);
        }

        // The caption has to match the whole label. The button is clicked directly, without the
        // mouse, and false tells Choose to turn the page.
        bool Press(string caption)
        {
            var all = new List<Button>();
            panel.Object.GetAllBelow(all);
            Button? found = all.Find(button => button.Object.GetBelow<Label>()?.Text == caption);
            found?.Click();
            return found != null;
        }
    }

    [Fact]
    public void Players_have_no_such_panel()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Press(Key.F2);
        Assert.False(game.The<TesterCheatPanel>().panel!.IsActive);
    }
}
