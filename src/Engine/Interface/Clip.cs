namespace Corvane.Engine.Interface;

/// <summary>Shows only what lies inside its rectangle, whose corners may be round.</summary>
public sealed class Clip : Component
{
    public float Corner { get; set; }

    /// <summary>How far it reaches beyond its rectangle; a list gives the frame around the focus room this way.</summary>
    public Edges Margin { get; set; }
}
