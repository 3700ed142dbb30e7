using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>The colours that tell the districts apart.</summary>
public sealed record Palette(Color[] Walls, Color[] Accents, Color Trim, Color[] Roofs)
{
    private static readonly Color[] Tiles = Parse("C0603F B5573A C96E4A A94F38");

    private static readonly Palette Street = new(
        Parse("EBDCBF B5D3C0 E8BFA6 F0D18C A9C9D2 D99A72 F2E9D8 C9D3A8 8FBDB4 E3AFA0"), Parse("C8443A 2F7F86 E39A2D 3F6B4E 35547F A94F6A"), Color.Parse("F4ECDC"), Tiles);

    private static readonly Dictionary<string, Palette> Styles = new()
    {
        ["old"] = new(Parse("E9D6B0 DDB98A F0E3C4 C99A6A"), Parse("7A4A2E 5E3B28 3F5B46"), Color.Parse("EAD9B8"), Parse("7F4632 8A4E38 74402F")),
        ["neon"] = new(Parse("6E6A8C 8C7FA6 5C7C98 B58AA0 4F5D7A"), Parse("E0468A 2FA8B5 F0B429 7A55C8"), Color.Parse("CFC8DC"), Parse("7A4A5A 6A4A66")),
        ["office"] = new(Parse("C9D2D8 E4E6E2 A9B8BE D8DCD4"), Parse("5F8FA0 4F7F8F 6F98A4"), Color.Parse("EEF0EC"), Parse("8F9AA0")),
        ["store"] = new(Parse("B9764F A9A39A 7F8F96 C2A074"), Parse("6A4636 4A5A60 7A5A3A"), Color.Parse("C9BFAE"), Parse("8A8F92 A9694A 7A8288")),
        ["home"] = new(Parse("F6EBD3 CFE3D6 F3D6C2 F7E2A6 C9DEE8"), Parse("3F7F5E C8443A 35547F E39A2D 7A55A0 2F7F86"), Color.Parse("FBF6EA"), Tiles),
        ["villa"] = new(Parse("F6EBD3 F3E2D2 E6ECE4 F7E9C6"), Parse("3F6B4E 7A4A2E 35547F"), Color.Parse("FBF6EA"), Parse("A94F38 9A4A36 8A5040")),
        ["warung"] = new(Parse("F0DDB0 CFE0C6 F2C9A8 A9CFD2 F3E6C8"), Parse("C8443A 2F7F86 E39A2D 3F8F5E 2F5F9F"), Color.Parse("F4ECDC"), Parse("C0603F 9FA6A6 8F6F5A")),
    };

    public static Palette Of(string style) => Styles.GetValueOrDefault(style, Street);

    private static Color[] Parse(string colors) => [.. colors.Split(' ').Select(text => Color.Parse(text))];
}
