/*
 * Makes sure that choosing triangles by the way they face loses none that the eye could see, and
 * still leaves out a fair share. A random mesh of boxes or loose scraps is prepared once and then
 * searched from 60 random views. Each search is made for one place and direction, but its result
 * is held against a camera that has moved and turned a little since, by trying each triangle
 * directly.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.Drawing;

public sealed class FacingGroupsTests
{
    private const float Around = 0.4f, Size = 16f;

    /// <summary>Houses are boxes; trees and odd things look everywhere.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nothing_in_the_picture_that_faces_the_eye_is_left_out(bool isOfBoxes)
    {
        var random = new Random(3);
        MeshData mesh = isOfBoxes ? Boxes(random, 40) : Scraps(random, 900);
        var prepared = new PreparedMesh(mesh);
        var found = new ushort[prepared.Indices.Length];
        var parts = new MeshPart[prepared.Parts.Length];
        int drawn = 0, all = 0, inPicture = 0;
        for (int i = 0; i < 60; i++)
        {
            const float Aspect = 16f / 9f;
            // Places run from -24 to 40 on each axis while the mesh begins within 0 to 16, so
            // views come from inside it and from outside. The eye then moves by 0.396, just within
            // the 0.4 that Find is told to allow for.
            Vector3 place = Somewhere(random) * 4f - new Vector3(Size * 1.5f), eye = place + Vector3.Normalize(Somewhere(random) - new Vector3(Size / 2f)) * (Around * 0.99f);
            CameraView before = CameraView.Looking(place, Somewhere(random));
            CameraView camera = before with { Position = eye, Rotation = Quaternion.CreateFromAxisAngle(Vector3.Normalize(Somewhere(random) - new Vector3(Size / 2f)), ViewSides.Room * 0.95f) * before.Rotation };
            var view = new ViewSides(before, Aspect);
            Assert.True(view.Covers(new ViewSides(camera, Aspect)));
            int count = prepared.Facing!.Find(view, Around, prepared.Indices, prepared.Parts, found, parts, out _);
            // The two arrays serve all the views, so Find has to set the count of each part anew;
            // one left over from the view before would spoil this sum.
            Assert.Equal(count, parts.Sum(part => part.IndexCount));
            // Corners are compared in their order, so Find may move a triangle but must not turn
            // its corners round.
            HashSet<(int, int, int)> shown = [.. Enumerable.Range(0, count / 3).Select(t => ((int)found[t * 3], (int)found[t * 3 + 1], (int)found[t * 3 + 2]))];
            for (int t = 0; t < prepared.Indices.Length; t += 3)
            {
                (int a, int b, int c) = (prepared.Indices[t], prepared.Indices[t + 1], prepared.Indices[t + 2]);
                // Only the first corner is tried against the picture. Triangles that reach into it
                // with another corner are not asked for.
                Vector3 corner = mesh.Positions[a], normal = Vector3.Cross(mesh.Positions[c] - corner, mesh.Positions[b] - corner);
                bool isSeen = Vector3.Dot(normal, eye - corner) > 0f && camera.ToShare(corner, Aspect) is { X: > 0f and < 1f, Y: > 0f and < 1f, Z: > 0f };
                Assert.True(!isSeen || shown.Contains((a, b, c)), $"A triangle at {corner} is missing from {eye}.");
                // Counted in indices, as drawn is, so that the two can be compared at the end.
                inPicture += isSeen ? 3 : 0;
            }

            (drawn, all) = (drawn + count, all + prepared.Indices.Length);
        }

        Assert.InRange(inPicture, 1, drawn);
        Assert.True(drawn < all * (isOfBoxes ? 0.5f : 0.9f), $"{drawn} of {all} are still drawn.");
    }

    private static Vector3 Somewhere(Random random) => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * Size;

    private static MeshData Boxes(Random random, int count)
    {
        MeshData box = StandIn.Make();
        Vector3[] places = [.. Enumerable.Range(0, count).Select(_ => Somewhere(random))];
        // Each copy brings its own corners, so the indices of copy i move on by i times the
        // corners of one box.
        return Complete([.. places.SelectMany(place => box.Positions.Select(corner => corner * 2f + place))],
            [.. Enumerable.Range(0, count).SelectMany(i => box.Indices.Select(index => (ushort)(index + i * box.Positions.Length)))]);
    }

    private static MeshData Scraps(Random random, int count)
    {
        Vector3[] corners = [.. Enumerable.Range(0, count).SelectMany(_ => { Vector3 at = Somewhere(random); return new[] { at, at + Somewhere(random) * 0.1f, at + Somewhere(random) * 0.1f }; })];
        return Complete(corners, [.. Enumerable.Range(0, corners.Length).Select(i => (ushort)i)]);
    }

    private static MeshData Complete(Vector3[] positions, ushort[] indices)
    {
        // Dividing by 6 before multiplying by 3 puts the cut between two triangles: 15 indices
        // become 6 and 9, not 7 and 8.
        int half = indices.Length / 6 * 3;
        var mesh = new MeshData
        {
            Positions = positions, Normals = new Vector3[positions.Length], Indices = indices, Light = [.. Enumerable.Range(0, MeshData.LightLayers).Select(_ => new uint[positions.Length])],
            Parts = [new MeshPart("surface/plain", 0, half), new MeshPart("gloss/plain", half, indices.Length - half)],
        };
        mesh.RecalculateBounds();
        return mesh;
    }
}
