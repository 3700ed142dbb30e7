using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>What a camera sees now, by the name that it gives its picture.</summary>
public sealed class LivePicture : Picture
{
    public LivePicture(string name, int width, int height) : base(name, width, height)
    {
        // What the graphics card paints lies upside down.
        Part = new Vector4(0f, 1f, 1f, -1f);
    }
}
