namespace Corvane.Engine.Interface;

/// <summary>A small picture between the letters of a text; y runs downwards from the text's upper edge.</summary>
public struct InlinePicture
{
    public string Name;
    public float X, Middle, Width, Size;
    public int Letter;
}
