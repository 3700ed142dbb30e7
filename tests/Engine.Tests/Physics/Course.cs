/*
 * Sets up small physics scenes for tests in a TestGame that the course owns and disposes. Box,
 * Mesh and Walker each put one object into the game's world and return its component, while Floor
 * and Ramp only work out numbers for them. Walk then runs the game and moves a walker frame by
 * frame, so a test builds its scene first and walks or queries afterwards.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

/// <summary>A bare course of ground, walls and stairs, and somebody to walk it.</summary>
internal sealed class Course : IDisposable
{
    public TestGame Game { get; } = new();

    public PhysicsWorld Physics => Game.Host.Physics;

    public void Dispose() => Game.Dispose();

    /// <summary>
    /// The object is made inactive and switched on last, so layer, place and size are all set by
    /// the time the collider becomes active.
    /// </summary>
    public BoxCollider Box(Vector3 center, Vector3 size, float yaw = 0f, float pitch = 0f, int layer = 0, string name = "box")
    {
        SceneObject thing = Game.World.Create(name, active: false);
        thing.Layer = layer;
        thing.Transform.Place(center, Maths.Turn(yaw, pitch));
        BoxCollider box = thing.Add<BoxCollider>();
        box.Size = size;
        thing.SetActive(true);
        return box;
    }

    public MeshCollider Mesh(CollisionData data, int layer = 0)
    {
        SceneObject thing = Game.World.Create("mesh", active: false);
        thing.Layer = layer;
        MeshCollider mesh = thing.Add<MeshCollider>();
        mesh.Data = data;
        thing.SetActive(true);
        return mesh;
    }

    /// <summary>
    /// One metre thick and centred at -0.5, so the top lies at a height of 0.
    /// </summary>
    public BoxCollider Floor(float size = 200f) => Box(new Vector3(0f, -0.5f, 0f), new Vector3(size, 1f, size), name: "floor");

    /// <summary>A slope that begins at a height of 0 and rises along +Z.</summary>
    public MeshCollider Ramp(float angle, float start, float length, float width = 4f)
    {
        // The angle is in degrees: 45 over a length of 3 rises 3.
        float rise = MathF.Tan(angle * Maths.DegreesToRadians) * length;
        var data = new CollisionData();
        // Width counts to either side of the middle, so 4 gives a ramp 8 wide.
        Quad(data, new(-width, 0f, start), new(width, 0f, start), new(width, rise, start + length), new(-width, rise, start + length));
        return Mesh(data);
    }

    /// <summary>
    /// The corners must go round the edge in order, because both triangles share the diagonal from
    /// a to c.
    /// </summary>
    public static void Quad(CollisionData data, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        data.Triangles.Add(new CollisionTriangle(a, b, c, GroundKind.Asphalt));
        data.Triangles.Add(new CollisionTriangle(a, c, d, GroundKind.Asphalt));
    }

    public CharacterBody Walker(Vector3 place, string name = "walker", int layer = 0)
    {
        SceneObject thing = Game.World.Create(name, active: false);
        thing.Layer = layer;
        thing.Transform.Position = place;
        CharacterBody body = thing.Add<CharacterBody>();
        thing.SetActive(true);
        return body;
    }

    /// <summary>Moves somebody for some seconds, with the press to the ground that walkers have.</summary>
    public void Walk(CharacterBody walker, Vector3 speed, float seconds, int framesASecond = 60, Action? each = null)
    {
        int frames = (int)MathF.Round(seconds * framesASecond);
        for (int i = 0; i < frames; i++)
        {
            // The frame runs before the move, which reads FrameTime.
            Game.Frames(1, 1.0 / framesASecond);
            walker.Move((speed + new Vector3(0f, -2f, 0f)) * Game.Host.Time.FrameTime);
            each?.Invoke();
        }
    }
}
