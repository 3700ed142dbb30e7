/*
 * Checks how an agent plans and walks in a yard whose mesh is baked once and shared by the tests.
 * Open makes a fresh course from the same collision data and adds the mesh to it, and Agent puts
 * an agent there. The tests then set a goal, let frames pass, and compare distances, places and
 * states with what the yard's measures give. Some let the agent move its object, while another
 * writes the place back as a body would.
 */
using System.Numerics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Engine.Tests.Physics;

namespace Corvane.Engine.Tests.Navigation;

public class NavigationAgentTests
{
    /// <summary>A yard of 40 by 40 metres with a house in the middle and a walled-off corner.</summary>
    private static readonly CollisionData s_yard = Yard();
    /// <summary>
    /// Static fields are set in the order they are written, so this has to stay below s_yard, which
    /// it is baked from.
    /// </summary>
    private static readonly NavigationMesh s_mesh = NavigationWorld.Bake(s_yard, []);

    private static CollisionData Yard()
    {
        var data = new CollisionData();
        // The top of the ground lies at height 0, since its middle is at -0.5 and its half height
        // is 0.5.
        data.Boxes.Add(new CollisionBox(new(0f, -0.5f, 0f), new(20f, 0.5f, 20f), 0f, GroundKind.Asphalt));
        data.Boxes.Add(new CollisionBox(new(0f, 2f, 0f), new(5f, 2f, 5f), 0f, GroundKind.Asphalt));
        // This wall and the next meet at x 15 and z 14 and close off the corner beyond, which
        // makes it an island of its own.
        data.Boxes.Add(new CollisionBox(new(17.5f, 1f, 14f), new(2.5f, 1f, 0.2f), 0f, GroundKind.Asphalt));
        data.Boxes.Add(new CollisionBox(new(15f, 1f, 17f), new(0.2f, 1f, 3.2f), 0f, GroundKind.Asphalt));
        return data;
    }

    /// <summary>
    /// The caller owns the course and has to dispose it.
    /// </summary>
    private static Course Open()
    {
        var course = new Course();
        course.Mesh(s_yard);
        course.Game.Host.Navigation.Add(s_mesh);
        return course;
    }

    private static NavigationAgent Agent(Course course, Vector3 place, Action<NavigationAgent>? set = null)
    {
        // The object stays inactive until its place and the caller's settings are in, so the agent
        // wakes with them and not with defaults.
        SceneObject thing = course.Game.World.Create("agent", active: false);
        thing.Transform.Position = place;
        NavigationAgent agent = thing.Add<NavigationAgent>();
        set?.Invoke(agent);
        thing.SetActive(true);
        return agent;
    }

    [Fact]
    public void The_remaining_distance_is_the_walk_round_the_house_and_known_at_once()
    {
        using Course course = Open();
        NavigationAgent agent = Agent(course, new(0f, 0f, -8f), agent => agent.StoppingDistance = 1.5f);
        Assert.Equal(float.PositiveInfinity, agent.RemainingDistance);
        Assert.True(agent.SetDestination(new(0f, 0f, 8f)));
        float told = agent.RemainingDistance;
        // The mesh keeps 0.3 from the walls at 5, so the way turns at 5.3. That is 10.6 along the
        // house and twice the slant from (0, -8) to (5.3, -5.3), about 5.95, or 22.5 in all.
        float round = 10.6f + 2f * new Vector2(5.3f, 2.7f).Length();
        Assert.Equal(round, told, round * 0.05f);

        float walked = 0f;
        Vector3 last = agent.Transform.Position;
        float fastest = 0f;
        for (int i = 0; i < 60 * 12; i++)
        {
            course.Game.Frames(1);
            walked += (agent.Transform.Position - last).Length();
            last = agent.Transform.Position;
            fastest = MathF.Max(fastest, agent.Velocity.Length());
            // Setting the same goal every frame must neither slow the agent nor make its way
            // longer.
            Assert.True(agent.SetDestination(new(0f, 0f, 8f)));
        }

        // The agent stops 1.5 short of the goal, so it walks about 21 metres. At 3.5 a second that
        // takes some 6 of the 12 seconds.
        Assert.Equal(told - 1.5f, walked, told * 0.05f);
        Assert.Equal(1.5f, agent.RemainingDistance, 0.05f);
        Assert.Equal(3.5f, fastest, 0.05f);
        Assert.Equal(Vector3.Zero, agent.Velocity);
        Assert.True(agent.HasPath);
    }

    [Fact]
    public void Goals_off_the_mesh_are_approached_or_refused()
    {
        using Course course = Open();
        NavigationAgent agent = Agent(course, new(0f, 0f, -8f));
        Assert.True(agent.SetDestination(new(-10f, 0f, 0f)));
        Vector3 corner = agent.Path.Corners[^1];
        Assert.False(agent.SetDestination(new(200f, 0f, 0f)));
        Assert.False(agent.SetDestination(new(0f, 12f, 0f)));
        // A refused goal leaves the earlier path as it was.
        Assert.Equal(corner, agent.Path.Corners[^1]);

        // Inside the house: as near as one can come, and told as partial. Within reach of a path's end it is complete.
        Assert.True(agent.SetDestination(new(0f, 0f, -3f)));
        Assert.Equal(PathStatus.Partial, agent.PathStatus);
        Assert.Equal(-5.3f, agent.Path.Corners[^1].Z, 0.05f);
        // This goal is 0.5 from the edge of the mesh at -5.3, near enough to count as reached,
        // while the one at -3 was 2.3 away.
        Assert.True(agent.SetDestination(new(0f, 0f, -4.8f)));
        Assert.Equal(PathStatus.Complete, agent.PathStatus);

        // Behind the wall: another island.
        Assert.True(agent.SetDestination(new(18f, 0f, 18f)));
        Assert.Equal(PathStatus.Partial, agent.PathStatus);
        Assert.True(float.IsFinite(agent.RemainingDistance));

        NavigationAgent lost = Agent(course, new(0f, 9f, 0f));
        Assert.False(lost.IsOnMesh);
        Assert.False(lost.SetDestination(new(0f, 0f, 8f)));
    }

    [Fact]
    public void A_body_that_writes_its_place_back_leads_the_planner()
    {
        using Course course = Open();
        NavigationAgent agent = Agent(course, new(-8f, 0f, -8f), agent => agent.MovesObject = false);
        Assert.True(agent.SetDestination(new(-8f, 0f, 8f)));
        course.Game.Frames(30);
        // With MovesObject off only NextPosition goes ahead, and the object waits for someone else
        // to move it.
        Assert.Equal(new Vector3(-8f, 0f, -8f), agent.Transform.Position);
        Assert.True(agent.NextPosition.Z > -7.5f);

        // Thrown round the corner it finds another way to the same goal.
        agent.NextPosition = new(8f, 0f, -2f);
        Assert.Equal(new Vector3(-8f, 0f, 8f), agent.Destination);
        // The way round the corner at (5.3, 5.3) is about 7.8 and 13.6, or 21.4 together.
        Assert.InRange(agent.RemainingDistance, 17f, 24f);
        agent.NextPosition = new(8f, 30f, -2f);
        Assert.False(agent.IsOnMesh);
        agent.NextPosition = new(8f, 0.5f, 2f);
        Assert.True(agent.IsOnMesh);
        // A place half a metre up is still taken as on the mesh and drawn down to the ground.
        Assert.Equal(0f, agent.NextPosition.Y, 0.05f);

        Assert.False(agent.Warp(new(300f, 0f, 0f)));
        Assert.True(agent.Warp(new(-8f, 0.5f, 4f)));
        // Warp moves the object too, even with MovesObject off, and keeps the goal, which is now 4
        // metres away.
        Assert.Equal(new Vector3(-8f, 0f, 4f), agent.Transform.Position);
        Assert.Equal(4f, agent.RemainingDistance, 0.05f);
    }

    [Fact]
    public void Stopped_agents_brake_and_keep_their_path()
    {
        using Course course = Open();
        NavigationAgent agent = Agent(course, new(-8f, 0f, -15f));
        agent.SetDestination(new(-8f, 0f, 15f));
        course.Game.Frames(90);
        agent.IsStopped = true;
        course.Game.Frames(60);
        Assert.Equal(Vector3.Zero, agent.Velocity);
        Assert.True(agent.HasPath);
        Vector3 held = agent.Transform.Position;
        agent.IsStopped = false;
        course.Game.Frames(60);
        // At up to 3.5 a second, more than 2 metres in one second leaves room for getting up to
        // speed again.
        Assert.True((agent.Transform.Position - held).Length() > 2f);
        // The way leads along positive Z, which is yaw 0.
        Assert.Equal(0f, agent.Transform.Yaw, 1f);
    }

    [Theory]
    [InlineData(50, 50)]
    [InlineData(30, 60)]
    public void Two_who_meet_walk_round_each_other(int first, int second)
    {
        using Course course = Open();
        NavigationAgent left = Agent(course, new(-15f, 0f, -10f), agent => agent.Priority = first);
        NavigationAgent right = Agent(course, new(-3f, 0f, -10f), agent => agent.Priority = second);
        left.SetDestination(new(-3f, 0f, -10f));
        right.SetDestination(new(-15f, 0f, -10f));
        float nearest = float.PositiveInfinity;
        float strayed = 0f;
        // Each has 12 metres to go, so six seconds leave time for the detour and for coming to
        // rest.
        for (int i = 0; i < 60 * 6; i++)
        {
            course.Game.Frames(1);
            nearest = MathF.Min(nearest, (left.Transform.Position - right.Transform.Position).Length());
            strayed = MathF.Max(strayed, MathF.Abs(left.Transform.Position.Z + 10f));
        }

        Assert.InRange(nearest, 0.5f, 1.5f);
        // With 30 against 60 the lower number keeps its line and the other goes round. With equal
        // numbers the left one has to give way as well.
        Assert.Equal(first < second, strayed < 0.01f);
        Assert.Equal(-3f, left.Transform.Position.X, 0.1f);
        Assert.Equal(-15f, right.Transform.Position.X, 0.1f);
    }
}
