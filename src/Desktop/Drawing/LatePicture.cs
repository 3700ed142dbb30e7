using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// The picture that is ordered but not yet shown. Without a graphics card the other cores go on painting it for a while, and
/// showing it would hold up the one that plays until they are done: so the game first goes on to its next frame.
/// </summary>
internal sealed unsafe class LatePicture
{
    private const int AllDone = 0x9117, IsThere = 0x911A, WasThere = 0x911C;

    private static readonly delegate* unmanaged<int, int, nint> s_mark = (delegate* unmanaged<int, int, nint>)SystemLibrary.Find(SystemLibrary.Graphics, "glFenceSync");
    private static readonly delegate* unmanaged<nint, int, ulong, int> s_ask = (delegate* unmanaged<nint, int, ulong, int>)SystemLibrary.Find(SystemLibrary.Graphics, "glClientWaitSync");
    private static readonly delegate* unmanaged<nint, void> s_forget = (delegate* unmanaged<nint, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glDeleteSync");

    private nint _mark;

    /// <summary>Whether the game may go on before a picture is painted. A graphics card keeps pictures waiting by itself.</summary>
    public static bool CanWait => Card.Pictures == 1 && s_mark != null && s_ask != null && s_forget != null;

    /// <summary>Lets all that was drawn be painted, and shows it later.</summary>
    public void Order()
    {
        const int Begin = 1;
        Rlgl.DrawRenderBatchActive();
        _mark = s_mark(AllDone, 0);
        _ = s_ask(_mark, Begin, 0);
    }

    /// <summary>Shows it if it is painted.</summary>
    public void ShowIfReady()
    {
        if (_mark != 0 && s_ask(_mark, 0, 0) is IsThere or WasThere)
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
            Raylib.SwapScreenBuffer();
        }
    }
}
