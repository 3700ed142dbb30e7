using Corvane.Engine;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Riding;

/// <summary>
/// What is loaded onto the player's motorcycle: seen on it, piece by piece, as long as whoever it belongs to doesn't sit on it with all her things; or beside
/// it, as long as others have to be loaded first.
/// </summary>
public sealed class LoadedSoFar : Component, IQuestThing
{
    /// <summary>Whether these are still to be loaded.</summary>
    public bool waits;

    [Inject] private MotorcycleManager _ride = null!;

    private QuestStep? _step;

    public bool MayLeave => true;

    public void Bind(QuestStep step) => _step = step;

    protected override void OnFrame()
    {
        int pieces = Transform.ChildCount, loaded = _step?.Progress is not { } load ? 0 : load.isCompleted ? pieces : (load.current * pieces + load.required - 1) / Math.Max(1, load.required);
        if (!waits && (_ride.Parked ?? _ride.Ridden) is { } own)
        {
            Transform.Place(own.Position, own.Rotation);
        }

        for (int i = 0; i < pieces; i++)
        {
            // The next one to be loaded is a thing of its own.
            bool isSeen = waits ? i > loaded : i < loaded && !(_ride.IsMounted && _ride.HasPillion);
            SceneObject piece = Transform.Children[i].Object;
            if (piece.ActiveSelf != isSeen)
            {
                piece.SetActive(isSeen);
            }
        }
    }
}
