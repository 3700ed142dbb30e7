using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>Draws the sun that shows in the air: behind the windows of a room, and between the houses of a street when it stands low.</summary>
internal sealed class ShaftPainter(string shaders) : IDisposable
{
    private const int MostWindows = 6, RowsOfBox = 4, RoomSmaller = 2, StreetSmaller = 4, One = 1, Zero = 0, OneMinusSourceColor = 0x0301, Add = 0x8006;

    /// <summary>From the strength of the sun to that of a metre of lit air.</summary>
    private const float RoomAir = 0.9f, StreetAir = 0.003f, SlatStep = 0.16f;

    private readonly ShaderProgram _room = new(shaders, "screen.vs", "shafts.fs"), _street = new(shaders, "screen.vs", "beams.fs", "STILL"), _copy = new(shaders, "screen.vs", "copy.fs");
    private readonly Vector4[] _boxes = new Vector4[MostWindows * RowsOfBox];
    private Target? _small;

    /// <summary>Adds the light in a room to a finished picture with its depth.</summary>
    /// <param name="nothing">A vertex array without corners.</param>
    public void DrawInRoom(Target world, LitRoom room, in CameraView camera, in SkyLight sky, float aspect, uint nothing)
    {
        int period = sky.BakeBlend < 0.5f ? sky.BakeFrom : sky.BakeTo;
        RoomPeriod day = RoomPeriod.All[period];
        (float from, float to) = LitRoom.SunShares(sky);
        float strength = day.Shafts * (from + to);
        int count = FindBoxes(room.Light, room.ToSun(period), camera.Position);
        if (strength < 0.01f || count == 0)
        {
            return;
        }

        _room.Use();
        _room.Set("boxes", _boxes);
        _room.Set("count", count);
        _room.Set("shining", Maths.Normalize(day.Sun) * (strength * RoomAir));
        Draw(_room, world, RoomSmaller, camera, aspect, nothing);
    }

    /// <summary>Adds the light that falls between houses and through trees.</summary>
    /// <param name="setShadows">Tells a shader what stands in the sun's way.</param>
    public void DrawInStreet(Target world, in CameraView camera, in SkyLight sky, float aspect, Action<ShaderProgram> setShadows, uint nothing)
    {
        if (sky.Shafts < 0.01f)
        {
            return;
        }

        _street.Use();
        setShadows(_street);
        _street.Set("toSun", sky.ToSun);
        _street.Set("shining", sky.Sun * (sky.Shafts * StreetAir));
        Draw(_street, world, StreetSmaller, camera, aspect, nothing);
    }

    /// <summary>Draws into a smaller picture, and adds that one softly.</summary>
    private void Draw(ShaderProgram shafts, Target world, int smaller, in CameraView camera, float aspect, uint nothing)
    {
        int wide = Math.Max(1, world.Width / smaller), high = Math.Max(1, world.Height / smaller);
        if (_small == null || _small.Width != wide || _small.Height != high)
        {
            _small?.Dispose();
            _small = Target.OfColor(wide, high, false);
        }

        float up = MathF.Tan(camera.FieldOfView * Maths.DegreesToRadians * 0.5f);
        Vector3 rayRight = Vector3.Transform(Vector3.UnitX, camera.Rotation) * (up * aspect), rayUp = Vector3.Transform(Vector3.UnitY, camera.Rotation) * up;
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(nothing);
        _small.Use();
        shafts.Set("eye", camera.Position);
        shafts.Set("cornerRay", camera.Forward - rayRight - rayUp);
        shafts.Set("rayRight", rayRight * 2f);
        shafts.Set("rayUp", rayUp * 2f);
        shafts.Set("nearAndFar", new Vector2(camera.Near, camera.Far));
        shafts.Set("drawn", world.Drawn);
        shafts.Set("depth", 0, world.Depth);
        Card.Draw(3);

        world.Use();
        Rlgl.EnableColorBlend();
        Rlgl.SetBlendFactorsSeparate(One, OneMinusSourceColor, Zero, One, Add, Add);
        Rlgl.SetBlendMode(BlendMode.CustomSeparate);
        Rlgl.EnableVertexArray(nothing);
        _copy.Use();
        _copy.Set("one", new Vector2(1f / wide, 1f / high));
        _copy.Set("picture", 0, _small.Color);
        Card.Draw(3);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.DisableColorBlend();
        Rlgl.EnableDepthTest();
    }

    public void Dispose()
    {
        _room.Dispose();
        _street.Dispose();
        _copy.Dispose();
        _small?.Dispose();
    }

    /// <summary>Writes for each sunny window how a place turns into its share across, up and along the light.</summary>
    private int FindBoxes(RoomLight room, Vector3 toSun, Vector3 eye)
    {
        int count = 0;
        foreach (RoomWindow window in room.Windows)
        {
            if (count == MostWindows || Vector3.Dot(window.Outward, toSun) < 0.1f)
            {
                continue;
            }

            Vector3 across = window.Across * window.Size.X, up = Vector3.UnitY * window.Size.Y, inward = -toSun, corner = window.Middle - (across + up) / 2f;
            float volume = Vector3.Dot(across, Vector3.Cross(up, inward));
            Vector3 a = Vector3.Cross(up, inward) / volume, b = Vector3.Cross(inward, across) / volume, c = Vector3.Cross(across, up) / volume;
            _boxes[count * RowsOfBox] = new Vector4(a, Vector3.Dot(a, eye - corner));
            _boxes[count * RowsOfBox + 1] = new Vector4(b, Vector3.Dot(b, eye - corner));
            _boxes[count * RowsOfBox + 2] = new Vector4(c, Vector3.Dot(c, eye - corner));
            _boxes[count * RowsOfBox + 3] = new Vector4(window.HasSlats ? window.Size.Y / SlatStep : 0f, 0f, 0f, 0f);
            count++;
        }

        return count;
    }
}
