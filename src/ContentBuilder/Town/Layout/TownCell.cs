using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A square piece of a chunk: what is drawn near, from some way off and far away.</summary>
public sealed class TownCell(ChunkArea chunk, int x, int z)
{
    public const int Size = 16;

    private readonly List<Action<MeshBuilder>> _parts = [];

    public ChunkArea Chunk { get; } = chunk;

    /// <summary>Its lower left corner in whole metres.</summary>
    public int X { get; } = x;

    public int Z { get; } = z;

    /// <summary>Land that nobody reaches exists only as it looks from afar.</summary>
    public bool IsHorizon => Chunk == Horizon;

    public static readonly ChunkArea Horizon = new("Horizon", 0f, 0f, 0f, 0f, "", "none", "", "The land around the town", true, Vector3.One);

    public string Name => $"{X:+000;-000}{Z:+000;-000}";

    public Vector2 Middle => new(X + Size / 2f, Z + Size / 2f);

    public MeshBuilder Near { get; private set; } = new(Detail.Near) { StreetLight = chunk.Lamps };

    public MeshBuilder Mid { get; private set; } = new(Detail.Middle);

    public MeshBuilder Far { get; private set; } = new(Detail.Far);

    /// <summary>Adds something that is built once for each distance.</summary>
    public void Add(Action<MeshBuilder> build) => _parts.Add(build);

    public void Build()
    {
        foreach (MeshBuilder mesh in IsHorizon ? (ReadOnlySpan<MeshBuilder>)[Far] : [Near, Mid, Far])
        {
            foreach (Action<MeshBuilder> build in _parts)
            {
                mesh.Pose = Pose.None;
                build(mesh);
            }
        }
    }

    /// <summary>Keeps only the lamps, once the meshes are made: the whole town twice takes a lot of memory.</summary>
    public void ForgetFaces()
    {
        List<Lamp> lamps = Near.Lamps;
        (Near, Mid, Far) = (new MeshBuilder(Detail.Near), new MeshBuilder(Detail.Middle), new MeshBuilder(Detail.Far));
        Near.Lamps.AddRange(lamps);
    }
}
