using System.Numerics;


namespace Corvane.Engine.Interface;

/// <summary>On or off.</summary>
public sealed class Toggle : Control, IPointerClick
{
    private bool _isOn;

    public Toggle()
    {
        Changed = new ValueListeners<bool>(this);
        Sounded = new Listeners(this);
    }

    /// <summary>Told only when it really changed.</summary>
    public ValueListeners<bool> Changed { get; }

    public Listeners Sounded { get; }

    /// <summary>Whether a click can't switch it off: one of several choices.</summary>
    public bool StaysOn { get; set; }

    public new bool IsOn
    {
        get => _isOn;
        set
        {
            if (_isOn != value)
            {
                _isOn = value;
                ChangedAt = Time.UnscaledNow;
                Changed.Tell(value);
            }
        }
    }

    public override bool IsIdle => StaysOn && _isOn;

    /// <summary>When it last changed, for the look.</summary>
    public double ChangedAt { get; private set; } = double.NegativeInfinity;

    /// <summary>Changes it without telling anybody.</summary>
    public void SetSilently(bool isOn) => _isOn = isOn;

    public void OnPointerClick(PointerEvent pointer)
    {
        if (IsUsable && !(StaysOn && _isOn))
        {
            Sounded.Tell();
            IsOn = !_isOn;
        }
    }

    protected internal override bool TakeDirection(Vector2 direction)
    {
        // A switch lies in a list: left and right set it, as they move a slider.
        if (direction.X == 0f || StaysOn || !IsUsable)
        {
            return false;
        }

        IsOn = direction.X > 0f;
        return true;
    }
}
