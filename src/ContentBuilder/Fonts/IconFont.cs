using System.Buffers.Binary;
using System.Text;

namespace Corvane.ContentBuilder.Fonts;

/// <summary>The typeface of all icons, taken out of the package it comes in.</summary>
public static class IconFont
{
    private const string Package = "bootstrapblazor.fontawesome", Version = "6.1.4";

    public static byte[] Read()
    {
        string packages = Environment.GetEnvironmentVariable("NUGET_PACKAGES")
            ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".nuget", "packages");
        string file = Path.Combine(packages, Package, Version, "staticwebassets", "webfonts", "fa-solid-900.ttf");
        return File.Exists(file) ? File.ReadAllBytes(file)
            : throw new FileNotFoundException($"The package {Package} {Version} isn't installed; 'dotnet restore' fetches it.");
    }

    /// <summary>The numbers of the glyphs by the names that the font gives them.</summary>
    public static IReadOnlyDictionary<string, int> Names(byte[] font)
    {
        int post = 0, end = 0;
        for (int i = 0; i < Word(4); i++)
        {
            if (Encoding.ASCII.GetString(font, 12 + i * 16, 4) == "post")
            {
                post = (int)Long(12 + i * 16 + 8);
                end = post + (int)Long(12 + i * 16 + 12);
            }
        }

        var names = new SortedDictionary<string, int>(StringComparer.Ordinal);
        if (post == 0 || Long(post) != 0x0002_0000)
        {
            throw new InvalidDataException("The icon font has no names in it.");
        }

        // The first 258 names are the same in all fonts; an icon font has its own behind them.
        const int usualNames = 258;
        int count = Word(post + 32);
        var own = new List<string>();
        for (int at = post + 34 + count * 2; at < end; at += font[at] + 1)
        {
            own.Add(Encoding.ASCII.GetString(font, at + 1, font[at]));
        }

        for (int glyph = 0; glyph < count; glyph++)
        {
            int index = Word(post + 34 + glyph * 2) - usualNames;
            if (index >= 0 && index < own.Count)
            {
                names.TryAdd(own[index], glyph);
            }
        }

        return names;

        int Word(int at) => BinaryPrimitives.ReadUInt16BigEndian(font.AsSpan(at));

        uint Long(int at) => BinaryPrimitives.ReadUInt32BigEndian(font.AsSpan(at));
    }
}
