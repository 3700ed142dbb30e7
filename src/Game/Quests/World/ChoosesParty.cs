using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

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
