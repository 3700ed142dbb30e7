using System.Numerics;

namespace Corvane.Engine.Input;

/// <summary>Something the player can do, whatever key, button or stick it hangs on.</summary>
public sealed class InputAction
{
    internal InputAction(string name, ActionMap map)
    {
        Name = name;
        Map = map;
    }

    public string Name { get; }

    public ActionMap Map { get; }

    /// <summary>A direction, or 1 in x while a button is down.</summary>
    public Vector2 Value { get; private set; }

    public bool IsDown { get; private set; }

    public bool WasPressed { get; private set; }

    public bool WasReleased { get; private set; }

    /// <summary>It began.</summary>
    public event Action<InputAction>? Started;

    /// <summary>It has a new value: once for a button, again and again for a stick.</summary>
    public event Action<InputAction>? Performed;

    /// <summary>It ended; its value is zero.</summary>
    public event Action<InputAction>? Cancelled;

    /// <summary>Where its value comes from.</summary>
    internal ActionBinding Binding { get; set; } = new();

    /// <summary>Where it came from before the player changed anything.</summary>
    internal ActionBinding FirstBinding { get; init; } = new();

    /// <summary>Set after it was switched off: what is held since then doesn't count.</summary>
    internal bool NeedsNewPress { get; set; }

    internal void Take(Vector2 value, Log log)
    {
        bool isDown = value != Vector2.Zero;
        WasPressed = isDown && !IsDown;
        WasReleased = !isDown && IsDown;
        bool hasChanged = value != Value || (isDown && Binding.IsLook);
        Value = value;
        IsDown = isDown;
        if (WasPressed)
        {
            Tell(Started, log);
        }

        if (isDown && hasChanged)
        {
            Tell(Performed, log);
        }

        if (WasReleased)
        {
            Tell(Cancelled, log);
        }
    }

    private void Tell(Action<InputAction>? listeners, Log log)
    {
        foreach (Action<InputAction> listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(this);
            }
            catch (Exception failure)
            {
                log.Error($"[InputAction] A listener of '{Map.Name}/{Name}' failed: {failure}");
            }
        }
    }
}
