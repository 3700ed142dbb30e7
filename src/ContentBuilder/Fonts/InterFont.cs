/*
 * Reads the Inter typeface out of an assembly in the local NuGet folder, without running the
 * library's own loader. Open finds the assembly and opens its resource; Read searches the index at
 * its start for a weight and returns the bytes of that font file, which Load wraps for measuring
 * outlines.
 */
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Fonts;

/// <summary>The typeface of all signs and screens, taken out of the package it comes in.</summary>
public static class InterFont
{
    /// <summary>
    /// The version is part of the path that Open builds, so it has to be the one that restore has
    /// fetched.
    /// </summary>
    private const string Package = "avalonia.fonts.inter", Version = "12.1.6", Assembly = "Avalonia.Fonts.Inter.dll", Resource = "!AvaloniaResources";

    /// <param name="weight">Thin, Light, Regular, Medium, SemiBold or Bold.</param>
    public static TrueTypeFont Load(string weight) => new(Read(weight));

    public static byte[] Read(string weight)
    {
        using Stream resource = Open();
        using var reader = new BinaryReader(resource);
        int indexLength = reader.ReadInt32();
        int version = reader.ReadInt32();
        if (version is < 1 or > 2)
        {
            throw new InvalidDataException($"The font package stores its files in an unknown way ({version}).");
        }

        int count = reader.ReadInt32();
        for (int i = 0; i < count; i++)
        {
            string path = reader.ReadString();
            int offset = reader.ReadInt32(), size = reader.ReadInt32();
            // The slash and the prefix make the whole file name count, so "Bold" doesn't find
            // "SemiBold".
            if (path.EndsWith($"/Inter-{weight}.ttf", StringComparison.Ordinal))
            {
                // Offsets count from the end of the index, and its length leaves out its own 4
                // bytes: a length of 200 and an offset of 50 lead to 254.
                resource.Position = 4 + indexLength + offset;
                return reader.ReadBytes(size);
            }
        }

        throw new FileNotFoundException($"The font package has no weight '{weight}'.");
    }

    private static Stream Open()
    {
        string packages = Environment.GetEnvironmentVariable("NUGET_PACKAGES")
            ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".nuget", "packages");
        string folder = Path.Combine(packages, Package, Version, "lib");
        // The package may hold the assembly for several frameworks; sorting makes the choice the
        // same on each run.
        string? file = Directory.Exists(folder) ? Directory.EnumerateFiles(folder, Assembly, SearchOption.AllDirectories).Order(StringComparer.Ordinal).FirstOrDefault() : null;
        return file == null
            ? throw new FileNotFoundException($"The package {Package} {Version} isn't installed; 'dotnet restore' fetches it.")
            : System.Reflection.Assembly.LoadFile(file).GetManifestResourceStream(Resource)
                ?? throw new InvalidDataException("The font package has no fonts in it.");
    }
}
