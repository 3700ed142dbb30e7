using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Quests.World;

/// <summary>What stands in the world for a quest.</summary>
internal sealed record PlacedThing(string QuestId, AdditionalQuestSpawn Spawn, SceneObject Object, List<IQuestThing> Parts)
{
    /// <summary>Whose model he has.</summary>
    public string Body { get; init; } = "";

    /// <summary>Whether one has to stand before it to take something from it.</summary>
    public bool IsTable { get; } = Object.Get<BoxCollider>() is { IsVolume: false };

    /// <summary>Whether a table or a chair would vanish with it. What is taken from one goes with whoever takes it.</summary>
    public bool IsFurniture => Spawn is { person.Length: 0, IsToTake: false } && Solid() != null;

    public bool MayLeave => Parts.TrueForAll(static part => part.MayLeave);

    public bool IsInHand => Object.IsAlive() && Parts.Exists(static part => part.IsInHand);

    public bool IsUnderWay => Object.IsAlive() && Parts.Exists(static part => part.IsUnderWay);

    public bool HasHisHands => Object.IsAlive() && Parts.Exists(static part => part.HasHisHands);

    public bool RidesAlong => Object.IsAlive() && Parts.Exists(static part => part.RidesAlong);

    public Transform Target => Parts.Find(static part => part.Target != null)?.Target ?? Object.Transform;

    public string Task => Parts.Find(static part => part.Task.Length > 0)?.Task ?? "";

    /// <summary>From now on it only stands there: it offers no key, and takes part in nothing.</summary>
    public void BecomeFurniture()
    {
        List<Component> parts = [];
        Object.GetAllBelow(parts, true);
        foreach (Component part in parts)
        {
            if (part is IQuestThing or Collider { IsVolume: true })
            {
                part.Enabled = false;
            }
        }
    }

    private Collider? Solid()
    {
        List<Collider> colliders = [];
        Object.GetAllBelow(colliders);
        return colliders.Find(static collider => !collider.IsVolume && collider.Object.Layer == Layers.Furniture);
    }
}
