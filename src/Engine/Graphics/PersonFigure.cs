using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>The visible person of an object, in the pose of the clip player beside it or above.</summary>
public sealed class PersonFigure : Component
{
    private ClipPlayer? _player;

    /// <summary>Whose model it is.</summary>
    public string Person { get; set; } = "";

    public Eyes Eyes { get; set; }

    public Mouth Mouth { get; set; }

    public ClipPlayer? Player => _player ??= GetAbove<ClipPlayer>(true);
}
