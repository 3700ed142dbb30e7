namespace Corvane.Engine.Physics;

/// <summary>What one walks on; steps sound and dust looks accordingly.</summary>
public enum GroundKind : byte
{
    Asphalt,
    Paving,
    Tiles,
    Wood,
    Grass,
    Metal,
}
