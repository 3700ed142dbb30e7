using Corvane.Engine;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Riding;

/// <summary>What is loaded onto the player's motorcycle: seen on it, piece by piece, wherever it goes; or beside it, as long as others have to be loaded first.</summary>
public sealed class LoadedSoFar : Component, IQuestThing
{
    /// <summary>Whether these are still to be loaded.</summary>
    public bool waits;

    [Inject] private MotorcycleManager _ride = null!;

    private QuestStep? _step;

    public bool MayLeave => true;

    /// <summary>What it lies on: where that isn't seen, it isn't either.</summary>
    public MotorcycleRig? Bearer { get; private set; }

    public void Bind(QuestStep step) => _step = step;

    protected override void OnStart()
    {
        if (!waits)
        {
            // It goes through the whole town.
            _step?.BelongToTown(Object);
        }
    }

    /// <summary>After the motorcycle has moved, or it would hang behind in the air.</summary>
    protected override void OnLateFrame()
    {
        int pieces = Transform.ChildCount, loaded = _step?.Progress is not { } load ? 0 : load.isCompleted ? pieces : (load.current * pieces + load.required - 1) / Math.Max(1, load.required);
        Bearer = waits ? null : _ride.Bearer;
        if (Bearer is { } own)
        {
            Transform.Place(own.Transform.Position, own.Transform.Rotation);
        }

        for (int i = 0; i < pieces; i++)
        {
            // The next one to be loaded is a thing of its own.
            bool isSeen = waits ? i > loaded : i < loaded;
            SceneObject piece = Transform.Children[i].Object;
            if (piece.ActiveSelf != isSeen)
            {
                piece.SetActive(isSeen);
            }
        }
    }
}
