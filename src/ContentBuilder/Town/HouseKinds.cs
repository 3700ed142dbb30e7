namespace Corvane.ContentBuilder.Town;

/// <summary>Builds a house in the way of its style.</summary>
public static class HouseKinds
{
    /// <param name="garden">Depth of its front garden.</param>
    public static void Build(MeshBuilder mesh, House house, float garden)
    {
        switch (house.Style)
        {
            case "home" or "villa":
                GardenHouse.Build(mesh, house, garden);
                break;
            case "kos":
                BoardingHouse.Build(mesh, house);
                break;
            case "office":
                OfficeHouse.Build(mesh, house);
                break;
            case "store":
                StoreHouse.Build(mesh, house);
                break;
            default:
                ShopHouse.Build(mesh, house);
                break;
        }
    }
}
