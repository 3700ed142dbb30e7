using System.Numerics;

namespace Corvane.Engine.Physics;

/// <content>Ground, walls and things. They are looked for once in a fixed step; within it each is the plane where it was nearest.</content>
public sealed partial class Ragdoll
{
    private const float Friction = 0.55f, Margin = 0.03f;

    /// <summary>How fast a part comes out of something in which it stuck at first, in metres a second.</summary>
    private const float PartingSpeed = 1.2f;

    /// <summary>A corner this near the plane of a face that is touched anyway belongs to the same floor.</summary>
    private const float SameFloor = 0.006f;

    /// <summary>Nothing is knocked away faster, in metres a second.</summary>
    private const float FastestKnock = 0.6f;

    private readonly Touch[] _touches = new Touch[128];

    /// <summary>What the part at hand is behind of, or -1.</summary>
    private int _barrier;
    private int _touchCount;

    private struct Touch
    {
        public int Part;

        /// <summary>From the part's centre, in its own axes.</summary>
        public Vector3 Point;
        public Vector3 Normal;

        /// <summary>How far the plane is along its normal, and how deep the part may still be in it.</summary>
        public float Height;
        public float Sunk;
        public bool IsFace;

        /// <summary>Something loose, and how hard it was pressed, in newton seconds.</summary>
        public Body? Loose;
        public float Pressed;
    }

    /// <summary>Two parts of the body near each other: where on the line of each, and the way from the second to the first.</summary>
    private struct Meeting
    {
        public int First, Second;
        public Vector3 OnFirst, OnSecond, Normal;
        public float Apart;
    }

    private readonly Meeting[] _meetings = new Meeting[RagdollBuild.Pairs.Length];
    private int _meetingCount;

    private void Look(float time)
    {
        _touchCount = 0;
        Box room = Box.Empty;
        for (int i = 0; i < _parts.Length; i++)
        {
            room = room.Grown(RoomOf(_parts[i], time));
        }

        Surroundings near = Host.Physics.Surroundings;
        Bounds = new Box(room.Min + _origin, room.Max + _origin);
        Host.Physics.Gather(this, Bounds, _origin);
        for (int i = 0; i < _parts.Length; i++)
        {
            ref readonly RagdollPart part = ref _parts[i];
            Box reach = RoomOf(part, time);
            Vector3 from = part.PointOf(part.From), to = part.PointOf(part.To);
            float margin = Margin + part.Velocity.Length() * time;
            int first = _touchCount;
            StayThisSide(i, near, reach);
            for (int pass = 0; pass < 2; pass++)
            {
                for (int at = 0; at < near.Count; at++)
                {
                    ref readonly Surroundings.Near thing = ref near[at];
                    if (at != _barrier && thing.Bounds.Overlaps(reach))
                    {
                        Look(i, part, thing, from, to, margin, first, pass == 0);
                    }
                }
            }
        }
    }

    /// <summary>
    /// A limb that is behind something, seen from the part on which it hangs, comes back to this side of it: somebody who stands
    /// at a wall may have his hands in it, and thin things could be passed within one step.
    /// </summary>
    private void StayThisSide(int index, Surroundings near, Box reach)
    {
        _barrier = -1;
        int parent = RagdollBuild.Parts[index].Parent;
        if (parent < 0)
        {
            return;
        }

        ref readonly RagdollPart part = ref _parts[index], above = ref _parts[parent];
        Vector3 way = part.Place - above.Place;
        float length = way.Length();
        var between = new Box(Vector3.Min(part.Place, above.Place), Vector3.Max(part.Place, above.Place));
        Vector3 side = default;
        for (int i = 0; i < near.Count && length > 1e-3f; i++)
        {
            ref readonly Surroundings.Near thing = ref near[i];
            if (thing.Solid.Kind != SolidKind.Capsule && thing.Bounds.Overlaps(between)
                && thing.Solid.SeenFrom(above.Place).Ray(way / length, length, out float distance, out Vector3 normal))
            {
                (_barrier, length, side) = (i, distance, normal);
            }
        }

        if (_barrier >= 0 && _touchCount + 2 <= _touches.Length)
        {
            float height = Vector3.Dot(side, above.Place + Vector3.Normalize(way) * length);
            AddBarrier(index, part, part.From, side, height);
            AddBarrier(index, part, part.To, side, height);
        }
    }

    private void AddBarrier(int index, in RagdollPart part, Vector3 local, Vector3 side, float height) =>
        _touches[_touchCount++] = new Touch
        {
            Part = index, Point = local, Normal = side, Height = height, Sunk = MathF.Max(0f, height + part.Radius - Vector3.Dot(side, part.PointOf(local))), IsFace = true,
        };

    /// <summary>Loose things are knocked about.</summary>
    private void PushLooseThings(float step)
    {
        for (int i = 0; i < _touchCount; i++)
        {
            ref readonly Touch touch = ref _touches[i];
            if (touch is { Loose: { } body, Pressed: > 0f })
            {
                body.Push(touch.Normal * -MathF.Min(touch.Pressed / step, body.Mass * FastestKnock));
            }
        }
    }

    private void LookAtSelf(float time)
    {
        _meetingCount = 0;
        foreach ((int a, int b) in RagdollBuild.Pairs)
        {
            ref readonly RagdollPart first = ref _parts[a], second = ref _parts[b];
            float apart = first.Radius + second.Radius;
            float gap = Lines.Nearest(first.PointOf(first.From), first.PointOf(first.To), second.PointOf(second.From), second.PointOf(second.To), out Vector3 onFirst, out Vector3 onSecond);
            if (gap < 1e-4f || gap > apart + Margin + (first.Velocity - second.Velocity).Length() * time)
            {
                continue;
            }

            // Parts that overlap already, as in a guard, only come no nearer.
            _meetings[_meetingCount++] = new Meeting
            {
                First = a, Second = b, Normal = (onFirst - onSecond) / gap, Apart = MathF.Min(apart, gap),
                OnFirst = Vector3.Transform(onFirst - first.Place, Quaternion.Conjugate(first.Turn)),
                OnSecond = Vector3.Transform(onSecond - second.Place, Quaternion.Conjugate(second.Turn)),
            };
        }
    }

    private void HoldApart()
    {
        for (int i = 0; i < _meetingCount; i++)
        {
            ref readonly Meeting meeting = ref _meetings[i];
            ref RagdollPart first = ref _parts[meeting.First], second = ref _parts[meeting.Second];
            Vector3 arm = Vector3.Transform(meeting.OnFirst, first.Turn), other = Vector3.Transform(meeting.OnSecond, second.Turn);
            float depth = meeting.Apart - Vector3.Dot(meeting.Normal, first.Place + arm - second.Place - other);
            if (depth > 0f)
            {
                Vector3 impulse = meeting.Normal * (depth / (first.Yield(arm, meeting.Normal) + second.Yield(other, meeting.Normal)));
                first.Shift(impulse, arm);
                second.Shift(-impulse, other);
            }
        }
    }

    /// <summary>As something that another falling body meets.</summary>
    internal void AddTo(Surroundings near, Vector3 origin)
    {
        Vector3 away = _origin - origin;
        for (int i = 0; i < _parts.Length && !IsFlinching; i++)
        {
            ref readonly RagdollPart part = ref _parts[i];
            near.Add(Solid.Capsule(part.PointOf(part.From) + away, part.PointOf(part.To) + away, part.Radius, default), null);
        }
    }

    private static Box RoomOf(in RagdollPart part, float time)
    {
        Vector3 from = part.PointOf(part.From), to = part.PointOf(part.To);
        return new Box(Vector3.Min(from, to), Vector3.Max(from, to)).Grown(part.Radius + Margin + part.Velocity.Length() * time);
    }

    /// <summary>Both ends of a part touch by themselves, so that it lies still, and its middle where something pointed meets it.</summary>
    private void Look(int index, in RagdollPart part, in Surroundings.Near thing, Vector3 from, Vector3 to, float margin, int first, bool faces)
    {
        ref readonly Solid solid = ref thing.Solid;
        float reach = part.Radius + margin;
        float nearest = solid.Gap(from, to, out Vector3 point, out Vector3 normal);
        if (nearest > reach)
        {
            return;
        }

        float atFrom = solid.Gap(from, from, out Vector3 fromPoint, out Vector3 fromNormal);
        float atTo = solid.Gap(to, to, out Vector3 toPoint, out Vector3 toNormal);
        Add(index, part, thing, part.From, fromPoint, fromNormal, atFrom, reach, first, faces);
        Add(index, part, thing, part.To, toPoint, toNormal, atTo, reach, first, faces);
        if (nearest < MathF.Min(atFrom, atTo) - 0.01f)
        {
            Vector3 along = to - from;
            float share = Maths.Clamp01(Vector3.Dot(point - from, along) / MathF.Max(along.LengthSquared(), 1e-8f));
            Add(index, part, thing, Vector3.Lerp(part.From, part.To, share), point, normal, nearest, reach, first, faces);
        }
    }

    private void Add(int index, in RagdollPart part, in Surroundings.Near thing, Vector3 local, Vector3 point, Vector3 normal, float gap, float reach, int first, bool faces)
    {
        bool isFace = thing.Solid.Kind != SolidKind.Triangle || MathF.Abs(Vector3.Dot(normal, thing.Solid.Face)) > 0.999f;
        if (gap > reach || isFace != faces || _touchCount == _touches.Length || normal == Vector3.Zero)
        {
            return;
        }

        for (int i = first; i < _touchCount && !isFace; i++)
        {
            if (_touches[i].IsFace && MathF.Abs(Vector3.Dot(_touches[i].Normal, point) - _touches[i].Height) < SameFloor)
            {
                return;
            }
        }

        _touches[_touchCount++] = new Touch
        {
            Part = index, Point = local, Normal = normal, Height = Vector3.Dot(normal, point), Sunk = MathF.Max(0f, part.Radius - gap), IsFace = isFace,
            Loose = thing.Collider?.Body is { IsKinematic: false } body ? body : null,
        };
    }

    private void HoldTouches(float step)
    {
        for (int i = 0; i < _touchCount; i++)
        {
            ref Touch touch = ref _touches[i];
            touch.Sunk = MathF.Max(0f, touch.Sunk - PartingSpeed * step);
            ref RagdollPart part = ref _parts[touch.Part];
            Vector3 arm = Vector3.Transform(touch.Point, part.Turn) - touch.Normal * part.Radius;
            float depth = touch.Height - touch.Sunk - Vector3.Dot(touch.Normal, part.Place + arm);
            if (depth <= 0f)
            {
                continue;
            }

            float impulse = depth / part.Yield(arm, touch.Normal);
            part.Shift(touch.Normal * impulse, arm);
            touch.Pressed += impulse;

            // What lies on something doesn't slide until it is pushed harder than it is pressed down.
            Vector3 armBefore = Vector3.Transform(touch.Point, part.TurnBefore) - touch.Normal * part.Radius;
            Vector3 slid = part.Place + arm - part.PlaceBefore - armBefore;
            slid -= touch.Normal * Vector3.Dot(slid, touch.Normal);
            float way = slid.Length();
            if (way > 1e-7f)
            {
                Vector3 along = slid / way;
                part.Shift(along * -MathF.Min(way / part.Yield(arm, along), impulse * Friction), arm);
            }
        }
    }
}
