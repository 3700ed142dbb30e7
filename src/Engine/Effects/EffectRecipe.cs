namespace Corvane.Engine.Effects;

/// <summary>An effect as it is written down.</summary>
public sealed class EffectRecipe(string name)
{
    public string Name { get; } = name;

    /// <summary>Lasts until it is stopped.</summary>
    public bool IsLoop { get; internal set; }

    /// <summary>Hangs on the middle of the head instead of standing at the feet.</summary>
    public bool IsOnHead { get; internal set; }

    /// <summary>A coloured outline on the body that carries it; its alpha is the strength.</summary>
    public Color Outline { get; internal set; } = Color.Clear;

    public List<EffectLine> Lines { get; } = [];

    /// <summary>Seconds until the last piece is gone; endless for loops.</summary>
    public float Length
    {
        get
        {
            if (IsLoop)
            {
                return float.PositiveInfinity;
            }

            float end = 0f;
            foreach (EffectLine line in Lines)
            {
                end = MathF.Max(end, line.Start + line.Duration + line.Life.Largest);
            }

            return end;
        }
    }
}
