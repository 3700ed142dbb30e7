namespace Corvane.Engine.Interface;

/// <summary>What an interface looks like: its colours, its letters and how its controls are painted. Each game brings its own; this one is plain.</summary>
public class InterfaceStyle
{
    /// <summary>The one that everything is made and drawn with; set it before the first text.</summary>
    public static InterfaceStyle Current { get; set; } = new();

    /// <summary>How far the frame around the focus reaches beyond what it encloses.</summary>
    public virtual float FocusReach => 4f;

    /// <summary>How round that frame is about a control that has no plate.</summary>
    public virtual float Corner => 0f;

    public virtual TextSettings TextOf(TextStyle style) => new(TextFace.Medium, 27f, 38f);

    public virtual Color ColorOf(Tone tone) => tone switch
    {
        Tone.Ink or Tone.Brown or Tone.LightBrown or Tone.BetterOnSheet or Tone.WorseOnSheet => Color.Black,
        Tone.Faint or Tone.KeySide or Tone.PadButton => new Color(0.4f, 0.4f, 0.4f),
        _ => Color.White,
    };

    public virtual PlateFace FaceOf(Plate plate) => new(plate);

    /// <summary>The frame around the control that the keys act on.</summary>
    public virtual void DrawFocus(Painter painter, Area area, float corner) => painter.Frame(area.Grow(FocusReach), Color.White, FocusReach, corner + FocusReach);
}
