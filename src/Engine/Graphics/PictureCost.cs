namespace Corvane.Engine.Graphics;

/// <summary>What the last picture took.</summary>
/// <param name="ColorCalls">Draw calls that painted the world.</param>
/// <param name="Calls">All draw calls: shadows, world, finish and interface.</param>
/// <param name="Triangles">Triangles of the painted world.</param>
/// <param name="Milliseconds">From one picture to the next, over the last ones.</param>
public readonly record struct PictureCost(int ColorCalls, int Calls, int Triangles, float Milliseconds);
