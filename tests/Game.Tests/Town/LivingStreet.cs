using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

/// <summary>The real game with the player in the street, and somebody who watches the people there frame by frame.</summary>
internal sealed class LivingStreet : IDisposable
{
    public const double Frame = 1.0 / 60.0;

    private readonly OpenGame _game;
    private readonly List<AmbientNPC> _people = [];

    public LivingStreet(ulong seed = 3)
    {
        _game = new OpenGame(seed: seed).InTheMenu();
        _game.Registry.StartGame();
        _game.Until(() => Find<PlayerManager>() != null && !_game.Registry.IsLoading);

        // How many frames the start took depends on the disk. From here on chance begins anew, and every run is the same.
        Host.Chance.Seed(seed);
        Play(2);
    }

    public Host Host => _game.Host;

    public PlayerManager Player => Find<PlayerManager>()!;

    public FigurantPool Pool => Find<FigurantPool>()!;

    public List<AmbientNPC> People
    {
        get
        {
            _people.Clear();
            Host.World.FindAll(_people);
            return _people;
        }
    }

    public void Play(int frames, Action? afterEach = null)
    {
        for (int i = 0; i < frames; i++)
        {
            Host.Frame(Frame);
            afterEach?.Invoke();
        }
    }

    public void Until(Func<bool> condition) => _game.Until(condition);

    /// <summary>Puts the player elsewhere and waits until that part of the town is there.</summary>
    public void GoTo(Vector3 place)
    {
        Player.Teleport(place, Quaternion.Identity);
        Until(() => Find<WorldStreamController>()!.IsReadyAround(place));
        Play(2);
    }

    public int CountObjects()
    {
        // What somebody has in his hands comes and goes.
        static int Below(Transform top) => top.Object.Get<ClipPlayer>() != null ? 1 : 1 + top.Children.Sum(Below);
        return Host.World.Scenes.Sum(scene => scene.RootTransforms.Sum(Below));
    }

    public T? Find<T>() where T : class => Host.World.Find<T>();

    public void Dispose() => _game.Dispose();
}
