using System.Diagnostics;
using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.Interface;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Physics;
using Raylib_cs;
using Image = Raylib_cs.Image;

namespace Corvane.Desktop;

/// <summary>The window: its events, its frames, its pictures.</summary>
public sealed class GameWindow : IDisposable
{
    private readonly Host _host;
    private readonly WindowDevices? _devices;
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private readonly GamePicture _picture;
    private readonly InterfacePainter _interface;
    private readonly Leftovers _leftovers = new();
    private readonly WindowCursor? _cursor;
    private readonly LatePicture _late = new();
    private Pace? _pace;
    private double _lastFrame, _drawnAt;
    private bool _isBlueprintSmall;
    private volatile bool _isCloseWanted;
    private bool _isOtherSizeWanted, _isFullScreen, _waitsForScreen;

    /// <summary>Opens the window. Without own devices its keyboard and mouse are left to whoever plays the game.</summary>
    public GameWindow(Host host, Devices? devices)
    {
        _host = host;
        _devices = devices == null ? null : new WindowDevices(devices);
        Open();
        _ = Task.Run(PhysicsWorld.Rehearse);
        _picture = new GamePicture(host);
        UserInterface user = host.Services.Resolve<UserInterface>()!;
        _interface = new InterfacePainter(user, host.Options.ContentFolder) { LiveViews = _picture.Find };
        _devices?.Connect();
        host.Platform.DisplayRate = Math.Max(30, Raylib.GetMonitorRefreshRate(Raylib.GetCurrentMonitor()));
        host.Platform.HasOnlyFingers = devices != null && TouchScreen.IsAlone;
        host.Platform.PageOpener = static page => Process.Start(new ProcessStartInfo(page.AbsoluteUri) { UseShellExecute = true })?.Dispose();
        _picture.DrawLast = _interface.DrawInWorld;
        _picture.ShowLast = _late.Show;
        _picture.HasRead = _leftovers.Collect;
        _cursor = devices == null ? null : new WindowCursor(user);
    }

    public static void Open()
    {
        if (Raylib.IsWindowReady())
        {
            return;
        }

        if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") == null && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") == null)
        {
            throw new PlatformNotSupportedException("There is no display to open a window on. Start a desktop session, or a virtual screen: xvfb-run -a COMMAND (package xvfb).");
        }

        Leftovers.AvoidHoles();
        DriverThread.Ask();
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);

        // A minimised window would otherwise wait for its next event, and not even notice that it has to close.
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow);
        try
        {
            Raylib.InitWindow(1280, 720, "Corvane Army");
        }
        catch (DllNotFoundException missing)
        {
            throw new PlatformNotSupportedException($"A library for the window is missing ({missing.Message.Split('\n')[0].Trim()}). On Debian and Ubuntu: apt install libgl1 libx11-6 libxcursor1 libxi6 libxinerama1 libxrandr2.");
        }

        if (!Raylib.IsWindowReady())
        {
            throw new PlatformNotSupportedException("No window could be opened: the display refuses OpenGL 3.3. On Debian and Ubuntu: apt install libgl1 libgl1-mesa-dri.");
        }

        WindowIcon.Show();
        Raylib.SetWindowMinSize(320, 180);
        Raylib.SetExitKey(KeyboardKey.Null);
    }

    /// <summary>Closes what <see cref="Open"/> opened. With the window goes all that lay on its graphics card.</summary>
    internal static void Close()
    {
        CardTexture.Clear();
        MeshRoom.Clear();
        Raylib.CloseWindow();
    }

    /// <summary>Plays until the game has quit.</summary>
    public void Run(double? seconds = null)
    {
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, CloseFirst);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, CloseFirst);
        Pace pace = KeepPace();
        while (!_host.HasQuit)
        {
            if (_isCloseWanted || _clock.Elapsed.TotalSeconds >= seconds)
            {
                _host.Quit();
            }

            _host.Suspend(Raylib.IsWindowMinimized() && !_host.IsQuitting);
            if (_host.IsSuspended)
            {
                FetchEvents();
                Thread.Sleep(20);
                _lastFrame = _clock.Elapsed.TotalSeconds;
                continue;
            }

            FollowSettings();

            double now = _clock.Elapsed.TotalSeconds;
            double frame = now - _lastFrame;
            _lastFrame = now;
            pace.Begin();
            _host.Frame(frame);
            _late.ShowIfReady();
            _cursor?.Update();
            FetchEvents();
            Draw();
            pace.End();
            WaitForNextFrame(now + 1.0 / _host.Picture.Settings.FrameRate);
        }
    }

    /// <summary>From now on pictures are as fine as this computer can draw them in time.</summary>
    internal Pace KeepPace() => _pace ??= new Pace(_host);

    /// <summary>Alt+Enter and the settings say the same thing.</summary>
    private void FollowSettings()
    {
        PictureSettings wanted = _host.Picture.Settings;
        if (_isOtherSizeWanted)
        {
            _isOtherSizeWanted = false;
            wanted.IsFullScreen = !wanted.IsFullScreen;
            _host.Preferences.SetInt(PictureSettings.FullScreenKey, wanted.IsFullScreen ? 1 : 0);
        }

        if (wanted.IsFullScreen != _isFullScreen)
        {
            _isFullScreen = wanted.IsFullScreen;
            Raylib.ToggleBorderlessWindowed();
        }

        if (wanted.VerticalSync != _waitsForScreen)
        {
            _waitsForScreen = wanted.VerticalSync;
            if (_waitsForScreen)
            {
                Raylib.SetWindowState(ConfigFlags.VSyncHint);
            }
            else
            {
                Raylib.ClearWindowState(ConfigFlags.VSyncHint);
            }
        }
    }

    /// <summary>Whether a picture is begun and not yet shown.</summary>
    internal bool IsDrawing { get; private set; }

    /// <summary>Remembers that the player wants to close the window, after others have fetched its events.</summary>
    internal void NoteWish() => _isCloseWanted |= Raylib.WindowShouldClose();

    /// <summary>Shows a picture that the game has left behind, before anybody else draws into the window.</summary>
    internal void ShowLast() => _late.Show();

    /// <summary>Shows the state of the game as it is now.</summary>
    public void Draw()
    {
        IsDrawing = true;
        long calls = Card.Calls;
        Raylib.BeginDrawing();
        int width = Raylib.GetRenderWidth(), height = Raylib.GetRenderHeight();

        // What makers see of physics goes right into the window.
        bool isLate = _pace != null && LatePicture.CanWait && !_host.Blueprint.IsOn;
        if (!isLate)
        {
            _late.Show();
        }

        _picture.Frame = isLate ? _late.Use(width, height) : 0;
        _interface.IsUpsideDown = isLate;
        bool isHidden = _interface.HidesWorld(width, height);
        Leftovers.IsCovered = _host.Picture.IsRehearsed;

        // Pictures that are kept are whole, and what is tried out behind a loading screen has to fit any.
        _picture.MostShare = _pace?.MostShare ?? 1f;
        _picture.IsHurried = _pace?.IsHurried == true && !_interface.TakesAllStills;
        _picture.Share = _interface.TakesAllStills || _host.Picture.IsRehearsed ? _picture.MostShare : _pace?.Share ?? 1f;
        if (isHidden || _host.Cameras.Main == null)
        {
            _late.Show();
            UseFrame();
            Raylib.ClearBackground(Raylib_cs.Color.Black);
        }

        if (isHidden && !_host.Picture.IsRehearsed)
        {
            _picture.DrawViews(width, height);
            _picture.Expect(width, height);
            _pace?.Measure(this);
            _leftovers.ClearBesideGame(isFighting: false);
        }
        else
        {
            _picture.Draw(width, height);
            if (_host.Picture.IsRehearsed)
            {
                _interface.Rehearse(width, height);
            }

            if (_host.Picture.RehearsalsLeft == 1)
            {
                _leftovers.ClearBeforeItShows();
            }
            else if (_picture.HasArrived && !_host.Picture.IsRehearsed)
            {
                _leftovers.Clear();
            }
            else
            {
                _leftovers.ClearBesideGame(_picture.IsInFight);
            }
        }

        if (_host.Cameras.Main is { } camera)
        {
            BlueprintPainter.Draw(_host.Blueprint, camera.View, width, height);
        }

        long begun = Effort.Begin();
        UseFrame();
        _interface.Draw(width, height);
        Effort.End(begun, "drawing the display");
        TellCost((int)(Card.Calls - calls));
        begun = Effort.Begin();
        if (isLate)
        {
            _late.Order();
        }
        else
        {
            Rlgl.DrawRenderBatchActive();
            Card.Show();
        }

        IsDrawing = false;
        FetchEvents();
        Effort.End(begun, "showing the picture");

        void UseFrame()
        {
            if (isLate)
            {
                _late.Use(width, height);
            }
        }
    }

    /// <summary>Draws the world behind a screen that covers it, and waits until it is there: for whoever wants to know how long that takes.</summary>
    internal void DrawHidden()
    {
        _picture.Draw(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        Card.Finish();
    }

    /// <summary>
    /// Draws the world behind a screen that covers it, one picture after the other as in play: there the next one is prepared
    /// while the last is still painted.
    /// </summary>
    /// <returns>Milliseconds between two that are done.</returns>
    internal double MeasureHidden()
    {
        // The second waits for the first one, the third for the second.
        const int Pictures = 3;
        long before = 0, done = 0;
        Action? show = _picture.ShowLast;
        _picture.ShowLast = () =>
        {
            Rlgl.EnableFramebuffer(_picture.Frame);
            Card.Finish();
            (before, done) = (done, Stopwatch.GetTimestamp());
        };
        for (int i = 0; i < Pictures; i++)
        {
            _picture.Draw(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        }

        _picture.ShowLast = show;
        return Stopwatch.GetElapsedTime(before, done).TotalMilliseconds;
    }

    public void Resize(int width, int height)
    {
        Raylib.SetWindowSize(width, height);
        FetchEvents();
        for (int i = 0; i < 100 && (Raylib.GetRenderWidth() != width || Raylib.GetRenderHeight() != height); i++)
        {
            // The system changes it when it gets round to it.
            Thread.Sleep(2);
            FetchEvents();
        }

        // The first picture of a new size is lost where drawing is done without a graphics card.
        Draw();
    }

    /// <summary>Writes what the window shows into a PNG file.</summary>
    public void SavePicture(string path)
    {
        _picture.IsKept = _interface.TakesAllStills = true;

        // Whoever has come near since the last picture is still rough in the first one.
        Draw();
        Draw();
        _late.Show();
        _picture.IsKept = _interface.TakesAllStills = false;
        SaveScreen(path);
    }

    /// <summary>Names and sizes of everything on the graphics card, the largest first.</summary>
    public static IReadOnlyList<string> TellCardContents() => CardContents.Tell();

    internal static void SaveScreen(string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        Image image = Raylib.LoadImageFromScreen();
        bool written = Raylib.ExportImage(image, path);
        Raylib.UnloadImage(image);
        if (!written)
        {
            throw new IOException($"The picture '{path}' can't be written.");
        }
    }

    /// <summary>Notes what this picture took, and shows it to makers beside what physics knows.</summary>
    private void TellCost(int calls)
    {
        const float Share = 0.1f;
        double now = _clock.Elapsed.TotalMilliseconds;
        PictureCost before = _host.Picture.Cost;
        var cost = new PictureCost(_picture.DrawCalls, calls, _picture.Triangles, Maths.Lerp(before.Milliseconds, (float)(now - _drawnAt), Share));
        (_drawnAt, _host.Picture.Cost) = (now, cost);
        if (_host.Blueprint.IsOn)
        {
            string text = $"{cost.Milliseconds:0.0} ms, {cost.Calls} draw calls, {cost.ColorCalls} of them for the world with {cost.Triangles} triangles";
            int top = Raylib.GetScreenHeight() - 40;
            Raylib.DrawRectangle(8, top, Raylib.MeasureText(text, 20) + 16, 32, new Raylib_cs.Color((byte)0, (byte)0, (byte)0, (byte)180));
            Raylib.DrawText(text, 16, top + 6, 20, Raylib_cs.Color.RayWhite);
        }
    }

    /// <summary>Ctrl+C and a computer that shuts down end the game like its close button, with everything saved. Asked twice it just ends.</summary>
    private void CloseFirst(PosixSignalContext signal)
    {
        signal.Cancel = !_isCloseWanted;
        _isCloseWanted = true;
    }

    public void Dispose()
    {
        _late.Dispose();
        _interface.Dispose();
        _picture.Dispose();
        _devices?.Dispose();
        Close();
    }

    /// <summary>Presses and the wish to close are only told once, right after the events are fetched.</summary>
    private void FetchEvents()
    {
        Raylib.PollInputEvents();
        bool isFullScreenKey = (Raylib.IsKeyDown(KeyboardKey.LeftAlt) || Raylib.IsKeyDown(KeyboardKey.RightAlt)) && Raylib.IsKeyPressed(KeyboardKey.Enter);
        _isOtherSizeWanted |= isFullScreenKey;
        _isCloseWanted |= Raylib.WindowShouldClose();
        if (_host.Options.IsDeveloper && Raylib.IsKeyPressed(KeyboardKey.F3))
        {
            // First everything, then only fights and whatever else draws itself, then nothing.
            _host.Blueprint.ShowsWorld = !_host.Blueprint.IsOn;
            _host.Blueprint.IsOn = _host.Blueprint.ShowsWorld || !_isBlueprintSmall;
            _isBlueprintSmall = _host.Blueprint is { IsOn: true, ShowsWorld: false };
        }

        _devices?.Read(isFullScreenKey);
    }

    /// <summary>Events are fetched while waiting, so that the quickest tap between two frames still counts.</summary>
    private void WaitForNextFrame(double until)
    {
        while (until - _clock.Elapsed.TotalSeconds > 0.0005)
        {
            Thread.Sleep(1);
            _late.ShowIfReady();
            FetchEvents();
        }
    }
}
