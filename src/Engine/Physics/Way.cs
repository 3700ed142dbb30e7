using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Corvane.Engine.Physics;

/// <summary>The room that something takes up on its way, as a quick first question to boxes.</summary>
internal struct Way
{
    private readonly Vector128<float> _start;
    private readonly Vector128<float> _inverse;
    private readonly Vector128<float> _reach;

    /// <summary>All bits of those axes along which it doesn't move: there it is between a box's sides all the time, or never.</summary>
    private readonly Vector128<float> _still;

    public Way(Vector3 start, Vector3 direction, float length, Vector3 reach)
    {
        _start = start.AsVector128();
        _reach = reach.AsVector128();
        Direction = direction;
        Length = length;
        _still = Vector128.Equals(direction.AsVector128(), Vector128<float>.Zero);
        _inverse = Vector128.AndNot((Vector3.One / direction).AsVector128(), _still);
    }

    public Way(Box room) : this(room.Center, Vector3.Zero, 0f, room.Size * 0.5f)
    {
    }

    public Vector3 Direction { get; }

    public float Length { get; set; }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly bool Meets(in Box box)
    {
        // Both are read in one go each: the first four of the box's six numbers, and its last four.
        ref float first4 = ref Unsafe.As<Box, float>(ref Unsafe.AsRef(in box));
        Vector128<float> places = Vector128.Create(-1, -1, -1, 0).AsSingle();
        Vector128<float> min = (Vector128.LoadUnsafe(ref first4) & places) - _reach - _start;
        Vector128<float> max = (Vector128.Shuffle(Vector128.LoadUnsafe(ref first4, 2), Vector128.Create(1, 2, 3, 0)) & places) + _reach - _start;
        Vector128<float> outside = Vector128.GreaterThan(min, Vector128<float>.Zero) | Vector128.LessThan(max, Vector128<float>.Zero);
        if (Length <= 0f)
        {
            return Vector128.EqualsAll(outside.AsInt32(), Vector128<int>.Zero);
        }

        // It is inside when it has come in on every axis and hasn't left on any; the fourth place holds its own two ends.
        Vector128<float> first = min * _inverse, second = max * _inverse;
        Vector128<float> enter = Vector128.MinNative(first, second);
        Vector128<float> leave = Vector128.ConditionalSelect(_still, Vector128.Create(Length), Vector128.MaxNative(first, second)).WithElement(3, Length);
        Vector128<float> between = Vector128.LessThanOrEqual(enter, leave)
            & Vector128.LessThanOrEqual(enter, Vector128.Shuffle(leave, Vector128.Create(1, 2, 3, 0)))
            & Vector128.LessThanOrEqual(enter, Vector128.Shuffle(leave, Vector128.Create(2, 3, 0, 1)))
            & Vector128.LessThanOrEqual(enter, Vector128.Shuffle(leave, Vector128.Create(3, 0, 1, 2)));
        return Vector128.EqualsAll(Vector128.AndNot(between.AsInt32(), (outside & _still).AsInt32()), Vector128<int>.AllBitsSet);
    }
}
