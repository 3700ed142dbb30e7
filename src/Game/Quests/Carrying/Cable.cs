using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Navigation;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// A cable that lies where its drum has been, piece by piece, for as long as the quest goes on. Without a drum it lies along the way
/// from the place that the quest names, if none lies there yet.
/// </summary>
public sealed class Cable : StepPart
{
    private const float Length = 0.7f, Thickness = 0.03f, GroundSearch = 3f;

    public string piece = "props/cable";

    /// <summary>Whether it is paid out as it moves.</summary>
    public bool isPaidOut = true;

    /// <summary>Where it begins, from the place that the quest names as the destination.</summary>
    public Vector3 from;

    [Inject] private QuestPlaces _places = null!;

    private SceneObject? _all;
    private Vector3 _end;

    /// <summary>How many pieces lie there.</summary>
    public int Pieces { get; private set; }

    public override bool MayLeave => Pieces == 0 || Step.Quest is not { status: QuestStatus.Active };

    /// <summary>It belongs to the thing beside it.</summary>
    internal override bool IsOffered => true;

    protected override void OnStart()
    {
        _end = Transform.Position;
        if (!isPaidOut && !IsLaidAlready() && _places.Find(Step.Spawn.protectNpcDestination, from) is { } start)
        {
            LieAlong(start.Position);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (isPaidOut && Vector3.Distance(Transform.Position, _end) >= Length)
        {
            Lay(Transform.Position);
        }
    }

    protected override void OnDestroy() => _all?.Destroy();

    private bool IsLaidAlready()
    {
        List<Cable> cables = [];
        World.FindAll(cables);
        return cables.Exists(static cable => cable.Pieces > 0);
    }

    private void LieAlong(Vector3 start)
    {
        NavigationPath path = new();
        if (Host.Navigation.Nearest(start, GroundSearch, out Vector3 ground) && Host.Navigation.Nearest(Transform.Position, GroundSearch, out Vector3 here)
            && Host.Navigation.FindPath(ground, here, path))
        {
            _end = ground;
            foreach (Vector3 corner in path.Corners)
            {
                while (Vector3.Distance(corner, _end) > Length)
                {
                    Lay(_end + Vector3.Normalize(corner - _end) * Length);
                }
            }
        }
    }

    private void Lay(Vector3 to)
    {
        _all ??= World.Create("Cable", scene: Object.Scene);
        SceneObject part = World.Create("Piece", _all.Transform);
        Vector3 way = to - _end;
        part.Transform.Place(_end + Vector3.UnitY * Thickness, Maths.Look(way));
        part.Transform.LocalScale = new Vector3(1f, 1f, way.Length());
        part.Add<MeshRenderer>().Meshes = [piece];
        _end = to;
        Pieces++;
    }
}
