using System.Collections.Concurrent;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Sound;

/// <summary>All drums, each struck at five strengths and recorded four times.</summary>
internal sealed class DrumKit
{
    public const int Strengths = 5;
    public const int Copies = 4;

    // What only adds up is the same at every strength, but for its loudness.
    private static readonly string[] s_bending = ["skin", "thump", "drive"];

    private readonly Dictionary<string, Recipe> _drums = [];
    private readonly ConcurrentDictionary<(string, int, int), Lazy<Wave>> _strokes = new();

    /// <param name="tell">Hears of drums that are left out.</param>
    public DrumKit(IEnumerable<Recipe> drums, Action<ContentProblem> tell)
    {
        foreach (Recipe drum in drums)
        {
            // A drum may be made of others, which come before it.
            string? problem = Missing(drum) is { } missing ? $"there is no drum '{missing}' before it" : _drums.ContainsKey(drum.Name) ? "there is another drum of this name" : null;
            if (problem == null)
            {
                _drums.Add(drum.Name, drum);
            }
            else
            {
                tell(new ContentProblem(drum.File, drum.Line, $"{drum.Name} stays silent: {problem}"));
            }
        }
    }

    /// <summary>A drum that a recipe asks for and nobody has.</summary>
    public string? Missing(Recipe recipe) => recipe.Steps.Find(step => step.Kind == "drum" && !Has(step.Name))?.Name;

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

        if (velocity < 1f && !drum.Steps.Exists(step => s_bending.Contains(step.Kind)))
        {
            Wave full = Stroke(name, 1f, copy);
            Wave softer = new(full.Length);
            softer.Add(full, 0, velocity, velocity);
            Equaliser.HighShelf(2500, -10 * (1 - velocity)).Apply(softer);
            return softer;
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
