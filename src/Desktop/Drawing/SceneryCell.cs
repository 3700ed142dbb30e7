using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>A piece of scenery in three levels of detail. A level that isn't there is stood in for by the next coarser one, then by the next finer one.</summary>
public sealed class SceneryCell
{
    public const float NearEnd = 25f, MiddleEnd = 90f;

    public const int Near = 0, Middle = 1, Far = 2, LevelCount = 3;

    public List<SceneryMesh>[] Levels { get; } = [[], [], []];

    public Box Bounds { get; private set; } = Box.Empty;

    public void Add(int level, SceneryMesh mesh)
    {
        Levels[level].Add(mesh);
        Bounds = Bounds.Grown(mesh.Bounds);
    }

    public List<SceneryMesh> At(float distance) => Level(distance < NearEnd ? Near : distance < MiddleEnd ? Middle : Far);

    public List<SceneryMesh> Level(int wanted)
    {
        for (int level = wanted; level < LevelCount; level++)
        {
            if (Levels[level].Count > 0)
            {
                return Levels[level];
            }
        }

        for (int level = wanted - 1; level > 0; level--)
        {
            if (Levels[level].Count > 0)
            {
                return Levels[level];
            }
        }

        return Levels[Near];
    }

    public float DistanceTo(Vector3 place) => Vector3.Distance(place, Bounds.ClosestPoint(place));
}
