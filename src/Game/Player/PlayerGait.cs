using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Player;

/// <summary>How one of the heroes stands, sets off, goes and stops, known from behind by it.</summary>
public class PlayerGait : Asset
{
    /// <summary>All speeds from standing to a sprint.</summary>
    public ClipTransition? Movement;

    /// <summary>How he stands when he has time.</summary>
    public ClipTransition? Stand;

    /// <summary>The first step of a run, from standing.</summary>
    public ClipTransition? SetOff;

    /// <summary>How he catches himself after a run, on the right foot and on the left.</summary>
    public ClipTransition? BrakeOnRight;
    public ClipTransition? BrakeOnLeft;
}
