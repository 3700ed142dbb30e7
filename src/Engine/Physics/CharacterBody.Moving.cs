using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class CharacterBody
{
    private const int MostTurns = 5;

    /// <summary>Nobody goes farther in one step than this many times the capsule's radius without a hitch.</summary>
    private const float MostPieces = 1000f;

    /// <summary>A way that leads into something by less than this share of its length goes along it.</summary>
    private const float Lean = 1e-3f;

    /// <summary>Where a move has come to, seen from the capsule's centre at its start.</summary>
    private Vector3 _at;
    private Vector3 _origin;
    private int _firstContact;
    private long _partingFrame = -1;
    private float _partingLeft;

    private Surroundings Near => Host.Physics.Surroundings;

    /// <summary>The height of a normal on the steepest ground that it can walk.</summary>
    private float WalkableNormal => MathF.Cos(SlopeLimit * Maths.DegreesToRadians) - 1e-3f;

    /// <summary>A platform that goes farther at once has left without whoever stood on it.</summary>
    private const float FarthestCarried = 1f;

    private Collider? _ground;
    private Carrier _carrier;

    /// <summary>How something stood when it was last stood on, and where on it.</summary>
    private readonly record struct Carrier(Transform? On, int Version, Vector3 Place, Quaternion Turn, Vector3 Feet)
    {
        public static Carrier Of(Collider ground, Vector3 feet) =>
            new(ground.Transform, ground.Transform.Version, ground.Transform.Position, ground.Transform.Rotation, feet);

        /// <summary>How far it has gone since, at the feet of whoever still stands there.</summary>
        public Vector3 Way(Vector3 feet) => On is { Object.IsDestroyed: false } && On.Version != Version && feet == Feet
            ? On.Position + Vector3.Transform(feet - Place, On.Rotation * Quaternion.Conjugate(Turn)) - feet : Vector3.Zero;
    }

    private readonly record struct Touch(int Index, float Distance, Vector3 Point, Vector3 Normal)
    {
        public static readonly Touch None = new(-1, float.PositiveInfinity, default, default);

        public bool IsReal => Index >= 0;
    }

    /// <summary>Moves by a step as far as the world allows. The new place can be read at once. While time stands still nothing happens.</summary>
    public void Move(Vector3 step)
    {
        float time = Time.FrameTime;
        if (!IsOn || time <= 0f)
        {
            return;
        }

        if (!Maths.IsFinite(step))
        {
            Log.Error($"[Physics] '{Name}' was asked to move by {step}, which is no distance.");
            return;
        }

        PhysicsWorld physics = Host.Physics;
        Vector3 before = Transform.Position, start = before;
        if (!Maths.IsFinite(start))
        {
            return;
        }

        _firstContact = physics.Contacts.Count;
        bool wasGrounded = IsGrounded;
        TouchedSide = false;
        Vector3 level = Maths.Level(step);
        int pieces = (int)Math.Clamp(MathF.Ceiling(level.Length() / Radius - 1e-4f), 1f, MostPieces);
        Vector3 place = start = Carry(start);
        for (int i = 0; i < pieces; i++)
        {
            Look(place, step / pieces);
            if (i == 0)
            {
                PartFromOverlaps(Maths.Normalize(level), time);
            }

            MovePiece(level / pieces, step.Y / pieces, wasGrounded);
            place += _at;
            wasGrounded = IsGrounded;
        }

        if (place != before)
        {
            Transform.Position = place;
        }

        Velocity = (place - start) / time;
        _carrier = _isGrounded && _ground != null ? Carrier.Of(_ground, place) : default;
        TellContacts();
    }

    /// <summary>What it stands on takes it along, as far as no wall is in the way. Its own velocity knows nothing of that.</summary>
    private Vector3 Carry(Vector3 place)
    {
        Vector3 way = _isGrounded ? Maths.Level(_carrier.Way(place)) : Vector3.Zero;
        float length = way.Length();
        if (length <= Maths.SmallestLength || length > FarthestCarried)
        {
            return place;
        }

        Look(place, way);
        GoLevel(way);
        TouchedSide = false;
        return place + _at;
    }

    /// <summary>Gathers what is within reach of a piece of the way and makes the capsule's centre the origin.</summary>
    private void Look(Vector3 place, Vector3 step)
    {
        Vector3 center = place + (Transform.PointToWorld(Center) - Transform.Position);

        // Walls may turn the way to any side.
        float length = step.Length();
        float climb = MathF.Max(StepHeight, Radius) + GroundReach;
        Vector3 reach = HalfLine + new Vector3(Radius + Skin) + new Vector3(length, climb + MathF.Abs(step.Y), length);
        Host.Physics.Gather(this, new Box(center - reach, center + reach), center);
        _origin = center;
        _at = Vector3.Zero;
    }

    private void MovePiece(Vector3 level, float rise, bool wasGrounded)
    {
        if (rise > 0f)
        {
            Touch ceiling = Sweep(_at, Vector3.UnitY, rise);
            _at.Y += ceiling.IsReal ? ceiling.Distance : rise;
            if (ceiling.IsReal)
            {
                AddContact(ceiling, Vector3.UnitY);
            }
        }

        GoLevel(level);
        if (rise > 0f)
        {
            IsGrounded = false;
        }
        else
        {
            GoDown(-rise, wasGrounded ? MathF.Max(StepHeight, level.Length() * MathF.Tan(SlopeLimit * Maths.DegreesToRadians)) : 0f);
        }
    }

    private void GoLevel(Vector3 asked)
    {
        Vector3 left = asked;
        Vector3 lastWall = Vector3.Zero;
        Vector3 direction = Maths.Normalize(asked);
        for (int turn = 0; turn < MostTurns; turn++)
        {
            float length = left.Length();
            if (length <= Maths.SmallestLength)
            {
                return;
            }

            Vector3 way = left / length;
            Touch touch = Sweep(_at, way, length);
            if (!touch.IsReal)
            {
                _at += left;
                return;
            }

            _at += way * touch.Distance;
            left -= way * touch.Distance;
            if (Climb(ref touch, ref left))
            {
                continue;
            }

            AddContact(touch, direction);
            TouchedSide = true;
            Vector3 wall = Maths.Normalize(Maths.Level(touch.Normal));
            left -= wall * MathF.Min(0f, Vector3.Dot(left, wall));
            if (Vector3.Dot(left, asked) <= 0f || Vector3.Dot(left, lastWall) < -1e-6f)
            {
                return;
            }

            lastWall = wall;
        }
    }

    /// <summary>Tries to get over what stands in the way: up, on, and down onto something walkable. Where that fails, tells what really holds.</summary>
    private bool Climb(ref Touch touch, ref Vector3 left)
    {
        float feet = _at.Y - HalfLine.Y - Radius;
        bool isSlope = touch.Normal.Y >= WalkableNormal && !IsCharacter(touch);
        if (!isSlope && touch.Point.Y - feet > StepHeight + 1e-3f)
        {
            return false;
        }

        float length = left.Length();
        Vector3 way = left / length;
        float lift = MathF.Max(StepHeight, isSlope ? length * MathF.Tan(SlopeLimit * Maths.DegreesToRadians) : 0f) + 1e-3f;
        Touch above = Sweep(_at, Vector3.UnitY, lift);
        Vector3 lifted = _at + new Vector3(0f, above.IsReal ? above.Distance : lift, 0f);
        Touch ahead = Sweep(lifted, way, length);
        float gained = ahead.IsReal ? ahead.Distance : length;

        // A wall is as near from higher up. Then that is what holds, and not the slope or step before it.
        if (gained < MathF.Min(length, 0.01f) * 0.5f)
        {
            touch = ahead;
            return false;
        }

        Vector3 over = ahead.IsReal ? lifted + way * gained : lifted + left;
        float drop = lifted.Y - _at.Y;
        Touch below = FindGround(over, drop, out Touch steep);
        bool isSteep = steep.Distance < below.Distance - 1e-3f;
        if (isSteep || (below.IsReal && below.Normal.Y < WalkableNormal && below.Point.Y - feet > StepHeight + 1e-3f))
        {
            Touch refused = isSteep ? steep : below;
            touch = Vector3.Dot(way, refused.Normal) < -Lean ? refused : touch;
            return false;
        }

        over.Y -= below.IsReal ? below.Distance : drop;
        _at = over;
        left = ahead.IsReal ? left - way * gained : Vector3.Zero;
        return true;
    }

    /// <param name="fall">How far it was asked to go down.</param>
    /// <param name="follow">How far it may go farther to stay on the ground.</param>
    private void GoDown(float fall, float follow)
    {
        IsGrounded = false;
        _ground = null;
        float start = _at.Y;
        _at.Y += Skin;
        fall += Skin;
        for (int turn = 0; turn < MostTurns; turn++)
        {
            Touch ground = FindGround(_at, fall + MathF.Max(follow, GroundReach), out Touch steep);
            if (ground.IsReal && ground.Distance <= steep.Distance + GroundReach)
            {
                IsGrounded = true;
                float down = MathF.Min(ground.Distance, steep.Distance);
                _at.Y -= follow > 0f ? down : MathF.Min(down, fall);
                _ground = Near[ground.Index].Collider;
                GroundBelow = _ground.GroundOf(Near[ground.Index].Solid);
                if (ground.Distance <= fall + follow)
                {
                    AddContact(ground, -Vector3.UnitY);
                }

                return;
            }

            if (steep.Distance > fall)
            {
                _at.Y -= fall;
                return;
            }

            AddContact(steep, -Vector3.UnitY);
            TouchedSide = true;
            _at.Y -= steep.Distance;
            fall -= steep.Distance;
            follow = 0f;
            Vector3 slide = new Vector3(0f, -fall, 0f) + steep.Normal * (fall * steep.Normal.Y);
            float length = slide.Length();
            if (length <= 1e-4f)
            {
                break;
            }

            Touch end = Sweep(_at, slide / length, length);
            float share = end.IsReal ? end.Distance / length : 1f;
            _at += slide * share;
            fall *= 1f - share;
            if (fall <= 1e-4f)
            {
                return;
            }
        }

        // Held from all sides, as in a ditch: who can't fall any farther stands.
        IsGrounded = start - _at.Y < 1e-3f;
    }

    /// <summary>The nearest thing in the way. What is only grazed is no obstacle, so seams and floors are never felt.</summary>
    private Touch Sweep(Vector3 from, Vector3 direction, float length, bool onlyScenery = false)
    {
        Touch best = Touch.None;
        Probe probe = Capsule;
        Box room = RoomOf(from, direction * length);
        float limit = length;
        for (int i = 0; i < Near.Count; i++)
        {
            ref readonly Surroundings.Near near = ref Near[i];
            if (near.Bounds.Overlaps(room) && !(onlyScenery && near.Collider is CharacterBody) && Meets(probe, near.Solid, from, direction, limit, out float distance, out Vector3 point, out Vector3 normal))
            {
                limit = distance;
                best = new Touch(i, distance, point + from, normal);
            }
        }

        return best;
    }

    /// <summary>The nearest support below and the nearest thing too steep to stand on.</summary>
    private Touch FindGround(Vector3 from, float length, out Touch steep)
    {
        Touch best = Touch.None;
        steep = Touch.None;
        Probe probe = Capsule;
        Box room = RoomOf(from, new Vector3(0f, -length, 0f));
        for (int i = 0; i < Near.Count; i++)
        {
            ref readonly Surroundings.Near near = ref Near[i];
            if (!near.Bounds.Overlaps(room) || !Meets(probe, near.Solid, from, -Vector3.UnitY, length, out float distance, out Vector3 point, out Vector3 normal))
            {
                continue;
            }

            var touch = new Touch(i, distance, point + from, normal);
            bool isSupport = IsSupport(touch, from);
            if (isSupport && distance < best.Distance)
            {
                best = touch;
            }
            else if (!isSupport && distance < steep.Distance)
            {
                steep = touch;
            }
        }

        return best;
    }

    private Probe Capsule => new() { HalfLine = HalfLine, Radius = Radius };

    private Box RoomOf(Vector3 from, Vector3 way)
    {
        Vector3 reach = HalfLine + new Vector3(Radius + 1e-3f);
        return new Box(Vector3.Min(from, from + way) - reach, Vector3.Max(from, from + way) + reach);
    }

    private bool Meets(in Probe probe, in Solid solid, Vector3 from, Vector3 direction, float length, out float distance, out Vector3 point, out Vector3 normal)
    {
        float slack = Skin * 0.1f;
        if (probe.StaysOff(solid, from, direction * (length + slack), -slack))
        {
            distance = 0f;
            point = normal = default;
            return false;
        }

        Solid seen = solid.SeenFrom(from);
        float gap = probe.Gap(seen, Vector3.Zero, out point, out normal);
        distance = 0f;
        if (gap <= Probe.TouchingGap)
        {
            // Along a wall that one leans on there is always a way.
            return Vector3.Dot(direction, normal) < -Lean && (gap <= -slack || probe.Sweep(seen, direction, length + slack, -slack, 0f, out _, out _, out _));
        }

        return probe.Sweep(seen, direction, length, 0f, 0f, out distance, out point, out normal)
            && probe.Sweep(seen, direction, length + slack, -slack, distance, out _, out _, out _);
    }

    /// <summary>Whether one can stand on it: walkable ground, or the edge of a step with more ground not far below the feet.</summary>
    private bool IsSupport(Touch touch, Vector3 at)
    {
        Solid solid = Near[touch.Index].Solid;
        if (IsCharacter(touch) || touch.Normal.Y <= 0f)
        {
            return false;
        }

        if (solid.Kind == SolidKind.Capsule)
        {
            return touch.Normal.Y >= WalkableNormal;
        }

        // The side between two triangles of a steep slope may be met from any direction; only a walkable face carries.
        return solid.IsLevelAt(touch.Point, WalkableNormal)
            && (touch.Normal.Y >= WalkableNormal || HasFloorBelow(at with { Y = touch.Point.Y }, at.Y - touch.Distance - HalfLine.Y - Radius - StepHeight - Skin));
    }

    private bool IsCharacter(Touch touch) => Near[touch.Index].Collider is CharacterBody;

    private bool HasFloorBelow(Vector3 from, float lowest)
    {
        for (int i = 0; i < Near.Count; i++)
        {
            if (Near[i].Solid.SeenFrom(from).Ray(-Vector3.UnitY, from.Y - lowest, out _, out Vector3 normal) && normal.Y >= WalkableNormal)
            {
                return true;
            }
        }

        return false;
    }
}
