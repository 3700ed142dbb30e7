using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>The room that something takes up on its way, as a quick first question to boxes.</summary>
internal struct Way
{
    private readonly Vector3 _start;
    private readonly Vector3 _inverse;
    private readonly Vector3 _reach;

    public Way(Vector3 start, Vector3 direction, float length, Vector3 reach)
    {
        _start = start;
        _reach = reach;
        Direction = direction;
        Length = length;
        _inverse = Vector3.One / direction;
    }

    public Way(Box room) : this(room.Center, Vector3.Zero, 0f, room.Size * 0.5f)
    {
    }

    public Vector3 Direction { get; }

    public float Length { get; set; }

    public readonly bool Meets(Box box)
    {
        Vector3 min = box.Min - _reach - _start;
        Vector3 max = box.Max + _reach - _start;
        if (Length <= 0f)
        {
            return min.X <= 0f && min.Y <= 0f && min.Z <= 0f && max.X >= 0f && max.Y >= 0f && max.Z >= 0f;
        }

        float enter = 0f;
        float leave = Length;
        return Clip(Direction.X, _inverse.X, min.X, max.X, ref enter, ref leave)
            && Clip(Direction.Y, _inverse.Y, min.Y, max.Y, ref enter, ref leave)
            && Clip(Direction.Z, _inverse.Z, min.Z, max.Z, ref enter, ref leave);
    }

    private static bool Clip(float direction, float inverse, float min, float max, ref float enter, ref float leave)
    {
        if (direction == 0f)
        {
            return min <= 0f && max >= 0f;
        }

        float first = min * inverse;
        float second = max * inverse;
        enter = MathF.Max(enter, MathF.Min(first, second));
        leave = MathF.Min(leave, MathF.Max(first, second));
        return enter <= leave;
    }
}
