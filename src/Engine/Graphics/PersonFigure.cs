using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>The visible person of an object, in the pose of the clip player beside it or above.</summary>
public sealed class PersonFigure : Renderer
{
    private ClipPlayer? _player;
    private Hanging? _hanging;
    private string _person = "";

    /// <summary>Whose model it is.</summary>
    public string Person
    {
        get => _person;
        set
        {
            _person = value;
            if (IsActiveAndEnabled)
            {
                Measure();
            }
        }
    }

    /// <summary>Whether he walks and stands in a manner of his own, or just as the clips are written.</summary>
    public bool HasManner { get; set; } = true;

    public Eyes Eyes { get; set; }

    public Mouth Mouth { get; set; }

    public ClipPlayer? Player => _player ??= GetAbove<ClipPlayer>(true);

    /// <summary>His swinging hair and skirt, for as long as he wears this model.</summary>
    public Hanging HangingOf(PersonModel model) => _hanging?.Model == model ? _hanging : _hanging = new Hanging(model);

    protected internal override void OnEnable()
    {
        base.OnEnable();
        Measure();
    }

    /// <summary>Lets the clips move a body of his height and build, in his own manner.</summary>
    private void Measure()
    {
        if (Player is { } player && Host.Assets.Has<PersonModel>(_person))
        {
            PersonModel model = Host.Assets.Get<PersonModel>(_person)!;
            player.Height = model.Height;
            player.Girth = model.Girth;
            player.Rest = model.Joints;
            player.Manner = HasManner ? Manner.Of(_person) : Manner.Plain;
        }
    }

    /// <summary>With room for raised arms and long kicks.</summary>
    public override Box LocalBounds => new(new Vector3(-1.2f, -0.2f, -1.2f), new Vector3(1.2f, 2.4f, 1.2f));
}
