using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>The colours that tell the districts apart.</summary>
public sealed record Palette(Color[] Walls, Color[] Accents, Color Trim, Color[] Roofs)
{
    private static readonly Color[] Tiles = Parse("C0603F B5573A C96E4A A94F38");

    private static readonly Palette Street = new(
        Parse("F3D9A0 8CD3B4 F0A184 F7CB5E 7FC4DD E29C6C F6EAD2 BED67E 74C4B6 F0A09C"), Parse("C8443A 2F7F86 E39A2D 3F6B4E 35547F A94F6A"), Color.Parse("F4ECDC"), Tiles);

    private static readonly Dictionary<string, Palette> Styles = new()
    {
        ["old"] = new(Parse("EFCB85 E0A560 F4E2B4 CB8A58"), Parse("7A4A2E 5E3B28 3F5B46"), Color.Parse("EAD9B8"), Parse("7F4632 8A4E38 74402F")),
        ["neon"] = new(Parse("6A5FA0 9A78C4 4684B4 CC7FA8 44598C"), Parse("E0468A 2FA8B5 F0B429 7A55C8"), Color.Parse("CFC8DC"), Parse("7A4A5A 6A4A66")),
        ["office"] = new(Parse("BCD6E4 EDEBDF 93B9CC D3E2CC"), Parse("5F8FA0 4F7F8F 6F98A4"), Color.Parse("EEF0EC"), Parse("8F9AA0")),
        ["store"] = new(Parse("D9804A 86BCB0 6FA3C0 E0B25E"), Parse("8E4A38 2F6478 A8683A"), Color.Parse("C9BFAE"), Parse("8A8F92 A9694A 7A8288")),
        ["home"] = new(Parse("F8E6BC AEE0C6 F8BFA0 FAD873 A6D6EE"), Parse("3F7F5E C8443A 35547F E39A2D 7A55A0 2F7F86"), Color.Parse("FBF6EA"), Tiles),
        ["villa"] = new(Parse("F8E6BC F6D3BC D2E8DA F9E29C"), Parse("3F6B4E 7A4A2E 35547F"), Color.Parse("FBF6EA"), Parse("A94F38 9A4A36 8A5040")),
        ["warung"] = new(Parse("F5D283 B2DD9C F8B078 82CFD6 F6E4B4"), Parse("C8443A 2F7F86 E39A2D 3F8F5E 2F5F9F"), Color.Parse("F4ECDC"), Parse("C0603F 9FA6A6 8F6F5A")),
    };

    /// <summary>Garden walls and their painted feet: whoever stands before one knows whose part of the town it is.</summary>
    private static readonly Dictionary<string, Color[]> Gardens = new()
    {
        ["heritage"] = Parse("EFCB85 A94F38 F0DDAE 3F6B4E DF9A62 5E3B28 D8C27E 2F7F86"),
        ["corvane"] = Parse("F8D67C C8443A A6DCC4 2F7F86 F6B794 35547F A8D4EA D9912F"),
        ["crown"] = Parse("F6E2AE 7A4A8A F4B7AE A94F6A B4DEC8 3F6B4E FAD47A 35547F"),
        ["money_maker"] = Parse("BFE0C4 2F6B4E A9D0DE 35547F E8E4B4 3F7F5E 9CCFC2 2F5F6F"),
        ["borderline"] = Parse("B79AD8 4A3F8A F0A0BC 7A55C8 86CFD6 35547F F6C478 A94F6A"),
    };

    public static Palette Of(string style) => Styles.GetValueOrDefault(style, Street);

    /// <summary>One family builds and paints its whole wall, and the next one its own otherwise.</summary>
    public static Garden GardenAt(string gang, Vector3 place)
    {
        const float Lot = 13f;
        Color[] colors = Gardens.GetValueOrDefault(gang, Gardens["corvane"]);
        int x = (int)MathF.Floor(place.X / Lot), z = (int)MathF.Floor(place.Z / Lot), family = (x + z) & 3;
        GardenView view = gang switch
        {
            "heritage" => GardenView.Mountains,
            "crown" => GardenView.Waves,
            "money_maker" => GardenView.Towers,
            "borderline" => GardenView.Sails,
            _ => GardenView.Hills,
        };

        // Of the neighbours' colours, from the palest to the deepest.
        Color[] ranges = [colors[(family * 2 + 2) & 7], colors[(family * 2 + 3) & 7], colors[family * 2 + 1]];
        return new Garden(colors[family * 2], colors[family * 2 + 1], ranges, family, (GardenWay)((x * 3 + z) & 3), view);
    }

    private static Color[] Parse(string colors) => [.. colors.Split(' ').Select(text => Color.Parse(text))];
}
