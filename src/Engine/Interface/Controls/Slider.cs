using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>A value between two ends.</summary>
public sealed class Slider : Control, IPointerDrag
{
    private float _value;
    private float _least;
    private float _most = 1f;

    public Slider() => Changed = new ValueListeners<float>(this);

    public override bool IsIdle => true;

    /// <summary>Told only when the value really changed.</summary>
    public ValueListeners<float> Changed { get; }

    public float Least
    {
        get => _least;
        set
        {
            _least = value;
            Value = _value;
        }
    }

    public float Most
    {
        get => _most;
        set
        {
            _most = value;
            Value = _value;
        }
    }

    public bool IsWhole { get; set; }

    /// <summary>The value, always within its ends.</summary>
    public float Value
    {
        get => _value;
        set
        {
            float before = _value;
            SetSilently(value);
            if (_value != before)
            {
                Changed.Tell(_value);
            }
        }
    }

    /// <summary>Where the value lies between the ends, 0 to 1.</summary>
    public float Share
    {
        get => Maths.InverseLerp(_least, _most, _value);
        set => Value = _least + (_most - _least) * Maths.Clamp01(value);
    }

    /// <summary>How far its track lies inside the rectangle, on the right and, where nothing else is said, on the left.</summary>
    public float Inset { get; set; } = 25f;

    /// <summary>The room for a text before the track; 0 for none.</summary>
    public float TextRoom { get; set; }

    /// <summary>The track, in the slider's own space.</summary>
    public Area Track
    {
        get
        {
            Area area = Rectangle.Area;
            float left = TextRoom > 0f ? TextRoom : Inset;
            return new Area(area.Left + left, area.Center.Y - 7f, MathF.Max(1f, area.Width - left - Inset), 14f);
        }
    }

    public void SetSilently(float value)
    {
        value = float.IsFinite(value) ? value : _least;
        value = IsWhole ? MathF.Round(value) : value;
        _value = Math.Clamp(value, Math.Min(_least, _most), Math.Max(_least, _most));
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        if (!pointer.IsFromKey)
        {
            Follow(pointer);
        }
    }

    public void OnPointerDrag(PointerEvent pointer) => Follow(pointer);

    protected internal override bool TakeDirection(Vector2 direction)
    {
        if (direction.X == 0f || !IsUsable)
        {
            return false;
        }

        float step = IsWhole ? MathF.Max(1f, MathF.Round((_most - _least) / 10f)) : (_most - _least) / 10f;
        Value = _value + step * MathF.Sign(direction.X);
        return true;
    }

    private void Follow(PointerEvent pointer)
    {
        if (IsUsable)
        {
            Area track = Track;
            Share = (Rectangle.FromScreen(pointer.Point).X - track.Left) / track.Width;
        }
    }
}
