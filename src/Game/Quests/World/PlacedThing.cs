using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Quests.World;

/// <summary>What stands in the world for a quest.</summary>
internal sealed record PlacedThing(string QuestId, AdditionalQuestSpawn Spawn, SceneObject Object, List<IQuestThing> Parts)
{
    /// <summary>Whose model he has.</summary>
    public string Body { get; init; } = "";

    /// <summary>Whether one has to stand before it to take something from it.</summary>
    public bool IsTable { get; } = Object.Get<BoxCollider>() is { IsVolume: false };

    public bool MayLeave => Parts.TrueForAll(static part => part.MayLeave);

    public bool IsInHand => Object.IsAlive() && Parts.Exists(static part => part.IsInHand);

    public bool IsUnderWay => Object.IsAlive() && Parts.Exists(static part => part.IsUnderWay);

    public bool HasHisHands => Object.IsAlive() && Parts.Exists(static part => part.HasHisHands);

    public bool RidesAlong => Object.IsAlive() && Parts.Exists(static part => part.RidesAlong);

    public Transform Target => Parts.Find(static part => part.Target != null)?.Target ?? Object.Transform;

    public string Task => Parts.Find(static part => part.Task.Length > 0)?.Task ?? "";
}
