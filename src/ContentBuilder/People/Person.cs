using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>Everything that makes somebody look like himself.</summary>
internal sealed class Person
{
    public required string Id { get; init; }

    public required string Name { get; init; }

    public bool Woman { get; set; }

    /// <summary>In metres.</summary>
    public float Height { get; set; } = 1.7f;

    public float Heavy { get; set; }

    public float Strong { get; set; }

    public Color Skin { get; set; } = Color.Parse("C98F66");

    public int Age { get; set; } = 18;

    public bool IsChild => Age <= Growth.LastYear;

    /// <summary>How far the years have bent the back, from 0 to 1.</summary>
    public float Bent { get; set; }

    public Face Face { get; set; } = new();

    public string HairStyle { get; set; } = "crop";

    public Color HairColor { get; set; } = Color.Parse("26202A");

    public List<Garment> Wear { get; set; } = [];

    public string Pose { get; set; } = "rest";

    /// <summary>The same body in other clothes and with other hair.</summary>
    public Person With(List<Garment> wear, string hairStyle, Color hairColor)
    {
        var copy = (Person)MemberwiseClone();
        (copy.Wear, copy.HairStyle, copy.HairColor) = (wear, hairStyle, hairColor);
        return copy;
    }

    /// <summary>The lines that made him, for the cache.</summary>
    public string Source { get; set; } = "";
}
