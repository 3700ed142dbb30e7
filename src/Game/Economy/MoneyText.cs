using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Economy;

/// <summary>Shows what the player has, wherever a screen puts it. Without a label of their own, gems stand beside the gold.</summary>
public sealed class MoneyText : Component
{
    public Label? moneyText;
    public Label? diamondText;

    [Inject] private MoneyManager _money = null!;
    [Inject] private UserInterface _interface = null!;

    protected override void OnEnable()
    {
        _money.OnGoldUpdated += Write;
        _money.OnDiamondUpdated += Write;
        Write(0);
    }

    protected override void OnDisable()
    {
        _money.OnGoldUpdated -= Write;
        _money.OnDiamondUpdated -= Write;
    }

    private void Write(int changed)
    {
        string gold = $"<sprite name=\"Money\"> {_interface.Number(_money.Gold)}", diamonds = $"<sprite name=\"Gem\"> {_interface.Number(_money.Diamond)}";
        diamondText?.Text = diamonds;

        moneyText?.Text = diamondText == null ? $"{gold}    {diamonds}" : gold;
    }
}
