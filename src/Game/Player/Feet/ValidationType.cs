namespace Corvane.Game.Player.Feet;

/// <summary>When feet are placed on the ground.</summary>
public enum ValidationType
{
    /// <summary>While the body stands on something.</summary>
    CheckIsGrounded,
    ForceValid,

    /// <summary>Never: the clips alone have the feet.</summary>
    ForceInvalid,
}
