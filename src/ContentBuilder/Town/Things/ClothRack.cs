/*
 * Builds a rail on two uprights and hangs cloths along it from left to right until the rail is
 * full. Nothing is drawn at the far level, and the near level adds two lighter bands to each
 * cloth.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Batik on bamboo poles.</summary>
public static class ClothRack
{
    private static readonly string[] Cloths = ["8A4B2A", "C98A3A", "35547F", "A8443A", "5E3B28", "D9B070", "3F6B5E"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Paint bamboo = Paint.Plain("C4A468");
        mesh.Tube(bamboo, new(-0.85f, 0f, 0f), new(-0.85f, 1.75f, 0f), 0.03f, 0.03f, 5);
        mesh.Tube(bamboo, new(0.85f, 0f, 0f), new(0.85f, 1.75f, 0f), 0.03f, 0.03f, 5);
        mesh.Tube(bamboo, new(-0.95f, 1.68f, 0f), new(0.95f, 1.68f, 0f), 0.03f, 0.03f, 5);
        // The step is the cloth's own random width plus a gap of 0.04, so x moves by 0.40 to 0.60
        // a turn. From -0.78 that gives three or four cloths before x passes 0.45.
        for (float x = -0.78f; x < 0.45f;)
        {
            float wide = 0.36f + 0.2f * random.NextSingle(), drop = 0.9f + 0.35f * random.NextSingle();
            Color color = Color.Parse(Cloths[random.Next(Cloths.Length)]);
            mesh.Cloth(Paint.Plain(color), new(x, 1.68f - drop, -0.05f), new(x + wide, 1.68f - drop, -0.05f), new(x + wide, 1.7f, -0.03f), new(x, 1.7f, -0.03f));
            // The bands lie slightly in front of the cloth so that the surfaces don't coincide.
            // They draw nothing from random, so equal seeds hang the same cloths with or without
            // them.
            if (mesh.Near)
            {
                Paint band = Paint.Plain(color * 1.35f);
                mesh.Cloth(band, new(x, 1.78f - drop, -0.062f), new(x + wide, 1.78f - drop, -0.062f), new(x + wide, 1.84f - drop, -0.062f), new(x, 1.84f - drop, -0.062f));
                mesh.Cloth(band, new(x, 1.52f, -0.047f), new(x + wide, 1.52f, -0.047f), new(x + wide, 1.56f, -0.047f), new(x, 1.56f, -0.047f));
            }

            x += wide + 0.04f;
        }
    }
}
