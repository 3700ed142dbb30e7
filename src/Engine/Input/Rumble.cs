namespace Corvane.Engine.Input;

/// <summary>How strongly a gamepad or phone trembles, and how long.</summary>
public readonly record struct Rumble(float Strength, float Seconds)
{
    public static readonly Rumble Light = new(0.3f, 0.08f);
    public static readonly Rumble Medium = new(0.6f, 0.15f);
}
