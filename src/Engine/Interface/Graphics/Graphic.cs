using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Something to see on a rectangle.</summary>
public abstract class Graphic : Component
{
    /// <summary>Multiplies its own colours.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether the pointer meets it or goes through.</summary>
    public bool TakesClicks { get; set; }

    /// <summary>The interface that shows it.</summary>
    public UserInterface? Interface { get; internal set; }

    public Rectangle Rectangle => (Rectangle)Transform;

    /// <summary>Called once it is on its object, active or not.</summary>
    protected internal virtual void OnAttached() { }

    /// <summary>Adds its shapes. It must allocate nothing while nothing changes.</summary>
    protected internal abstract void Draw(Painter painter);

    /// <summary>Whether a point in its own space belongs to it.</summary>
    protected internal virtual bool Covers(Vector2 own) => Rectangle.Area.Contains(own);
}
