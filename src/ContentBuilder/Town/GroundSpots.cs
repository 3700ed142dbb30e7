/*
 * Strews small things over ground that is open, even and not taken. Place goes through the land in
 * squares, tries one random spot in each, tests it and lets OnRoad, OnStones, OnYard or its own
 * switch choose what lies there by the name of the ground and a number from 0 to 99. The choice is
 * kept as a builder and passed to add, and it draws only into near meshes. Each builder that
 * varies carries its own seed, so running it again gives the same thing.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// What years leave on ground that would be empty for some metres: mended paving, covers, damp and oily spots, what
/// children draw, and flowers on lawns.
/// </summary>
public sealed class GroundSpots(TownLayout layout, Action<Vector2, Action<MeshBuilder>> add)
{
    /// <summary>One spot in each square of so many metres.</summary>
    private const float Square = 6f;

    /// <summary>Nobody walks on lawns and slopes farther off, and nobody sees what lies there.</summary>
    private const float SeenFrom = 22f;

    /// <summary>
    /// Higher is for what lies on top of something else, such as the iron within a cover's rim.
    /// Even is the largest bump in the ground that a spot may lie over.
    /// </summary>
    private const float Lift = 0.008f, Higher = 0.013f, Even = 0.02f;
    private static readonly Color Chalk = Color.Parse("E9E2D2"), Rose = Color.Parse("E59AA8"), Blue = Color.Parse("8FC0D8");
    private static readonly Paint Iron = Paint.Plain("56545C"), Rim = Paint.Plain("7A7880");

    public void Place()
    {
        // A fixed seed, so the land gets the same spots in each run.
        var random = new Random(77);
        for (float z = Land.Bottom; z < Land.Bottom + Land.Size; z += Square)
        {
            for (float x = Land.Left; x < Land.Left + Land.Size; x += Square)
            {
                Vector2 place = new(x + Square * random.NextSingle(), z + Square * random.NextSingle());
                // Both are drawn before any test, so that a square which stays empty does not
                // shift the spots in the squares after it.
                int luck = random.Next(100), seed = random.Next();
                GroundLayer ground = layout.Land.Mesher.At(place);
                bool isLawn = ground.Name is "garden" or "green";
                // The fields are negative inside. Stones, roads and yards must lie at least 0.9 m
                // within open ground, lawns at most 22 m away from it, and water at least 1.5 m
                // off. IsEven takes the most samples and comes last.
                if (layout.Land.Open.Sample(place) is var toOpen && (isLawn ? toOpen > SeenFrom : toOpen > -0.9f) || layout.Land.Water.Sample(place) < 1.5f || layout.Occupied[place] != 0 || !IsEven(place))
                {
                    continue;
                }

                // A road spot near the kerb fails its condition and falls through to nothing.
                // Greens get 10 to 21 flowers, as the seed is not negative.
                Action<MeshBuilder>? build = ground.Name switch
                {
                    "road" when layout.Land.Road.Sample(place) < -1.2f => OnRoad(ground, place, luck, seed),
                    "pavement" or "alley" or "quay" or "square" => OnStones(ground, place, luck, seed),
                    "garden" when luck < 34 => mesh => Flowers(mesh, place, seed, 5),
                    "green" when luck < 75 => mesh => Flowers(mesh, place, seed, 10 + seed % 12),
                    "yard" => OnYard(ground, place, luck, seed),
                    _ => null,
                };
                if (build != null)
                {
                    add(place, mesh =>
                    {
                        if (mesh.Near)
                        {
                            mesh.Pose = Pose.None;
                            build(mesh);
                        }
                    });
                }
            }
        }
    }

    /// <summary>
    /// Arms are tried from the top, so each takes the numbers from the last bound up to its own:
    /// 26, 14, 22 and 10 in a hundred, and 28 stay empty. Moving an arm changes the shares.
    /// </summary>
    private Action<MeshBuilder>? OnRoad(GroundLayer ground, Vector2 place, int luck, int seed) => luck switch
    {
        < 26 => mesh => Patch(mesh, ground.Paint.Shaded(0.84f), place, new Vector2(0.6f, 0.5f), new Vector2(1.6f, 0.9f), seed, isRound: false),
        < 40 => mesh => Patch(mesh, ground.Paint.Shaded(1.06f), place, new Vector2(0.5f, 0.4f), new Vector2(1.3f, 1f), seed, isRound: false),
        < 62 => mesh => Patch(mesh, ground.Paint.Shaded(0.86f), place, new Vector2(0.25f, 0.2f), new Vector2(0.8f, 0.6f), seed, isRound: true),
        < 72 => mesh => Cover(mesh, place),
        _ => null,
    };

    /// <summary>
    /// Where a hopscotch lacks room, numbers 66 to 70 fall through to a flower, which then has 11
    /// chances in a hundred instead of 6.
    /// </summary>
    private Action<MeshBuilder>? OnStones(GroundLayer ground, Vector2 place, int luck, int seed) => luck switch
    {
        < 24 => mesh => Patch(mesh, ground.Paint.Shaded(0.87f), place, new Vector2(0.5f, 0.4f), new Vector2(1.2f, 0.8f), seed, isRound: false),
        < 40 => mesh => Patch(mesh, ground.Paint.Shaded(1.05f), place, new Vector2(0.4f, 0.4f), new Vector2(1f, 0.8f), seed, isRound: false),
        < 58 => mesh => Patch(mesh, ground.Paint.Shaded(0.88f), place, new Vector2(0.3f, 0.25f), new Vector2(0.9f, 0.7f), seed, isRound: true),
        < 66 => mesh => Cover(mesh, place),
        < 71 when layout.Land.Open.Sample(place) < -1.8f => mesh => Hopscotch(mesh, place, seed),
        < 77 => mesh => Flower(mesh, place, seed),
        _ => null,
    };

    /// <summary>Trodden earth has damp places, what children draw, and nothing that somebody mended.</summary>
    private Action<MeshBuilder>? OnYard(GroundLayer ground, Vector2 place, int luck, int seed) => luck switch
    {
        < 36 => mesh => Patch(mesh, ground.Paint.Shaded(0.88f), place, new Vector2(0.3f, 0.25f), new Vector2(1.1f, 0.8f), seed, isRound: true),
        < 42 when layout.Land.Open.Sample(place) < -1.8f => mesh => Hopscotch(mesh, place, seed),
        < 50 => mesh => Flower(mesh, place, seed),
        < 66 => mesh => Patch(mesh, ground.Paint.Shaded(1.07f), place, new Vector2(0.7f, 0.5f), new Vector2(1.5f, 1.1f), seed, isRound: false),
        < 88 => mesh => Weeds(mesh, place, seed),
        _ => null,
    };

    /// <summary>Where no wheel comes they grow in twos and threes.</summary>
    private void Weeds(MeshBuilder mesh, Vector2 place, int seed)
    {
        // Gives two to four tufts.
        var random = new Random(seed);
        for (int i = 2 + random.Next(3); i > 0; i--)
        {
            // A tuft is built round its own origin, so the pose carries it to its spot, at most
            // 0.8 m off along each axis.
            mesh.Pose = new Pose(layout.Land.On(place + new Vector2(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 1.6f), 0f);
            GrassTuft.Build(mesh, random, 0.7f + 0.6f * random.NextSingle());
        }
    }

    /// <summary>They have come with the wind.</summary>
    private void Flowers(MeshBuilder mesh, Vector2 place, int seed, int count)
    {
        const float Half = 0.07f, High = 0.16f;
        var random = new Random(seed);
        // The two lowest bits of the seed choose one colour for the whole patch.
        Paint petals = Paint.Plain(Color.Parse((seed & 3) switch { 0 => "F4ECDC", 1 => "F2C53A", 2 => "E0708F", _ => "E8862E" }));
        for (int i = 0; i < count; i++)
        {
            (float sin, float cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
            // The patch widens with the count, to 1.1 m for 5 flowers and 2.7 m for 21. The square
            // root spreads them evenly over the circle; without it they would crowd in the middle.
            Vector3 at = On(place + new Vector2(sin, cos) * (0.1f * (6 + count) * MathF.Sqrt(random.NextSingle())), High);
            mesh.Leaf(petals, at - Vector3.UnitX * Half, at - Vector3.UnitZ * Half, at + Vector3.UnitX * Half, at + Vector3.UnitZ * Half, Vector3.UnitY, 1f);
        }
    }

    /// <summary>Mended stones lie in rows like the others; a wet spot has no corner.</summary>
    private void Patch(MeshBuilder mesh, Paint paint, Vector2 place, Vector2 least, Vector2 most, int seed, bool isRound)
    {
        const int Corners = 8;
        var random = new Random(seed);
        // One number sets both sides, so a long patch is a wide one too. These are half sizes: 1.6
        // means 3.2 m from end to end.
        Vector2 half = Vector2.Lerp(least, most, random.NextSingle());
        // Half of the patches are turned by a quarter by swapping their sides.
        half = random.Next(2) == 0 ? half : new Vector2(half.Y, half.X);
        if (!isRound)
        {
            mesh.Quad(paint, On(place + new Vector2(-half.X, -half.Y)), On(place + new Vector2(half.X, -half.Y)), On(place + half), On(place + new Vector2(-half.X, half.Y)), 9f);
            return;
        }

        Span<Vector3> rim = stackalloc Vector3[Corners];
        for (int i = 0; i < Corners; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / Corners);
            // Each rim point lies at 60 to 100 percent of an ellipse and is set on the ground by
            // itself, so the outline is uneven and follows the slope.
            rim[i] = On(place + new Vector2(cos, sin) * half * (0.6f + 0.4f * random.NextSingle()));
        }

        for (int i = 0; i < Corners; i++)
        {
            // The remainder joins the last rim point to the first and closes the spot.
            mesh.Triangle(paint, On(place), rim[i], rim[(i + 1) % Corners]);
        }
    }

    private void Cover(MeshBuilder mesh, Vector2 place)
    {
        // The lower disc is 6 cm wider than the upper one and shows as a ring; at one height the
        // two would flicker.
        mesh.Disc(Rim, On(place), Vector3.UnitY, 0.38f, 10);
        mesh.Disc(Iron, On(place, Higher), Vector3.UnitY, 0.32f, 10);
    }

    /// <summary>Seven squares to hop through, and a stone in one of them.</summary>
    private void Hopscotch(MeshBuilder mesh, Vector2 place, int seed)
    {
        // Five rows of 0.42 m make 2.1 m, so the figure stays within about 1.2 m of its middle and
        // fits the 1.8 m of open ground asked for before.
        const float Size = 0.42f, Line = 0.035f;
        bool turned = (seed & 1) == 0;
        for (int row = 0; row < 5; row++)
        {
            // Rows 2 and 4 have two squares side by side and the other three have one, which makes
            // seven.
            bool isPair = row is 2 or 4;
            for (int i = 0; i < (isPair ? 2 : 1); i++)
            {
                Vector2 at = new(isPair ? (i - 0.5f) * Size : 0f, (row - 2f) * Size);
                foreach ((Vector2 from, Vector2 to) in (ReadOnlySpan<(Vector2, Vector2)>)[(new(-0.5f, -0.5f), new(0.5f, -0.5f)), (new(0.5f, -0.5f), new(0.5f, 0.5f)), (new(0.5f, 0.5f), new(-0.5f, 0.5f)), (new(-0.5f, 0.5f), new(-0.5f, -0.5f))])
                {
                    Stroke(mesh, Chalk, Turned(at + from * Size), Turned(at + to * Size), Line);
                }
            }
        }

        // A quarter turn round the place: (0.42, 0) becomes (0, -0.42).
        Vector2 Turned(Vector2 p) => place + (turned ? p : new Vector2(p.Y, -p.X));
    }

    private void Flower(MeshBuilder mesh, Vector2 place, int seed)
    {
        const int Petals = 6;
        Color color = (seed & 3) switch { 0 => Rose, 1 => Blue, _ => Chalk };
        for (int i = 0; i < Petals; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / Petals + seed % 7);
            // Six petals stand 60 degrees apart, and the whole flower is turned by 0 to 6 radians
            // from the seed.
            Vector2 way = new(sin, cos);
            Stroke(mesh, color, place + way * 0.1f, place + way * 0.34f, 0.1f);
        }

        // A stroke as long as it is wide: the heart is a square of 10 cm, just clear of the
        // petals, which start at 10 cm.
        Stroke(mesh, Chalk, place - new Vector2(0f, 0.05f), place + new Vector2(0f, 0.05f), 0.1f);
    }

    private void Stroke(MeshBuilder mesh, Color color, Vector2 from, Vector2 to, float width)
    {
        // The side is derived from the direction, so the corners run the same way round whichever
        // end comes first, and the quad faces up.
        Vector2 along = Maths.Normalize(to - from), side = new Vector2(along.Y, -along.X) * width / 2f;
        mesh.Quad(Paint.Plain(color), On(from - side, Higher), On(from + side, Higher), On(to + side, Higher), On(to - side, Higher), 9f);
    }

    /// <summary>
    /// Tells whether a flat thing would fit here, from the two diagonals through the place, about
    /// 1.7 m to each side.
    /// </summary>
    private bool IsEven(Vector2 place)
    {
        const float Reach = 1.2f;
        float middle = layout.Land.At(place);
        foreach (Vector2 way in (ReadOnlySpan<Vector2>)[new(Reach, Reach), new(-Reach, Reach), new(Reach, -Reach), new(-Reach, -Reach)])
        {
            // Whatever lies between must not stick out: on a slope both ends would have to fit, too.
            float one = layout.Land.At(place + way), other = layout.Land.At(place - way);
            // An even slope passes: ends at 1.0 and 1.4 have their mean at a middle of 1.2, while
            // a middle of 1.25 is a bump and fails. The heights of opposite ways repeat, but the
            // ground's name is read at one end only, so all four are needed.
            if (MathF.Abs((one + other) / 2f - middle) > Even || MathF.Abs(one - other) > 0.5f || layout.Land.Mesher.At(place + way).Name != layout.Land.Mesher.At(place).Name)
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// Each corner is laid on the ground separately and then raised straight up, not along the
    /// slope.
    /// </summary>
    private Vector3 On(Vector2 p, float lift = Lift) => layout.Land.On(p) + Vector3.UnitY * lift;
}
