/*
 * Starts a set of managers one after another from OnStart, then fades the splash. Each start goes
 * through Step, which catches and logs an exception, so one failure doesn't keep the later
 * managers from starting. Settings come first, then the two awaited save steps, and the rest run
 * in a single stretch after them.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Settings;
using Corvane.Game.UI.Map;
using Corvane.Game.UI.Touch;

namespace Corvane.Game.Start;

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
    public MoneyManager? moneyManager;
    public CharacterManager? characterManager;
    public QuestManager? questManager;
    public RelationshipSystemManager? relationshipManager;
    public PhoneMessageService? phoneMessages;
    public MiniMapManager? miniMapManager;
    public MobileUIManager? mobileUIManager;
    public SceneObject? splashScreen;
    public float splashFadeDuration = 0.5f;

    protected override async void OnStart()
    {
        Log.Info("[GameInitializer] Starting Initialization...");
        Step(settingsManager, static manager => manager.Initialize());
        // Both save steps are awaited, so nothing below begins before they have finished or
        // failed. Step swallows a failed InitializeAsync, so the sync is tried even then.
        await Step(saveManager, static manager => manager.InitializeAsync());
        await Step(saveManager, static manager => manager.SyncFromCloudAsync());
        // Frames may pass during the awaits and this component may be gone by now; then neither
        // the remaining managers nor the splash are touched.
        if (!this.IsAlive())
        {
            return;
        }

        Step(audioManager, static manager => manager.Initialize());
        Step(gameManager, static manager => manager.Initialize());
        Step(moneyManager, static manager => manager.Initialize());
        Step(characterManager, static manager => manager.Initialize());
        Step(questManager, static manager => manager.Initialize());
        Step(relationshipManager, static manager => manager.Initialize());
        Step(phoneMessages, static manager => manager.Initialize());
        Step(miniMapManager, static manager => manager.Initialize());
        Step(mobileUIManager, static manager => manager.Initialize());
        if (splashScreen.IsAlive())
        {
            Run(FadeOutSplash(splashScreen));
        }

        Log.Info("[GameInitializer] Initialization Complete.");
    }

    /// <summary>A step that only has to be begun is through at once.</summary>
    private void Step<T>(T? manager, Action<T> initialize) where T : class => _ = Step(manager, started =>
    {
        initialize(started);
        // A task that is already complete lets the awaiting Step run through without a pause, so
        // the manager is initialised, or its failure logged, before the caller's next line.
        return Task.CompletedTask;
    });

    private async Task Step<T>(T? manager, Func<T, Task> initialize) where T : class
    {
        // A manager that isn't alive is passed over without a log line.
        if (!manager.IsAlive())
        {
            return;
        }

        try
        {
            await initialize(manager);
        }
        catch (Exception failure)
        {
            Log.Error($"[GameInitializer] {manager.GetType().Name} can't be initialized, the game goes on without it: {failure}");
        }
    }

    private IEnumerator FadeOutSplash(SceneObject splash)
    {
        Group? group = splash.Get<Group>();
        // The floor keeps the division below away from zero and negative durations.
        float duration = Math.Max(0.01f, splashFadeDuration);
        double start = Time.RealNow;
        while (Time.RealNow - start < duration)
        {
            if (group != null)
            {
                // With a duration of 0.5 and 0.125 seconds passed, alpha is 1 - 0.25 = 0.75.
                group.Alpha = 1f - (float)(Time.RealNow - start) / duration;
            }

            yield return null;
        }

        // The loop ends without setting alpha to exactly 0, so this is what finally hides the
        // splash, with or without a Group.
        splash.SetActive(false);
    }
}
