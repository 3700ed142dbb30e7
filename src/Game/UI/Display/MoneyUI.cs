/*
 * Writes the player's gold into a label whenever the balance is reported changed or the language
 * switches, listening only while enabled.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Economy;

namespace Corvane.Game.UI.Display;

/// <summary>The player's gold on the heads-up display.</summary>
public sealed class MoneyUI : Component
{
    public Label? goldText;

    [Inject] private MoneyManager _money = null!;
    [Inject] private UserInterface _interface = null!;

    protected override void OnEnable()
    {
        _money.OnGoldUpdated += ShowGold;
        // Whatever changed while this was disabled reached no handler here, so the present balance
        // is written at once.
        ShowGold(_money.Gold);

        Host.Texts.LanguageChanged += ShowAgain;
    }

    protected override void OnDisable()
    {
        _money.OnGoldUpdated -= ShowGold;

        Host.Texts.LanguageChanged -= ShowAgain;
    }

    private void ShowAgain(int language) => ShowGold(_money.Gold);

    private void ShowGold(int balance)
    {
        goldText?.Text = $"<sprite name=\"Money\"> {_interface.Number(balance)}";
    }
}
