/*
 * Builds the game on a temporary saves folder and runs it frame by frame for a test. The
 * constructor creates the host, may put a source in front that takes one object out of the base
 * scene, and only then starts the game. Play and PlayUntil move time on, and IsInMenu and
 * IsPlayable tell where it has got to.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Flow;

/// <summary>The real game with its real content, played without a window.</summary>
internal sealed class WholeGame : IDisposable
{
    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-flow-").FullName;

    /// <param name="missing">An object of the base scene that isn't there.</param>
    public WholeGame(string? missing = null)
    {
        Host = CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 1);
        if (missing != null)
        {
            // The list is copied before the insertion, so Without doesn't find itself among its
            // sources and call itself without end.
            Host.World.SceneSources.Insert(0, new Without(missing, [.. Host.World.SceneSources]));
        }

        CorvaneGame.Start(Host, tellsStory: false);
    }

    /// <summary>The base scene as authored, but for one object.</summary>
    private sealed class Without(string missing, ISceneSource[] sources) : ISceneSource
    {
        /// <summary>
        /// Claims the base scene only; other scenes are left to the sources behind it.
        /// </summary>
        public bool Has(string name) => name == "BaseScene";

        public Func<Scene, IEnumerator> Read(string name)
        {
            Func<Scene, IEnumerator> build = sources.First(source => source.Has(name)).Read(name);
            return scene => Build(scene, build(scene));
        }

        private IEnumerator Build(Scene scene, IEnumerator whole)
        {
            // Passes on each pause of the authored build, so loading keeps its pace. The object
            // can go only once the whole scene stands. Single throws unless exactly one root has
            // that name.
            while (whole.MoveNext())
            {
                yield return whole.Current;
            }

            scene.RootTransforms.Single(root => root.Object.Name == missing).Object.Destroy();
        }
    }

    public Host Host { get; }

    public GameManager Manager => Host.World.Find<GameManager>()!;

    public GameManager Registry => Host.Services.Resolve<GameManager>()!;

    public T Service<T>() where T : class => Host.Services.Resolve<T>()!;

    public string[] Errors => [.. Host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text)];

    /// <summary>
    /// The pattern also gives false while no manager is found, so this can be asked at any time.
    /// </summary>
    public bool IsInMenu => Manager is { IsLoading: false, CurrentScene.IsMainMenu: true };

    /// <summary>Whether exactly one player stands there and can walk.</summary>
    public bool IsPlayable
    {
        get
        {
            var players = new List<PlayerManager>();
            Host.World.FindAll(players, true);
            return Manager is { IsLoading: false, CurrentScene.IsMainMenu: false } && players is [{ IsMovementEnabled: true }] && !Registry.IsInteractionLocked;
        }
    }

    public SceneSO Place(string name) => Host.Assets.Get<SceneSO>(name)!;

    public void Play(double seconds, double frame = 1.0 / 60.0)
    {
        // The small allowance catches rounding in the summed frame times: one second at 1/60 is 60
        // frames, not 61. Zero seconds run no frame.
        for (double end = Host.Time.RealNow + seconds - 1e-6; Host.Time.RealNow < end;)
        {
            Host.Frame(frame);
        }
    }

    public void PlayUntil(Func<bool> condition)
    {
        // The condition is asked before each frame, so one that already holds costs no time. After
        // 30 seconds of game time the test fails and shows the errors logged.
        for (double end = Host.Time.RealNow + 30.0; !condition();)
        {
            Assert.True(Host.Time.RealNow < end, "The game doesn't get there. " + string.Join("\n", Errors));
            Host.Frame(1.0 / 60.0);
        }
    }

    public WholeGame InTheStreet()
    {
        PlayUntil(() => IsInMenu);
        Manager.StartGame();
        PlayUntil(() => IsPlayable);
        return this;
    }

    public void Dispose()
    {
        // The game is closed before its saves folder is deleted, so it can't be using files there
        // any more.
        Host.Dispose();
        Directory.Delete(_saves, true);
    }
}
