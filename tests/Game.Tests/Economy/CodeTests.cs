/*
 * Tests that a redeem code pays once, whichever way it is entered. Two tests hand codes straight
 * to RedeemCodeManager through Whisper; the other two open the kiosk and write the code by
 * keyboard or gamepad, so focus, text field and message are tested along with the payment. The
 * first also changes the save slot and restarts on the same folder, because used codes must be
 * remembered across both.
 */
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Kiosk;
using Corvane.Game.Tests.Save;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Goods;
using Corvane.Play;

namespace Corvane.Game.Tests.Economy;

public sealed class CodeTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-codes-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>
    /// Case and outer spaces do not matter. Kc6 and NC6 together pay no more than NC6 alone, while
    /// 2006 adds 40 to its 20. Empty, blank, shortened and lengthened words pay nothing.
    /// </summary>
    [Theory]
    [InlineData("NC6|nc6|Nc6", 20)]
    [InlineData(" Kc6 |NC6", 20)]
    [InlineData("2006|nC6", 60)]
    [InlineData("|  |NC|NC66", 0)]
    public void A_code_pays_once_however_it_is_written(string codes, int diamonds)
    {
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(1);
            Assert.True(game.Save(1).IsSaved);
            Whisper(game, codes);
            Assert.Equal(diamonds, game.Money.Diamond);
            // The save above was made before the code was entered, and no other is asked for.
            // These frames and the closing of the game must bring the payment to disk.
            for (int frame = 0; frame < 10; frame++)
            {
                game.Frame();
            }

            // A new game in another slot still has the diamonds and still refuses the codes, so
            // both belong to the player and not to the slot.
            game.StartNew(2);
            Whisper(game, codes);
            Assert.Equal(diamonds, game.Money.Diamond);
        }

        using var again = new SavingGame(_folder);
        Assert.True(again.Load(1));
        Assert.Equal(diamonds, again.Money.Diamond);
        Whisper(again, codes);
        Assert.Equal(diamonds, again.Money.Diamond);
    }

    [Fact]
    public void A_word_that_gives_nothing_is_not_used_up()
    {
        using var game = new SavingGame(_folder);
        game.StartNew(1);
        // One entry has a code but nothing to give, the other has gold but an empty code. Blank
        // input must not match the second, and the first must not be noted as redeemed.
        game.Host.Assets.Get<RedeemCodes>(RedeemCodes.AssetKey)!.redeemableRewards.AddRange(
        [
            new RedeemableReward { code = "bare", rewardType = CodeReedemRewardType.Skin },
            new RedeemableReward { code = "", rewardType = CodeReedemRewardType.Gold, rewardValue = 5 },
        ]);
        Whisper(game, "bare|| ");
        Assert.Equal((0, 0), (game.Money.Gold, game.Record.Inventory.redeemedCodes.Count));
        Assert.Empty(game.Dialogs.Messages);
    }

    [Fact]
    public void Typed_by_hand_it_pays_and_the_news_waits_for_an_answer()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Service<Screens>().Open(Screens.Kiosk);
        game.Until(() => game.Host.World.Find<RedeemCodeUI>() != null);
        game.Seconds(0.5);
        game.Press(Key.Right);
        game.Press(Key.Up);
        game.Press(Key.Enter);
        // Each letter gets frames of its own, so that the field reads them one after the other.
        foreach (char letter in "nc6")
        {
            game.Host.Devices.Type(letter);
            game.Frames();
        }

        game.Press(Key.Enter);
        game.Seconds(0.5);
        Assert.Equal(20, game.Service<MoneyManager>().Diamond);
        Assert.Contains("20", game.Host.World.Find<MessageDialogUI>()!.messageText!.Text);
        // The message stays until this Enter answers it, and the field is empty afterwards.
        game.Press(Key.Enter);
        game.Seconds(0.5);
        Assert.Null(game.Host.World.Find<MessageDialogUI>());
        Assert.Equal("", game.The<RedeemCodeUI>().codeInputField!.Text);
    }

    [Fact]
    public void Written_with_a_gamepad_it_pays_too_and_B_only_ends_the_writing()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Host.Devices.SetPad(0, true);
        game.Service<Screens>().Open(Screens.Kiosk);
        game.Until(() => game.Host.World.Find<RedeemCodeUI>() != null);
        game.Seconds(0.5);
        TextInput field = game.The<RedeemCodeUI>().codeInputField!;
        Press(PadButton.Right, PadButton.Up, PadButton.A);
        Assert.True(field.IsWriting);

        // N is thirteen letters after A, C two, and 6 four before the last.
        Press([PadButton.Right, .. Enumerable.Repeat(PadButton.Down, 13), PadButton.Right, PadButton.Right, PadButton.Left, PadButton.Down, PadButton.Down]);
        Assert.Equal("NC", field.Text);
        Press(PadButton.B);
        Assert.Equal((false, true), (field.IsWriting, field.IsActiveAndEnabled));
        // A takes up the writing again with NC still there. From a new A, Up goes round to the far
        // end and reaches 6 in four steps; the last A sends the code.
        Press([PadButton.A, PadButton.Right, .. Enumerable.Repeat(PadButton.Up, 4), PadButton.A]);
        game.Seconds(0.5);
        Assert.Equal(20, game.Service<MoneyManager>().Diamond);

        // Each button is let go again with frames in between. Otherwise thirteen times Down would
        // be one long press.
        void Press(params PadButton[] buttons)
        {
            foreach (PadButton button in buttons)
            {
                game.Host.Devices.Set(0, button, true);
                game.Frames();
                game.Host.Devices.Set(0, button, false);
                game.Frames();
            }
        }
    }

    /// <summary>
    /// Split keeps empty pieces, so two bars side by side also try the empty code.
    /// </summary>
    private static void Whisper(SavingGame game, string codes) => Array.ForEach(codes.Split('|'), code => game.Host.Services.Resolve<RedeemCodeManager>()!.RedeemCode(code));
}
