/*
 * Grows a palm with a leaning trunk and a crown of fronds, each of which Frond lays out piece by
 * piece from the top of the trunk. Height, lean and direction are random. A Far palm has a
 * straight trunk, six fronds and Distant paint; a Near one has fifteen fronds with separate
 * leaflets, and nuts.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A coconut palm: arched fronds of paired leaflets on a leaning trunk.</summary>
public static class Palm
{
    private static readonly Color Green = Color.Parse("7FA848"), Bark = Color.Parse("A38A6A");

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        float height = (5.6f + 2.2f * random.NextSingle()) * size, lean = 0.5f + random.NextSingle() * 0.9f, turn = random.NextSingle() * MathF.Tau;
        Vector3 side = new(MathF.Sin(turn) * lean, 0f, MathF.Cos(turn) * lean);
        Vector3 top = new Vector3(0f, height, 0f) + side;
        Paint bark = mesh.Far ? new Paint(Paint.Distant, Bark) : Paint.Plain(Bark);
        if (mesh.Far)
        {
            mesh.Tube(bark, Vector3.Zero, top, 0.14f, 0.12f, 3);
        }
        else
        {
            // The middle is pulled back by 0.18 of the lean, to 0.32 instead of 0.5, so the trunk
            // bends more towards its top. It starts at -0.2 so that no gap shows on uneven ground.
            mesh.Trunk(bark, (new(0f, -0.2f, 0f), 0.2f), (top * 0.5f - side * 0.18f, 0.15f), (top, 0.12f), 7);
        }

        int fronds = mesh.Near ? 15 : mesh.Far ? 6 : 10;
        Paint leaf = mesh.Far ? new Paint(Paint.Distant, Green) : Paint.Leaf(Green);
        for (int i = 0; i < fronds; i++)
        {
            // Fronds are spread evenly and then shifted by up to 0.3 radians. The rise depends on
            // the frond's number and takes nothing from random.
            float way = i * MathF.Tau / fronds + random.NextSingle() * 0.3f, rise = 0.35f + 0.75f * Noise.At(i, 7);
            Frond(mesh, leaf, top, new Vector3(MathF.Sin(way), 0f, MathF.Cos(way)), rise, 2.5f * size, random);
        }

        if (mesh.Near)
        {
            for (int i = 0; i < 4; i++)
            {
                mesh.Ball(Paint.Plain("8F7A3E"), top + new Vector3(MathF.Sin(i * 1.7f) * 0.2f, -0.14f, MathF.Cos(i * 1.7f) * 0.2f), new Vector3(0.13f), 6);
            }
        }
    }

    private static void Frond(MeshBuilder mesh, Paint leaf, Vector3 from, Vector3 way, float rise, float length, Random random)
    {
        // The way is level and of length 1, so this is too and needs no normalizing.
        Vector3 side = Vector3.Cross(Vector3.UnitY, way);
        int steps = mesh.Near ? 13 : 3;
        Vector3 before = from;
        for (int i = 1; i <= steps; i++)
        {
            float t = i / (float)steps;
            // A parabola, highest at t = rise / 1.9. With rise 0.8 and length 2.5 it climbs about
            // 0.42 at t = 0.42 and ends 0.375 below the top of the trunk.
            Vector3 at = from + way * (length * t) + Vector3.UnitY * (length * (rise * t - 0.95f * t * t));
            // Widest at t = 0.4, where the sine gets half of pi. The limit of 0.94 keeps the tip
            // from shrinking to nothing, and length / 2.5 makes the width follow the size of the
            // palm.
            float width = (mesh.Near ? 0.62f : 0.5f) * MathF.Sin(MathF.PI * MathF.Min(0.94f, 0.18f + 0.8f * t)) * length / 2.5f;
            float shade = 0.8f + 0.25f * t;
            Vector3 up = Maths.Normalize(Vector3.UnitY * 1.2f + way * 0.5f);
            if (mesh.Near)
            {
                // Leaflets hang a little and leave gaps, through which the sky shines.
                Vector3 along = (at - before) * 0.66f, hang = -Vector3.UnitY * (0.28f * width), ahead = way * (0.32f * width);
                mesh.Leaf(leaf, before, before + along, before + along + side * width + hang + ahead, before + side * width * 0.9f + hang + ahead, up, shade);
                // The other half starts at the far end of the piece, so that mirroring it does not
                // turn the leaf over.
                mesh.Leaf(leaf, before + along, before, before - side * width * 0.9f + hang + ahead, before + along - side * width + hang + ahead, up, shade * 0.95f);
            }
            else
            {
                mesh.Leaf(leaf, before, at, at + side * width * 0.8f - Vector3.UnitY * 0.15f, before + side * width * 0.6f - Vector3.UnitY * 0.15f, up, shade);
                mesh.Leaf(leaf, at, before, before - side * width * 0.6f - Vector3.UnitY * 0.15f, at - side * width * 0.8f - Vector3.UnitY * 0.15f, up, shade);
            }

            before = at;
        }
    }
}
