namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A house of a row, at its place.</summary>
public sealed record PlacedHouse(House House, Pose Pose)
{
    public System.Numerics.Vector3 Middle => Pose.Point(new System.Numerics.Vector3(House.Width / 2f, 0f, House.Depth / 2f));
}
