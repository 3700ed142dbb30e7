/*
 * Checks how people are sculpted, from bare solids to the finished file. The first tests mesh
 * simple distance functions and look for holes, turned triangles and hidden walls. Others sculpt
 * people from cast text and examine skin, collars, hair, hanging bones and face pictures, partly
 * by sending glances at the posed mesh. Many of them share one model that is built on first use,
 * so no test may change it.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.People;

public sealed class SculptorTests
{
    /// <summary>Collars have one plain colour; those stand at the right edge of the picture.</summary>
    private const float Plain = 0.96f;

    /// <summary>
    /// Sculpted once, by whichever test asks first.
    /// </summary>
    private static readonly Lazy<PersonModel> s_model = new(() => Sculpt("person vera \"Vera\"\nbody woman 1.70 skin F0CBAA\nhair long 221C26\nwear shirt E9E5DD | skirt 23477E | loafers 5A3A22\npose rest"));

    private static PersonModel Sculpt(string lines)
    {
        string file = Path.GetTempFileName();
        File.WriteAllText(file, lines);
        // The text may use only the pose "rest" and no marks, and its first person is the one that
        // counts.
        Person person = new CastFile(file, new HashSet<string> { "rest" }, new HashSet<string>()).People[0];
        File.Delete(file);
        return new Sculptor(new Tailor(person, new Dictionary<string, Mark>()), isCrowd: true).Build();
    }

    /// <summary>How many triangles run along each edge, and whether they all look outward.</summary>
    private static void CheckClosed(Surface surface, Func<Vector3, float> distance)
    {
        // Edges are kept with their direction. A triangle 0, 1, 2 enters 0-1, 1-2 and 2-0, and its
        // neighbour across the first edge must enter 1-0.
        var edges = new Dictionary<(int, int), int>();
        for (int t = 0; t < surface.Triangles.Length; t += 3)
        {
            Vector3 a = surface.Points[surface.Triangles[t]], b = surface.Points[surface.Triangles[t + 1]], c = surface.Points[surface.Triangles[t + 2]];
            for (int k = 0; k < 3; k++)
            {
                (int from, int to) = (surface.Triangles[t + k], surface.Triangles[t + (k + 1) % 3]);
                edges[(from, to)] = edges.GetValueOrDefault((from, to)) + 1;
            }

            // Triangles run clockwise seen from outside, hence the minus. The length is twice the
            // area, and slivers below 1 are passed over because their direction means little.
            Vector3 outward = -Vector3.Cross(b - a, c - a);
            Assert.True(outward.Length() < 1f || Vector3.Dot(outward, Mesher.Gradient(distance, (a + b + c) / 3f, 1f)) > 0f, "a triangle shows its back");
        }

        // Once each way is the rule: a missing reverse is an open rim, and a count of 2 means that
        // surfaces meet in one edge or that a neighbour is turned over.
        Assert.All(edges, edge => Assert.True(edge.Value == 1 && edges.GetValueOrDefault((edge.Key.Item2, edge.Key.Item1)) == 1, "the surface has a hole"));
    }

    [Fact]
    public void A_solid_becomes_a_closed_surface_on_it_and_stays_one_with_few_triangles()
    {
        static float Distance(Vector3 p) => Solid.Cut(Solid.Ellipsoid(p, Vector3.Zero, new Vector3(80f, 60f, 50f)), Solid.Block(p, new Vector3(0f, 60f, 0f), new Vector3(30f), 4f), 6f);
        // The box must hold the whole solid, here 80 at its longest within 90, or the surface
        // would be cut open at the border.
        Surface surface = Mesher.Mesh(Distance, new Box(new Vector3(-90f), new Vector3(90f)), 5f);
        CheckClosed(surface, Distance);
        Assert.All(surface.Points, p => Assert.InRange(Distance(p), -3f, 1.2f));

        Surface few = new Simplifier(surface, _ => 1f).Reduce(400);
        // The limit of 400 has to be kept, but falling far below it would waste detail.
        Assert.InRange(few.Triangles.Length / 3, 300, 400);
        CheckClosed(few, Distance);
        Assert.All(few.Points, p => Assert.InRange(Distance(p), -4f, 4f));
    }

    [Fact]
    public void A_surface_has_no_hole_where_the_distance_says_too_much()
    {
        // The sign and the zero surface stay as they were, but below the middle a point 5 away
        // claims to be 30 away. A mesher that skips space on the strength of that number would
        // leave holes.
        static float Distance(Vector3 p) => Solid.Ellipsoid(p, Vector3.Zero, new Vector3(80f, 60f, 50f)) * (p.Y < 0f ? 6f : 1f);
        CheckClosed(Mesher.Mesh(Distance, new Box(new Vector3(-90f), new Vector3(90f)), 5f), Distance);
    }

    [Fact]
    public void Walls_that_nobody_can_see_from_outside_are_left_out()
    {
        var box = new Box(new Vector3(-90f), new Vector3(90f));
        static float Ball(Vector3 p) => p.Length() - 70f;
        // Solid between the radii 40 and 70. In the centre the value is 40, which is outside the
        // solid, so there is an inner wall that nobody sees.
        static float HollowBall(Vector3 p) => MathF.Max(Ball(p), 40f - p.Length());
        Surface hollow = Mesher.Mesh(HollowBall, box, 5f), whole = Mesher.Mesh(Ball, box, 5f);
        Assert.True(hollow.Triangles.Length > whole.Triangles.Length);
        Assert.Equal(whole.Triangles.Length, hollow.WithoutHollows().Triangles.Length);
        // A solid without a hollow must lose nothing.
        Assert.Equal(whole.Triangles.Length, whole.WithoutHollows().Triangles.Length);
    }

    /// <summary>Full chins lie on the collar, and sink into it when the head nods.</summary>
    [Theory]
    [InlineData("woman 1.62 heavy .9", "shirt E9E5DD | blazer 4A4238 | trousers 4A4238 | loafers 3A2A2A")]
    [InlineData("man 1.80 heavy .7 strong .4", "uniform E9E5DD | vestjacket F0802A D8E04A | trousers 7D8088 | sneakers 26262E")]
    public void Under_a_full_chin_is_skin_however_the_head_turns(string body, string wear)
    {
        PersonModel model = Sculpt($"person heavy \"Heavy\"\nbody {body} skin F0CBAA\nhair crop 221C26\nwear {wear}\npose rest");
        (float Nod, float Turn, float Tilt)[] poses = [(0f, 0f, 0f), (20f, 0f, 0f), (-22f, 0f, 0f), (-10f, 40f, 0f), (8f, -30f, 14f)];
        foreach ((float nod, float turn, float tilt) in poses)
        {
            for (int level = PersonModel.Portrait; level <= PersonModel.Near; level++)
            {
                MeshData mesh = model.Levels[level];
                Vector3[] places = Posed(model, mesh, nod, turn, tilt);
                // Two who look up at the throat from below, and one who looks at the chin.
                foreach (Vector3 eye in (ReadOnlySpan<Vector3>)[new(0.3f, 1.2f, 0.8f), new(-0.3f, 1.2f, 0.8f), new(0f, 1.5f, 1f)])
                {
                    for (int i = 0; i < 15 * 9; i++)
                    {
                        // A grid of 15 by 9 aims: 4.9 cm to either side and from 1.47 to 1.518 m
                        // in height. The division i / 15 is whole and gives the row.
                        var way = Vector3.Normalize(new Vector3((i % 15 - 7) * 0.007f, 1.47f + i / 15 * 0.006f, 0.05f) - eye);
                        int seen = FirstSeen(mesh, places, eye, way, out bool isInside);
                        // The height is taken from the resting mesh, so a nod does not shift the
                        // limit. Glances that end lower, down in the clothes, are not judged.
                        Assert.False(isInside && mesh.Positions[seen].Y > 1.42f, $"a hole at {places[seen]}, level {level}, nodding {nod}, turned {turn}, tilted {tilt}");
                    }
                }
            }
        }
    }

    private static Vector3[] Posed(PersonModel model, MeshData mesh, float nod, float turn, float tilt)
    {
        var pose = new Pose();
        pose[Bone.Head] = Quaternion.CreateFromYawPitchRoll(turn * Maths.DegreesToRadians, nod * Maths.DegreesToRadians, tilt * Maths.DegreesToRadians);
        // The neck takes 40 percent of the head's turn, so the bend is spread over both joints.
        pose[Bone.Neck] = Quaternion.Slerp(Quaternion.Identity, pose[Bone.Head], 0.4f);
        // Joints follow from the turns, so this comes after the turns are set and before the bones
        // are written.
        pose.PlaceJoints();
        var bones = new Matrix4x4[model.BoneCount];
        model.WriteBones(pose, Matrix4x4.CreateScale(1f / model.Scale), bones);
        // Corner i owns the four entries from i * 4 on; corner 2 has 8 to 11. Its place is the
        // weighted sum of where each bone would take it.
        return [.. mesh.Positions.Select((p, i) => Enumerable.Range(i * 4, 4).Aggregate(Vector3.Zero, (sum, k) => sum + mesh.BoneWeights[k] / 255f * Vector3.Transform(p, bones[mesh.BoneIndices[k]])))];
    }

    /// <summary>The first corner of the first triangle that a glance meets, and whether it is seen from inside the body. Collars are sheets without an inside.</summary>
    private static int FirstSeen(MeshData mesh, Vector3[] places, Vector3 eye, Vector3 way, out bool isInside)
    {
        (float nearest, int seen) = (float.MaxValue, 0);
        // A glance that meets nothing returns corner 0 and counts as not inside.
        isInside = false;
        for (int t = 0; t < mesh.Indices.Length; t += 3)
        {
            Vector3 a = places[mesh.Indices[t]], ab = places[mesh.Indices[t + 1]] - a, ac = places[mesh.Indices[t + 2]] - a;
            // The Möller-Trumbore test: u and v locate the hit within the triangle, and away is
            // the distance along the glance, which has unit length.
            Vector3 across = Vector3.Cross(way, ac), off = eye - a, up = Vector3.Cross(off, ab);
            // With clockwise triangles, turned is positive when the glance leaves through the
            // back, that is, comes from inside. A glance along the triangle gives 0, and the
            // infinities or NaN from the division fail the conditions below.
            float turned = Vector3.Dot(ab, across), u = Vector3.Dot(off, across) / turned, v = Vector3.Dot(way, up) / turned, away = Vector3.Dot(ac, up) / turned;
            // Backs count only left of the collar colour, so a glance passes through the back of a
            // collar to what lies behind it.
            if (u >= 0f && v >= 0f && u + v <= 1f && away > 0f && away < nearest && (turned < 0f || mesh.TexCoords[mesh.Indices[t]].X < Plain))
            {
                (nearest, seen, isInside) = (away, mesh.Indices[t], turned > 0f);
            }
        }

        return seen;
    }

    [Fact]
    public void Every_haircut_frames_the_face()
    {
        var head = new Head(new Face(), false, 0f);
        Vector3 eye = new(34f, 111f, 108f), hairline = new(0f, 205f, 0f);
        foreach (string style in Hair.Styles.Where(static style => style is not ("none" or "grey")))
        {
            var hair = new Hair(style, head, Color.Black, 0);
            // Where the forehead ends, hair begins, and it rises from the skull by some centimetres at most.
            hairline.Z = Outermost(head.Skull, hairline with { Z = 160f }, -Vector3.UnitZ).Z;
            // Distance is negative within the hair, so this allows a gap of less than 2 mm at the
            // hairline.
            Assert.True(hair.Distance(hairline) < 2f, $"{style}: a bald front");
            Assert.True(hair.Distance(eye) > 0f && hair.Distance(eye with { X = -34f }) > 0f, $"{style}: hair in the eyes");
            // Both walks come down the same vertical line, so the difference is the thickness of
            // the hair on top.
            float above = Outermost(hair.Distance, new Vector3(0f, 400f, -10f), -Vector3.UnitY).Y - Outermost(head.Skull, new Vector3(0f, 400f, -10f), -Vector3.UnitY).Y;
            Assert.True(above is > 2f and < 45f, $"{style}: {above:0} mm above the skull");
        }

        static Vector3 Outermost(Func<Vector3, float> solid, Vector3 p, Vector3 way)
        {
            // Steps towards the solid until it is within 0.2, or gives up after 60 steps. Taking
            // 0.7 of the distance keeps a function that overstates it by up to 1.4 times from
            // being overshot. From 100 away, 30 remain, then 9, and six steps suffice.
            for (int i = 0; i < 60 && solid(p) > 0.2f; i++)
            {
                p += way * MathF.Max(0.2f, 0.7f * solid(p));
            }

            return p;
        }
    }

    [Fact]
    public void A_person_has_three_versions_that_fit_his_bones_and_his_picture()
    {
        PersonModel model = s_model.Value;
        Assert.Equal(PersonModel.LevelCount, model.Levels.Length);
        Assert.InRange(model.Levels[PersonModel.Near].TriangleCount, 2000, 3800);
        Assert.InRange(model.Levels[PersonModel.Far].TriangleCount, 500, 1200);
        // Measured before Scale, so it need not equal the 1.70 m of the text.
        Assert.InRange(model.HeadTop, 1.74f, 1.85f);
        foreach (MeshData level in model.Levels)
        {
            for (int i = 0; i < level.Positions.Length; i++)
            {
                Span<byte> weights = level.BoneWeights.AsSpan(i * 4, 4);
                // The bytes must add up to exactly 255, or the corner would shrink towards the
                // origin or move away from it.
                Assert.Equal(255, weights[0] + weights[1] + weights[2] + weights[3]);
                for (int k = 0; k < 4; k++)
                {
                    // An unused slot may hold any bone number, since its weight is 0.
                    Assert.True(weights[k] == 0 || level.BoneIndices[i * 4 + k] < model.BoneCount);
                }

                Assert.Equal(1f, level.Normals[i].Length(), 0.01f);
            }

            // The soles stand on the ground, from 1 cm below to 2 cm above.
            Assert.InRange(level.Bounds.Min.Y, -0.01f, 0.02f);
        }
    }

    [Fact]
    public void A_collar_shows_its_outside_on_both_halves()
    {
        MeshData mesh = s_model.Value.Levels[PersonModel.Portrait];
        int[] seen = new int[2];
        for (int t = 0; t < mesh.Indices.Length; t += 3)
        {
            (int i, int j, int k) = (mesh.Indices[t], mesh.Indices[t + 1], mesh.Indices[t + 2]);
            if (mesh.TexCoords[i].X > Plain && mesh.TexCoords[j].X > Plain && mesh.TexCoords[i].Y < 0.1f)
            {
                Vector3 outward = -Vector3.Cross(mesh.Positions[j] - mesh.Positions[i], mesh.Positions[k] - mesh.Positions[i]);
                // Adds 1 where the winding agrees with the normals and takes 1 away where it does
                // not, separately for each side of the body. With 250 right and 60 wrong the sum
                // is 190, which is too few.
                seen[mesh.Positions[i].X + mesh.Positions[j].X + mesh.Positions[k].X < 0f ? 0 : 1] += MathF.Sign(Vector3.Dot(outward, mesh.Normals[i] + mesh.Normals[j] + mesh.Normals[k]));
            }
        }

        Assert.All(seen, static triangles => Assert.InRange(triangles, 200, 400));
    }

    [Fact]
    public void What_hangs_follows_its_own_bones_and_the_rest_does_not()
    {
        PersonModel model = s_model.Value;
        MeshData mesh = model.Levels[PersonModel.Near];
        Assert.Equal(8 + 5, model.Columns.Length);
        // The mean share of weight on bones from 27 up, which are the hanging ones. Average throws
        // on an empty selection, so a band without corners fails instead of passing unnoticed.
        float HangingShare(Func<Vector3, bool> where) => Enumerable.Range(0, mesh.Positions.Length).Where(i => where(mesh.Positions[i]))
            .Average(i => Enumerable.Range(0, 4).Sum(k => mesh.BoneIndices[i * 4 + k] >= 27 ? mesh.BoneWeights[i * 4 + k] : 0) / 255f);
        Assert.True(HangingShare(p => p.Y is > 0.56f and < 0.65f && MathF.Abs(p.X) > 0.17f) > 0.95f, "the hem");
        // Exactly 0: lower legs, the top of the head and the trunk between 1.0 and 1.25 m must not
        // swing at all.
        Assert.Equal(0f, HangingShare(p => p.Y is < 0.45f or > 1.62f || p.Y is > 1.0f and < 1.25f));
    }

    [Fact]
    public void Blinking_changes_the_eyes_and_nothing_around_them()
    {
        PersonModel model = s_model.Value;
        PictureArea rest = FaceCells.RestingPartOf(Eyes.Blink), blink = FaceCells.Of(Eyes.Blink);
        int Different(int fromY, int toY)
        {
            int count = 0;
            for (int y = fromY; y < toY; y++)
            {
                for (int x = 0; x < rest.Width; x++)
                {
                    // Four bytes per pixel, of which the first is compared; differences up to 12
                    // pass as equal. Both areas are walked with the size of the resting one.
                    int a = ((rest.Y + y) * model.PictureSize + rest.X + x) * 4, b = ((blink.Y + y) * model.PictureSize + blink.X + x) * 4;
                    count += Math.Abs(model.Picture[a] - model.Picture[b]) > 12 ? 1 : 0;
                }
            }

            return count;
        }

        Assert.True(Different(6, 76) > 500);
        // The outer rows must match, or a seam would show wherever the blinking part is laid over
        // the face.
        Assert.Equal(0, Different(0, 6));
        Assert.Equal(0, Different(rest.Height - 4, rest.Height));
    }

    /// <summary>Only the parts of the picture around eyes and mouth are exchanged: what reached beyond them would stay behind as specks.</summary>
    [Theory]
    [InlineData("mouth .9 look laugh", 18)]
    [InlineData("mouth 1 browup 1 arch 1 brow 1 look smile", 60)]
    [InlineData("browup 1 browangle .6 look smirk", 30)]
    public void Brows_and_mouth_stay_within_what_is_exchanged(string face, int age)
    {
        const float MouthSide = 34.1f, BrowTop = 149.8f, Alike = 0.04f;
        string file = Path.GetTempFileName();
        File.WriteAllText(file, $"person ani \"Ani\"\nbody man 1.70 skin B97F58 age {age}\nface {face}\nhair crop 221C26\nwear tee F1ECE4 | jeans 3A4458\npose rest");
        Person person = new CastFile(file, new HashSet<string> { "rest" }, new HashSet<string>()).People[0];
        File.Delete(file);
        var picture = new FacePicture(person.Face, person.Skin, person.HairColor, person.Woman, person.Age);
        foreach (Expression look in Expression.Named.Values)
        {
            // Walks the border in steps of 0.5: up both sides of the mouth from 22 to 65.5, and
            // along the line above the brows from the middle outward.
            for (float off = 0f; off < 44f; off += 0.5f)
            {
                Compare(MouthSide, 22f + off, look);
                Compare(-MouthSide, 22f + off, look);
                Compare(off, BrowTop, look);
                Compare(-off, BrowTop, look);
            }
        }

        void Compare(float x, float y, Expression look) =>
            Assert.True((Paint(x, y, look) - Paint(x, y, person.Face.Look)).Length() < Alike, $"{look} reaches {x} {y}");

        Vector3 Paint(float x, float y, Expression look)
        {
            // Starts from bare skin each time, so a difference can come only from the expression.
            var brush = new Brush(0.5f) { Color = person.Skin };
            picture.Paint(x, y, look, ref brush);
            return brush.Color.Rgb;
        }
    }

    [Fact]
    public void Half_a_picture_has_the_mean_of_each_four_pixels()
    {
        PersonModel model = s_model.Value;
        byte[] half = Halved(model);
        int row = model.PictureSize * 4;
        Assert.Equal(model.Picture.Length / 4, half.Length);
        // 97 leaves a remainder of 1 when divided by 4, so the samples pass through all four
        // channels.
        for (int i = 0; i < half.Length; i += 97)
        {
            // Half row times two, half column times two, same channel. In the first row, i = 13 is
            // pixel 3, channel 1, and leads to byte 25: pixel 6, channel 1.
            int at = i / (row / 2) * 2 * row + i % (row / 2) / 4 * 8 + i % 4;
            // The 2 rounds to the nearest: 1, 2, 2, 2 gives 9 / 4 = 2, where 7 / 4 would give 1.
            Assert.Equal((model.Picture[at] + model.Picture[at + 4] + model.Picture[at + row] + model.Picture[at + row + 4] + 2) / 4, half[i]);
        }
    }

    [Fact]
    public void A_file_gives_back_the_person_and_half_a_file_is_refused()
    {
        PersonModel model = s_model.Value;
        var file = new MemoryStream();
        model.Write(new BinaryWriter(file));
        // Writing leaves the stream at its end, where there would be nothing to read.
        file.Position = 0;
        PersonModel read = PersonModel.Read(new BinaryReader(file));
        Assert.Equal((model.Id, model.Height, model.Standing), (read.Id, read.Height, read.Standing));
        Assert.Equal(model.Joints, read.Joints);
        Assert.Equal(model.Picture, read.Picture);
        Assert.Equal(Halved(model), Halved(read));
        Assert.Equal(model.Levels[1].Indices, read.Levels[1].Indices);
        Assert.Equal(model.Columns[^1].Points, read.Columns[^1].Points);

        byte[] half = file.ToArray()[..(int)(file.Length / 2)];
        // Throws wants exactly this type. The EndOfStreamException that BinaryReader raises by
        // itself would fail the test.
        Assert.Throws<InvalidDataException>(() => PersonModel.Read(new BinaryReader(new MemoryStream(half))));
    }

    [Fact]
    public void Cells_of_eyes_and_mouths_lie_apart_from_each_other()
    {
        // Skip(1) leaves out the lowest value of each enum, and the whole face stands in the list
        // as an area of its own.
        PictureArea[] areas = [FaceCells.Face, .. Enum.GetValues<Eyes>().Skip(1).Select(FaceCells.Of), .. Enum.GetValues<Mouth>().Skip(1).Select(FaceCells.Of)];
        for (int i = 0; i < areas.Length; i++)
        {
            PictureArea a = areas[i];
            Assert.True(a.X + a.Width <= FaceCells.PictureSize && a.Y + a.Height <= FaceCells.PictureSize);
            for (int k = 0; k < i; k++)
            {
                PictureArea b = areas[k];
                // Apart on one axis is enough, and touching is allowed: an area that ends at 15
                // may have a neighbour that begins there.
                Assert.True(a.X >= b.X + b.Width || b.X >= a.X + a.Width || a.Y >= b.Y + b.Height || b.Y >= a.Y + a.Height, $"{a} lies on {b}");
            }
        }
    }

    private static byte[] Halved(PersonModel model)
    {
        // Half the width times half the height times four bytes is PictureSize squared.
        byte[] half = new byte[model.PictureSize * model.PictureSize];
        model.CopyPicture(half, isHalf: true);
        return half;
    }
}
