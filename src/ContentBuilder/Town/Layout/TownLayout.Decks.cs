/*
 * Tells how high one stands at a place: on the first building whose deck covers it, or else on the
 * land.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>The place one stands on, also where that is a roof terrace.</summary>
    public Vector3 On(Vector2 p) => DeckAt(p) is float deck ? new Vector3(p.X, deck, p.Y) : Land.On(p);

    public Vector3 On(Vector3 p) => On(new Vector2(p.X, p.Z));

    public float? DeckAt(Vector2 p)
    {
        foreach (PlacedBuilding building in Buildings)
        {
            if (building.Deck > 0f)
            {
                // The gap from the building's middle is measured along its own axes, so turned
                // buildings work too; a point exactly on the rim counts as outside.
                Vector3 gap = new(p.X - building.Pose.Origin.X, 0f, p.Y - building.Pose.Origin.Z);
                if (MathF.Abs(Vector3.Dot(gap, building.Pose.Direction(Vector3.UnitX))) < building.Size.X / 2f && MathF.Abs(Vector3.Dot(gap, building.Pose.Direction(Vector3.UnitZ))) < building.Size.Y / 2f)
                {
                    return building.Deck + Kerb.Height;
                }
            }
        }

        return null;
    }
}
