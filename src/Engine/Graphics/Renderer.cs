using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>
/// Something that is drawn at its object's place, on its object's layer. Its look comes from three levels: materials shared
/// with others, own copies made on first need, and an override on top that can be taken away again.
/// </summary>
public abstract class Renderer : Component
{
    private Material[] _shared = [Material.Plain()];
    private Material[]? _own;
    private int _placed = -1;
    private Box _local, _bounds;

    /// <summary>The materials as they were given. Setting them drops own copies.</summary>
    public Material[] SharedMaterials
    {
        get => _shared;
        set
        {
            _shared = value is { Length: > 0 } ? value : [Material.Plain()];
            _own = null;
        }
    }

    /// <summary>Copies that belong to this renderer alone; made when first asked for.</summary>
    [NotAuthored]
    public Material[] Materials
    {
        get => _own ??= Array.ConvertAll(_shared, material => material?.Copy()!);
        set => _own = value is { Length: > 0 } ? value : null;
    }

    /// <summary>What is drawn now, without making copies.</summary>
    public ReadOnlySpan<Material?> ShownMaterials => _own ?? _shared;

    /// <summary>Values that hide those of the materials while it is there.</summary>
    [NotAuthored]
    public MaterialValues? Override { get; set; }

    /// <summary>A glowing edge for a moment, on top of everything that materials say.</summary>
    [NotAuthored]
    public Color Flash { get; set; } = Color.Clear;

    /// <summary>A colour over the whole figure for a moment; its alpha is how much of it.</summary>
    [NotAuthored]
    public Color Veil { get; set; } = Color.Clear;

    /// <summary>In the object's own axes.</summary>
    public abstract Box LocalBounds { get; }

    public Box Bounds
    {
        get
        {
            // Most of what is drawn never moves, and all of it is asked in every frame.
            Box local = LocalBounds;
            if (Transform.Version != _placed || local != _local)
            {
                _bounds = local.Transformed(Transform.ToWorld);
                (_placed, _local) = (Transform.Version, local);
            }

            return _bounds;
        }
    }

    /// <summary>Whether the main camera had its bounds in the picture in the last frame.</summary>
    public bool IsSeen { get; internal set; }

    /// <summary>Metres to the main camera in the last frame.</summary>
    public float SeenFrom { get; internal set; }

    /// <summary>A value as it shows: from the override, else from the material.</summary>
    public Vector4 Value(string name, int material = 0)
    {
        if (Override is { } values && values.Has(name))
        {
            return values.GetVector(name);
        }

        ReadOnlySpan<Material?> shown = ShownMaterials;
        return shown[Math.Min(material, shown.Length - 1)] is not { } own ? Vector4.Zero
            : own.Values.Has(name) ? own.Values.GetVector(name) : Host.Picture.StandInFor(name, own);
    }

    /// <summary>What its own colours are multiplied with.</summary>
    public Vector4 Dye
    {
        get
        {
            Vector4 dye = Value(Material.BaseColor) * Value(Material.Tint);
            return (Override?.Has(Material.PlainColor) ?? false) || (ShownMaterials[0]?.Values.Has(Material.PlainColor) ?? false) ? dye * Value(Material.PlainColor) : dye;
        }
    }

    /// <summary>What shines over it, if anything does.</summary>
    public Material? Overlay
    {
        get
        {
            foreach (Material? material in ShownMaterials)
            {
                if (material is { IsOverlay: true })
                {
                    return material;
                }
            }

            return null;
        }
    }

    /// <summary>A copy of a body that carries nothing but an overlay for it.</summary>
    public bool IsShell => ShownMaterials[0] is null or { IsOverlay: true };

    protected internal override void OnEnable() => Host.Picture.Add(this);

    protected internal override void OnDisable()
    {
        Host.Picture.Remove(this);
        IsSeen = false;
    }
}
