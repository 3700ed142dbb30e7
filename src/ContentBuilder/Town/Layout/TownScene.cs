/*
 * Sorts all that the finished layout holds into square cells and hands each cell actions that draw
 * its share. The constructor walks through ground, houses, things, edges and horizon; each step
 * finds the cell for a place through CellAt and adds an action that takes a MeshBuilder. An action
 * serves several levels of detail and asks mesh.Near and mesh.Far how fine its work should be.
 * Build then builds the cells in parallel. Collision, Fences, Fronts, Furniture, Veils and Lamps
 * read what the actions left in the near meshes, so they belong after Build, while Steps needs
 * only the layout.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Buildings;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Turns the layout into meshes, cell by cell, and into the shapes that stop people.</summary>
public sealed class TownScene
{
    private const float FenceHeight = 3f, PostWidth = 0.35f;

    /// <summary>Whatever covers more ground, in quarters of square metres, is a wall to the camera.</summary>
    private const float LargestVeil = 2.5f;

    private const int HorizonCell = 128, GroundBlock = 8;

    private readonly TownLayout _layout;
    /// <summary>
    /// The key is the chunk's name and the cell's lower corner. Where two chunks share a square,
    /// each gets a cell of its own there. CellAt makes entries on demand, so a place without
    /// content has none.
    /// </summary>
    private readonly Dictionary<(string, int, int), TownCell> _cells = [];

    private readonly ParkedVehicles _vehicles;

    public TownScene(TownLayout layout, ParkedVehicles vehicles)
    {
        (_layout, _vehicles) = (layout, vehicles);
        AddGround();
        AddHouses();
        AddThings();
        AddEdges();
        AddHorizon();
    }

    public IReadOnlyCollection<TownCell> Cells => _cells.Values;

    public IEnumerable<Lamp> Lamps => Cells.SelectMany(cell => cell.Near.Lamps);

    /// <summary>
    /// Actions of different cells may run at the same time. What they share, such as the layout,
    /// the horizon and the vehicles, must bear that, and no action may add a cell.
    /// </summary>
    public void Build() => Parallel.ForEach(Cells, cell => cell.Build());

    public CollisionData Collision()
    {
        var collision = new CollisionData();
        // Sorting by ordinal name keeps the order of the boxes independent of the dictionary and
        // of the machine's culture.
        collision.Boxes.AddRange(Cells.OrderBy(cell => cell.Name, StringComparer.Ordinal).SelectMany(cell => cell.Near.Solids));
        const int Block = 8;
        for (int z = Land.Bottom; z < Land.Bottom + Land.Size; z += Block)
        {
            for (int x = Land.Left; x < Land.Left + Land.Size; x += Block)
            {
                // A plain block is built in one step of 8, any other in steps of 2, so flat ground
                // costs few triangles and slopes keep their shape under the feet.
                _layout.Land.Mesher.Build(collision, x, z, x + Block, z + Block, IsPlain(x, z, Block) ? Block : 2);
            }
        }

        return collision;
    }

    public CollisionData Fences() => Boxes(mesh => mesh.Fences);

    public CollisionData Fronts() => Boxes(mesh => mesh.Fronts);

    public CollisionData Furniture() => Boxes(mesh => mesh.Furniture);

    /// <summary>What may come between the camera and the player, see <see cref="MeshBuilder.Veils"/>.</summary>
    public CollisionData Veils() => Boxes(mesh => mesh.Veils);

    /// <summary>What feet feel on the slopes that people walk.</summary>
    public CollisionData Steps()
    {
        var collision = new CollisionData();
        foreach (Street street in Stairways)
        {
            Stairs.AddTreads(_layout, street, collision);
        }

        return collision;
    }

    /// <summary>
    /// Only near meshes are read: a box that an action adds at another level of detail alone would
    /// never arrive here.
    /// </summary>
    private CollisionData Boxes(Func<MeshBuilder, List<CollisionBox>> of)
    {
        var collision = new CollisionData();
        collision.Boxes.AddRange(Cells.OrderBy(cell => cell.Name, StringComparer.Ordinal).SelectMany(cell => of(cell.Near)));
        return collision;
    }

    /// <summary>
    /// Both the drawn stairs and the treads of Steps start from this choice, so they cover the same
    /// streets.
    /// </summary>
    private IEnumerable<Street> Stairways => _layout.Plan.Streets.Values.Where(street => street.Kind.Surface == "steps");

    /// <summary>One kind of ground without a bend: two triangles will do.</summary>
    private bool IsPlain(int left, int bottom, int size)
    {
        GroundLayer first = _layout.Land.Mesher.At(new Vector2(left, bottom));
        Field heights = _layout.Land.Heights;
        for (int z = bottom; z <= bottom + size; z += 2)
        {
            for (int x = left; x <= left + size; x += 2)
            {
                float u = (x - left) / (float)size, v = (z - bottom) / (float)size;
                // The height a surface through the four corners alone would have here. With 1
                // along the bottom and 2 along the top, a quarter of the way up it is 1.25; real
                // ground at 1.30 is off by 0.05, more than the 0.02 allowed, so the block isn't
                // plain. Both loops include the far edge, so a change of ground right on the
                // border counts too.
                float flat = (heights[left, bottom] * (1f - u) + heights[left + size, bottom] * u) * (1f - v) + (heights[left, bottom + size] * (1f - u) + heights[left + size, bottom + size] * u) * v;
                if (_layout.Land.Mesher.At(new Vector2(x, z)) != first || MathF.Abs(heights[x, z] - flat) > 0.02f)
                {
                    return false;
                }
            }
        }

        return true;
    }

    private TownCell CellAt(float x, float z)
    {
        ChunkArea? chunk = _layout.Plan.ChunkAt(new Vector2(x, z));
        int size = chunk == null ? HorizonCell : TownCell.Size;
        chunk ??= TownCell.Horizon;
        // Floor rather than a bare cast, which rounds towards zero: one metre left of the land, −1
        // / 128 must give −1 and not 0, or the first horizon cell would fall together with the one
        // inside.
        int left = (int)MathF.Floor((x - Land.Left) / size) * size + Land.Left, bottom = (int)MathF.Floor((z - Land.Bottom) / size) * size + Land.Bottom;
        if (!_cells.TryGetValue((chunk.Name, left, bottom), out TownCell? cell))
        {
            _cells[(chunk.Name, left, bottom)] = cell = new TownCell(chunk, left, bottom);
        }

        return cell;
    }

    /// <summary>
    /// Passed on to the helpers that place marks, stairs and rails, so that they need not know
    /// about cells. The place's Y is the world's Z.
    /// </summary>
    private void Add(Vector2 place, Action<MeshBuilder> build) => CellAt(place.X, place.Y).Add(build);

    private void AddHorizon()
    {
        var horizon = new Horizon(_layout.Land);
        for (int z = Land.Bottom - Horizon.Reach; z < Land.Bottom + Land.Size + Horizon.Reach; z += HorizonCell)
        {
            for (int x = Land.Left - Horizon.Reach; x < Land.Left + Land.Size + Horizon.Reach; x += HorizonCell)
            {
                // A for loop has one x and one z for all its rounds; an action that captured them
                // would see their last values when it runs later.
                int left = x, bottom = z;
                // Only the corner is tested. That leaves neither gap nor overlap as long as
                // Horizon.Reach and Land.Size are multiples of HorizonCell.
                if (x >= Land.Left && z >= Land.Bottom && x < Land.Left + Land.Size && z < Land.Bottom + Land.Size)
                {
                    continue;
                }

                CellAt(left + 1f, bottom + 1f).Add(mesh =>
                {
                    horizon.Ground(mesh, left, bottom, HorizonCell);
                    horizon.Trees(mesh, left, bottom, HorizonCell);
                });
            }
        }

        // Half a horizon cell beyond the land's lower edge: −64 / 128 rounds down to −1, the first
        // row of squares outside. Sea, islands and boats thus share one cell.
        CellAt(0f, Land.Bottom - 64f).Add(Horizon.Sea);
        CellAt(0f, Land.Bottom - 64f).Add(Horizon.Islands);
        CellAt(0f, Land.Bottom - 64f).Add(Horizon.Boats);
    }

    private void AddGround()
    {
        GroundMesher mesher = _layout.Land.Mesher;
        for (int z = Land.Bottom; z < Land.Bottom + Land.Size; z += TownCell.Size)
        {
            for (int x = Land.Left; x < Land.Left + Land.Size; x += TownCell.Size)
            {
                int left = x, bottom = z, right = x + TownCell.Size, top = z + TownCell.Size;
                // The chunk at this inner point owns the ground of the whole square, even if a
                // border between chunks runs through it.
                CellAt(left + 8f, bottom + 8f).Add(mesh =>
                {
                    if (mesh.Far)
                    {
                        mesher.Build(mesh, left, bottom, right, top, 8);
                        return;
                    }

                    // Blocks 0 to 3 start at (0, 0), (8, 0), (0, 8) and (8, 8), which fills the
                    // square exactly when TownCell.Size is 16. Each is judged alone, so a kerb in
                    // one corner doesn't refine the other three.
                    for (int block = 0; block < 4; block++)
                    {
                        int x0 = left + block % 2 * GroundBlock, z0 = bottom + block / 2 * GroundBlock;
                        bool plain = IsPlain(x0, z0, GroundBlock), open = mesher.At(new Vector2(x0 + 4f, z0 + 4f)).Open;
                        // Near: 4 for plain ground that isn't open, otherwise 1. Middle distance:
                        // 8 for plain ground, 4 if it is open too, and 2 for the rest.
                        int step = mesh.Near ? plain && !open ? 4 : 1 : plain ? open ? 4 : 8 : 2;
                        mesher.Build(mesh, x0, z0, x0 + GroundBlock, z0 + GroundBlock, step, step > 2);
                    }

                    if (!mesh.Near)
                    {
                        mesher.Hem(mesh, left, bottom, right, top, 4);
                    }
                });
            }
        }

        new RoadMarks(_layout, Add).Place();
        new GroundMarks(_layout, Add).Place();
        new GroundSpots(_layout, Add).Place();
        new GroundPaint(_layout, Add).Place();
        foreach (Street street in Stairways)
        {
            Stairs.Place(_layout, street, Add);
        }

        foreach (PlanLine line in _layout.Plan.All("rail"))
        {
            RailTrack.Place(_layout, line, Add);
        }

        Field heights = _layout.Land.Heights;
        foreach (List<Vector2> line in Kerb.Edges(_layout.Land.Road))
        {
            // Each cell sets its own stones of the whole line, so that black and white go on across borders.
            foreach (TownCell cell in line.Select(p => CellAt(p.X, p.Y)).Distinct())
            {
                cell.Add(mesh =>
                {
                    if (!mesh.Far)
                    {
                        Kerb.Build(p => CellOf(p) == cell ? mesh : null, line, p => heights.Sample(p), !mesh.Near);
                    }
                });
            }
        }

        // Compared with the squared length from AwayAt, which is 1 on a straight line and 2 at a
        // right angle. Above 1.03 lie turns of more than about 20 degrees.
        const float Bent = 1.03f;
        foreach (List<Vector2> line in Kerb.Edges(_layout.Land.Surface))
        {
            for (int i = 1; i < line.Count; i++)
            {
                Vector2 a = line[i - 1], b = line[i], middle = (a + b) / 2f;
                Vector2 along = Maths.Normalize(b - a), away = new Vector2(along.Y, -along.X) * 0.3f;
                if (along == Vector2.Zero)
                {
                    continue;
                }

                // Looks 0.3 beside the segment, on the side AwayAt points to. This layer decides
                // whether a wall stands here, how far its edge is lifted and whether it is wooden.
                GroundLayer layer = mesher.At(middle + away);
                if (layer.Level != null)
                {
                    continue;
                }

                Vector3 from = new(a.X, heights.Sample(a) + layer.Lift, a.Y), to = new(b.X, heights.Sample(b) + layer.Lift, b.Y);
                // Neighbouring segments ask for the same vector at the point they share, so their
                // walls meet without a gap.
                Vector3 awayFrom = AwayAt(line, i - 1), awayTo = AwayAt(line, i);
                bool isBend = MathF.Max(awayFrom.LengthSquared(), awayTo.LengthSquared()) > Bent;
                CellAt(middle.X, middle.Y).Add(mesh => QuayWall.Build(mesh, from, to, awayFrom, awayTo, isBend, layer.Ground == GroundKind.Wood));
            }
        }

        // One metre off the line, measured across both of its parts that meet there.
        static Vector3 AwayAt(List<Vector2> line, int i)
        {
            // The vector grows as the line folds back: 1 / 0.71 = 1.41 at a right angle. This
            // limit stops it at 1 / 0.6 = 1.67, where it would otherwise shoot far out.
            const float Sharpest = 0.6f;
            // In a ring the first and last points coincide, so each end borrows the segment beyond
            // the seam and both get the same vector. An open end uses its own segment twice and
            // points straight off it.
            bool isRing = Vector2.DistanceSquared(line[0], line[^1]) < 1e-6f;
            Vector2 before = i > 0 ? line[i] - line[i - 1] : isRing ? line[^1] - line[^2] : line[1] - line[0];
            Vector2 after = i < line.Count - 1 ? line[i + 1] - line[i] : isRing ? line[1] - line[0] : line[^1] - line[^2];
            (before, after) = (Maths.Normalize(before), Maths.Normalize(after));
            Vector2 along = Maths.Normalize(before + after);
            return new Vector3(along.Y, 0f, -along.X) / MathF.Max(Sharpest, Vector2.Dot(along, after));
        }

        // Unlike CellAt this only looks up and yields null where no cell exists. It is called from
        // within actions, when a new entry would change the dictionary under Build.
        TownCell? CellOf(Vector2 p) => _cells.GetValueOrDefault((_layout.Plan.ChunkAt(p)?.Name ?? "", (int)MathF.Floor((p.X - Land.Left) / TownCell.Size) * TownCell.Size + Land.Left, (int)MathF.Floor((p.Y - Land.Bottom) / TownCell.Size) * TownCell.Size + Land.Bottom));
    }

    private void AddHouses()
    {
        foreach (PlacedHouse placed in _layout.Houses)
        {
            House house = placed.House;
            float garden = _layout.SetBack(placed);
            CellAt(placed.Middle.X, placed.Middle.Z).Add(mesh =>
            {
                mesh.Pose = placed.Pose;
                mesh.Ground = placed.Pose.Origin.Y;
                HouseKinds.Build(mesh, house, garden);
                // Set again because the house was built on the same mesh and may have left another
                // pose behind.
                mesh.Pose = placed.Pose;
                ShopHouse.Stop(mesh, house);
            });
        }

        foreach (PlacedBuilding building in _layout.Buildings)
        {
            // Checked while the scene is put together: thrown by an action in the parallel build,
            // the error would come wrapped in an AggregateException.
            if (!Building.Exists(building.Shape))
            {
                throw new InvalidDataException($"plan.txt: nobody can build a '{building.Shape}' ({building.Title}).");
            }

            CellAt(building.Pose.Origin.X, building.Pose.Origin.Z).Add(mesh =>
            {
                mesh.Pose = building.Pose;
                mesh.Ground = building.Pose.Origin.Y;
                Building.Build(mesh, building);
            });
        }
    }

    private void AddThings()
    {
        foreach (PlacedThing thing in _layout.Things)
        {
            CellAt(thing.Pose.Origin.X, thing.Pose.Origin.Z).Add(mesh =>
            {
                mesh.Pose = thing.Pose;
                mesh.Ground = thing.Pose.Origin.Y;
                if (thing.Kind.StartsWith("mural-", StringComparison.Ordinal))
                {
                    // For murals the seed is a switch: 0 gives half the size plus 0.3, so 1.3 for
                    // size 2, any other seed gives 0. The return below leaves them without veil or
                    // solid.
                    Mural.Build(mesh, Mural.Find(thing.Kind["mural-".Length..]), 0f, thing.Seed == 0 ? thing.Size / 2f + 0.3f : 0f, thing.Size, -0.02f);
                    return;
                }

                Vector2 foot = Thing.Footprint(thing.Kind) / 2f;
                // A footprint of 2 by 4 gives 1 × 2 = 2 and is veiled; 3 by 4 gives 3 and is not.
                // Things without a footprint are built plainly, and the two vehicles are veiled
                // whatever their size.
                if (foot.X * foot.Y is > 0f and < LargestVeil || thing.Kind is "angkot" or "bus")
                {
                    mesh.Veil(Build, PostWidth, ground: Thing.Grows(thing.Kind) ? GroundKind.Grass : GroundKind.Tiles);
                }
                else
                {
                    Build();
                }

                void Build()
                {
                    if (ParkedVehicles.Knows(thing.Kind))
                    {
                        _vehicles.Build(mesh, thing.Kind, thing.Seed);
                    }
                    else
                    {
                        Thing.Build(mesh, thing.Kind, thing.Seed, thing.Size);
                    }

                    mesh.Pose = thing.Pose;
                    if (Thing.Height(thing.Kind) > 0f)
                    {
                        // The box is centred on the thing in its own space, hence the pose
                        // restored above. Things without height stop nobody.
                        mesh.Solid(new(-foot.X, 0f, -foot.Y), new(foot.X, Thing.Height(thing.Kind), foot.Y), GroundKind.Wood);
                    }
                }
            });
        }

        foreach (PlacedWires wires in _layout.Wires)
        {
            Vector3 middle = (wires.From.Origin + wires.To.Origin) / 2f;
            // The whole span goes to the cell below its middle, even if its ends hang over others.
            CellAt(middle.X, middle.Z).Add(mesh => Pole.Wires(mesh, wires));
        }

        foreach (PlacedDrop drop in _layout.Drops)
        {
            Vector3 middle = (drop.Pole + drop.House) / 2f;
            CellAt(middle.X, middle.Z).Add(mesh =>
            {
                // Both ends are world positions, so a pose left by an earlier action must not move
                // them.
                mesh.Pose = Pose.None;
                mesh.Wire(drop.Pole, drop.House, 0.02f * (drop.Pole - drop.House).Length() + 0.1f, 0.01f);
            });
        }
    }

    private void AddEdges()
    {
        foreach (PlacedEdge edge in _layout.Edges)
        {
            // The open side lies on the way's left, so the way's end is on the left for whoever stands there.
            Vector3 left = _layout.Land.On(edge.To), right = _layout.Land.On(edge.From);
            if (edge.Kind == "chain")
            {
                // Right at the edge one step more would lead into the canal: its posts stand on the quay.
                const float Inside = 0.5f;
                // Points away from the open side. Only the heights are taken there; the posts keep
                // their place on the edge.
                Vector2 way = Maths.Normalize(edge.To - edge.From), inside = new Vector2(-way.Y, way.X) * Inside;
                (left.Y, right.Y) = (_layout.Land.At(edge.To + inside), _layout.Land.At(edge.From + inside));
            }

            Vector2 middle = (edge.From + edge.To) / 2f;
            // Derived from the place, so an edge looks the same in every build. The mask keeps it
            // between 0 and 65535, also for negative coordinates: −1 becomes 65535.
            int seed = (int)(middle.X * 13f + middle.Y * 7f) & 0xFFFF;
            CellAt(middle.X, middle.Y).Add(mesh =>
            {
                if (edge.Kind != PlacedEdge.House)
                {
                    Fence.Build(mesh, edge.Kind, left, right, edge.Gate, seed, edge.IsFirst, _layout.Plan.ChunkAt(middle)?.Gang ?? "");
                }

                float length = (edge.To - edge.From).Length(), low = MathF.Min(left.Y, right.Y);
                Vector3 along = Vector3.Normalize(Maths.Level(right - left));
                mesh.Pose = new Pose(left with { Y = low }, Maths.Yaw(Vector3.Cross(along, Vector3.UnitY)));
                // The box can't slope, so it starts half a metre below the lower end and rises by
                // the difference: with ends at 1.2 and 1.5 it reaches 3.3 above the lower one,
                // which is 3 above the higher.
                Vector3 from = new(-0.05f, -0.5f, 0f), to = new(length + 0.05f, MathF.Abs(left.Y - right.Y), 0.25f);
                // A house edge draws no fence, as the wall is there already, but it stops people
                // at full height.
                if (edge.Kind == PlacedEdge.House)
                {
                    mesh.Solid(from, to + Vector3.UnitY * FenceHeight);
                    return;
                }

                // Every other edge gets its fence box; only those that hide people also become
                // solid, and just as high as a garden wall.
                mesh.Fence(from, to + Vector3.UnitY * FenceHeight);
                if (Fence.HidesPeople(edge.Kind, edge.Gate))
                {
                    mesh.Solid(from, to + Vector3.UnitY * GardenWall.Height);
                }
            });
        }
    }
}
