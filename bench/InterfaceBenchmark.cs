/*
 * Builds a screen of 100 parts with a panel, a button, a slot and a text each, and measures its
 * frame and its draw list apart. Open sets the style before it makes the interface and the
 * widgets, then runs both paths once, so that work done only the first time stays out of the
 * figures.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Kit.Style;

namespace Corvane.Bench;

/// <summary>A screen of 400 widgets at rest: a frame of its input, and the list of what is drawn.</summary>
[MemoryDiagnoser]
public class InterfaceBenchmark
{
    private string _saves = "";
    private Host _host = null!;
    private UserInterface _interface = null!;

    [GlobalSetup]
    public void Open()
    {
        _saves = Directory.CreateTempSubdirectory("corvane-bench-").FullName;
        _host = new Host(new HostOptions { SavesFolder = _saves, ContentFolder = ContentFolder.Find() });
        InterfaceStyle.Current = new GameStyle();
        _interface = new UserInterface(_host);
        Rectangle canvas = _host.World.AddCanvas("Canvas", CanvasOrder.Screens);
        canvas.Object.Add<Screen>();
        for (int i = 0; i < 100; i++)
        {
            // Ten columns and ten rows: part 37 is put at x = 60 + 7 * 185 = 1355 and y = 40 + 3 *
            // 100 = 340. The last one ends at 1905 by 1035.
            Rectangle part = canvas.Add("Part").Put(60f + i % 10 * 185f, 40f + i / 10 * 100f, 180f, 95f);
            part.AddSurface(SurfaceKind.Panel);
            part.AddButton(Look.Main, "BUTTON_OK").Put(0f, 0f, 90f, 60f);
            part.AddSlot("jamu", 3).Put(95f, 0f, 80f, 60f);
            part.AddText(TextStyle.Small, Tone.Paper, "12 m away").Put(0f, 62f, 180f, 30f);
        }

        _host.Frame(1.0 / 60.0);
        _interface.Draw();
    }

    /// <summary>
    /// The count is returned so that the call has a result which is used.
    /// </summary>
    [Benchmark]
    public int Draw() => _interface.Draw().Count;

    [Benchmark]
    public void Frame() => _host.Frame(1.0 / 60.0);

    [GlobalCleanup]
    public void Close()
    {
        _host.Dispose();
        Directory.Delete(_saves, true);
    }
}
