using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A room's light on the graphics card.</summary>
public sealed unsafe class LitRoom : IDisposable
{
    /// <summary>On the bright side and on the dark one, each at the legs, the trunk and the head.</summary>
    public const int SidesOfPerson = 6;

    private const int LightFromSlot = 3, LightToSlot = 4, Axes = 6, MostMirrored = 8;

    /// <summary>Painted people are as light as their picture where this much falls on them.</summary>
    private const float PersonLight = 0.62f;

    /// <summary>How much of the zenith's colour shows at a window's upper edge.</summary>
    private const float HighInWindow = 0.2f;

    private readonly Vector4[] _mirrored = new Vector4[MostMirrored * 2];
    private readonly Vector3[] _mirroredLight = new Vector3[MostMirrored];

    /// <summary>How bright the painted day outside the windows looks in each period.</summary>
    private static readonly Vector3[] s_outside = [new(1f), new(1.15f), new(0.95f, 0.50f, 0.26f), new(0.05f, 0.06f, 0.12f)];

    /// <summary>What is seen in each period where the camera looks past the room's end: plaster, as on the walls.</summary>
    private static readonly Vector3[] s_beyond = [new(0.80f, 0.76f, 0.67f), new(0.82f, 0.79f, 0.71f), new(0.70f, 0.54f, 0.42f), new(0.22f, 0.19f, 0.21f)];

    /// <summary>How bright the sky looks in a shining floor.</summary>
    private static readonly Vector3[] s_shine = [new(1.1f, 1.25f, 1.4f), new(1.2f, 1.25f, 1.25f), new(1.5f, 0.85f, 0.5f), new(0.06f, 0.10f, 0.30f)];

    /// <summary>How much lighter a room is shown in each period whose lamps are on: somebody is awake there, and wants to see something.</summary>
    private static readonly Vector3[] s_lamplight = [new(1f), new(1f), new(1.14f, 1.10f, 1.02f), new(1.85f, 1.65f, 1.35f)];

    private readonly Vector3[] _sky = new Vector3[4];
    private readonly bool[] _isLamplit;
    private readonly uint[] _pictures = new uint[RoomLight.Periods];
    private readonly Vector3[] _toSun;

    public LitRoom(RoomLight light)
    {
        Light = light;
        _toSun = [.. RoomPeriod.All.Select(period => period.ToSun(light.Windows))];
        _isLamplit = [.. Enumerable.Range(0, RoomLight.Periods).Select(period => light.Lamps.Any(lamp => lamp.Burning[period] > 0f && lamp.Burning[MeshData.Afternoon] <= 0f))];
        for (int i = 0; i < _pictures.Length; i++)
        {
            fixed (byte* pixels = light.Pictures[i])
            {
                _pictures[i] = Rlgl.LoadTexture(pixels, light.Width, light.Height, PixelFormat.UncompressedR8G8B8A8, 1);
            }

            Rlgl.TextureParameters(_pictures[i], 0x2801, 0x2601);
            Rlgl.TextureParameters(_pictures[i], 0x2800, 0x2601);
        }

        // From here on only the card needs them.
        light.Pictures = [];
    }

    public RoomLight Light { get; }

    /// <summary>Where the sun stands for this room in a period of the day.</summary>
    public Vector3 ToSun(int period) => _toSun[period];

    /// <summary>
    /// How much of the sun of the last and of the next period is seen. It jumps from one's place to the other's, and soon: two
    /// faint suns would light a room for hours.
    /// </summary>
    public static (float From, float To) SunShares(in SkyLight sky) => (Maths.SmoothStep(0.5f, 0.35f, sky.BakeBlend), Maths.SmoothStep(0.5f, 0.65f, sky.BakeBlend));

    public static Vector3 Beyond(in SkyLight sky) => Vector3.Lerp(s_beyond[sky.BakeFrom], s_beyond[sky.BakeTo], sky.BakeBlend);

    /// <summary>What its lamps make of the light in a room.</summary>
    public Vector3 Lamplight(in SkyLight sky) => Vector3.Lerp(LamplightIn(sky.BakeFrom), LamplightIn(sky.BakeTo), sky.BakeBlend);

    private Vector3 LamplightIn(int period) => _isLamplit[period] ? s_lamplight[period] : Vector3.One;

    /// <summary>Gives a shader the light of a moment.</summary>
    public void Set(ShaderProgram shader, in SkyLight sky)
    {
        SetSun(shader, sky);
        float burning = 0f;
        foreach (RoomLamp lamp in Light.Lamps)
        {
            burning = MathF.Max(burning, Maths.Lerp(lamp.Burning[sky.BakeFrom], lamp.Burning[sky.BakeTo], sky.BakeBlend));
        }

        SetUsual(shader, sky);
        SetLamp(shader, sky);
        SetShine(shader, sky);
        shader.Set("glowing", burning);
        shader.Set("outside", Vector3.Lerp(s_outside[sky.BakeFrom], s_outside[sky.BakeTo], sky.BakeBlend));
        (_sky[0], _sky[1], _sky[2], _sky[3]) = (sky.Horizon, Vector3.Lerp(sky.Middle, sky.Zenith, HighInWindow), sky.CloudLit, sky.CloudShade);
        shader.Set("skyColors", _sky);
        shader.Set("night", Maths.SmoothStep(0.72f, 0.84f, Maths.Lerp(sky.BakeFrom == MeshData.Night ? 1f : 0f, sky.BakeTo == MeshData.Night ? 1f : 0f, sky.BakeBlend)));
        shader.Set("lightFrom", LightFromSlot, _pictures[sky.BakeFrom]);
        shader.Set("lightTo", LightToSlot, _pictures[sky.BakeTo]);
    }

    /// <summary>A wall that is gone, while nothing goes on behind it.</summary>
    private const float WindowOnly = 0.7f;

    /// <summary>Whether a camera behind a wall stands in the room all the same. Otherwise it looks in through a window, and the room ends where it ends.</summary>
    public bool IsSeenThrough { get; set; } = true;

    /// <summary>
    /// The camera may stand behind a wall, whose faces then don't show. What hangs on it goes too, 1 for each of the walls
    /// N, E, S and W; close to a wall already, or one would stare into the back of a wardrobe. A wall that is still in the
    /// picture stays, unless the eye has left the room right beside it or nearly touches it: there it would fill half the picture.
    /// </summary>
    public Vector4 HiddenWalls(in CameraView camera)
    {
        const float Near = 0.9f, Away = 0.7f, Beside = 0.5f, Touched = 0.5f, Along = 0.4f;
        Vector3 low = camera.Position - Light.Corner, high = Light.Size - low, way = Maths.Normalize(Maths.Level(camera.Forward));
        float gone = IsSeenThrough ? 1f : WindowOnly;
        float least = MathF.Min(MathF.Min(low.X, low.Z), MathF.Min(high.X, high.Z)) < 0f ? Beside : 0f;
        return new Vector4(Hides(high.Z, -way.Z), Hides(high.X, -way.X), Hides(low.Z, way.Z), Hides(low.X, way.X));

        float Hides(float inside, float inward) => inside < least || (inside < Near && inward > Away) || (inside < Touched && inward > Along) ? gone : 0f;
    }

    /// <summary>Where the walls N, E, S and W stand, each on its own axis.</summary>
    public Vector4 Walls => new(Light.Corner.Z + Light.Size.Z, Light.Corner.X + Light.Size.X, Light.Corner.Z, Light.Corner.X);

    public void Dispose()
    {
        foreach (uint picture in _pictures)
        {
            Rlgl.UnloadTexture(picture);
        }
    }

    /// <summary>The mirror that the camera sees most of.</summary>
    /// <param name="area">Where it is in the picture: left, low, right and high, from 0 to 1.</param>
    public bool FindMirror(in CameraView camera, float aspect, out RoomWindow mirror, out Vector4 area)
    {
        float most = 0f;
        (mirror, area) = (default, default);
        foreach (RoomWindow glass in Light.Mirrors)
        {
            if (Vector3.Dot(camera.Position - glass.Middle, glass.Outward) >= -0.05f)
            {
                continue;
            }

            Vector2 low = Vector2.One, high = Vector2.Zero;
            bool isBehind = false, isBefore = false;
            for (int corner = 0; corner < 4; corner++)
            {
                Vector3 at = camera.ToShare(glass.Middle + glass.Across * (((corner & 1) - 0.5f) * glass.Size.X) + Vector3.UnitY * (((corner >> 1) - 0.5f) * glass.Size.Y), aspect);
                (isBehind, isBefore) = (isBehind || at.Z < 0.1f, isBefore || at.Z >= 0.1f);
                (low, high) = (Vector2.Min(low, new Vector2(at.X, at.Y)), Vector2.Max(high, new Vector2(at.X, at.Y)));
            }

            (low, high) = isBehind ? (Vector2.Zero, Vector2.One) : (Vector2.Clamp(low, Vector2.Zero, Vector2.One), Vector2.Clamp(high, Vector2.Zero, Vector2.One));
            float size = isBefore ? (high.X - low.X) * (high.Y - low.Y) : 0f;
            if (size > most)
            {
                (most, mirror, area) = (size, glass, new Vector4(low, high.X, high.Y));
            }
        }

        return most > 0f;
    }

    /// <summary>The light on somebody in a room.</summary>
    /// <returns>Where most of it comes from.</returns>
    public Vector3 LightOn(Vector3 place, in SkyLight sky, Vector3 tint, Span<Vector4> sides)
    {
        int heights = RoomLight.ProbeHeights.Count;
        Span<Vector3> around = stackalloc Vector3[heights * Axes];
        LightAt(place, sky, around);
        Raise(around, place.Y - Light.Corner.Y);
        Vector3 way = new(0f, 0.15f, 0f);
        for (int i = 0; i < around.Length; i += 2)
        {
            float more = Bright(around[i]) - Bright(around[i + 1]);
            way += (i % Axes) switch { 0 => Vector3.UnitX, 2 => Vector3.UnitY * 0.6f, _ => Vector3.UnitZ } * more;
        }

        way = Maths.Normalize(way);
        for (int height = 0; height < heights; height++)
        {
            Vector3 bright = Vector3.Zero, dark = Vector3.Zero, mean = Vector3.Zero;
            for (int axis = 0; axis < Axes; axis++)
            {
                float facing = way[axis / 2] * (1 - axis % 2 * 2), share = facing * facing;
                Vector3 light = around[height * Axes + axis];
                mean += light / Axes;
                bright += facing > 0f ? light * share : Vector3.Zero;
                dark += facing < 0f ? light * share : Vector3.Zero;
            }

            sides[height] = new Vector4(Bearable(Vector3.Lerp(bright, mean, 0.25f) * tint / PersonLight), 0f);
            sides[heights + height] = new Vector4(Bearable(Vector3.Lerp(dark, mean, 0.5f) * tint / PersonLight), 0f);
        }

        return way;
    }

    /// <summary>Gives the shader of movable things the light before the camera, where it is brightest on the way that it looks: not what falls behind the shelf that it looks at.</summary>
    public void SetAmbient(ShaderProgram shader, in CameraView camera, in SkyLight sky, Vector3 tint)
    {
        // Near a wall it would be the light inside the cupboards.
        const float OffWalls = 1.1f, Nearest = 0.7f, Step = 1.1f;
        const int Places = 4;
        Span<Vector3> around = stackalloc Vector3[RoomLight.ProbeHeights.Count * Axes], middle = stackalloc Vector3[Axes];
        Vector3 margin = new(OffWalls, 0f, OffWalls), low = Light.Corner + margin, high = Light.Corner + Light.Size - margin;
        float brightest = -1f;
        for (int i = 0; i < Places; i++)
        {
            LightAt(Vector3.Clamp(camera.Position + camera.Forward * (Nearest + Step * i), low, high), sky, around);
            Span<Vector3> here = around.Slice(Axes, Axes);
            if (Bright(here[2]) > brightest)
            {
                brightest = Bright(here[2]);
                here.CopyTo(middle);
            }
        }

        shader.Set("toSun", Vector3.UnitY);
        shader.Set("sunColor", Vector3.Zero);
        shader.Set("ambientTop", OnThings(middle[2]) * tint);
        shader.Set("ambientSide", OnThings((middle[0] + middle[1] + middle[4] + middle[5]) / 4f) * tint);
        shader.Set("ambientGround", OnThings(middle[3]) * tint * 0.3f);
        shader.Set("bakeAndLamps", new Vector3(0f, 0f, 1f));
        shader.Set("hazeReach", new Vector4(1000f, 0f, 0f, 0f));
        shader.Set("streetHaze", 0f);
    }

    /// <summary>A white plate stays white among green walls, and is no darker than the hand that holds it.</summary>
    private static Vector3 OnThings(Vector3 light)
    {
        const float Own = 0.45f;
        return Bearable(Vector3.Lerp(new Vector3(Bright(light)), light, Own) / PersonLight) * PersonLight;
    }

    /// <summary>Whoever stands on something has his legs where others have their trunk: below is only what he stands on.</summary>
    private static void Raise(Span<Vector3> around, float feet)
    {
        const float Step = 0.1f;
        IReadOnlyList<float> heights = RoomLight.ProbeHeights;
        if (feet < Step)
        {
            return;
        }

        for (int height = 0; height < heights.Count - 1; height++)
        {
            int above = height + 1;
            while (above < heights.Count - 1 && heights[above] < heights[height] + feet)
            {
                above++;
            }

            float share = Maths.Clamp01((heights[height] + feet - heights[above - 1]) / (heights[above] - heights[above - 1]));
            for (int axis = 0; axis < Axes; axis++)
            {
                around[height * Axes + axis] = Vector3.Lerp(around[(above - 1) * Axes + axis], around[above * Axes + axis], share);
            }
        }
    }

    /// <summary>Nobody is darker than his room looks, and beside a window skin and cloth keep their colours: light below and above the usual counts less and less.</summary>
    private static Vector3 Bearable(Vector3 light)
    {
        const float Steep = 4f, Lifted = 1.2f, Lift = 0.6f, Darkest = 0.01f;
        light *= MathF.Max(1f, MathF.Pow(Lifted / MathF.Max(Darkest, Bright(light)), Lift));
        float above = Bright(light) - 1f;
        return above <= 0f ? light : light * ((1f + above / (1f + Steep * above)) / (1f + above));
    }

    private static float Bright(Vector3 light) => Vector3.Dot(light, new Vector3(0.3f, 0.59f, 0.11f));

    /// <summary>From the grid's four nearest places.</summary>
    private void LightAt(Vector3 place, in SkyLight sky, Span<Vector3> around)
    {
        const float Least = 0.01f;
        int across = Light.ProbesAcross, deep = Light.ProbesDeep, size = around.Length, period = across * deep * size;
        Vector3 at = (place - Light.Corner) / Light.Size;
        float x = Math.Clamp(at.X * across - 0.5f, 0f, across - 1.001f), z = Math.Clamp(at.Z * deep - 0.5f, 0f, deep - 1.001f);
        float weights = 0f;
        around.Clear();
        for (int corner = 0; corner < 4; corner++)
        {
            int column = (int)x + (corner & 1), row = (int)z + (corner >> 1), first = (row * across + column) * size;
            float weight = (1f - MathF.Abs(x - column)) * (1f - MathF.Abs(z - row)), sum = 0f;
            for (int i = 0; i < size; i++)
            {
                sum += Bright(Stored(sky.BakeFrom * period + first + i));
            }

            // A place inside a cupboard knows nothing of the light before it.
            weight *= sum / size + Least;
            weights += weight;
            for (int i = 0; i < size; i++)
            {
                around[i] += Vector3.Lerp(Stored(sky.BakeFrom * period + first + i), Stored(sky.BakeTo * period + first + i), sky.BakeBlend) * weight;
            }
        }

        foreach (ref Vector3 light in around)
        {
            light /= weights;
        }
    }

    private Vector3 Stored(int index)
    {
        Vector3 root = Engine.Color.FromPacked(Light.Probes[index]).Rgb;
        return root * root * 4f;
    }

    /// <summary>What falls on a wall in the middle of the room, from all sides alike.</summary>
    private void SetUsual(ShaderProgram shader, in SkyLight sky)
    {
        Span<Vector3> around = stackalloc Vector3[RoomLight.ProbeHeights.Count * Axes];
        LightAt(Light.Corner + Light.Size / 2f, sky, around);
        ReadOnlySpan<Vector3> middle = around.Slice(Axes, Axes);
        shader.Set("usual", (middle[0] + middle[1] + middle[4] + middle[5]) / 4f);
    }

    /// <summary>Shadows at night fall away from the strongest lamp.</summary>
    private void SetLamp(ShaderProgram shader, in SkyLight sky)
    {
        Vector4 place = Vector4.Zero;
        Vector3 light = Vector3.Zero;
        foreach (RoomLamp lamp in Light.Lamps)
        {
            Vector3 own = lamp.Light * Maths.Lerp(Strength(lamp, sky.BakeFrom), Strength(lamp, sky.BakeTo), sky.BakeBlend);
            if (Bright(own) > Bright(light))
            {
                (place, light) = (new Vector4(lamp.Position, lamp.Reach), own);
            }
        }

        shader.Set("lamp", place);
        shader.Set("lampLight", light);
    }

    private float Strength(in RoomLamp lamp, int period) => lamp.Burning[period] * RoomPeriod.All[period].Lamps * Light.Exposure[period];

    /// <summary>What the floor mirrors: the windows, then the lamps.</summary>
    private void SetShine(ShaderProgram shader, in SkyLight sky)
    {
        const float Bulb = 0.12f, Tube = 0.6f;
        int count = 0;
        Vector3 day = Vector3.Lerp(s_shine[sky.BakeFrom], s_shine[sky.BakeTo], sky.BakeBlend);
        for (int i = 0; i < Light.Windows.Length && count < MostMirrored; i++, count++)
        {
            RoomWindow window = Light.Windows[i];
            _mirrored[count * 2] = new Vector4(window.Middle, window.Size.X / 2f);
            _mirrored[count * 2 + 1] = new Vector4(window.Outward, window.Size.Y / 2f);
            _mirroredLight[count] = day;
        }

        for (int i = 0; i < Light.Lamps.Length && count < MostMirrored; i++, count++)
        {
            RoomLamp lamp = Light.Lamps[i];
            bool isAcross = MathF.Abs(lamp.Half.X) > 0.1f, isAlong = MathF.Abs(lamp.Half.Z) > 0.1f;
            _mirrored[count * 2] = new Vector4(lamp.Position, isAcross ? Tube : Bulb);
            _mirrored[count * 2 + 1] = new Vector4(Vector3.UnitY, isAlong ? Tube : Bulb);
            _mirroredLight[count] = Maths.Normalize(lamp.Light) * (2f * Maths.Lerp(lamp.Burning[sky.BakeFrom], lamp.Burning[sky.BakeTo], sky.BakeBlend));
        }

        shader.Set("mirrored", _mirrored);
        shader.Set("mirroredLight", _mirroredLight);
        shader.Set("mirroredCount", count);
        shader.Set("gloss", Light.Gloss);
    }

    private void SetSun(ShaderProgram shader, in SkyLight sky)
    {
        RoomPeriod from = RoomPeriod.All[sky.BakeFrom], to = RoomPeriod.All[sky.BakeTo];
        shader.Set("bakeBlend", sky.BakeBlend);
        (float ofFrom, float ofTo) = SunShares(sky);
        shader.Set("sunFrom", IsOutshone(sky.BakeFrom) ? Vector3.Zero : from.Sun * (from.SunSeen * ofFrom));
        shader.Set("sunTo", IsOutshone(sky.BakeTo) ? Vector3.Zero : to.Sun * (to.SunSeen * ofTo));
        shader.Set("toSunFrom", _toSun[sky.BakeFrom]);
        shader.Set("toSunTo", _toSun[sky.BakeTo]);
    }

    /// <summary>Beside a lamp nobody sees the moon on the floor: of it only bright scraps would lie about.</summary>
    private bool IsOutshone(int period) => period == MeshData.Night && _isLamplit[period];
}
