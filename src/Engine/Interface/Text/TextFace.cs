namespace Corvane.Engine.Interface;

/// <summary>The typefaces of the interface.</summary>
public enum TextFace
{
    Regular,
    Medium,
    SemiBold,
    Bold,
    /// <summary>The heavy, narrow capitals of signs and headings; sizes are the height of the capitals.</summary>
    Lettering,
    Icons,
    /// <summary>Drawn shapes in one colour: the kite, the heart, marks.</summary>
    Signs,
}
