namespace Corvane.Engine.Interface;

/// <summary>In which direction a picture fills.</summary>
public enum ImageFill
{
    None,
    FromLeft,
    /// <summary>From the top, against the clock.</summary>
    Radial,
}
