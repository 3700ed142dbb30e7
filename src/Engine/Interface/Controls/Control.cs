using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Something the player can use, with the pointer or from the focus.</summary>
public abstract class Control : Component, IPointerDown, IPointerUp, IPointerEnter, IPointerExit
{
    /// <summary>Its own switch; groups above can switch it off as well.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>Whether it is the one that counts among several: yellow, whatever it is.</summary>
    public bool IsChosen { get; set; }

    /// <summary>Whether it wears the red sticker.</summary>
    public bool IsNew { get; set; }

    /// <summary>Why it is locked; nothing when it is not. A locked control can be reached, and says why.</summary>
    public string? LockReason { get; set; }

    public bool IsLocked => LockReason != null;

    /// <summary>Whether a press would change nothing just now. It can still be looked at, but no key stands for it.</summary>
    public virtual bool IsIdle { get; set; }

    public bool IsHovered { get; private set; }

    public bool IsPressed { get; private set; }

    public bool IsFocused => Interface?.Focused == this;

    /// <summary>Where the focus goes from here, when it is not simply the nearest in that direction.</summary>
    public Control? Above { get; set; }

    public Control? Below { get; set; }

    public Control? ToLeft { get; set; }

    public Control? ToRight { get; set; }

    public UserInterface? Interface { get; internal set; }

    public Rectangle Rectangle => (Rectangle)Transform;

    /// <summary>Seconds since it last went down or up; the look moves by it.</summary>
    public float SincePress => (float)(Time.UnscaledNow - _changedAt);

    private double _changedAt = double.NegativeInfinity;

    /// <summary>Whether it can be used just now: seen, switched on, and not switched off by a group above.</summary>
    public bool IsUsable => IsActiveAndEnabled && Interactable && !IsLocked && IsGroupUsable;

    /// <summary>Whether the focus can come here. Locked controls tell why they are, so they count.</summary>
    public bool CanFocus => IsActiveAndEnabled && Interactable && IsGroupUsable;

    public void Focus() => Interface?.SetFocus(this);

    public virtual void OnPointerDown(PointerEvent pointer) => SetPressed(true);

    public virtual void OnPointerUp(PointerEvent pointer) => SetPressed(false);

    public virtual void OnPointerEnter(PointerEvent pointer) => IsHovered = true;

    public virtual void OnPointerExit(PointerEvent pointer) => IsHovered = false;

    /// <summary>
    /// Takes the focus where a stroke of paint is all that shows which line is meant. Only a pointer that moves does this:
    /// one that lies where a screen opens chooses nothing.
    /// </summary>
    internal void FollowPointer()
    {
        if (Rectangle.Plate is { HasOwnFocus: true } && CanFocus && !IsFocused)
        {
            Focus();
            Interface?.Sound(InterfaceSound.FocusMoved);
        }
    }

    /// <summary>Takes a direction from the keys for itself; false lets the focus move on.</summary>
    protected internal virtual bool TakeDirection(Vector2 direction) => false;

    protected internal override void OnDisable()
    {
        IsHovered = false;
        IsPressed = false;
    }

    private bool IsGroupUsable
    {
        get
        {
            for (Rectangle? at = Rectangle; at != null; at = at.Above)
            {
                if (at.Group is { Enabled: true } group)
                {
                    if (!group.Interactable)
                    {
                        return false;
                    }

                    if (group.IgnoresAbove)
                    {
                        return true;
                    }
                }
            }

            return true;
        }
    }

    private void SetPressed(bool isPressed)
    {
        if (IsPressed != isPressed)
        {
            IsPressed = isPressed;
            _changedAt = Time.UnscaledNow;
        }
    }
}
