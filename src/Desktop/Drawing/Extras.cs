/*
 * Stands a crowd before a camera, or plays one effect there, so that a folder's place can be
 * viewed with life in it. The constructor gathers the ground's triangles and then adds the lamps
 * to the scene; lamps, walkers and effects all get their height from that ground through GroundAt.
 * Place chooses the walkers and keeps them, and Walk writes them into the scene's crowd again at
 * each call. Play runs a game host of its own, which Dispose ends together with its folder.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Desktop.Sheets;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Engine.Storage;
using Corvane.Game.Town;

namespace Corvane.Desktop.Drawing;

/// <summary>Fills a viewed place with its lamps and with walking people.</summary>
internal sealed class Extras : IDisposable
{
    /// <summary>Where the game's camera has the player: metres before it and to its right.</summary>
    private const float PlayerAway = 4.9f, PlayerSide = -0.8f;

    private readonly WorldScene _scene;
    private readonly float _lamps;
    private readonly List<CollisionTriangle> _ground = [];
    private readonly List<Walker> _walkers = [];
    private Cast? _cast;
    private Host? _host;
    private string? _saves;

    public Extras(string folder, WorldScene scene, in SkyLight light)
    {
        _scene = scene;
        _lamps = light.LampLight;
        // The ground must be complete before the lamps are read: GroundAt answers 0 as long as
        // there are no triangles.
        foreach (string solid in Directory.EnumerateFiles(folder, "*.collision"))
        {
            using var reader = new BinaryReader(File.OpenRead(solid));
            _ground.AddRange(CollisionData.Read(reader).Triangles);
        }

        string places = Path.Combine(folder, Path.GetFileName(TownPlaces.File));
        if (File.Exists(places))
        {
            foreach (TownPlaces.Lamp lamp in new Serializer().FromText<TownPlaces>(File.ReadAllText(places))!.lamps)
            {
                scene.Lamps.Add(new NightLamp(lamp.position, lamp.color, lamp.reach, GroundAt(lamp.position)));
            }
        }
    }

    /// <summary>Puts the player before the camera and the others all over the street.</summary>
    public void Place(in CameraView camera, int count, float coarseness)
    {
        if (count == 0)
        {
            return;
        }

        _cast = new Cast();
        string[] ids = _cast.AllIds;
        // The fixed seed gives the same crowd for the same camera and count. Another draw added
        // inside the loop would shift everybody after it.
        var random = new Random(7);
        float facing = Maths.Yaw(camera.Forward);
        for (int i = 0; i < count; i++)
        {
            // Others stand 6 to 40 metres away, and the power draws them nearer: a draw of 0.25
            // gives 6 + 34 × 0.125 = 10.25 metres. The strip they fill is 8.4 metres wide at 6
            // metres and stays at 13 from about 9.3 on.
            float away = i == 0 ? PlayerAway : 6f + 34f * MathF.Pow(random.NextSingle(), 1.5f), side = i == 0 ? PlayerSide : (random.NextSingle() - 0.5f) * MathF.Min(13f, away * 1.4f);
            Vector3 place = camera.Position + Vector3.Transform(new Vector3(side, 0f, away), Maths.Turn(facing));
            // Until here the place has the camera's height, so ground higher than the lens is
            // passed over.
            place.Y = GroundAt(place);
            float yaw = i == 0 ? facing : random.NextSingle() * 360f;
            Vector3 lamps = _scene.Lamps.LightAt(place + Vector3.UnitY * 1.2f, out Vector3 toLamps) * _lamps;
            _walkers.Add(new Walker(_cast.Load(ids[i * 7 % ids.Length]), Crowd.LevelAt(away, coarseness), place, yaw, random.NextSingle(), new PersonLook { Lamps = lamps, ToLamps = toLamps, Road = new Vector4(lamps, place.Y) }));
        }

        Walk(0f);
    }

    /// <summary>Brings everybody so many steps farther, on the spot.</summary>
    public void Walk(float steps)
    {
        _scene.Crowd.Clear();
        foreach (Walker walker in _walkers)
        {
            _scene.Crowd.Add(walker.Shape, walker.Level, walker.Place, walker.Look, out Span<Matrix4x4> bones);
            // The phase wraps within one round of the walk: 0.7 and 0.5 steps more give 0.2.
            // Turning comes before moving, so that each one turns about his own place and not
            // about the world's middle.
            walker.Shape.Model.WriteBones(_cast!.PoseOf(walker.Shape.Model, "walk", (walker.Step + steps) % 1f), Matrix4x4.CreateRotationY(walker.Yaw * Maths.DegreesToRadians) * Matrix4x4.CreateTranslation(walker.Place), bones);
            Hanging.LetHang(walker.Shape.Model, bones);
        }
    }

    /// <summary>Plays an effect where the player stands, up to the moment that shows most of it.</summary>
    public void Play(string name, in CameraView camera)
    {
        const float Frame = 1f / 60f, Longest = 1.2f;
        _saves = Directory.CreateTempSubdirectory("corvane-view-").FullName;
        _host = new Host(new HostOptions { ContentFolder = ContentFolder.Find(), SavesFolder = _saves, IsDeveloper = true });
        Vector3 forward = Maths.Normalize(Maths.Level(camera.Forward)), place = camera.Position + forward * PlayerAway + Vector3.Transform(Vector3.UnitX, camera.Rotation) * PlayerSide;
        place.Y = GroundAt(place);
        Effect effect = _host.Effects.Play(name, place, forward)!;
        _scene.Effects = new DrawnEffects(_host.Effects, GroundAt) { FrameTime = Frame, RealTime = Frame };
        // Stops after 40% of the effect, at the latest after 1.2 seconds: one of 2 seconds runs
        // for 0.8, one of 5 for 1.2.
        for (float time = 0f; time < MathF.Min(Longest, effect.Recipe.Length * 0.4f); time += Frame)
        {
            _host.Frame(Frame);
            _scene.Effects.Pieces.Step(_scene.Effects.Playing, camera, Frame, Frame);
        }
    }

    public void Dispose()
    {
        _walkers.ForEach(static walker => walker.Shape.Dispose());
        _cast?.Dispose();
        _host?.Dispose();
        // Only Play makes this folder. It goes after the host that was given it for its saves.
        if (_saves != null)
        {
            Directory.Delete(_saves, true);
        }
    }

    /// <summary>The highest ground below a place.</summary>
    private float GroundAt(Vector3 place)
    {
        float best = float.MinValue;
        foreach (CollisionTriangle triangle in _ground)
        {
            Vector3 normal = Vector3.Cross(triangle.B - triangle.A, triangle.C - triangle.A);
            // Upright or empty triangles have no single height here, and the division below needs
            // a normal that is not level.
            if (MathF.Abs(normal.Y) < 1e-6f || !Holds(triangle, place.X, place.Z))
            {
                continue;
            }

            // Solves the triangle's plane for Y. With A at the origin and normal (-1, 1, 0), X =
            // 0.5 gives a height of 0.5.
            float height = triangle.A.Y - ((place.X - triangle.A.X) * normal.X + (place.Z - triangle.A.Z) * normal.Z) / normal.Y;
            best = height <= place.Y ? MathF.Max(best, height) : best;
        }

        return best > float.MinValue ? best : 0f;
    }

    /// <summary>
    /// Seen from above, a point is inside when it lies on the same side of all three edges. Both
    /// signs count, so the winding does not matter, and a point on an edge is inside.
    /// </summary>
    private static bool Holds(in CollisionTriangle t, float x, float z)
    {
        float a = Side(t.A, t.B, x, z), b = Side(t.B, t.C, x, z), c = Side(t.C, t.A, x, z);
        return (a >= 0f && b >= 0f && c >= 0f) || (a <= 0f && b <= 0f && c <= 0f);

        static float Side(Vector3 from, Vector3 to, float x, float z) => (to.X - from.X) * (z - from.Z) - (to.Z - from.Z) * (x - from.X);
    }

    private readonly record struct Walker(PersonShape Shape, int Level, Vector3 Place, float Yaw, float Step, PersonLook Look);
}
