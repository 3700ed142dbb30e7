using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>Something that may happen to the player in the street.</summary>
public abstract class EncounterBase
{
    /// <summary>The least chance that anything keeps beside the others.</summary>
    protected const float LeastWeight = 0.01f;

    public float baseWeight = 1f;

    public abstract EncounterKind Kind { get; }

    /// <summary>Whether it could happen here and now.</summary>
    public virtual bool CanTrigger(EncounterContext context) => true;

    /// <summary>How likely it is beside the others that could.</summary>
    public virtual float Weight(EncounterContext context) => MathF.Max(LeastWeight, baseWeight);

    /// <summary>The player is on his way there: whoever is to be seen from afar comes now.</summary>
    public virtual void Prepare(EncounterContext context)
    {
    }

    /// <summary>Whether he has come near enough for it to begin.</summary>
    public virtual bool IsReached(EncounterContext context, Vector3 player) => Vector3.Distance(context.Zone.position, player) < context.Zone.radius;

    /// <summary>He is there. Whoever says false has found that nothing came of it.</summary>
    public abstract bool Begin(EncounterContext context);

    /// <summary>He went elsewhere: nothing of what was prepared stays.</summary>
    public virtual void Cancel()
    {
    }
}

/// <summary>Where and when something may happen.</summary>
public sealed record EncounterContext(Host Host, TownPlaces.Zone Zone, TimeOfDay TimeOfDay, int Day)
{
    /// <summary>What a place goes by that has no name.</summary>
    public string ZoneId => IdOf(Zone);

    public static string IdOf(TownPlaces.Zone zone) => zone.name.Length > 0 ? zone.name : FormattableString.Invariant($"{zone.position.X:0},{zone.position.Z:0}");

    public T Get<T>() where T : class => Host.Services.Resolve<T>()!;
}

[Flags]
public enum EncounterKind
{
    None = 0,
    RivalAmbush = 1,
    CivilianRescue = 2,
    EnvironmentFind = 4,
    All = 7,
}
