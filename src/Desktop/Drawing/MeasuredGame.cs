using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Save.Settings;
using Corvane.Game.Start;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.UI.Menus;

namespace Corvane.Desktop.Drawing;

/// <summary>What is measured of the real game.</summary>
internal enum MeasuredMoment
{
    /// <summary>The title, which stands before the corner where a new game begins, without anybody in it.</summary>
    Menu,

    /// <summary>That corner with all who come by.</summary>
    Corner,

    /// <summary>Nine against one there.</summary>
    Fight,

    /// <summary>The talk in which two thousand lamps go on, in the view from the door.</summary>
    Hall,
}

/// <summary>The real game in its own window, played up to a moment that is worth measuring.</summary>
internal sealed class MeasuredGame : IDisposable
{
    private const string Opponents = "Tank, Medic, Swarm, codet, Tank, Medic, Swarm, Tank, Swarm";
    private const string HallScene = "The_Shadows_Hq", Lights = "lights", FromDoor = "widehall";
    private const double FrameSeconds = 1.0 / 30.0, Longest = 120.0;

    /// <summary>By then everybody has come close, and whoever was still on his way to the graphics card is there.</summary>
    private const double Approach = 6.0;

    /// <summary>By then the last row of lamps is on.</summary>
    private const double AllRows = 4.4;
    private const float Night = 22f;

    /// <summary>The view from the door is gone a second later: while it is measured, time almost stands.</summary>
    private const double SlowFrameSeconds = 1.0 / 1000.0;

    /// <summary>The menu's first pictures still read and compile.</summary>
    private const int MenuFrames = 30;

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-speed-").FullName;
    private readonly Host _host;
    private readonly GameWindow _window;
    private readonly Pace? _pace;
    private double _frameSeconds = FrameSeconds;

    /// <param name="isPlayed">Lets the game choose its settings and how fine it draws, as it does for a player.</param>
    public MeasuredGame(MeasuredMoment moment, bool isPlayed)
    {
        _host = CorvaneGame.Create(_saves, isDeveloper: true, isDeterministic: true, seed: 1);
        _host.Log.Written += static line => Console.Error.WriteLine(line.Text);
        _window = new GameWindow(_host, null);
        CorvaneGame.Start(_host, tellsStory: false);
        GameManager game = _host.Services.Resolve<GameManager>()!;
        Until(() => _host.World.Find<MainMenuUI>() != null && !game.IsLoading);
        if (isPlayed)
        {
            _pace = _window.KeepPace();
            while (_host.Services.Resolve<SettingManager>()!.WantsMeasure)
            {
                Step();
                Draw();
            }
        }

        if (moment == MeasuredMoment.Menu)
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
        if (moment == MeasuredMoment.Hall)
        {
            LightHall(game);
        }
        else if (moment == MeasuredMoment.Fight)
        {
            _host.Services.Resolve<TestSwitches>()!.Config!.unlimitedHealth = true;
            _host.Services.Resolve<EnemySpawner>()!.Challenge(Opponents);
        }

        for (double end = _host.Time.RealNow + (moment == MeasuredMoment.Hall ? AllRows : Approach); _host.Time.RealNow < end;)
        {
            Step();
            Draw();
        }

        _frameSeconds = moment == MeasuredMoment.Hall ? SlowFrameSeconds : FrameSeconds;
    }

    /// <summary>What the last picture of the world took.</summary>
    public (int Calls, int Triangles) Cost => (_host.Picture.Cost.ColorCalls, _host.Picture.Cost.Triangles);

    public void Step()
    {
        _pace?.Begin();
        _host.Frame(_frameSeconds);
    }

    public void Draw()
    {
        _window.Draw();
        _pace?.End();
    }

    public void DrawHidden() => _window.DrawHidden();

    public void SavePicture(string file) => _window.SavePicture(file);

    public void Dispose()
    {
        _window.Dispose();
        _host.Dispose();
        Directory.Delete(_saves, true);
    }

    private void LightHall(GameManager game)
    {
        game.LoadScene(HallScene);
        Step();
        Until(() => !game.IsLoading);
        _host.World.Find<TimeManager>()!.SetTime(Night);
        _host.Services.Resolve<Talks>()!.Start(Lights);
        TalkStage stage = _host.World.Find<TalkStage>()!;
        Until(() =>
        {
            if (stage.Picture != FromDoor)
            {
                _host.World.Find<DialogueScreen>()?.nextDialogue();
            }

            return stage.Picture == FromDoor;
        });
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
