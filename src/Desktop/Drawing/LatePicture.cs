using Corvane.Desktop.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// The picture that is ordered but not yet shown. Without a graphics card the other cores go on painting it for a while, and
/// showing it would hold up the one that plays until they are done: so the game first goes on to its next frame.
/// </summary>
internal sealed unsafe class LatePicture : IDisposable
{
    private const int AllDone = 0x9117, IsThere = 0x911A, WasThere = 0x911C;

    private static readonly delegate* unmanaged<int, int, nint> s_mark = (delegate* unmanaged<int, int, nint>)SystemLibrary.Find(SystemLibrary.Graphics, "glFenceSync");
    private static readonly delegate* unmanaged<nint, int, ulong, int> s_ask = (delegate* unmanaged<nint, int, ulong, int>)SystemLibrary.Find(SystemLibrary.Graphics, "glClientWaitSync");
    private static readonly delegate* unmanaged<nint, void> s_forget = (delegate* unmanaged<nint, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glDeleteSync");

    private const int ReadFrame = 0x8CA8, Colors = 0x4000;

    /// <summary>Where the driver writes the number of the last picture of which it has sorted everything: asking it sooner would wait for that.</summary>
    private OpenBuffer? _sorted;

    private nint _mark;
    private int _ordered, _shown;
    private Target? _sheet;

    /// <summary>Whether the game may go on before a picture is painted. A graphics card keeps pictures waiting by itself.</summary>
    public static bool CanWait => Card.Pictures == 1 && s_mark != null && s_ask != null && s_forget != null;

    /// <summary>
    /// Lets everything that is drawn go into a picture beside the window. It lies upside down, as windows keep theirs: then it
    /// is copied there at once.
    /// </summary>
    /// <returns>The framebuffer for that.</returns>
    public uint Use(int width, int height)
    {
        if (_sheet?.Width != width || _sheet.Height != height)
        {
            Show();
            _sheet?.Dispose();
            _sheet = Target.LikeWindow(width, height);
        }

        _sheet.Use();
        return _sheet.Frame;
    }

    /// <summary>Lets all that was drawn be painted, and shows it later.</summary>
    public void Order()
    {
        Rlgl.DrawRenderBatchActive();
        _sorted ??= new OpenBuffer(sizeof(int), true);
        Card.Write<int>(_sorted.Id, [++_ordered], 0);
        Rlgl.DisableFramebuffer();
        Card.Begin();
    }

    /// <summary>Shows it if it is painted.</summary>
    public void ShowIfReady()
    {
        if (_shown == _ordered || (_sorted!.Contents != null && Volatile.Read(ref *(int*)_sorted.Contents) != _ordered))
        {
            return;
        }

        _mark = _mark != 0 ? _mark : s_mark(AllDone, 0);
        if (s_ask(_mark, 0, 0) is IsThere or WasThere)
        {
            Show();
        }
    }

    /// <summary>Shows it as soon as it is painted. Has to happen before anything of the next picture is drawn, or that would be waited for too.</summary>
    public void Show()
    {
        if (_mark != 0)
        {
            s_forget(_mark);
            _mark = 0;
        }

        if (_shown != _ordered)
        {
            _shown = _ordered;
            Rlgl.DisableFramebuffer();
            Rlgl.BindFramebuffer(ReadFrame, _sheet!.Frame);
            Backdrop.CopyFrame(0, _sheet.Height, _sheet.Width, 0, 0, 0, _sheet.Width, _sheet.Height, Colors);
            Rlgl.BindFramebuffer(ReadFrame, 0);
            Card.Show();
        }
    }

    public void Dispose()
    {
        _sheet?.Dispose();
        _sorted?.Dispose();
    }
}
