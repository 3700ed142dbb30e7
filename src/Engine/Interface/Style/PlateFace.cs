namespace Corvane.Engine.Interface;

/// <summary>How one control is painted: a style makes one for each plate, which may remember what it has laid out.</summary>
public class PlateFace(Plate plate)
{
    protected Plate Plate { get; } = plate;

    /// <summary>What the frame around the focus encloses, and how round it is.</summary>
    public virtual (Area Area, float Corner) FocusArea => (Plate.Rectangle.Area, 0f);

    /// <summary>How far what lies on the plate moves with it.</summary>
    public virtual float ContentShift => 0f;

    /// <summary>The colour of texts on it; second lines are quieter.</summary>
    public virtual Color TextColor(bool isSecond) => InterfaceStyle.Current.ColorOf(Tone.Paper);

    /// <summary>The icon that stands before a text in some states.</summary>
    public virtual string SignOf(bool isSecond) => "";

    public virtual void Draw(Painter painter) => painter.Box(Plate.Rectangle.Area, Plate.Face ?? InterfaceStyle.Current.ColorOf(Tone.Faint));
}
