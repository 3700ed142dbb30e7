/*
 * Turns the living pieces of effects, weapon trails and ribbons into one list of quads for the
 * camera's present view. Build empties the list, stores the light and draws the pieces; AddTrails
 * and AddRibbons add to the same list, so they come after it. Each returns the list so far, and
 * since the array may be replaced as it grows, the span of the last call is the one to use. A
 * piece goes through Draw, which finds its size, strength and place and hands it on as a box, a
 * streamer, a ring of wedges or a single quad. Next gives out the places in the array.
 */
using System.Numerics;

namespace Corvane.Engine.Effects;

public sealed partial class EffectPieces
{
    /// <summary>
    /// Both are half sizes. A hollow picture above the first is drawn in wedges, and above the
    /// second in 24 of them instead of 10.
    /// </summary>
    private const float WedgeSize = 0.25f, ManyWedges = 0.8f;

    private readonly List<(float Distance, Effect Effect)> _order = [];
    /// <summary>
    /// Next doubles it when it is full, and Build keeps the larger array for later pictures.
    /// </summary>
    private EffectQuad[] _quads = new EffectQuad[2048];
    private int _quadCount;
    private Vector3 _lit, _toSun;
    private float _dark;

    /// <summary>Makes what is drawn out of all pieces: far effects first, and inside one in the order of its lines.</summary>
    /// <param name="dark">0 by day, 1 at night: how much of added light shows.</param>
    /// <param name="lit">What the place's light does to stored colours.</param>
    public ReadOnlySpan<EffectQuad> Build(float dark, Vector3 lit, Vector3 toSun)
    {
        (_quadCount, _dark, _lit, _toSun) = (0, dark, lit, toSun);
        _order.Clear();
        for (int i = 0; i < _count; i++)
        {
            Effect effect = _pieces[i].Effect;
            // Many pieces share one effect. The mark shows that it is in the list already, without
            // a search through the list.
            if (effect.OrderMark != this && !effect.IsHidden)
            {
                effect.OrderMark = this;
                // The square of the distance sorts just as well and saves the root.
                _order.Add((Vector3.DistanceSquared(effect.Place, _camera.Position), effect));
            }
        }

        // Far ones go first so that nearer ones are drawn over them. Effects at equal distance may
        // come in either order.
        _order.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        // The marks must go again, or the next Build would take these effects for listed and leave
        // them out.
        for (int i = 0; i < _order.Count; i++)
        {
            _order[i].Effect.OrderMark = null;
        }

        foreach ((float _, Effect effect) in _order)
        {
            foreach (EffectLine line in effect.Recipe.Lines)
            {
                // The larger outlines of a whole line go first and its pieces on top, so that
                // pieces which overlap share one outline instead of each showing its own.
                if (line.Join != null)
                {
                    DrawLine(effect, line, true);
                }

                DrawLine(effect, line, false);
            }
        }

        return _quads.AsSpan(0, _quadCount);
    }

    /// <summary>Adds the trails of weapons, which have no pieces.</summary>
    public ReadOnlySpan<EffectQuad> AddTrails(IReadOnlyList<Effect> effects)
    {
        for (int i = 0; i < effects.Count; i++)
        {
            foreach (EffectLine line in effects[i].Recipe.Lines)
            {
                if (line.Trail > 0f)
                {
                    DrawTrail(effects[i], line);
                }
            }
        }

        return _quads.AsSpan(0, _quadCount);
    }

    /// <summary>Adds lines on the ground and what moving things leave behind.</summary>
    public ReadOnlySpan<EffectQuad> AddRibbons(IReadOnlyList<Ribbon> ribbons)
    {
        const float Nearer = 0.05f;
        for (int i = 0; i < ribbons.Count; i++)
        {
            Ribbon ribbon = ribbons[i];
            uint paint = ribbon.Color.Packed;
            Vector3 lastSide = Vector3.Zero;
            for (int point = 1; point < ribbon.Count; point++)
            {
                (Vector3 from, float fromHalf, float fromStrength) = ribbon.At(point - 1);
                (Vector3 to, float toHalf, float _) = ribbon.At(point);
                // Across the section: level with the ground for a flat ribbon, otherwise turned to
                // the eye.
                Vector3 side = Maths.Normalize(Vector3.Cross(to - from, ribbon.IsFlat ? Vector3.UnitY : _camera.Position - from));
                // The first section has none before it and starts with its own side.
                lastSide = lastSide == Vector3.Zero ? side : lastSide;
                // The corners keep the picture place 0, 0, since nothing sets it here.
                ref EffectQuad quad = ref Next(default);
                quad.Form = new Vector4(0f, 0f, 0f, Nearer);
                quad.Light = new Vector3(0f, 0f, ribbon.Color.A * fromStrength);
                (quad.Paint, quad.Core, quad.Rim) = (paint, paint, paint);
                (quad.A, quad.B, quad.C, quad.D) = (from - lastSide * fromHalf, from + lastSide * fromHalf, to + side * toHalf, to - side * toHalf);
                // The next section starts with the side this one ends with, so the two share an
                // edge and no gap opens in a bend.
                lastSide = side;
            }
        }

        return _quads.AsSpan(0, _quadCount);
    }

    /// <summary>
    /// Goes through all pieces for each line, so the work grows with pieces times lines. Pieces of
    /// one line keep their order in the array.
    /// </summary>
    private void DrawLine(Effect effect, EffectLine line, bool isOutline)
    {
        for (int i = 0; i < _count; i++)
        {
            if (_pieces[i].Effect == effect && _pieces[i].Line == line)
            {
                Draw(ref _pieces[i], isOutline);
            }
        }
    }

    /// <summary>
    /// Nothing is stored in the piece: the same piece can be drawn twice, as outline and as itself,
    /// with the same result.
    /// </summary>
    private void Draw(ref Piece piece, bool isOutline)
    {
        EffectLine line = piece.Line;
        // A piece without an end has no share of life to go by, so its courses run over the first
        // second and then hold: age 0.25 gives 0.25, age 3 gives 1.
        float life = float.IsPositiveInfinity(piece.Life) ? Maths.Clamp01(piece.Age) : Maths.Clamp01(piece.Age / piece.Life);
        float scale = piece.Effect.Scale * (1f - Maths.Clamp01(piece.Vanished));
        // The pulse is divided by the largest size, so its first number is a length and not a
        // share: with a largest size of 0.5, a pulse of 0.1 swings by a fifth. The lower bound of
        // 0.05 keeps tiny sizes from swinging wildly and zero from dividing.
        float size = line.Size.At(life, piece.SizeLuck) * line.Variety.At(0f, piece.Luck) * scale * (1f + line.Pulse.X / MathF.Max(0.05f, line.Size.Largest) * MathF.Sin(piece.Age * line.Pulse.Y * MathF.Tau));
        float strength = line.Fade.At(life, piece.Luck);
        if (line.Blink > 0f)
        {
            // Runs from 0 to 1.15 times the strength and is dark while the sine is below about
            // -0.44. The phase keeps pieces from blinking in step.
            strength *= MathF.Max(0f, 0.35f + 0.8f * MathF.Sin(piece.Age * line.Blink * MathF.Tau + piece.Phase));
        }

        // A stuck piece stores its place relative to the effect and so moves with it; the others
        // store a place in the world.
        Vector3 place = piece.IsStuck ? piece.Effect.Place + piece.Place : piece.Place;
        if (line.Source != EffectSource.Camera && !piece.IsStuck)
        {
            // Steam right before the lens would be a few hard strips over the whole picture.
            const float GoneWithin = 0.9f, WholeFrom = 2.4f;
            // Nothing at 0.9 from the eye, half at 1.65, whole from 2.4 on.
            strength *= Maths.Clamp01((Vector3.Distance(place, _camera.Position) - GoneWithin) / (WholeFrom - GoneWithin));
        }
        else if (line.Source == EffectSource.Camera)
        {
            // A drop that falls past the lens would be a pole of glass.
            const float AsThinAs = 1.8f;
            // Thinner instead of fainter: at 0.9 from the lens it has half its size.
            size *= Maths.Clamp01(Maths.Level(place - _camera.Position).Length() / AsThinAs);
        }

        // Leaves before a quad is taken for something nobody would see.
        if (size <= 0.0005f || strength <= 0.004f)
        {
            return;
        }

        if (line.Sway.X > 0f)
        {
            float swing = MathF.Sin(piece.Age * line.Sway.Y * MathF.Tau + piece.Phase) * line.Sway.X;
            // The phase also picks the level direction of the swing, so pieces sway different
            // ways. The stored place stays as it was.
            place += new Vector3(MathF.Cos(piece.Phase), 0f, MathF.Sin(piece.Phase)) * swing;
        }

        EffectQuad quad = Painted(piece, life, strength, isOutline);
        // Once it has landed, the turning goes by the landed age. The result is in degrees.
        float spin = (piece.HasLanded ? piece.LandedAge : piece.Age) * line.Spin.At(0f, piece.TurnLuck);
        // Boxes leave before the outline's width and the stretch in length are applied, so neither
        // changes them.
        if (line.Facing == EffectFacing.Solid)
        {
            DrawBox(quad, line, piece, place, size, spin);
            return;
        }

        if (isOutline)
        {
            // Added before the length is worked out, so the outline grows in both directions.
            size += line.JoinWidth;
        }

        float half = size * line.Long.At(life, piece.Luck);
        if (line.Streamer.X > 0f)
        {
            DrawStreamer(quad, line, piece, place, size);
            return;
        }

        FindAxes(piece, place, line.Turn.At(0f, piece.TurnLuck) + spin, out Vector3 right, out Vector3 up);
        if (line.Hollow > 0f && size > WedgeSize)
        {
            DrawWedges(quad, place, right * size, up * half, line.Hollow, size > ManyWedges ? 24 : 10, line.Facing == EffectFacing.Flat);
            return;
        }

        Add(quad, place, right * size, up * half);
    }

    /// <summary>
    /// Gives the directions of the picture's width and height, without its size. Cases that leave
    /// by 'break' are turned in their own plane at the end; those that return have turned already
    /// or must not turn.
    /// </summary>
    private void FindAxes(in Piece piece, Vector3 place, float turn, out Vector3 right, out Vector3 up)
    {
        EffectLine line = piece.Line;
        Vector3 toEye = Maths.Normalize(_camera.Position - place);
        Vector3 eyeRight = Vector3.Transform(Vector3.UnitX, _camera.Rotation), eyeUp = Vector3.Transform(Vector3.UnitY, _camera.Rotation);
        switch (line.Facing)
        {
            case EffectFacing.Along:
                // Below a speed of 0.1 the direction of flight says little or nothing, so the way
                // it was sent takes over.
                up = Maths.Normalize(piece.Speed.LengthSquared() > 0.01f ? piece.Speed : piece.Way);
                right = Maths.Normalize(Vector3.Cross(up, toEye));
                return;
            case EffectFacing.Side:
                // Takes away the part that points to the eye; the rest lies across the view. If
                // the blow comes straight at the eye nothing is left, and the eye's own upward
                // direction serves.
                Vector3 blow = piece.Effect.Direction - toEye * Vector3.Dot(piece.Effect.Direction, toEye);
                up = Maths.Normalize(blow);
                up = up == Vector3.Zero ? eyeUp : up;
                right = Maths.Normalize(Vector3.Cross(up, toEye));
                break;
            case EffectFacing.Upright:
                up = Vector3.UnitY;
                right = Maths.Normalize(Vector3.Cross(up, toEye));
                break;
            case EffectFacing.Wall:
                Axes(piece.Effect, line, out right, out _);
                up = Vector3.UnitY;

                // What stands left of the middle is the mirror picture of the right.
                float side = line.Offset.X < 0f ? -1f : 1f;
                // To the left of the middle both the width and the angle change sign, which makes
                // the mirror picture.
                right = Vector3.Transform(right * side, Maths.Turn(side * line.WallTurn));
                return;
            case EffectFacing.Flat:
                (right, up) = (Vector3.UnitX, Vector3.UnitZ);
                break;
            case EffectFacing.Tumble:
                Quaternion tumble = Quaternion.CreateFromAxisAngle(piece.Axis, turn * Maths.DegreesToRadians);
                (right, up) = (Vector3.Transform(eyeRight, tumble), Vector3.Transform(eyeUp, tumble));
                // What has landed lies level, whatever turn it had in the air.
                if (piece.HasLanded)
                {
                    (right, up) = (Vector3.UnitX, Vector3.UnitZ);
                }

                return;
            default:
                (right, up) = (eyeRight, eyeUp);
                break;
        }

        // Both axes change in one step, so each is worked out from the old pair. At 90 degrees
        // right becomes -up and up becomes right.
        if (turn != 0f)
        {
            (float sin, float cos) = MathF.SinCos(turn * Maths.DegreesToRadians);
            (right, up) = (right * cos - up * sin, up * cos + right * sin);
        }
    }

    private EffectQuad Painted(in Piece piece, float life, float strength, bool isOutline)
    {
        EffectLine line = piece.Line;
        // Relies on a piece being marked as other just where its line has a second paint; without
        // one, reading the value throws.
        Color paint = Resolve(piece.IsOther ? line.OtherPaint!.Value : line.Paint, piece);
        if (isOutline)
        {
            paint = Resolve(line.Join!.Value, piece);
        }

        // A missing core or rim takes the paint, and an outline uses its one colour for all three.
        Color core = isOutline || line.Core == null ? paint : Resolve(line.Core.Value, piece);
        Color rim = isOutline || line.Rim == null ? paint : Resolve(line.Rim.Value, piece);
        // Form holds cell, gone, rim width and nearness; Light holds softness, glow and strength.
        // A line of added light has full glow, and its strength is multiplied by the darkness, so
        // it comes to 0 by day.
        return new EffectQuad
        {
            Form = new Vector4(line.Cell, line.Gone.At(life, piece.Luck), isOutline || line.Rim == null ? 0f : line.RimWidth, line.Nearer),
            Light = new Vector3(line.Soft, line.IsLight ? 1f : line.Glow, strength * (line.IsLight ? _dark : 1f)),
            Paint = paint.Packed,
            Core = core.Packed,
            Rim = rim.Packed,
        };
    }

    private Color Resolve(Color color, in Piece piece)
    {
        // The marker is swapped before the light is applied, so a tint is lit like any other
        // colour.
        color = color == EffectLine.Tint ? piece.Effect.Tint : color;
        return piece.Line.IsLit ? new Color(color.R * _lit.X, color.G * _lit.Y, color.B * _lit.Z) : color;
    }

    /// <summary>
    /// Right and up reach from the middle to the edge, so a right of length 0.5 makes a quad 1
    /// wide. Corners and picture places run in the same order, from -1, -1 round to -1, 1.
    /// </summary>
    private void Add(in EffectQuad form, Vector3 middle, Vector3 right, Vector3 up)
    {
        ref EffectQuad quad = ref Next(form);
        (quad.A, quad.B, quad.C, quad.D) = (middle - right - up, middle + right - up, middle + right + up, middle - right + up);
        (quad.PlaceA, quad.PlaceB, quad.PlaceC, quad.PlaceD) = (new(-1f, -1f), new(1f, -1f), new(1f, 1f), new(-1f, 1f));
    }

    /// <summary>
    /// Copies the form into the next free place and returns a reference for the caller to fill in
    /// the corners. Finish with it before the next call: growing moves the quads to a new array,
    /// and the old reference would write into the one left behind.
    /// </summary>
    private ref EffectQuad Next(in EffectQuad form)
    {
        if (_quadCount == _quads.Length)
        {
            Array.Resize(ref _quads, _quads.Length * 2);
        }

        _quads[_quadCount] = form;
        return ref _quads[_quadCount++];
    }

    /// <summary>A large ring without its empty middle. On the ground each wedge stands on whatever is highest below it.</summary>
    private void DrawWedges(in EffectQuad form, Vector3 middle, Vector3 right, Vector3 up, float hollow, int count, bool isOnGround)
    {
        const float Outer = 1.01f, Step = 0.4f;
        // How far the ring floats above its own ground, so that each wedge can float as far above
        // the ground under it. The search starts 0.4 higher to find a step upward too.
        float lift = isOnGround ? middle.Y - _groundBelow(middle + Vector3.UnitY * Step) : 0f;
        // The outer edge of a wedge is straight and cuts inside the circle. Moving its corners out
        // brings its middle to 1.01: with 10 wedges they lie at about 1.062.
        float reach = Outer / MathF.Cos(MathF.PI / count);
        for (int i = 0; i < count; i++)
        {
            (float sinA, float cosA) = MathF.SinCos(i * MathF.Tau / count);
            (float sinB, float cosB) = MathF.SinCos((i + 1) * MathF.Tau / count);
            Vector2 a = new(sinA, cosA), b = new(sinB, cosB);
            ref EffectQuad quad = ref Next(form);
            (quad.PlaceA, quad.PlaceB, quad.PlaceC, quad.PlaceD) = (a * hollow, a * reach, b * reach, b * hollow);
            Vector3 raise = Vector3.Zero;
            if (isOnGround)
            {
                Vector3 outer = middle + right * ((a.X + b.X) * 0.5f) + up * ((a.Y + b.Y) * 0.5f);
                // With the middle at 1.05 over ground at 1, the lift is 0.05; a wedge over ground
                // at 1.2 is raised by 0.2. A difference of 0.4 or more counts as an edge, and the
                // wedge stays level with the ring.
                raise.Y = _groundBelow(outer + Vector3.UnitY * Step) + lift - middle.Y;
                raise.Y = MathF.Abs(raise.Y) < Step ? raise.Y : 0f;
            }

            quad.A = middle + right * quad.PlaceA.X + up * quad.PlaceA.Y + raise;
            quad.B = middle + right * quad.PlaceB.X + up * quad.PlaceB.Y + raise;
            quad.C = middle + right * quad.PlaceC.X + up * quad.PlaceC.Y + raise;
            quad.D = middle + right * quad.PlaceD.X + up * quad.PlaceD.Y + raise;
        }
    }

    private void DrawBox(in EffectQuad form, EffectLine line, in Piece piece, Vector3 place, float size, float spin)
    {
        // A box in the air spins about its own axis. A landed one gets a fixed angle from its
        // phase, so that landed boxes don't all lie the same way.
        Quaternion turn = piece.HasLanded ? Maths.Turn(piece.Phase * Maths.RadiansToDegrees) : Quaternion.CreateFromAxisAngle(piece.Axis, spin * Maths.DegreesToRadians);
        // The box measures are half sizes, so half the height lifts it from its middle onto its
        // underside.
        place.Y += piece.HasLanded ? line.Box.Y * size : 0f;
        Vector3 x = Vector3.Transform(Vector3.UnitX, turn) * (line.Box.X * size), y = Vector3.Transform(Vector3.UnitY, turn) * (line.Box.Y * size), z = Vector3.Transform(Vector3.UnitZ, turn) * (line.Box.Z * size);
        // Each axis is the outward one once. Of two opposite sides at most one faces the eye, so
        // three quads make a box.
        DrawSide(form, place, x, y, z);
        DrawSide(form, place, y, z, x);
        DrawSide(form, place, z, x, y);
    }

    /// <summary>The side of a box that the eye sees, bright towards the sun and dark away from it.</summary>
    private void DrawSide(in EffectQuad form, Vector3 middle, Vector3 outward, Vector3 right, Vector3 up)
    {
        if (Vector3.Dot(outward, _camera.Position - middle) < 0f)
        {
            outward = -outward;
        }

        float sun = Vector3.Dot(Maths.Normalize(outward), _toSun);
        EffectQuad side = form;
        // Here core, paint and rim mean bright, middle and dark side. The sine of nothing is
        // needed: sun is the cosine of the angle to it, so up to about 63 degrees a side is bright
        // and beyond about 96 it is dark.
        side.Paint = sun > 0.45f ? form.Core : sun > -0.1f ? form.Paint : form.Rim;
        side.Core = side.Rim = side.Paint;
        // Keeps the cell and the nearness, but neither gone nor rim, so a side stays whole and of
        // one colour.
        side.Form = new Vector4(form.Form.X, 0f, 0f, form.Form.W);
        Add(side, middle + outward, right, up);
    }

    /// <summary>A ribbon that swings more and more towards its end.</summary>
    private void DrawStreamer(in EffectQuad form, EffectLine line, in Piece piece, Vector3 place, float size)
    {
        const int Parts = 10;
        Vector3 way = Maths.Normalize(piece.Way), toEye = Maths.Normalize(_camera.Position - place), side = Maths.Normalize(Vector3.Cross(way, toEye));
        Vector3 last = place;
        float lastWidth = line.Streamer.Y * size;
        for (int i = 1; i <= Parts; i++)
        {
            float u = i / (float)Parts;
            // Points further out lag behind by up to 0.875 of a swing, which makes a wave run
            // along the ribbon. The factor u holds its beginning still.
            float swing = MathF.Sin((line.Streamer.W * piece.Age - 0.875f * u) * MathF.Tau + piece.Phase) * line.Streamer.Z * u;
            Vector3 next = place + way * (line.Streamer.X * size * u) + side * swing;
            float width = line.Streamer.Y * size * float.Lerp(1f, line.Flare, u);
            ref EffectQuad quad = ref Next(form);
            (quad.A, quad.B, quad.C, quad.D) = (next - side * width, next + side * width, last + side * lastWidth, last - side * lastWidth);
            // The picture is stretched once over the whole ribbon: the first part covers 1 to 0.8
            // and the last one ends at -1.
            float low = 1f - 2f * u, high = 1f - 2f * (u - 1f / Parts);
            (quad.PlaceA, quad.PlaceB, quad.PlaceC, quad.PlaceD) = (new(-1f, low), new(1f, low), new(1f, high), new(-1f, high));
            (last, lastWidth) = (next, width);
        }
    }

    /// <summary>The surface that a weapon has swept, or the way of a mere point.</summary>
    private void DrawTrail(Effect effect, EffectLine line)
    {
        // Each gap between two stored positions is cut into four, so that a fast blow looks round
        // and not angular.
        const int Steps = 4;
        List<(Vector3 Grip, Vector3 Tip, float Age)> blades = effect.Blades;
        var form = new EffectQuad
        {
            Form = new Vector4(line.Cell, 0f, 0f, line.Nearer),
            Paint = line.Paint.Packed, Core = (line.Core ?? line.Paint).Packed, Rim = line.Paint.Packed,
        };
        // The newest come first, so the loop can end at the first position that is too old.
        for (int i = 1; i < blades.Count && blades[i - 1].Age < line.Trail; i++)
        {
            for (int step = 0; step < Steps; step++)
            {
                Edge(effect, i - 1, step / (float)Steps, line, out Vector3 inner, out Vector3 tip, out float age);
                Edge(effect, i - 1, (step + 1) / (float)Steps, line, out Vector3 oldInner, out Vector3 oldTip, out float oldAge);
                // A gap may begin within the trail's time and run out of it, so the age is asked
                // again at each step.
                if (age >= line.Trail)
                {
                    return;
                }

                form.Form.Y = line.Gone.At(age / line.Trail, 0f);
                form.Light = new Vector3(0f, 0f, line.Fade.At(age / line.Trail, 0f));
                ref EffectQuad quad = ref Next(form);
                (quad.A, quad.B, quad.C, quad.D) = (oldInner, oldTip, tip, inner);
                // The newest edge has picture height 1 and the end -1: with a trail of 0.2
                // seconds, age 0.05 gives 0.5. The older edge is held at -1 when it lies beyond
                // the end.
                float low = 1f - 2f * MathF.Min(1f, oldAge / line.Trail), high = 1f - 2f * age / line.Trail;
                (quad.PlaceA, quad.PlaceB, quad.PlaceC, quad.PlaceD) = (new(-1f, low), new(1f, low), new(1f, high), new(-1f, high));
            }
        }
    }

    /// <summary>A weapon's inner edge moves to its tip with age, so that the trail ends in a point. A point's way turns to the eye.</summary>
    private void Edge(Effect effect, int at, float t, EffectLine line, out Vector3 inner, out Vector3 tip, out float age)
    {
        const float LeftAtEnd = 0.15f;
        // The curve takes four positions, and at either end of the list the outermost one serves
        // twice. There must be one behind 'at', which DrawTrail sees to.
        List<(Vector3 Grip, Vector3 Tip, float Age)> blades = effect.Blades;
        (Vector3 Grip, Vector3 Tip, float Age) a = blades[Math.Max(0, at - 1)], b = blades[at], c = blades[at + 1], d = blades[Math.Min(blades.Count - 1, at + 2)];
        tip = Curve(a.Tip, b.Tip, c.Tip, d.Tip, t);
        age = float.Lerp(b.Age, c.Age, t);
        float share = Maths.Clamp01(age / line.Trail), size = line.Size.At(share, 0f);
        if (b.Grip == b.Tip)
        {
            // The direction goes over from that at b to that at c, so neighbouring gaps meet
            // without a kink.
            Vector3 way = Vector3.Lerp(c.Tip - a.Tip, d.Tip - b.Tip, t);
            Vector3 across = Maths.Normalize(Vector3.Cross(way, _camera.Position - tip)) * (size * effect.Scale);
            (inner, tip) = (tip - across, tip + across);
            return;
        }

        // Size is the share of the way from tip to grip that is covered: 1 reaches the grip when
        // new, and 0.15 of that is left at the end.
        inner = Vector3.Lerp(tip, Curve(a.Grip, b.Grip, c.Grip, d.Grip, t), size * float.Lerp(1f, LeftAtEnd, share));
    }

    /// <summary>
    /// A Catmull-Rom curve: t = 0 gives b and t = 1 gives c, while a and d just bend it. Gaps next
    /// to each other therefore join at the stored positions.
    /// </summary>
    private static Vector3 Curve(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t) =>
        0.5f * (2f * b + (c - a) * t + (2f * a - 5f * b + 4f * c - d) * (t * t) + (3f * b - a - 3f * c + d) * (t * t * t));
}
