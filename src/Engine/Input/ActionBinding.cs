using Corvane.Engine.Interface;

namespace Corvane.Engine.Input;

/// <summary>The keys, buttons and sticks of an action.</summary>
public sealed class ActionBinding
{
    public Key[] Keys { get; init; } = [];

    public MouseButton[] MouseButtons { get; init; } = [];

    public PadButton[] PadButtons { get; init; } = [];

    /// <summary>Triggers that count as buttons from half way on.</summary>
    public PadAxis[] Triggers { get; init; } = [];

    /// <summary>The keys of a direction, in fours: up, left, down, right.</summary>
    public Key[] Directions { get; init; } = [];

    /// <summary>The gamepad's four-way buttons as a direction.</summary>
    public bool HasPadDirections { get; init; }

    /// <summary>Whether the left (false) or right (true) stick gives a direction; nothing for none.</summary>
    public bool? IsRightStick { get; init; }

    /// <summary>Halves the direction of the keys while it is down.</summary>
    public Key Slow { get; init; }

    /// <summary>Whether it turns the view: by the mouse's way in degrees, by a stick in degrees a second.</summary>
    public bool IsLook { get; init; }

    /// <summary>Whether it goes on after a pause without a new press.</summary>
    public bool GoesOn { get; init; }

    /// <summary>The situation in which the gamepad's buttons count for it; with a leading ! the one in which they don't.</summary>
    public string PadWhile
    {
        get;
        init
        {
            field = value;
            Situation = value.TrimStart('!');
        }
    } = "";

    internal string Situation { get; private init; } = "";

    /// <summary>Keys that have to be down with the key, or must not be: "Shift", "!Shift".</summary>
    public string With { get; init; } = "";

    /// <summary>The player's action whose keys and buttons it shares: where the player hangs that one somewhere else, they move here too.</summary>
    public string Follows { get; init; } = "";

    /// <summary>The first key or mouse button, and the first of the gamepad. Texts ask for them with every picture, so each is wrapped only once.</summary>
    internal object? FirstButton => field ??= Keys.Length > 0 ? Keys[0] : MouseButtons.Length > 0 ? MouseButtons[0] : null;

    internal object? FirstPadButton => field ??= PadButtons.Length > 0 ? PadButtons[0] : Triggers.Length > 0 ? Triggers[0] : null;

    /// <summary>What stands on the keys of a direction.</summary>
    internal string DirectionNames => field ??= KeyNames.Directions(Directions);

    /// <summary>The same with other keys; what is left out stays.</summary>
    internal ActionBinding Copy(Key[]? keys = null, MouseButton[]? mouseButtons = null, PadButton[]? padButtons = null, PadAxis[]? triggers = null, Key[]? directions = null, Key? slow = null) => new()
    {
        Keys = keys ?? Keys,
        MouseButtons = mouseButtons ?? MouseButtons,
        PadButtons = padButtons ?? PadButtons,
        Triggers = triggers ?? Triggers,
        Directions = directions ?? Directions,
        Slow = slow ?? Slow,
        HasPadDirections = HasPadDirections,
        IsRightStick = IsRightStick,
        IsLook = IsLook,
        GoesOn = GoesOn,
        PadWhile = PadWhile,
        With = With,
        Follows = Follows,
    };

    /// <summary>Everything that can be pressed for it, the mouse before the keys.</summary>
    internal object[] AllButtons() => [.. Directions, .. MouseButtons, .. Keys, .. PadButtons, .. Triggers];

    /// <summary>The same with other buttons, given as <see cref="AllButtons"/> tells them.</summary>
    internal ActionBinding Copy(object[] buttons)
    {
        object[] rest = buttons[Directions.Length..];
        return Copy([.. rest.OfType<Key>()], [.. rest.OfType<MouseButton>()], [.. rest.OfType<PadButton>()], [.. rest.OfType<PadAxis>()],
            [.. buttons[..Directions.Length].Select(static button => button as Key? ?? Key.None)]);
    }

    public bool IsDirection => Directions.Length > 0 || IsRightStick != null || HasPadDirections;
}
