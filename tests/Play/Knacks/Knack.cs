using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;

namespace Corvane.Play.Knacks;

/// <summary>
/// How he plays one of the town's games: when it is his turn, and what he presses. Each game that asks for more than walking, talking
/// and fighting has a class in this folder, which he finds by himself.
/// </summary>
internal abstract class Knack(Wanderer player)
{
    protected Wanderer Player => player;

    public virtual Urgency Urgency => Urgency.Usual;

    /// <summary>Whether one doesn't run meanwhile.</summary>
    public virtual bool IsCareful => false;

    /// <summary>Whether the way itself is the game.</summary>
    public virtual bool IsChase => false;

    /// <summary>Whether it is played on a motorcycle.</summary>
    public virtual bool IsRidden => false;

    /// <summary>Does what the game wants in this frame.</summary>
    /// <returns>Whether it wants both hands, so that he does nothing else.</returns>
    public virtual bool Play(double now) => false;

    /// <summary>Whether he leaves alone for now what offers itself to the key.</summary>
    public virtual bool Spares(Interactable offered) => false;

    /// <summary>Where the game draws him, whatever the kite says.</summary>
    public virtual Vector3? Goal(double now) => null;
}

/// <summary>The same for a game that is a thing of the scene.</summary>
internal abstract class Knack<TGame>(Wanderer player) : Knack(player) where TGame : Component
{
    protected TGame? Game => Player.Host.World.Find<TGame>();
}
