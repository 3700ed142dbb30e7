namespace Corvane.Engine.Graphics;

/// <summary>What hangs differs in how it swings.</summary>
public enum HangingKind : byte
{
    Hair, Cloth,
}
