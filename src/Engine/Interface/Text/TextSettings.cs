namespace Corvane.Engine.Interface;

/// <summary>Everything that decides how a text is laid out.</summary>
public readonly record struct TextSettings(
    TextFace Face,
    float Size,
    float LineHeight,
    Pin Align = Pin.TopLeft,
    bool Wraps = false,
    bool Shortens = false,
    bool IsPlain = false,
    float Spacing = 0f);
