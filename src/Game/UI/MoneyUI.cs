/*
 * Keeps a label at the player's gold while enabled, redrawing it when the registry reports a new
 * balance or the language changes.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Economy;

namespace Corvane.Game.UI;

/// <summary>The player's gold on the heads-up display.</summary>
public sealed class MoneyUI : Component
{
    public Label? goldText;

    [Inject] private MoneyRegistry _moneyRegistry = null!;
    [Inject] private UserInterface _interface = null!;

    protected override void OnEnable()
    {
        _moneyRegistry.OnGoldUpdated += ShowGold;
        // The event tells only of later changes, so without this first reading the label would
        // keep its old text until the gold next changed.
        ShowGold(_moneyRegistry.Gold);

        Host.Texts.LanguageChanged += ShowAgain;
    }

    protected override void OnDisable()
    {
        _moneyRegistry.OnGoldUpdated -= ShowGold;

        Host.Texts.LanguageChanged -= ShowAgain;
    }

    private void ShowAgain(int language) => ShowGold(_moneyRegistry.Gold);

    private void ShowGold(int balance)
    {
        if (goldText != null)
        {
            goldText.Text = $"<sprite name=\"Money\"> {_interface.Number(balance)}";
        }
    }
}
