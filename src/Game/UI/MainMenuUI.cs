using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.UI;

/// <summary>The first thing that a player sees.</summary>
public sealed class MainMenuUI : Component
{
    public Button? playButton;
    public Button? quitButton;

    [Inject] private GameRegistry? _gameRegistry = null;

    protected override void OnStart()
    {
        playButton?.Clicked.Add(() => _gameRegistry?.StartGame());
        quitButton?.Clicked.Add(Host.Quit);
    }
}
