/*
 * Opens the character screen in a played street and checks what can be done there: spending and
 * resetting points, reading about a stat, and changing the person who is played. The tests go the
 * way of a player, with clicks, keys and a held mouse button, and let time pass in between so that
 * the screen and its dialogs can follow. What counts is then read from PlayerStats, MoneyManager,
 * SkinManager or CharacterManager. Open, PlayAs and Answer hold the waiting that these steps need.
 */
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Things.Clothes;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Menus;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public sealed class CharacterScreenTests : IDisposable
{
    /// <summary>
    /// The test runner makes a new instance of the class for each test, so each has its own game
    /// and Dispose ends it.
    /// </summary>
    private readonly OpenGame _game = new OpenGame().InTheStreet();

    public void Dispose() => _game.Dispose();

    private PlayerStats Stats => _game.Service<PlayerRegistry>().GetComponent<PlayerStats>()!;

    [Fact]
    public void Points_are_spent_after_a_yes_and_come_back_for_diamonds()
    {
        CharacterSelectionUI screen = Open();
        Button strength = screen.upgradeButtons[(int)StatType.Strength];
        // There is no point to spend yet, so even a yes must leave the strength at its initial
        // value.
        strength.Click();
        Answer(Key.Enter);
        Assert.Equal(0f, Stats.Strength - Stats.characterData!.initialStrength);

        // Two levels bring two points. Escape keeps both, Enter spends one: 2, then 1, with the
        // strength up by 1.
        Stats.LevelUp(false);
        Stats.LevelUp(false);
        strength.Click();
        Answer(Key.Escape);
        Assert.Equal(2, Stats.AvailableStatPoints);
        strength.Click();
        Answer(Key.Enter);
        Assert.Equal(1, Stats.AvailableStatPoints);
        Assert.Equal(Stats.characterData.initialStrength + 1f, Stats.Strength);

        MoneyManager money = _game.Service<MoneyManager>();
        // Without enough diamonds the reset does nothing, and the count stays at 1. After 12 more
        // the same steps give back the spent point and leave 2 diamonds.
        screen.ResetStats();
        Answer(Key.Enter);
        Assert.Equal(1, Stats.AvailableStatPoints);
        money.AddCurrency(CurrencyType.Diamond, 12);
        screen.ResetStats();
        Answer(Key.Enter);
        Assert.Equal((2, 2), (Stats.AvailableStatPoints, money.Diamond));
    }

    [Fact]
    public void Holding_a_stat_explains_it_and_spends_nothing()
    {
        CharacterSelectionUI screen = Open();
        Stats.LevelUp(false);
        _game.Host.Devices.Pointer = screen.upgradeButtons[0].Rectangle.ScreenArea.Center;
        _game.Frames();
        _game.Host.Devices.Set(MouseButton.Left, true);
        _game.Seconds(0.5);
        Assert.True(screen.statTooltipPanel!.Object.IsActive);
        // Letting go after a long press must hide the explanation and must not count as a click,
        // or the question about spending would open.
        _game.Host.Devices.Set(MouseButton.Left, false);
        _game.Frames(3);
        Assert.False(screen.statTooltipPanel.Object.IsActive);
        Assert.False(_game.The<ConfirmationUI>().IsActiveAndEnabled);
    }

    [Fact]
    public void Somebody_else_takes_over_where_the_player_stands()
    {
        CharacterBaseStats bimo = _game.Host.Assets.Get<CharacterBaseStats>("bimo")!;
        // Being unlocked is not enough while playableAfterQuestId still holds him back, so at
        // first only the first button can be pressed.
        bimo.isLocked = false;
        Button[] people = People(Open());
        Assert.Equal([true, false, false, false, false, false], people.Select(button => button.Interactable));
        _game.Service<Screens>().Close(Screens.Characters);
        _game.Seconds(0.5);
        bimo.playableAfterQuestId = "";
        CharacterSelectionUI screen = Open();
        var place = Stats.Transform.Position;
        // The confirm button stays away until somebody other than the present one is chosen.
        Assert.False(screen.confirmButton!.IsActiveAndEnabled);
        People(screen)[2].Click();
        screen.confirmButton.Click();
        _game.Until(() => _game.Host.World.Find<CharacterSelectionUI>() == null);
        Assert.Same(bimo, Stats.characterData);
        Assert.Equal(place.X, Stats.Transform.Position.X, 0.1f);
        Assert.Equal(1f, _game.Host.Time.Scale);
    }

    [Fact]
    public void While_a_quest_needs_somebody_nobody_takes_his_place()
    {
        CharacterBaseStats arga = Stats.characterData!, bimo = _game.Host.Assets.Get<CharacterBaseStats>("bimo")!;
        (bimo.isLocked, bimo.playableAfterQuestId) = (false, "");
        _game.The<CharacterManager>().SetQuestCharacterOverride(arga, default, true);
        CharacterSelectionUI screen = Open();
        People(screen)[2].Click();
        screen.confirmButton!.Click();
        Assert.Equal("The story needs Arga", screen.confirmButton.LockReason);
        // Calls the method past the button, so the refusal is proved for the choice itself and not
        // just for the locked button.
        screen.ConfirmCharacterSelection();
        Assert.Equal((arga, arga), (Stats.characterData, _game.The<CharacterManager>().GetPlayerSelectedCharacter()));
    }

    [Fact]
    public void Each_keeps_his_level_and_his_clothes_while_another_is_played()
    {
        SkinManager wardrobe = _game.Service<SkinManager>();
        CharacterBaseStats bimo = _game.Host.Assets.Get<CharacterBaseStats>("bimo")!;
        (bimo.isLocked, bimo.playableAfterQuestId) = (false, "");
        Stats.LevelUp(false);
        wardrobe.Wear(wardrobe.Library.FindById("runners")!);
        PlayAs(2);
        // The two take turns, 0, 2, 0, 2: the first keeps level 2 and the runners, the other keeps
        // level 1 and changes from his own shoes to the hightops of the set.
        Assert.Equal((1, "shoes-own"), (Stats.CurrentLevel, Shoes));
        wardrobe.Wear(wardrobe.Library.FindById("set_ring")!);
        PlayAs(0);
        Assert.Equal((2, "shoes-runners"), (Stats.CurrentLevel, Shoes));
        PlayAs(2);
        Assert.Equal((1, "shoes-hightops"), (Stats.CurrentLevel, Shoes));
    }

    private string Shoes => Stats.Object.GetBelow<CharacterSkin>()!.Shoes!.Mesh;

    private void PlayAs(int number)
    {
        // The number is a place in the grid, counted from 0. The change is done only when the
        // screen has left the world, and a few frames more let the new looks settle.
        CharacterSelectionUI screen = Open();
        People(screen)[number].Click();
        screen.confirmButton!.Click();
        _game.Until(() => _game.Host.World.Find<CharacterSelectionUI>() == null);
        _game.Frames(3);
    }

    private static Button[] People(CharacterSelectionUI screen) => [.. screen.characterGridContainer!.Children.Select(cell => cell.Object.Get<Button>()!)];

    private CharacterSelectionUI Open()
    {
        _game.Service<Screens>().Open(Screens.Characters);
        // The screen appears some time after the request, so this waits until it exists and then
        // half a second more before anybody clicks.
        _game.Until(() => _game.Host.World.Find<CharacterSelectionUI>() != null);
        _game.Seconds(0.5);
        return _game.The<CharacterSelectionUI>();
    }

    private void Answer(Key key)
    {
        // The dialog gets time to open before the key, and the game gets time to act on the answer
        // after it.
        _game.Seconds(0.4);
        _game.Press(key);
        _game.Seconds(0.4);
    }
}
