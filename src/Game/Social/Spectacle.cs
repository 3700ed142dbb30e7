using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Social;

/// <summary>What happens in the street just now and is worth a look to whoever is near.</summary>
public sealed class Spectacle
{
    private const float Reach = 14f;

    /// <summary>Who is being watched; nothing as a rule.</summary>
    public Transform? Now { get; set; }

    /// <summary>Whom somebody looks at who needn't turn round for it.</summary>
    /// <param name="aside">Degrees from straight ahead.</param>
    public Transform? SeenBy(Transform who, float aside) => Now is { Object.IsDestroyed: false } there && Vector3.DistanceSquared(there.Position, who.Position) < Reach * Reach
        && Maths.Angle(Maths.Level(there.Position - who.Position), who.Forward) < aside ? there : null;
}
