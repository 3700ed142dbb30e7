/*
 * Keeps the moving pieces of visible effects in one packed array, for whoever draws them. Step
 * takes the new camera, moves the pieces there are and removes the ended ones, then lets Emit add
 * what each effect owes; Pass only ages pieces for time that was not drawn. Emit also writes to
 * the effects themselves: which bursts are done, the unpaid fraction of each stream, and the last
 * place. Add fixes a piece's random values, floor and life at birth, and Move does the rest from
 * those.
 */
using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Effects;

/// <summary>The single pieces of all effects that are seen. Only whoever draws keeps them; the game never asks for them.</summary>
public sealed partial class EffectPieces
{
    /// <summary>
    /// Once this many pieces live, Add drops new ones without a sign; nothing older is pushed out
    /// for them.
    /// </summary>
    private const int Most = 6000;

    /// <summary>Slower than this a piece lies down.</summary>
    private const float RestSpeed = 0.9f;
    /// <summary>
    /// The share of sideways speed left after a bounce, and the real seconds an endless piece takes
    /// to go once its effect stops emitting.
    /// </summary>
    private const float KeptSpeed = 0.55f, VanishTime = 0.15f;

    private readonly Chance _chance = new(1);
    private readonly Func<Vector3, float> _groundBelow;
    private readonly Func<Vector3, float>? _roofAt;
    /// <summary>
    /// Only the first _count entries are alive. Removal puts the last one into the gap, so the
    /// order of pieces means nothing.
    /// </summary>
    private readonly Piece[] _pieces = new Piece[Most];
    private CameraView _camera;
    private Vector3 _cameraSpeed;
    private int _count;

    /// <param name="groundBelow">The height of the ground, or of a solid roof, below a place.</param>
    /// <param name="roofAt">How high the highest cloth or open roof lies over or under a place, if any.</param>
    public EffectPieces(Func<Vector3, float> groundBelow, Func<Vector3, float>? roofAt = null) => (_groundBelow, _roofAt) = (groundBelow, roofAt);

    public int Count => _count;

    /// <summary>Lets pieces appear, move and end.</summary>
    public void Step(IReadOnlyList<Effect> effects, in CameraView camera, float frameTime, float realTime)
    {
        // _camera still holds the view of the previous Step here, so this must come before it is
        // replaced.
        _cameraSpeed = realTime > 0f ? (camera.Position - _camera.Position) / realTime : Vector3.Zero;
        // Faster than 60 units a second counts as a jump, not as travel: 2 units in 1/60 s would
        // be 120, and pieces round the camera would be thrown far ahead.
        if (_cameraSpeed.LengthSquared() > 60f * 60f)
        {
            _cameraSpeed = Vector3.Zero;
        }

        _camera = camera;
        // Backwards, because the piece that fills a gap comes from the end and has already moved
        // in this Step.
        for (int i = _count - 1; i >= 0; i--)
        {
            ref Piece piece = ref _pieces[i];
            Move(ref piece, piece.Line.IsReal ? realTime : frameTime, realTime);
            // A piece whose line has no life of its own goes as soon as its effect is over; one
            // with a life may live it out, unless the effect was cleared.
            if (piece.Age >= piece.Life || piece.Effect.IsOver && (piece.Line.Life.Largest <= 0f || piece.Effect.IsCleared))
            {
                piece = _pieces[--_count];
                // Lets go of the effect and line that the unused entry would otherwise keep in
                // memory.
                _pieces[_count] = default;
            }
        }

        for (int i = 0; i < effects.Count; i++)
        {
            Emit(effects[i], frameTime, realTime);
        }
    }

    /// <summary>Time that nobody drew: what burst before is over by now. Whatever streams goes on as if nothing had been.</summary>
    public void Pass(float frameTime, float realTime)
    {
        for (int i = 0; i < _count; i++)
        {
            ref Piece piece = ref _pieces[i];
            // Nothing moves or is removed here; the next Step takes away whatever has become too
            // old.
            piece.Age += piece.Line.IsStream ? 0f : piece.Line.IsReal ? realTime : frameTime;
        }
    }

    private void Emit(Effect effect, float frameTime, float realTime)
    {
        // Without this the first distance would be measured from a place where the effect never
        // was, and a line that counts metres would pour out pieces.
        if (!effect.HasMoved)
        {
            (effect.LastPlace, effect.HasMoved) = (effect.Place, true);
        }

        for (int i = 0; i < effect.Recipe.Lines.Count; i++)
        {
            EffectLine line = effect.Recipe.Lines[i];
            float age = line.IsReal ? effect.RealAge : effect.Age;
            if (line.Trail > 0f || line.Name.Length > 0 || age < line.Start || !effect.IsEmitting)
            {
                continue;
            }

            if (!line.IsStream)
            {
                if (!effect.Done[i])
                {
                    // Marked even if the array is full, so a burst gets one try for each start of
                    // the effect.
                    effect.Done[i] = true;
                    int first = _count;
                    for (int n = 0; n < line.Count; n++)
                    {
                        Add(effect, line, n, effect.Place);
                    }

                    // With a start at 0.2 s and an age of 0.5 s, the new pieces are moved on by
                    // 0.3 s at once.
                    CatchUp(first, age - line.Start);
                }

                continue;
            }

            if (line.Duration > 0f && age > line.Start + line.Duration)
            {
                continue;
            }

            // Carries fractions from frame to frame. 50 a second at 1/60 s adds 0.83: the first
            // frame gives no piece, the second reaches 1.67, gives one and keeps 0.67.
            float debt = effect.Debt[i] + effect.Rate * (line.PerSecond * (line.IsReal ? realTime : frameTime) + line.PerMetre * Vector3.Distance(effect.Place, effect.LastPlace));
            int due = Math.Min((int)debt, 200);
            for (int n = 0; n < due; n++)
            {
                // Pieces counted by metres are spread along the way travelled, four of them at
                // 1/8, 3/8, 5/8 and 7/8; others appear at the present place.
                Add(effect, line, n, Vector3.Lerp(effect.LastPlace, effect.Place, line.PerMetre > 0f ? (n + 0.5f) / due : 1f));
            }

            // Only the fraction stays. Of a debt of 350.4, 200 pieces appear and 0.4 is kept, so a
            // long frame leaves no backlog.
            effect.Debt[i] = debt - MathF.Floor(debt);
        }

        // Only after all lines, since each measures its distance from the old place.
        effect.LastPlace = effect.Place;
        for (int i = effect.Blades.Count - 1; i >= 0; i--)
        {
            (Vector3 grip, Vector3 tip, float age) = effect.Blades[i];
            effect.Blades[i] = (grip, tip, age + realTime);
        }
    }

    /// <summary>What burst while nobody drew is as old as it would be.</summary>
    private void CatchUp(int first, float late)
    {
        // Stops at the first new piece, as older ones have had their time in Step already.
        for (int i = _count - 1; i >= first; i--)
        {
            Move(ref _pieces[i], late, 0f);
            if (_pieces[i].Age >= _pieces[i].Life)
            {
                _pieces[i] = _pieces[--_count];
                _pieces[_count] = default;
            }
        }
    }

    private void Add(Effect effect, EffectLine line, int number, Vector3 place)
    {
        if (_count == Most)
        {
            return;
        }

        Axes(effect, line, out Vector3 right, out Vector3 forward);
        float scale = effect.Scale;
        Vector3 middle = place + (Vector3.UnitY * (line.Up + line.Offset.Y) + right * line.Offset.X + forward * line.Offset.Z) * scale;
        float life = line.Life.At(0f, _chance.Value);
        Vector3 from = FindSource(effect, line, number, middle, life, out Vector3 outward);
        // Asked once, at birth, and kept even if the piece drifts elsewhere. The lowest float
        // means that there is no floor, and Move tests for exactly that value.
        float floor = line.StopsAtRoofs || line.IsOnGround || line.Bounce != null || line.LandsAs != null || line.Facing == EffectFacing.Flat
            ? _groundBelow(from + Vector3.UnitY * 0.3f) : float.MinValue;
        if (line.StopsAtRoofs && _roofAt != null)
        {
            floor = MathF.Max(floor, _roofAt(from));
            if (line.Speed.Largest > 0f && from.Y < floor)
            {
                // It would begin to fall below a roof.
                return;
            }
        }

        if (line.IsOnGround || (line.StopsAtRoofs && line.Speed.Largest <= 0f))
        {
            // Replaces the height found by the source; up and offset count unscaled here.
            from.Y = floor + line.Up + line.Offset.Y;
        }

        // Steepness is added to a level direction of length 1, so 1 gives 45 degrees upward and 0
        // stays level.
        Vector3 way = line.Outward is { } steep
            ? Maths.Normalize(outward + Vector3.UnitY * steep)
            : Maths.Normalize(right * line.Way.X + Vector3.UnitY * line.Way.Y + forward * line.Way.Z);
        way = Spread(way, line.Cone);
        // Stuck pieces store their place relative to the effect, all others in the world. Whoever
        // reads Place must look at IsStuck first.
        bool isStuck = line.Sticks || line.Life.Largest <= 0f;
        _pieces[_count++] = new Piece
        {
            Effect = effect,
            Line = line,
            Place = isStuck ? from - effect.Place : from,
            Speed = way * (line.Speed.At(0f, _chance.Value) * scale),
            Way = way,
            Life = life > 0f ? life : float.PositiveInfinity,
            Luck = _chance.Value,
            SizeLuck = _chance.Value,
            TurnLuck = _chance.Value,
            Phase = _chance.Value * MathF.Tau,
            Axis = Maths.Normalize(_chance.OnSphere()),
            Floor = floor,
            IsOther = line.OtherPaint != null && _chance.Happens(0.4f),
            IsStuck = isStuck,
        };
    }

    private Vector3 FindSource(Effect effect, EffectLine line, int number, Vector3 middle, float life, out Vector3 outward)
    {
        Vector3 size = line.SourceSize * effect.Scale;
        // Pieces that stick share the circle evenly, eight of them 45 degrees apart; others get a
        // random angle.
        float turn = line.Sticks ? number * MathF.Tau / Math.Max(1, line.Count) : _chance.Value * MathF.Tau;
        outward = new Vector3(MathF.Sin(turn), 0f, MathF.Cos(turn));
        switch (line.Source)
        {
            case EffectSource.Ring:
                return middle + outward * size.X;
            case EffectSource.Disc:
                // The root spreads them evenly over the area: a quarter of all pieces falls within
                // half the radius, which is a quarter of the disc.
                return middle + outward * (size.X * MathF.Sqrt(_chance.Value));
            case EffectSource.Column:
                return middle + outward * size.X + Vector3.UnitY * (size.Y * _chance.Value);
            case EffectSource.Box:
                return middle + new Vector3(_chance.Value - 0.5f, _chance.Value - 0.5f, _chance.Value - 0.5f) * size;
            case EffectSource.Line:
                return Vector3.Lerp(effect.Place, effect.OtherPlace, _chance.Value);
            case EffectSource.Body:
                const float Low = 0.10f, High = 1.46f, Hips = 0.8f, Legs = 0.17f, Trunk = 0.27f;
                float height = _chance.Between(Low, High), beside = (height < Hips ? Legs : Trunk) * _chance.Between(0.7f, 1.2f);
                // Sideways as the camera sees it, so the pieces lie along the left and right edge
                // of the body from any view.
                Vector3 across = Vector3.Transform(Vector3.UnitX, _camera.Rotation) * (_chance.Happens(0.5f) ? beside : -beside);
                outward = Maths.Normalize(across);
                return middle + across + Vector3.UnitY * height;
            case EffectSource.Camera:
                Vector3 ahead = Maths.Normalize(Maths.Level(_camera.Forward)), side = new(ahead.Z, 0f, -ahead.X);
                // Set ahead by the way the camera covers in half a life: at 6 units a second and a
                // life of 2 s, 6 units. The box reaches from 0.2 of its depth behind that point to
                // 0.8 before it.
                Vector3 box = _camera.Position + _cameraSpeed * (life * 0.5f) + side * ((_chance.Value - 0.5f) * size.X) + ahead * ((_chance.Value - 0.2f) * size.Z);
                return box + Vector3.UnitY * line.Offset.Y + ahead * line.Offset.Z;
            default:
                return middle;
        }
    }

    private static void Axes(Effect effect, EffectLine line, out Vector3 right, out Vector3 forward)
    {
        bool isWorld = line.IsInWorldAxes || line.Facing == EffectFacing.Flat;
        forward = isWorld ? Vector3.UnitZ : Maths.Normalize(effect.Direction);
        if (forward == Vector3.Zero)
        {
            forward = Vector3.UnitZ;
        }

        right = Maths.Normalize(Vector3.Cross(Vector3.UnitY, forward));
        // A direction straight up or down has no cross product with the vertical, so a fixed side
        // stands in.
        if (right == Vector3.Zero)
        {
            right = Vector3.UnitX;
        }
    }

    /// <summary>Evenly within so many degrees of a direction.</summary>
    private Vector3 Spread(Vector3 way, float degrees)
    {
        if (degrees <= 0f || way == Vector3.Zero)
        {
            return way;
        }

        // The cosine is drawn evenly, not the angle, or pieces would crowd at the middle. For 60
        // degrees and a draw of 0.5 it is 0.75, about 41 degrees.
        float cos = 1f - _chance.Value * (1f - MathF.Cos(degrees * Maths.DegreesToRadians)), turn = _chance.Value * MathF.Tau;
        Vector3 side = Maths.Normalize(Vector3.Cross(way, MathF.Abs(way.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX)), up = Vector3.Cross(side, way);
        return way * cos + (side * MathF.Cos(turn) + up * MathF.Sin(turn)) * MathF.Sqrt(MathF.Max(0f, 1f - cos * cos));
    }

    private static void Move(ref Piece piece, float time, float realTime)
    {
        EffectLine line = piece.Line;
        piece.Age += time;
        // Stands before the return below so that landed pieces, and those in frozen game time,
        // still vanish.
        if (!piece.Effect.IsEmitting && float.IsPositiveInfinity(piece.Life))
        {
            piece.Vanished += realTime / VanishTime;
            if (piece.Vanished >= 1f)
            {
                // Makes age equal to life, which is what Step removes by.
                piece.Age = piece.Life = 1f;
            }
        }

        if (piece.HasLanded || time <= 0f)
        {
            return;
        }

        piece.Speed.Y -= line.Fall * time;
        // The exponential makes drag alone slow a piece equally over one long step or two half
        // ones.
        piece.Speed *= MathF.Exp(-line.Drag * time);
        piece.Place += piece.Speed * time;
        if (line.Swirl != 0f)
        {
            Vector3 middle = piece.IsStuck ? Vector3.Zero : piece.Effect.Place;
            piece.Place = middle + Vector3.Transform(piece.Place - middle, Maths.Turn(line.Swirl * time));
        }

        // A piece that still rises is not caught, even from below its floor.
        if (piece.Floor == float.MinValue || piece.IsStuck || piece.Place.Y > piece.Floor || piece.Speed.Y >= 0f)
        {
            return;
        }

        piece.Place.Y = piece.Floor;
        // The first that applies wins: turning into another line, then bouncing, then ending.
        if (line.LandsAs is { } next)
        {
            (piece.Line, piece.Age, piece.Life, piece.Speed) = (next, 0f, next.Life.At(0f, piece.Luck), Vector3.Zero);
            piece.HasLanded = true;
        }
        else if (line.Bounce is { } bounce)
        {
            // With a bounce of 0.5, a fall at 4 rebounds at 2 and, without drag, next at 1; the
            // third would give 0.5, below the rest speed, so the piece lies still.
            piece.HasLanded = -piece.Speed.Y * bounce < RestSpeed;
            piece.Speed = piece.HasLanded ? Vector3.Zero : new Vector3(piece.Speed.X * KeptSpeed, -piece.Speed.Y * bounce, piece.Speed.Z * KeptSpeed);
            piece.LandedAge = piece.Age;
        }
        else if (line.StopsAtRoofs)
        {
            piece.Age = piece.Life;
        }
    }

    /// <summary>
    /// A struct, so changes must go through a ref into the array; a copy would lose them.
    /// </summary>
    private struct Piece
    {
        public Effect Effect;
        public EffectLine Line;
        public Vector3 Place, Speed, Way, Axis;
        public float Age, Life, Luck, SizeLuck, TurnLuck, Phase, Floor, LandedAge, Vanished;
        public bool IsOther, IsStuck, HasLanded;
    }
}
