using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>What changes from frame to frame: the face, a flash when hit, a coloured outline when marked.</summary>
public readonly record struct PersonLook(Eyes Eyes = Eyes.Rest, Mouth Mouth = Mouth.Rest, Color Flash = default, Color Outline = default);
