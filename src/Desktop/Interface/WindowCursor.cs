using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Captures the window's cursor and lets it go, as the interface decides.</summary>
internal sealed class WindowCursor(UserInterface user)
{
    private bool _isFree = true;

    public void Update()
    {
        if (user.IsCursorFree == _isFree)
        {
            return;
        }

        _isFree = user.IsCursorFree;
        if (_isFree)
        {
            Raylib.EnableCursor();
        }
        else
        {
            Raylib.DisableCursor();
        }
    }
}
