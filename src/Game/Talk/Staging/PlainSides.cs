using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Game.Talk.Staging;

/// <summary>The plain surfaces in a picture: which looks end at the same one, and at how many of them the largest is seen.</summary>
/// <param name="room">For as many as there are looks.</param>
internal ref struct PlainSides(Span<(Vector3 Normal, float Away, int Count)> room)
{
    /// <summary>The cosine from which on two face the same way, and how far one may lie behind the other.</summary>
    private const float SameWay = 0.98f, SamePlane = 0.12f;

    private readonly Span<(Vector3 Normal, float Away, int Count)> _sides = room;
    private int _count;

    public int Largest { get; private set; }

    public void Add(in Hit hit)
    {
        float away = Vector3.Dot(hit.Point, hit.Normal);
        int same = 0;
        while (same < _count && (Vector3.Dot(_sides[same].Normal, hit.Normal) < SameWay || MathF.Abs(_sides[same].Away - away) > SamePlane))
        {
            same++;
        }

        _sides[same] = (hit.Normal, away, same < _count ? _sides[same].Count + 1 : 1);
        _count = Math.Max(_count, same + 1);
        Largest = Math.Max(Largest, _sides[same].Count);
    }
}
