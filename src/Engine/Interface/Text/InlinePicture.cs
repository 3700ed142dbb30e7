namespace Corvane.Engine.Interface;

/// <summary>A small picture between the letters of a text; y runs downwards from the text's upper edge.</summary>
public struct InlinePicture
{
    public string Name;
    public float X, Middle, Width, Size;
    public int Letter;

    /// <summary>A colour of its own, packed; 0 takes the text's.</summary>
    public uint Color;
}
