/*
 * Starts the game's managers one after another when the component starts, then fades the splash
 * out over the following frames. OnStart hands each manager to Step, which skips a missing one and
 * catches what its initialization throws, so a failure doesn't stop the steps after it.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.UI;

namespace Corvane.Game.Core;

/// <summary>
/// Brings the managers up in their order, once, and then takes the splash away. A manager that fails is named in the log;
/// the others go on without it.
/// </summary>
public sealed class GameInitializer : Component
{
    public SettingManager? settingsManager;
    public SaveSystemManager? saveManager;
    public AudioManager? audioManager;
    public GameManager? gameManager;
    public CharacterManager? characterManager;
    public MiniMapManager? miniMapManager;
    public MobileUIManager? mobileUIManager;
    public SceneObject? splashScreen;
    public float splashFadeDuration = 0.5f;

    [Inject] private CharacterRegistry? _characterRegistry = null;

    protected override void OnStart()
    {
        Log.Info("[GameInitializer] Starting Initialization...");
        Step(settingsManager, static manager => manager.Initialize());
        Step(saveManager, static manager => manager.Initialize());
        Step(audioManager, static manager => manager.Initialize());
        Step(gameManager, static manager => manager.Initialize());
        // The registry gets the manager only after Initialize has returned; if that throws,
        // nothing is registered here.
        Step(characterManager, manager =>
        {
            manager.Initialize();
            _characterRegistry?.RegisterImplementation(manager);
        });
        Step(miniMapManager, static manager => manager.Initialize());
        Step(mobileUIManager, static manager => manager.Initialize());
        if (splashScreen.IsAlive())
        {
            Run(FadeOutSplash(splashScreen));
        }

        Log.Info("[GameInitializer] Initialization Complete.");
    }

    /// <summary>
    /// T is a class so that a manager field left empty can come in as null; IsAlive turns that away
    /// before anything is called on it.
    /// </summary>
    private void Step<T>(T? manager, Action<T> initialize) where T : class
    {
        if (!manager.IsAlive())
        {
            return;
        }

        try
        {
            initialize(manager);
        }
        catch (Exception failure)
        {
            Log.Error($"[GameInitializer] {manager.GetType().Name} can't be initialized, the game goes on without it: {failure}");
        }
    }

    private IEnumerator FadeOutSplash(SceneObject splash)
    {
        Group? group = splash.Get<Group>();
        // The lower bound keeps the division below from a zero or negative duration.
        float duration = Math.Max(0.01f, splashFadeDuration);
        // Unscaled time lets the fade go on while game time is slowed or stopped. With 0.5
        // seconds, the alpha at 0.125 is 1 - 0.125 / 0.5 = 0.75.
        for (float elapsed = 0f; elapsed < duration; elapsed += Time.UnscaledFrameTime)
        {
            if (group != null)
            {
                group.Alpha = 1f - elapsed / duration;
            }

            yield return null;
        }

        // The loop ends before it would write an alpha of 0, so switching the object off is what
        // finally removes it.
        splash.SetActive(false);
    }
}
