namespace Corvane.Engine.Interface;

/// <summary>What the control on the same object looks like in its state.</summary>
public sealed class Plate : Graphic
{
    private Control? _control;
    private PlateFace? _painted;

    public Plate() => TakesClicks = true;

    public Look Look { get; set; }

    /// <summary>Replaces the colour of the face, also while the game runs: a right answer turns green.</summary>
    public Color? Face { get; set; }

    /// <summary>Multiply the face in the states of the same name.</summary>
    public Color NormalTint { get; set; } = Color.White;

    public Color HoverTint { get; set; } = Color.White;

    public Color PressedTint { get; set; } = Color.White;

    public Color DisabledTint { get; set; } = Color.White;

    /// <summary>Shows a state that nobody caused, for pictures of it.</summary>
    public ControlState? Shown { get; set; }

    /// <summary>Whether its stroke of paint says already that it has the focus.</summary>
    internal bool HasOwnFocus => Look is Look.Lettering or Look.Answer;

    /// <summary>Shows the frame of the focus without having it, for pictures of it.</summary>
    public bool ShowsFocus { get; set; }

    /// <summary>An icon or sign in the middle of looks that have room for one.</summary>
    public string Icon { get; set; } = "";

    /// <summary>The thing in a slot.</summary>
    public string Picture { get; set; } = "";

    /// <summary>How far the thing lies above the middle, to leave room for a name below.</summary>
    public float PictureRise { get; set; }

    /// <summary>How many of it there are; shown from 2 on.</summary>
    public int Count { get; set; }

    public ControlState State
    {
        get
        {
            if (Shown is { } shown)
            {
                return shown;
            }

            if (Control is not { } control)
            {
                return ControlState.Normal;
            }

            return control.IsLocked ? ControlState.Locked
                : !control.IsUsable ? ControlState.Disabled
                : control.IsPressed ? ControlState.Pressed
                : control.IsChosen || (Look != Look.Switch && control is Toggle { IsOn: true }) ? ControlState.Chosen
                : control.IsHovered ? ControlState.Hover
                : ControlState.Normal;
        }
    }

    public Control? Control => _control ??= Object.Get<Control>();

    public string LockReason => Control?.LockReason ?? "";

    /// <summary>How the game's style paints it.</summary>
    internal PlateFace Painted => _painted ??= InterfaceStyle.Current.FaceOf(this);

    protected internal override void Draw(Painter painter) => Painted.Draw(painter);
}
