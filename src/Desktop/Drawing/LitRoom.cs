using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>A room's light on the graphics card.</summary>
public sealed unsafe class LitRoom : IDisposable
{
    private const int LightFromSlot = 3, LightToSlot = 4;

    /// <summary>How bright the painted day outside the windows looks in each period.</summary>
    private static readonly Vector3[] s_outside = [new(1f), new(1.15f), new(0.95f, 0.50f, 0.26f), new(0.05f, 0.06f, 0.12f)];

    private readonly uint[] _pictures = new uint[RoomLight.Periods];

    public LitRoom(RoomLight light)
    {
        Light = light;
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

    /// <summary>Gives a shader the light of a moment.</summary>
    public void Set(ShaderProgram shader, in SkyLight sky)
    {
        SetSun(shader, sky);
        float burning = 0f;
        foreach (RoomLamp lamp in Light.Lamps)
        {
            burning = MathF.Max(burning, Maths.Lerp(lamp.Burning[sky.BakeFrom], lamp.Burning[sky.BakeTo], sky.BakeBlend));
        }

        shader.Set("glowing", burning);
        shader.Set("outside", Vector3.Lerp(s_outside[sky.BakeFrom], s_outside[sky.BakeTo], sky.BakeBlend));
        shader.Set("night", Maths.Lerp(sky.BakeFrom == MeshData.Night ? 1f : 0f, sky.BakeTo == MeshData.Night ? 1f : 0f, sky.BakeBlend));
        shader.Set("lightFrom", LightFromSlot, _pictures[sky.BakeFrom]);
        shader.Set("lightTo", LightToSlot, _pictures[sky.BakeTo]);
    }

    /// <summary>
    /// The camera may stand behind a wall, whose faces then don't show. What hangs on it goes too, 1 for each of the walls
    /// N, E, S and W; close to a wall already, or one would stare into the back of a wardrobe.
    /// </summary>
    public Vector4 HiddenWalls(in CameraView camera)
    {
        const float Near = 0.9f, Away = 0.2f;
        Vector3 low = camera.Position - Light.Corner, high = Light.Size - low, way = Maths.Normalize(Maths.Level(camera.Forward));
        return new Vector4(Hides(high.Z, -way.Z), Hides(high.X, -way.X), Hides(low.Z, way.Z), Hides(low.X, way.X));

        static float Hides(float inside, float inward) => inside < 0f || (inside < Near && inward > Away) ? 1f : 0f;
    }

    public void Dispose()
    {
        foreach (uint picture in _pictures)
        {
            Rlgl.UnloadTexture(picture);
        }
    }

    private static void SetSun(ShaderProgram shader, in SkyLight sky)
    {
        RoomPeriod from = RoomPeriod.All[sky.BakeFrom], to = RoomPeriod.All[sky.BakeTo];
        shader.Set("bakeBlend", sky.BakeBlend);
        shader.Set("sunFrom", from.Sun * (from.SunSeen * (1f - sky.BakeBlend)));
        shader.Set("sunTo", to.Sun * (to.SunSeen * sky.BakeBlend));
        shader.Set("toSunFrom", from.ToSun);
        shader.Set("toSunTo", to.ToSun);
    }
}
