using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Talk;

/// <summary>What happens around a scene that is only watched: music, display, the player's body, and where the game goes on.</summary>
public sealed class Cutscene : Component
{
    /// <summary>The talk it belongs to; quests wait for the same name, and so does the scene that was opened for it.</summary>
    public string cutsceneName = "";
    public bool teleportAfterCutscene;

    /// <summary>Goes on with another character. Only where nobody is sent elsewhere.</summary>
    public bool teleportAndSwitchCharacter;
    public SceneSO? sceneToTeleport;
    public int targetIndex;

    /// <summary>The template of that character.</summary>
    public string character = "";

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private IPlayerService _players = null!;

    /// <summary>Whose model was hidden; only that one comes back.</summary>
    private SceneObject? _hidden;

    [Callable]
    public void OnCutsceneStarted()
    {
        _audio.StopMusic();
        _uiRegistry.ShowPlayerHUD(false);
        if (_players.PlayerManager?.model is { ActiveSelf: true } model && World.Find<TalkStage>() is not { ShowsPlayer: true })
        {
            _hidden = model;
            model.SetActive(false);
        }
    }

    [Callable]
    public void OnCutsceneStopped()
    {
        if (_game.CurrentScene is { } scene)
        {
            _audio.PlayMusic(scene.sceneBGM);
        }

        _uiRegistry.ShowPlayerHUD(true);
        if (_hidden is { IsDestroyed: false })
        {
            _hidden.SetActive(true);
        }

        _hidden = null;

        // The scene that ends here may be the one that this component lives in.
        Host.Routines.Run(null, Leave());
    }

    /// <summary>A journey can begin only when the scene has closed.</summary>
    private IEnumerator Leave()
    {
        World world = World;
        if (world.GetScene(cutsceneName) != null)
        {
            _screens.Close(cutsceneName);
            yield return Wait.Until(() => world.GetScene(cutsceneName) == null);
        }

        _quests.OnCutsceneWatched(cutsceneName);
        if (sceneToTeleport == null)
        {
            yield break;
        }

        yield return Wait.Until(() => !_game.IsLoading);
        if (teleportAfterCutscene)
        {
            _game.SwitchScene(sceneToTeleport, targetIndex, true, true, null);
        }
        else if (teleportAndSwitchCharacter)
        {
            _game.StartGame(sceneToTeleport, character, true, false);
        }
    }
}
