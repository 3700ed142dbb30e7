using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <content>For whoever rides or runs among them.</content>
public sealed partial class FigurantPool
{
    private const float SameFloor = 2f, StepsAside = 2.4f;

    /// <summary>How far it is to the first one on a way of this half width, at most to its end.</summary>
    public float RoomAhead(Vector3 from, Vector3 way, float half, float far)
    {
        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            Vector3 to = figurant.Person.Transform.Position - from;
            float ahead = Vector3.Dot(to, way);
            if (ahead > 0f && ahead < far && MathF.Abs(to.Y) < SameFloor && Maths.Level(to - way * ahead).Length() < half)
            {
                far = ahead;
            }
        }

        return far;
    }

    /// <summary>Whoever walks before or beside a vehicle, or waits there to get past it, gets out of its way, to the nearer side.</summary>
    /// <param name="from">The middle of its front.</param>
    /// <param name="way">Where it drives.</param>
    /// <param name="half">Half the width that it needs.</param>
    /// <param name="length">How far it reaches back from there.</param>
    /// <param name="far">How far ahead it is heard.</param>
    /// <param name="pace">How fast people step aside.</param>
    /// <param name="crossing">From so far ahead on somebody with a wall beside him goes to the other side.</param>
    public void StepOutOf(Vector3 from, Vector3 way, float half, float length, float far, float pace = StepsAside, float crossing = float.PositiveInfinity)
    {
        var right = new Vector3(way.Z, 0f, -way.X);
        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            Transform person = figurant.Person.Transform;
            Vector3 to = person.Position - from;
            float ahead = Vector3.Dot(to, way), aside = Vector3.Dot(to, right);
            if (figurant.Person.CanStepAside && ahead > -length && ahead < far && MathF.Abs(aside) < half && MathF.Abs(to.Y) < SameFloor)
            {
                float side = aside < 0f ? -1f : 1f;
                side = ahead > crossing && !Host.Navigation.IsStraight(person.Position, person.Position + right * (side * half - aside), out _) ? -side : side;
                figurant.Person.StepAside(right * (side * pace));
            }
        }
    }

    /// <summary>To which side of whom he would walk into somebody gets past, or nothing where nobody is.</summary>
    public Vector3 SideOf(Vector3 place, Vector3 way, float room)
    {
        var right = new Vector3(way.Z, 0f, -way.X);
        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            Vector3 to = figurant.Person.Transform.Position - place;
            if (MathF.Abs(to.Y) < SameFloor && Maths.Level(to).Length() < room && Vector3.Dot(to, way) > -room * 0.5f)
            {
                return Vector3.Dot(to, right) > 0f ? -right : right;
            }
        }

        return Vector3.Zero;
    }

    /// <summary>The same step, turned aside where it would lead into somebody: past him on the nearer side, however squarely he stands there.</summary>
    public Vector3 KeepFrom(Vector3 place, Vector3 step, float room)
    {
        const float LeastKept = 0.6f;
        float length = step.Length();
        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            Vector3 away = place - figurant.Person.Transform.Position;
            if (MathF.Abs(away.Y) < SameFloor && Maths.Level(away) is var level && (level + step).Length() < room)
            {
                Vector3 out1 = Maths.Normalize(level), past = new(out1.Z, 0f, -out1.X);
                step -= out1 * MathF.Min(0f, Vector3.Dot(step, out1));
                float passes = Vector3.Dot(step, past), least = LeastKept * length;
                step += MathF.Abs(passes) < least && level.Length() > 0.01f ? past * ((passes < 0f ? -least : least) - passes) : Vector3.Zero;
            }
        }

        return step;
    }
}
