using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.UI.Menus;

namespace Corvane.Desktop.Drawing;

/// <summary>A real fight of nine against one where a new game begins, in the game's own window.</summary>
internal sealed class MeasuredFight : IDisposable
{
    private const string Opponents = "Tank, Medic, Swarm, codet, Tank, Medic, Swarm, Tank, Swarm";
    private const double FrameSeconds = 1.0 / 30.0, Longest = 60.0;

    /// <summary>By then everybody has come close, and whoever was still on his way to the graphics card is there.</summary>
    private const double Approach = 6.0;

    /// <summary>The menu's first pictures still read and compile.</summary>
    private const int MenuFrames = 30;

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-speed-").FullName;
    private readonly Host _host;
    private readonly GameWindow _window;

    /// <param name="staysInMenu">Stops at the title, which stands before the same corner without anybody in it.</param>
    public MeasuredFight(bool staysInMenu = false)
    {
        _host = CorvaneGame.Create(_saves, isDeveloper: true, isDeterministic: true, seed: 1);
        _host.Log.Written += static line => Console.Error.WriteLine(line.Text);
        _window = new GameWindow(_host, null);
        CorvaneGame.Start(_host, tellsStory: false);
        GameManager game = _host.Services.Resolve<GameManager>()!;
        Until(() => _host.World.Find<MainMenuUI>() != null && !game.IsLoading);
        if (staysInMenu)
        {
            for (int i = 0; i < MenuFrames; i++)
            {
                Step();
                Draw();
            }

            return;
        }

        game.StartGame();
        Until(() => game.GetPlayer() != null && !game.IsLoading);
        _host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
        _host.Services.Resolve<EnemySpawner>()!.Challenge(Opponents);
        for (double end = _host.Time.RealNow + Approach; _host.Time.RealNow < end;)
        {
            Step();
            Draw();
        }
    }

    /// <summary>What the last picture of the world took.</summary>
    public (int Calls, int Triangles) Cost => (_host.Picture.Cost.ColorCalls, _host.Picture.Cost.Triangles);

    public void Step() => _host.Frame(FrameSeconds);

    public void Draw() => _window.Draw();

    public void DrawHidden() => _window.DrawHidden();

    public void SavePicture(string file) => _window.SavePicture(file);

    public void Dispose()
    {
        _window.Dispose();
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    private void Until(Func<bool> condition)
    {
        while (!condition())
        {
            if (_host.Time.RealNow > Longest)
            {
                throw new TimeoutException("The game doesn't get into the street.");
            }

            Step();
        }
    }
}
