using System.Collections.Concurrent;

namespace Corvane.ContentBuilder.Sound;

/// <summary>All drums, each struck at five strengths and recorded four times.</summary>
internal sealed class DrumKit(IEnumerable<Recipe> drums)
{
    public const int Strengths = 5;
    public const int Copies = 4;

    private readonly Dictionary<string, Recipe> _drums = drums.ToDictionary(drum => drum.Name);
    private readonly ConcurrentDictionary<(string, int, int), Lazy<Wave>> _strokes = new();

    public bool Has(string name) => _drums.ContainsKey(name);

    /// <summary>The recipes behind a drum, to see whether one changed.</summary>
    public string Text => string.Concat(_drums.Values.Select(drum => drum.Text));

    /// <summary>The recorded strength that comes closest.</summary>
    public static float Nearest(float velocity) => Math.Clamp(MathF.Round(velocity * Strengths), 1f, Strengths) / Strengths;

    public Wave Stroke(string name, float velocity, int copy)
    {
        int strength = (int)MathF.Round(Nearest(velocity) * Strengths);
        return _strokes.GetOrAdd((name, strength, copy % Copies), key => new Lazy<Wave>(() => Strike(key.Item1, key.Item2 / (float)Strengths, key.Item3))).Value;
    }

    private Wave Strike(string name, float velocity, int copy)
    {
        if (!_drums.TryGetValue(name, out Recipe? drum))
        {
            return new Wave();
        }

        var painter = new SoundPainter(this, new Dice($"{name} {copy}")) { Velocity = velocity };
        Wave stroke = painter.Paint(drum.Steps, 0f);
        if (velocity < 1f)
        {
            Equaliser.HighShelf(2500, -10 * (1 - velocity)).Apply(stroke);
        }

        (float left, float right) = Wave.Sides(drum.Pan);
        Wave placed = new(stroke.Length);
        placed.Add(stroke, 0, left, right);
        placed.Trim(0.0004f);
        return placed;
    }
}
