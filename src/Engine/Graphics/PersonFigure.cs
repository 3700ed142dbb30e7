using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>The visible person of an object, in the pose of the clip player beside it or above.</summary>
public sealed class PersonFigure : Renderer
{
    private ClipPlayer? _player;
    private Hanging? _hanging;

    /// <summary>Whose model it is.</summary>
    public string Person { get; set; } = "";

    public Eyes Eyes { get; set; }

    public Mouth Mouth { get; set; }

    public ClipPlayer? Player => _player ??= GetAbove<ClipPlayer>(true);

    /// <summary>His swinging hair and skirt, for as long as he wears this model.</summary>
    public Hanging HangingOf(PersonModel model) => _hanging?.Model == model ? _hanging : _hanging = new Hanging(model);

    /// <summary>With room for raised arms and long kicks.</summary>
    public override Box LocalBounds => new(new Vector3(-1.2f, -0.2f, -1.2f), new Vector3(1.2f, 2.4f, 1.2f));
}
