using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Captures the window's cursor and lets it go, as the interface decides. Whoever plays with a gamepad doesn't see it.</summary>
internal sealed class WindowCursor(UserInterface user)
{
    private bool _isFree = true, _isSeen = true;

    public void Update()
    {
        bool isFree = user.IsCursorFree;
        bool isSeen = isFree && (user.Actions.Scheme == InputScheme.KeyboardMouse || user.Actions.IsTouchForced);
        if (isFree != _isFree)
        {
            _isFree = _isSeen = isFree;
            if (isFree)
            {
                Raylib.EnableCursor();
            }
            else
            {
                Raylib.DisableCursor();
            }
        }

        if (isFree && isSeen != _isSeen)
        {
            _isSeen = isSeen;
            if (isSeen)
            {
                Raylib.ShowCursor();
            }
            else
            {
                Raylib.HideCursor();
            }
        }
    }
}
