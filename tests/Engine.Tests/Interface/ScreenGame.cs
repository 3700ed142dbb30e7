using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

/// <summary>A game with the real letters and controls, played by hand: keys, mouse and gamepad.</summary>
internal sealed class ScreenGame : IDisposable
{
    /// <summary>Canvases with a higher number lie above the others.</summary>
    public const int Low = 10, High = 300;

    private readonly TestGame _game = new(1, ContentFolder.Find());

    public ScreenGame()
    {
        User = new UserInterface(Host);
        Player = User.Actions[Actions.Player];
    }

    public Host Host => _game.Host;

    public UserInterface User { get; }

    public ActionMap Player { get; }

    public Devices Devices => Host.Devices;

    public void Frames(int count = 1, double seconds = 1.0 / 60.0) => _game.Frames(count, seconds);

    public Rectangle Canvas(int order = Low, bool active = true) => Host.World.AddCanvas("Canvas", order, active: active);

    /// <summary>A dialog with a button in its middle, which is also its way back.</summary>
    public (Screen Screen, Button Button) Dialog(int order = High)
    {
        Rectangle canvas = Canvas(order, false);
        Button button = canvas.AddButton(Look.Main, "BUTTON_OK").Put(Pin.Center, 0f, 0f, 300f, 80f);
        Screen screen = canvas.Object.Add<Screen>();
        screen.First = screen.Back = button;
        return (screen, button);
    }

    public void Press(Key key)
    {
        Devices.Set(key, true);
        Frames();
        Devices.Set(key, false);
        Frames();
    }

    public void Click(Component part) => Click(((Rectangle)part.Transform).ScreenArea.Center);

    public void Click(Vector2 point)
    {
        Devices.Pointer = point;
        Devices.Set(MouseButton.Left, true);
        Frames();
        Devices.Set(MouseButton.Left, false);
        Frames();
    }

    public void Dispose() => _game.Dispose();
}
