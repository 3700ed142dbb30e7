/*
 * Draws what moves in a street, namely people, things and effects, along with the shadows they
 * throw and the flat spots of shade and lamplight. Shadows pass through shared fields:
 * PlaceMovingShadows fixes the map's middle, FindReach picks the casters, DrawMovingShadows paints
 * them into a depth target, and SetMovingShadows hands target and middle to a shader. People are
 * painted in two halves: MovePeople picks, sorts and starts moving them, and DrawPeople later sets
 * their shaders and finishes. The steps read _frame and _stillShadows, so both must be set
 * beforehand.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

public sealed partial class WorldRenderer
{
    /// <summary>In talks and menus the lens looks closely, and a coarse shadow would have teeth.</summary>
    private const int MovingShadowSize = 1024, ComposedShadowSize = 2048;
    /// <summary>
    /// In metres. MovingEnd is 9 + 13 * 1.4 = 27.2, about as far as a corner of the shadow square
    /// lies from the eye, since a square's corner is some 1.4 times its half side from the middle.
    /// </summary>
    private const float MovingHalf = 13f, MovingAhead = 9f, MovingEnd = MovingAhead + MovingHalf * 1.4f, OutlineEnd = 14f;

    private readonly PersonRenderer _people, _shadowPeople;
    private readonly ShaderProgram _shadowProps;
    private readonly Action<SceneryMesh, int> _drawProp, _drawPropShadow;
    private readonly List<NightLamp> _nearLamps = [];
    /// <summary>
    /// Indices into the crowd's members, filled by FindReach and used by DrawMovingShadows; the
    /// list of members must keep its order between the two.
    /// </summary>
    private readonly List<int> _casters = [];
    /// <summary>
    /// Distance is squared here, which sorts the same and saves the root.
    /// </summary>
    private readonly List<(float Distance, int Number)> _seenPeople = [];
    /// <summary>
    /// Null until DrawMovingShadows has run once; SetMovingShadows counts on that having happened.
    /// </summary>
    private Target? _movingShadows;
    private Vector2 _movingMiddle;
    private bool _hasMovingShadows;

    /// <summary>So many metres from whom one follows everybody throws a shadow, also where others do without.</summary>
    private const float BesideHim = 2.5f;

    /// <summary>Whether everybody and everything throws a shadow.</summary>
    private bool MovesShadows => Settings.MovingShadows && !_isQuick;

    /// <summary>Lays the map of moving shadows before the eye.</summary>
    /// <returns>The way from the world into it.</returns>
    private Matrix4x4 PlaceMovingShadows()
    {
        SunSpace space = _stillShadows!.Space;
        // The levelled direction is normalised again, so the middle stays 9 m ahead even when the
        // lens looks steeply up or down.
        Vector3 ahead = _frame.Camera.Position + Maths.Normalize(Maths.Level(_frame.Camera.Forward)) * MovingAhead;
        Vector3 middle = Vector3.Transform(ahead, space.FromWorld);
        _movingMiddle = new Vector2(middle.X, middle.Y);
        return space.ToCube(_movingMiddle, MovingHalf);
    }

    /// <summary>Finds out where in the street something may open before the player, where people and things throw their shadows, and where no sun is.</summary>
    private void FindReach(WorldScene scene, in Matrix4x4 toShadows)
    {
        ref readonly SkyLight light = ref _frame.Light;
        SunSpace space = _stillShadows!.Space;
        // Begin and SetSun stand before the early return, because _reach needs the eye and the sun
        // also when nobody throws a shadow.
        _reach.Begin(_frame.Camera.Position, _followed, _floor, _fronts, VeilBoxes);
        _reach.SetSun(light.ToSun, light.Sun != Vector3.Zero, ShadowShift, space.FromWorld, _stillShadows.Sunny);
        _casters.Clear();
        // With general moving shadows off, the followed person can still bring some about, as long
        // as there is no opponent. Either way an empty street has none.
        _hasMovingShadows = (MovesShadows || (_followed.W > Nobody && scene.Opponent == null)) && scene.Crowd.Members.Count + scene.Props.Count > 0;
        if (!_hasMovingShadows)
        {
            return;
        }

        ReadOnlySpan<Crowd.Member> members = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(scene.Crowd.Members);
        for (int i = 0; i < members.Length; i++)
        {
            Box around = RoomOf(members[i]);
            if (!MovesShadows && Vector3.Distance(members[i].Place, _followed.AsVector3()) > BesideHim)
            {
                continue;
            }

            // Somebody outside the picture may still throw a shadow into it, so the second test
            // takes the box together with the room its shadow can fall through. The first drops
            // those whom the map doesn't reach.
            if (Frustum.Sees(toShadows, around) && SeesPart(scene.Scenery, WithShadow(around, space.ToSun)))
            {
                _casters.Add(i);
                _reach.AddCaster(members[i].Shape.Limbs, scene.Crowd.BonesOf(members[i]));
            }
        }

        if (MovesShadows)
        {
            scene.Props.AddCasters(toShadows, _reach);
        }
    }

    /// <summary>The shadows of people and things, in the sun's space of the still ones, drawn anew for every picture.</summary>
    private void DrawMovingShadows(WorldScene scene, in Matrix4x4 toCube)
    {
        int size = scene.IsComposed || Card.Pictures > 1 ? ComposedShadowSize : MovingShadowSize;
        // A missing target compares as different too, so the first call makes one. This happens
        // even without casters, since SetMovingShadows reads the target's width and depth
        // regardless.
        if (_movingShadows?.Width != size)
        {
            _movingShadows?.Dispose();
            _movingShadows = Target.OfDepth(size, size);
        }

        if (!_hasMovingShadows)
        {
            return;
        }

        _movingShadows.Use();
        // OpenGL clears depth only where the depth mask allows writing; with the mask off, the
        // last picture's shadows would stay in the map.
        Rlgl.EnableDepthMask();
        Rlgl.ClearScreenBuffers();
        _shadowPeople.Size = (size, size);
        _shadowPeople.Begin(toCube, _stillShadows!.Space.ToSun, 0f, default, 0f);
        foreach (int caster in _casters)
        {
            Crowd.Member member = scene.Crowd.Members[caster];
            // Uses the level Far whatever the member's own level is, so a shadow keeps its shape
            // when the painted person changes level.
            _shadowPeople.Draw(member.Shape, PersonModel.Far, scene.Crowd.BonesOf(member), default);
        }

        _shadowPeople.End();
        if (MovesShadows && scene.Props.Count > 0)
        {
            // OpenGL writes no depth while the depth test is off, so things would leave no mark in
            // the map without this.
            Rlgl.EnableDepthTest();
            Rlgl.DisableColorBlend();
            _shadowProps.Use();
            _shadowProps.Set("toCube", toCube);
            scene.Props.ForEachMesh(true, _drawPropShadow);
            if (IsRehearsal)
            {
                scene.Props.Try(_changingSample!, _drawPropShadow);
            }
        }
    }

    /// <summary>
    /// One box for whatever pose somebody takes, so the tests for shadows and for painting need no
    /// bones.
    /// </summary>
    private static Box RoomOf(in Crowd.Member member) => Box.Around(member.Place + Vector3.UnitY, new Vector3(2f, 2.4f, 2f));

    /// <summary>Everything between something and the ground that its shadow can fall on.</summary>
    private static Box WithShadow(in Box box, Vector3 toSun)
    {
        const float Deepest = 2f, LowestSun = 0.05f;
        // Follows the sunlight down until the box's top is 2 m below its old bottom, for ground
        // that lies lower. A box 2 m high with toSun.Y at 0.5 moves by (2 + 2) / 0.5 = 8 times
        // toSun. The lower bound of 0.05 keeps a sun at or under the horizon from giving an
        // endless or upward fall; here it would be 80 times.
        Vector3 fall = toSun * ((box.Max.Y - box.Min.Y + Deepest) / MathF.Max(toSun.Y, LowestSun));
        return box.Grown(new Box(box.Min - fall, box.Max - fall));
    }

    private void SetMovingShadows(ShaderProgram shader)
    {
        int size = _movingShadows!.Width;
        shader.Set("movingSquare", SunSpace.ToTexels(_movingMiddle, MovingHalf, size, 0, 0));
        // The second number switches the shadows: 1 when there are casters and the frame has no
        // cover, otherwise 0. The last two are the size of one texel.
        shader.Set("movingSize", new Vector4(size, _hasMovingShadows && _frame.Cover == 0f ? 1f : 0f, 1f / size, 1f / size));
        shader.Set("movingShadows", 2, _movingShadows.Depth);
    }

    /// <summary>Lets the other cores move the skins of all who are in the picture, before any painting keeps them busy.</summary>
    /// <param name="street">Whose houses may hide them.</param>
    private void MovePeople(Crowd crowd, Scenery? street = null)
    {
        ref readonly SkyLight light = ref _frame.Light;
        var key = new PersonLight(light.ToSun, ToColor(light.PersonKey), ToColor(light.PersonShade * AmbientTint.Rgb), ToColor(light.PersonRim));
        _people.Size = (_frame.Width, _frame.Height);
        _people.Begin(_frame.ToCube, _frame.Camera.Position, _frame.Pixel, key);
        // Coarseness shortens the reach of outlines: at 2 they end at 7 m, which the loop below
        // compares as 49 with the squared distance.
        float lineEnd = OutlineEnd / Settings.Coarseness;
        ReadOnlySpan<Crowd.Member> members = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(crowd.Members);
        _seenPeople.Clear();
        for (int i = 0; i < members.Length; i++)
        {
            Box around = RoomOf(members[i]);
            // Those wholly dissolved are left out. Without a street the frustum alone decides;
            // with one, its houses can hide people as well.
            if (members[i].Look.Dissolved < 1f && (street == null ? Frustum.Sees(_frame.ToCube, around) : SeesPart(street, around)))
            {
                _seenPeople.Add((Vector3.DistanceSquared(members[i].Place, _frame.Camera.Position), i));
            }
        }

        // The nearest first: what he hides of others needs no painting.
        _seenPeople.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        foreach ((float distance, int number) in _seenPeople)
        {
            ref readonly Crowd.Member member = ref members[number];
            _people.HasOutline = distance < lineEnd * lineEnd;
            _people.Draw(member.Shape, member.Level, crowd.BonesOf(member), member.Look);
        }

        // Starts the work and returns; DrawPeople ends it with End, so other drawing can go on in
        // between.
        _people.BeginMove();
    }

    /// <summary>Draws those who have been moved.</summary>
    private void DrawPeople()
    {
        // Must precede End, which paints with these shaders.
        PreparePeople();
        _people.End();
        Rlgl.EnableDepthTest();
        Rlgl.DisableColorBlend();
    }

    private void PreparePeople()
    {
        foreach (ShaderProgram shader in _people.Shaders)
        {
            // OpenGL sets uniforms on the program in use, and each program keeps its own, so every
            // shader is made current and filled in turn.
            shader.Use();
            SetLight(shader);
            SetShadows(shader);
            shader.Set("cover", _frame.Cover);
            shader.Set("seconds", Seconds);
        }
    }

    private void DrawProps(PropBatch props)
    {
        if (props.Count > 0)
        {
            props.ForEachMesh(false, _drawProp);
        }
    }

    /// <summary>Gets ready for a street in which somebody will walk after the menu, and lets the window be drawn on afterwards.</summary>
    public void PrepareStreet(int width, int height)
    {
        _stillShadows?.Reserve(true);
        // Goes back to the window's own framebuffer and full size, in case reserving left another
        // target bound.
        Rlgl.DisableFramebuffer();
        Rlgl.Viewport(0, 0, width, height);
    }

    /// <summary>Gets textures and shaders ready for a thing that will be seen soon.</summary>
    public void Prepare(SceneryMesh mesh)
    {
        foreach (MeshPart part in mesh.Parts)
        {
            // The result is dropped, as asking is the point: DrawProp later wants the same kind in
            // the same variant.
            _ = SurfaceOf(MaterialOf(part.Material).Kind, SurfaceVariant.Moved);
        }
    }

    private void DrawProp(SceneryMesh mesh, int count)
    {
        foreach (MeshPart part in mesh.Parts)
        {
            (SurfaceKind kind, uint texture) = MaterialOf(part.Material);
            ShaderProgram shader = SurfaceOf(kind, SurfaceVariant.Moved);
            // Comes before the picture is set, so that this shader is the one in use when its
            // texture is handed over.
            Begin(shader, kind, SurfaceVariant.Moved);
            shader.Set("picture", 0, texture);
            mesh.Draw(part, count);
        }
    }

    /// <summary>
    /// Chooses no shader: DrawMovingShadows must have _shadowProps in use with its matrix set.
    /// </summary>
    private void DrawPropShadow(SceneryMesh mesh, int count)
    {
        foreach (MeshPart part in mesh.Parts)
        {
            mesh.Draw(part, count);
        }
    }

    private void DrawEffects(DrawnEffects? effects)
    {
        if (effects == null || (effects.Playing.Count + effects.Ribbons.Count + effects.Pieces.Count == 0))
        {
            return;
        }

        ref readonly SkyLight light = ref _frame.Light;
        // The pieces are moved on before they are built, then trails and ribbons are added;
        // AddRibbons comes last because its result is what gets drawn.
        effects.Pieces.Step(effects.Playing, _frame.Camera, effects.FrameTime, effects.RealTime);
        // Lights the pieces with 30% shade and 70% key: 0.2 and 1.0 give 0.76.
        effects.Pieces.Build(light.Lamps, Vector3.Lerp(light.PersonShade, light.PersonKey, 0.7f), light.ToSun);
        effects.Pieces.AddTrails(effects.Playing);
        _effects.Draw(effects.Pieces.AddRibbons(effects.Ribbons), _frame.ToCube, _frame.Camera.Position);
    }

    /// <summary>The shade under everybody, and at night what lamps do to air and wet ground.</summary>
    private void DrawSpots(WorldScene scene)
    {
        const float PersonStrength = 0.5f, Lift = 0.015f, HaloEnd = 90f, ShineEnd = 60f, FlameSize = 0.34f;
        Vector3 eye = _frame.Camera.Position;
        Ground?.Begin(eye);
        if (_room == null)
        {
            Puddles?.AddTo(_spots, _frame.Camera.Position, _frame.Light);
        }

        foreach (ref readonly Crowd.Member member in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(scene.Crowd.Members))
        {
            if (member.Shade > 0f && Vector3.DistanceSquared(member.Place, eye) < ShineEnd * ShineEnd)
            {
                Vector2 lean = Ground?.LeanAt(member.Place) ?? default;
                // The two axes rise with the ground's lean, so the shade lies along a slope;
                // without Ground it lies level. The lift of 1.5 cm keeps it from flickering
                // against the surface, and it fades as the person dissolves.
                _spots.AddSpot(SpotKind.Shade, member.Place + Vector3.UnitY * Lift, new Vector3(1f, lean.X, 0f) * member.Shade, new Vector3(0f, lean.Y, 1f) * member.Shade, new Vector4(0f, 0f, 0f, PersonStrength * (1f - member.Look.Dissolved)));
            }
        }

        if (scene.Pool is { Light.W: > 0f } pool)
        {
            _spots.AddSpot(SpotKind.Halo, pool.Place + Vector3.UnitY * Lift, Vector3.UnitX * pool.Reach, Vector3.UnitZ * pool.Reach, pool.Light);
        }

        ref readonly SkyLight light = ref _frame.Light;
        if (light.Lamps > 0f)
        {
            _nearLamps.Clear();
            scene.Lamps.FindNear(eye, HaloEnd, _nearLamps);
            Vector3 right = Vector3.Transform(Vector3.UnitX, _frame.Camera.Rotation), up = Vector3.Transform(Vector3.UnitY, _frame.Camera.Rotation);
            foreach (NightLamp lamp in _nearLamps)
            {
                Vector3 given = scene.Lamps.LightOf(lamp);
                float strength = MathF.Max(given.X, MathF.Max(given.Y, given.Z));
                // Parts colour from strength: light (4, 2, 1) has strength 4 and paint (1, 0.5,
                // 0.25). The bound of 0.01 avoids dividing by zero for a dark lamp, which is
                // skipped below.
                Vector3 paint = given / MathF.Max(0.01f, strength);
                float distance = Vector3.Distance(lamp.Position, eye);
                if (distance >= HaloEnd || strength <= 0f)
                {
                    continue;
                }

                bool isStreetLamp = lamp.IsStreetLamp;
                if (isStreetLamp || !scene.Lamps.Burns(lamp))
                {
                    float size = isStreetLamp ? 0.5f + 0.07f * strength : FlameSize;
                    // Draws the halo up to 0.3 m nearer to the eye, so that the lamp's own body
                    // doesn't cut through it.
                    Vector3 toEye = (eye - lamp.Position) / MathF.Max(0.1f, distance) * 0.3f;
                    // Full up to 45 m, half at 67.5 m and gone at 90 m, so no halo pops in or out.
                    // The shine below fades likewise between 30 and 60 m.
                    _spots.AddSpot(SpotKind.Halo, lamp.Position + toEye, right * size, up * size, new Vector4(paint, 0.5f * light.Lamps * MathF.Min(1f, 2f - 2f * distance / HaloEnd)));
                }

                AddShine(lamp, eye, paint, light.Streaks * (isStreetLamp ? 1.3f : 0.75f) * Maths.Clamp01(2f - 2f * distance / ShineEnd));
            }
        }

        if (IsRehearsal)
        {
            // Without size or strength these show nothing, yet both kinds pass through the drawing
            // even where no lamp or puddle would call for them.
            _spots.AddSpot(SpotKind.Shine, eye, default, default, default);
            _spots.AddSpot(SpotKind.Puddle, eye, default, default, default);
        }

        _spots.Draw(_frame.ToCube);
    }

    /// <summary>The long shine of a lamp on the road lies where a mirror would show the lamp.</summary>
    private void AddShine(in NightLamp lamp, Vector3 eye, Vector3 paint, float strength)
    {
        // What is left of it after dawn lies beneath the sun: four of 255 steps at most.
        const float Faintest = 0.015f;
        float eyeHeight = eye.Y - lamp.Ground, lampHeight = lamp.Position.Y - lamp.Ground;
        Vector3 way = Maths.Level(lamp.Position - eye);
        float length = way.Length();
        if (strength <= Faintest || eyeHeight < 0.3f || lampHeight < 0.5f || length < 1f)
        {
            return;
        }

        // By equal angles, the mirror point divides the way in the ratio of the heights. An eye at
        // 1.8 m and a lamp at 5.4 m give 0.25, so with 20 m between them the shine's middle lies 5
        // m from the eye and reaches 4.5 m each way.
        float share = eyeHeight / (eyeHeight + lampHeight), half = MathF.Min(4.5f, length * 0.3f);
        Vector3 along = way / length, toEnd = along * half, middle = eye + way * share;
        if (Vector3.Dot(middle - eye, _frame.Camera.Forward) < -half)
        {
            return;
        }

        middle.Y = lamp.Ground;
        // Lay may change middle and toEnd to suit the ground and returns a factor for the
        // strength, which is why the strength is tested again. The height must be set before.
        strength *= Ground?.Lay(ref middle, ref toEnd) ?? 1f;
        if (strength > Faintest)
        {
            middle.Y += 0.02f;
            // The first axis is level and at right angles to the way; it widens with distance, to
            // 0.95 m at 20 m.
            _spots.AddSpot(SpotKind.Shine, middle, new Vector3(along.Z, 0f, -along.X) * (0.35f + 0.03f * length), toEnd, new Vector4(paint, strength));
        }
    }

    private static Corvane.Engine.Color ToColor(Vector3 light) => new(light.X, light.Y, light.Z);
}
