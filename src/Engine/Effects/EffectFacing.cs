namespace Corvane.Engine.Effects;

/// <summary>How a piece of an effect stands in the world.</summary>
public enum EffectFacing
{
    /// <summary>Towards the eye.</summary>
    Eye,

    /// <summary>Its length lies along its flight.</summary>
    Along,

    /// <summary>Towards the eye, its upper end where the effect points to.</summary>
    Side,

    /// <summary>Turns to the eye, but stays upright.</summary>
    Upright,

    /// <summary>In the effect's own upright plane.</summary>
    Wall,

    /// <summary>On the ground.</summary>
    Flat,

    /// <summary>Turning freely.</summary>
    Tumble,

    /// <summary>A box, turning freely.</summary>
    Solid,
}
