using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>Opens the gang's photograph, where the player chooses who comes along. The step is done once he has looked at it.</summary>
public sealed class ChoosesParty : StepPart
{
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;

    private bool _isOpen, _hasChosen;

    internal override bool HasKey => !_hasChosen;

    internal override bool OnKey()
    {
        _screens.Open(Screens.Party);
        _isOpen = true;
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isOpen && !_hasChosen && !_screens.IsOpen(Screens.Party) && !_game.IsLoading)
        {
            _hasChosen = true;
            Finish();
        }
    }
}
