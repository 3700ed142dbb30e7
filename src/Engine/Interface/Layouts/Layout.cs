namespace Corvane.Engine.Interface;

/// <summary>Gives the rectangles below its own their places. What is switched off takes no room.</summary>
public abstract class Layout : Component, IMeasured
{
    private Edges _padding;
    private Pin _align;

    public Edges Padding
    {
        get => _padding;
        set => Set(ref _padding, value);
    }

    /// <summary>Where the content lies when there is room left.</summary>
    public Pin Align
    {
        get => _align;
        set => Set(ref _align, value);
    }

    public abstract float ContentWidth { get; }

    public abstract float ContentHeight(float width);

    internal abstract void ArrangeAcross(Rectangle own);

    internal abstract void ArrangeUpright(Rectangle own);

    protected Rectangle Own => (Rectangle)Transform;

    protected static Rectangle? Arranged(Transform child) =>
        child is Rectangle { IsFree: false } rectangle && child.Object.ActiveSelf ? rectangle : null;

    protected void Set<T>(ref T field, T value) where T : struct
    {
        if (!EqualityComparer<T>.Default.Equals(field, value))
        {
            field = value;
            Own.Reshape();
        }
    }
}
