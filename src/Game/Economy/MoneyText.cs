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

    private bool _isHeld;

    /// <summary>Shows these sums until it is let go: what a surprise has brought isn't told by the purse.</summary>
    public void Hold(int gold, int diamonds)
    {
        _isHeld = true;
        Write(gold, diamonds);
    }

    public void LetGo()
    {
        _isHeld = false;
        Write(0);
    }

    protected override void OnEnable()
    {
        _money.OnGoldUpdated += Write;
        _money.OnDiamondUpdated += Write;
        LetGo();
    }

    protected override void OnDisable()
    {
        _money.OnGoldUpdated -= Write;
        _money.OnDiamondUpdated -= Write;
    }

    private void Write(int changed)
    {
        if (!_isHeld)
        {
            Write(_money.Gold, _money.Diamond);
        }
    }

    private void Write(int goldBalance, int diamondBalance)
    {
        string gold = $"<sprite name=\"Money\"> {_interface.Number(goldBalance)}", diamonds = $"<sprite name=\"Gem\"> {_interface.Number(diamondBalance)}";
        diamondText?.Text = diamonds;
        moneyText?.Text = diamondText == null ? $"{gold}    {diamonds}" : gold;
    }
}
