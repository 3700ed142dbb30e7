namespace Corvane.Engine.Interface;

/// <summary>One after another along a line.</summary>
public abstract class LineLayout : Layout
{
    private float _spacing;
    private bool _stretches;

    public float Spacing
    {
        get => _spacing;
        set => Set(ref _spacing, value);
    }

    /// <summary>Whether everything is made as wide (in a column) or as high (in a row) as the room.</summary>
    public bool Stretches
    {
        get => _stretches;
        set => Set(ref _stretches, value);
    }

    /// <summary>The room that the content takes along the line.</summary>
    private protected float Along(bool isAcross)
    {
        float sum = 0f;
        int count = 0;
        foreach (Transform child in Own.ChildList)
        {
            if (Arranged(child) is { } rectangle)
            {
                sum += isAcross ? rectangle.WishedWidth : rectangle.WishedHeight;
                count++;
            }
        }

        return sum + _spacing * Math.Max(0, count - 1);
    }

    private protected float Widest(bool isAcross)
    {
        float most = 0f;
        foreach (Transform child in Own.ChildList)
        {
            if (Arranged(child) is { } rectangle)
            {
                most = MathF.Max(most, isAcross ? rectangle.WishedWidth : rectangle.WishedHeight);
            }
        }

        return most;
    }

    /// <summary>Lays the content along the line; the rest goes to those that grow, else it decides where the line begins.</summary>
    private protected void LayAlong(bool isAcross, float from, float room, float share)
    {
        float wanted = Along(isAcross);
        float growing = 0f;
        foreach (Transform child in Own.ChildList)
        {
            growing += Arranged(child)?.Grow ?? 0f;
        }

        float rest = room - wanted;
        float at = from + (growing > 0f ? 0f : rest * share);
        foreach (Transform child in Own.ChildList)
        {
            if (Arranged(child) is not { } rectangle)
            {
                continue;
            }

            float size = isAcross ? rectangle.WishedWidth : rectangle.WishedHeight;
            if (growing > 0f)
            {
                size = MathF.Max(0f, size + rest * rectangle.Grow / growing);
            }

            if (isAcross)
            {
                rectangle.ArrangeAcross(at, size);
            }
            else
            {
                // A column runs downwards.
                rectangle.ArrangeUpright(Own.Height - at - size, size);
            }

            at += size + _spacing;
        }
    }

    /// <summary>Places each part of the content for itself, across the line.</summary>
    private protected void LayBeside(bool isAcross, float from, float room, float share)
    {
        foreach (Transform child in Own.ChildList)
        {
            if (Arranged(child) is not { } rectangle)
            {
                continue;
            }

            float size = _stretches ? room : isAcross ? rectangle.WishedWidth : rectangle.WishedHeight;
            float at = from + (room - size) * share;
            if (isAcross)
            {
                rectangle.ArrangeAcross(at, size);
            }
            else
            {
                rectangle.ArrangeUpright(at, size);
            }
        }
    }
}
