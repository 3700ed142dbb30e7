using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town;

/// <summary>One kind of ground. Where several claim a spot, the earlier one has it.</summary>
/// <param name="Edge">Distance to its edge in metres, negative inside; nothing means everywhere.</param>
/// <param name="Lift">How far it lies above the land itself: everything beside the roadway is a kerb higher.</param>
public sealed record GroundLayer(string Name, Paint Paint, GroundKind Ground, float Lift, Field? Edge)
{
    /// <summary>Brightness that follows the distance to the edge: wheel tracks, dust.</summary>
    public Func<float, float>? Wear { get; init; }

    /// <summary>A height of its own, for water.</summary>
    public float? Level { get; init; }

    /// <summary>How much deeper it is drawn than walked on, where something else covers it.</summary>
    public float Covered { get; init; }

    /// <summary>How much deeper it lies than the land about it, below a floor on which people walk instead.</summary>
    public float Buried { get; init; }

    /// <summary>People may walk here.</summary>
    public bool Open { get; init; } = true;
}
