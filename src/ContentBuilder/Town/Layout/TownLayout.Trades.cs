using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>Four houses: within them nobody sells the same.</summary>
    private const float Rivals = 19f;

    /// <summary>Farther away nobody notices that he has read a sign before.</summary>
    private const float Forgotten = 70f;

    private const int ClosedShops = 11;

    private static readonly string[] ShopStyles = ["shop", "old", "neon", "warung"];

    /// <summary>
    /// Gives every shop its trade. The places of the game sell what their signs say; of the others each moves its sign on
    /// until it differs from its neighbours.
    /// </summary>
    private void PlaceTrades()
    {
        var placed = new List<PlacedHouse>();
        foreach (PlacedHouse house in Houses.Where(h => ShopStyles.Contains(h.House.Style)).OrderByDescending(h => h.House.HasDoor).ToList())
        {
            House shop = house.House;
            if (shop.HasDoor && shop.Sign >= 0 && _trades.Of(_signs[shop.Sign].Name) is { } own)
            {
                shop.Trade = own;
            }
            else if (shop.Wish == Trade.Closed || (shop.Wish == null && !shop.HasDoor && shop.Luck(9).Next(ClosedShops) == 0))
            {
                shop.Trade = _trades.Find(Trade.Closed);
            }
            else if (shop.Sign >= 0)
            {
                int first = shop.Luck(9).Next(_planned);
                int best = Enumerable.Range(0, _planned).Select(i => (first + i) % _planned).Where(i => ShopStyles.Contains(_signs[i].Houses)).MaxBy(i => Fitness(i, house, placed));
                shop.Sign = shop.HasDoor ? shop.Sign : best;
                shop.Trade = _trades.Of(_signs[best].Name);
            }

            placed.Add(house);
            if (!shop.HasDoor && shop.Sign >= 0)
            {
                shop.Sign = NameFor(shop.Sign, house, placed);
            }

            if (shop.Trade != null && !shop.Shut)
            {
                foreach ((Vector2 middle, Vector2 size) in ShopRoom.Blocks(shop).Where(block => block.Middle.Y > 0f))
                {
                    Vector3 at = house.Pose.Point(new Vector3(middle.X, 0f, -middle.Y));
                    Way.Add(new Vector2(at.X, at.Z), size, house.Pose.Yaw);
                }
            }
        }
    }

    /// <summary>Of all names that may hang there, the one whose like is farthest away.</summary>
    private int NameFor(int sign, PlacedHouse house, List<PlacedHouse> others)
    {
        int best = sign;
        float farthest = -1f;
        for (int i = 0; i < _signs.Count; i++)
        {
            if (i != sign && _signs[i].Like != sign)
            {
                continue;
            }

            float nearest = float.MaxValue;
            foreach (PlacedHouse other in others)
            {
                nearest = other != house && other.House.Sign == i ? MathF.Min(nearest, Vector3.Distance(other.Middle, house.Middle)) : nearest;
            }

            if (nearest > farthest)
            {
                (best, farthest) = (i, nearest);
            }
        }

        return best;
    }

    private int Planned(int sign) => sign >= 0 && _signs[sign].Like >= 0 ? _signs[sign].Like : sign;

    private float Fitness(int sign, PlacedHouse house, List<PlacedHouse> others)
    {
        Trade? trade = _trades.Of(_signs[sign].Name);
        if (trade == null || (house.House.Wish is { } wish && trade.Name != wish))
        {
            return float.MinValue;
        }

        float rival = Rivals, same = Forgotten;
        foreach (PlacedHouse other in others)
        {
            float away = Vector3.Distance(other.Middle, house.Middle);
            rival = other.House.Trade == trade ? MathF.Min(rival, away) : rival;
            same = Planned(other.House.Sign) == sign ? MathF.Min(same, away) : same;
        }

        // What suits the street is worth a neighbour of the same trade who is one house nearer.
        return rival * 10f + same + (_signs[sign].Houses == house.House.Style ? 45f : 0f);
    }
}
