using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>A layer of the interface. On the screen it fills the window; in the world it stands where its object stands.</summary>
public sealed class Canvas : Component
{
    /// <summary>How many metres an interface unit measures on a canvas in the world.</summary>
    public const float UnitInWorld = 0.01f;

    private bool _isInWorld;

    /// <summary>What lies on top: the higher number; among equals the later opened.</summary>
    public int Order { get; set; }

    /// <summary>Whether it stands in the world, hidden by what is in front of it, and takes no clicks.</summary>
    public bool IsInWorld
    {
        get => _isInWorld;
        set
        {
            if (_isInWorld != value)
            {
                _isInWorld = value;
                (Transform as Rectangle)?.Reshape();
            }
        }
    }

    /// <summary>Whether it always faces the camera. Only for those in the world.</summary>
    public bool FacesCamera { get; set; }

    internal long Opened { get; private set; }

    internal UserInterface? Interface { get; set; }

    internal Vector2 ScreenSize => Interface?.ScreenSize ?? UserInterface.LeastSize;

    protected internal override void OnEnable()
    {
        Opened = Interface?.NextOpening() ?? 0;
        (Transform as Rectangle)?.Reshape();
    }
}
