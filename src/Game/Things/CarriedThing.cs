using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.Game.Things;

/// <summary>What the player carries through the town for somebody, until he puts it down.</summary>
public sealed class CarriedThing : Component
{
    private HeldThing? _held;

    public string Thing { get; private set; } = "";

    /// <param name="thing">A thing for hands; nothing empties them.</param>
    public static void Give(SceneObject player, string thing)
    {
        CarriedThing carried = player.Get<CarriedThing>() ?? player.Add<CarriedThing>();
        if (carried.Thing != thing && player.Get<ClipPlayer>() is { } body)
        {
            carried._held?.Object.Destroy();
            (carried.Thing, carried._held) = (thing, thing.Length == 0 ? null : HeldThing.Give(body, thing));
        }
    }
}
