using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Gangs;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>Opens the gang's photograph, where the player chooses who comes along. The step is done once he has looked at it.</summary>
public sealed class ChoosesParty : StepPart
{
    /// <summary>Those without whom the story doesn't go on: they stand in the picture already.</summary>
    public List<string> insisting = [];

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private GangManager _gang = null!;

    private bool _isOpen, _hasChosen;

    internal override bool HasKey => !_hasChosen;

    internal override bool OnKey()
    {
        _gang.Insist(insisting);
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

    protected override void OnDisable()
    {
        base.OnDisable();
        _gang.Insist([]);
    }
}
