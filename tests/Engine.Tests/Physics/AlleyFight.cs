/*
 * Drives a crowded scene one frame at a time as a load for physics and navigation. The constructor
 * builds the alley, bakes navigation from the same geometry and places fighters and crates. Frame
 * advances the host, lets each fighter move and ask its queries through Fight, then sweeps for the
 * camera. Query answers are discarded, while Places exposes the resulting positions. Random draws
 * come from one seeded generator, so changing their number or order changes the run.
 */
using System.Numerics;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Tests.Physics;

/// <summary>
/// The hardest place for physics: twenty-five fighters in an alley three metres wide, with everything
/// that fighters, their camera and their feet ask in one frame.
/// </summary>
public sealed class AlleyFight
{
    /// <summary>
    /// Masks hold one bit per layer: fighters are put on layers 6, 7 and 8 below, matching these
    /// bits. Crates sit on layer 10 and are in none of the masks.
    /// </summary>
    private const int Ground = 1, Obstacle = 1 << 12, Fighters = (1 << 6) | (1 << 7) | (1 << 8), Cover = Ground | Obstacle;

    private readonly Host _host;
    private readonly Random _chance;
    private readonly Fighter[] _fighters = new Fighter[25];
    private readonly Body[] _crates = new Body[6];
    private readonly Collider[] _found = new Collider[20];
    private readonly Hit[] _hits = new Hit[8];
    private int _frame;

    public AlleyFight(Host host, int seed)
    {
        _host = host;
        _chance = new Random(seed);
        var alley = new CollisionData();
        // Lays 24 by 48 squares of one metre, two triangles each, which makes 2304 triangles.
        for (int x = -12; x < 12; x++)
        {
            for (int z = -24; z < 24; z++)
            {
                Vector3 a = new(x, 0f, z), b = new(x + 1f, 0f, z), c = new(x + 1f, 0f, z + 1f), d = new(x, 0f, z + 1f);
                alley.Triangles.Add(new CollisionTriangle(a, b, c, GroundKind.Paving));
                alley.Triangles.Add(new CollisionTriangle(a, c, d, GroundKind.Paving));
            }
        }

        // Pairs of centre and half size. The side walls at x = ±4.5 reach 3 inwards, leaving the
        // alley open from -1.5 to 1.5; the end walls close it at z = ±20. The last two boxes stand
        // inside as obstacles.
        foreach ((Vector3 center, Vector3 half) in new[]
        {
            (new Vector3(-4.5f, 2f, 0f), new Vector3(3f, 2f, 20f)), (new Vector3(4.5f, 2f, 0f), new Vector3(3f, 2f, 20f)),
            (new Vector3(0f, 2f, -20.5f), new Vector3(8f, 2f, 0.5f)), (new Vector3(0f, 2f, 20.5f), new Vector3(8f, 2f, 0.5f)),
            (new Vector3(-1.2f, 0.5f, 6f), new Vector3(0.3f, 0.5f, 0.4f)), (new Vector3(1.1f, 0.6f, -7f), new Vector3(0.4f, 0.6f, 0.4f)),
        })
        {
            alley.Boxes.Add(new CollisionBox(center, half, 0f, GroundKind.Asphalt));
        }

        SceneObject scenery = host.World.Create("alley", active: false);
        scenery.Add<MeshCollider>().Data = alley;
        scenery.SetActive(true);
        host.Navigation.Add(NavigationWorld.Bake(alley, [Vector3.Zero]));
        for (int i = 0; i < _fighters.Length; i++)
        {
            SceneObject thing = host.World.Create($"fighter {i}", active: false);
            thing.Layer = i == 0 ? 6 : i < 5 ? 7 : 8;
            // Three columns at x = -1, 0 and 1, with z running from -17 to 16.6, so everyone
            // starts between the end walls.
            thing.Transform.Position = new Vector3(i % 3 - 1f, 0f, i * 1.4f - 17f);
            NavigationAgent agent = thing.Add<NavigationAgent>();
            // The agent only proposes a position; Fight moves the body and reports back where it
            // got to.
            agent.MovesObject = false;
            agent.StoppingDistance = 1.2f;
            agent.Priority = 30 + i;
            _fighters[i] = new Fighter { Body = thing.Add<CharacterBody>(), Agent = agent };
            _fighters[i].Body.Touched += Shove;
            thing.SetActive(true);
        }

        for (int i = 0; i < _crates.Length; i++)
        {
            SceneObject thing = host.World.Create($"crate {i}", active: false);
            thing.Layer = 10;
            // The division is of integers, so crates pair up in three layers at heights 0.3, 0.85
            // and 1.4.
            thing.Transform.Position = new Vector3(i % 2 - 0.5f, 0.3f + i / 2 * 0.55f, 12f);
            thing.Add<BoxCollider>().Size = new Vector3(0.5f);
            _crates[i] = thing.Add<Body>();
            thing.SetActive(true);
        }
    }

    private sealed class Fighter
    {
        public required CharacterBody Body;
        public required NavigationAgent Agent;
        /// <summary>
        /// Speed of a running lunge in metres per second; Fight wears it down to zero.
        /// </summary>
        public Vector3 Lunge;
    }

    public IEnumerable<Vector3> Places => _fighters.Select(fighter => fighter.Body.Transform.Position).Concat(_crates.Select(crate => crate.Transform.Position));

    public void Frame()
    {
        _host.Frame(1.0 / 60.0);
        _frame++;
        for (int i = 0; i < _fighters.Length; i++)
        {
            Fight(i);
        }

        // The camera feels for a free place round the player, after everybody moved.
        Vector3 head = _fighters[0].Body.Transform.Position + new Vector3(0f, 1.5f, 0f);
        // Sixty directions six degrees apart make a full circle.
        for (int i = 0; i < 60; i++)
        {
            _host.Physics.SweepSphere(head, 0.2f, Vector3.Transform(-Vector3.UnitZ, Maths.Turn(i * 6f, 15f)), 7f, Cover, out _);
        }
    }

    private static void Shove(CharacterContact contact)
    {
        // Contacts pointing clearly downwards are left out, so standing on a crate does not shove
        // it.
        if (contact.Collider.Body is { IsKinematic: false } crate && contact.Direction.Y >= -0.3f)
        {
            crate.Velocity = Maths.Level(contact.Direction) * 2f;
        }
    }

    private void Fight(int number)
    {
        Fighter fighter = _fighters[number];
        // The first five each chase one of fighters 5 to 24, changing every 120 frames: number 2
        // at frame 240 gets 5 + (14 + 2) % 20 = 21. The other twenty share one target among the
        // first five, changing every 240 frames.
        Fighter target = _fighters[number < 5 ? 5 + (number * 7 + _frame / 120) % 20 : _frame / 240 % 5];
        PhysicsWorld physics = _host.Physics;
        Vector3 place = fighter.Body.Transform.Position;
        Vector3 goal = target.Body.Transform.Position;
        float time = _host.Time.FrameTime;
        fighter.Agent.SetDestination(goal);
        for (int i = 0; i < 4; i++)
        {
            _host.Navigation.CanReach(place, _fighters[(number + i * 5) % _fighters.Length].Body.Transform.Position);
        }

        Vector3 step = Maths.Level(fighter.Agent.NextPosition - place);
        if (_chance.Next(200) == 0)
        {
            // Starting at 12 and losing 40 per second, a lunge lasts 0.3 seconds and covers about
            // 1.8 metres if nothing stops it.
            fighter.Lunge = Maths.Normalize(Maths.Level(goal - place)) * 12f;
        }

        fighter.Body.Move(step + new Vector3(0f, -2f * time, 0f));
        fighter.Body.Move(fighter.Lunge * time);
        if (number % 2 == 0)
        {
            fighter.Body.Move(new Vector3(_chance.NextSingle() - 0.5f, 0f, _chance.NextSingle() - 0.5f) * time);
        }

        fighter.Lunge = Maths.MoveToward(fighter.Lunge, Vector3.Zero, 40f * time);
        // Walls and other fighters may have cut the moves short, so the agent is set to the real
        // place; otherwise its next step would start from where the body is not.
        fighter.Agent.NextPosition = fighter.Body.Transform.Position;
        Vector3 chest = place + Vector3.UnitY;
        physics.Ray(chest, goal - place, (goal - place).Length(), Cover, out _);
        physics.Ray(chest, -Vector3.UnitY, 2f, Cover, out _);
        physics.SweepSphere(chest, 0.24f, step, 0.9f, Cover | Fighters, out _);
        physics.SweepSphere(chest, 0.24f, Vector3.Transform(Vector3.UnitZ, Maths.Turn(_frame * 45f)), 1.2f, Cover | Fighters, _hits);
        physics.OverlapSphere(place, 1.5f, Fighters, _found);
    }
}
