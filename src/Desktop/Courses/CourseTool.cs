/*
 * Lets a developer walk the obstacle course in a window, for a set time or until the window is
 * closed. Run reads the options, opens the window, builds a host on a temporary folder and passes
 * the Runner from ObstacleCourse.Build to Play. Play repeats one order each frame: read the
 * devices, turn the view, step the host, draw.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Raylib_cs;

namespace Corvane.Desktop.Courses;

/// <summary>The tool <c>--dev --course</c>: walk a capsule over an obstacle course and see what physics sees.</summary>
internal static class CourseTool
{
    private const string Help = "WASD walk, Shift run, Space jump, arrows look";

    public static int Run(IReadOnlyList<string> arguments)
    {
        double? seconds = null;
        string? picture = null;
        // Options come as name and value, so i moves by two. An unknown name throws here, before a
        // folder or window exists.
        for (int i = 0; i + 1 < arguments.Count; i += 2)
        {
            switch (arguments[i])
            {
                case "--seconds":
                    seconds = double.Parse(arguments[i + 1], CultureInfo.InvariantCulture);
                    break;
                case "--out":
                    picture = Path.GetFullPath(arguments[i + 1]);
                    break;
                default:
                    throw new ArgumentException("usage: --dev --course [--seconds NUMBER] [--out FILE.png]");
            }
        }

        string saves = Directory.CreateTempSubdirectory("corvane-course-").FullName;
        GameWindow.Open();
        try
        {
            using var host = new Host(new HostOptions { SavesFolder = saves, ContentFolder = saves, IsDeveloper = true });
            Play(host, ObstacleCourse.Build(host), seconds);
            if (picture != null)
            {
                // Raylib saves under the bare name in the working folder, so the picture is moved
                // to the requested place afterwards and replaces what was there.
                Raylib.TakeScreenshot(Path.GetFileName(picture));
                File.Move(Path.GetFileName(picture), picture, true);
            }
        }
        finally
        {
            // The host belongs to the try block and is disposed by now, so the window and the
            // saves folder both outlive it.
            GameWindow.Close();
            Directory.Delete(saves, true);
        }

        return 0;
    }

    private static void Play(Host host, Runner runner, double? seconds)
    {
        host.Blueprint.IsOn = true;
        using var devices = new WindowDevices(host.Devices);
        float yaw = 0f;
        float pitch = 15f;
        Raylib.SetTargetFPS(60);
        // Without a limit the comparison with null is false, and only closing the window ends the
        // loop.
        while (!Raylib.WindowShouldClose() && !(host.Time.RealNow >= seconds))
        {
            devices.Read();
            // Degrees for this frame: at 60 pictures a second a held arrow turns the view by 2.
            float turn = 120f * Raylib.GetFrameTime();
            yaw += ((host.Devices.IsDown(Key.Right) ? 1f : 0f) - (host.Devices.IsDown(Key.Left) ? 1f : 0f)) * turn;
            pitch = Math.Clamp(pitch + ((host.Devices.IsDown(Key.Up) ? 1f : 0f) - (host.Devices.IsDown(Key.Down) ? 1f : 0f)) * turn, -10f, 80f);
            // Set before the host's frame, so that the runner already walks along the new view in
            // this one.
            runner.ViewYaw = yaw;
            host.Frame(Raylib.GetFrameTime());

            Vector3 head = runner.Transform.Position + new Vector3(0f, 1.6f, 0f);
            Quaternion look = Maths.Turn(yaw, pitch);
            var view = new CameraView(head - Vector3.Transform(Vector3.UnitZ, look) * 6f, look);
            Raylib.BeginDrawing();
            Raylib.ClearBackground(new Raylib_cs.Color((byte)16, (byte)20, (byte)28, (byte)255));
            // Has to come before SolidPicture.Draw, which goes through the blueprint's lines.
            host.Blueprint.Draw(head, 40f);
            SolidPicture.Draw(host, view);
            CharacterBody body = runner.Get<CharacterBody>()!;
            Vector3 feet = body.Transform.Position;
            string touch = (body.IsGrounded ? "on the ground" : "in the air") + (body.TouchedSide ? ", touches a side" : "");
            Raylib.DrawText($"{Help}\n{touch}, {Maths.Level(body.Velocity).Length():0.00} m/s, at {feet.X:0.00}, {feet.Y:0.000}, {feet.Z:0.00}", 16, 16, 20, Raylib_cs.Color.RayWhite);
            Raylib.EndDrawing();
        }
    }
}
