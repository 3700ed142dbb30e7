using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>
/// One of the five parts of a dressed body (head, hair, top, bottom, shoes), on the skeleton of the person above. Its mesh
/// and its materials can be swapped at any time.
/// </summary>
public sealed class SkinnedRenderer : Renderer
{
    /// <summary>The material that colours what a part shows of its wearer.</summary>
    public const string Skin = "Skin";

    private const string Own = "-own";

    private PersonFigure? _wearer;
    private Hanging? _hanging;
    private (string Person, string Mesh, string Name) _model = ("", "", "");

    /// <summary>Part and name, like "top-hoodie": everybody gets it in his own size. Without a mesh nothing is drawn.</summary>
    public string Mesh
    {
        get;
        set
        {
            field = value;
            if (IsActiveAndEnabled)
            {
                Await();
            }
        }
    } = "";

    public PersonFigure? Wearer => _wearer ??= GetAbove<PersonFigure>(true);

    /// <summary>What his model wears anyway.</summary>
    public bool IsOwn => Mesh.EndsWith(Own, StringComparison.Ordinal);

    /// <summary>The model that is drawn: this part, cut for this wearer.</summary>
    public string Model
    {
        get
        {
            if (Mesh.Length == 0 || Wearer is not { } wearer)
            {
                return "";
            }

            // Asked for with every picture, so the name is only put together when one of its halves has changed.
            if (_model.Person != wearer.Person || _model.Mesh != Mesh)
            {
                _model = (wearer.Person, Mesh, $"parts/{wearer.Person}-{Mesh}");
            }

            return _model.Name;
        }
    }

    public override Box LocalBounds => new(new Vector3(-1.2f, -0.2f, -1.2f), new Vector3(1.2f, 2.4f, 1.2f));

    /// <summary>What swings on it, for as long as it shows this model.</summary>
    public Hanging HangingOf(PersonModel model) => _hanging?.Model == model ? _hanging : _hanging = new Hanging(model);

    /// <summary>Whether it lies over a part that is there already.</summary>
    public bool IsClone { get; private set; }

    /// <summary>The same part once more on the same skeleton, wherever the new object hangs: for effects that lie over a body.</summary>
    public SkinnedRenderer CloneInto(SceneObject holder)
    {
        SkinnedRenderer clone = holder.Add<SkinnedRenderer>();
        clone.Wearer?.Remove(clone);
        (clone.IsClone, clone._wearer, clone.Mesh) = (true, Wearer, Mesh);
        clone.SharedMaterials = SharedMaterials;
        return clone;
    }

    protected internal override void OnEnable()
    {
        base.OnEnable();
        if (!IsClone)
        {
            Wearer?.Add(this);
        }

        Await();
    }

    /// <summary>Nobody is seen without a part that is still being made.</summary>
    private void Await()
    {
        if (Model.Length > 0)
        {
            Host.Animation.Await(Model);
        }
    }

    protected internal override void OnDisable()
    {
        Wearer?.Remove(this);
        base.OnDisable();
    }
}
