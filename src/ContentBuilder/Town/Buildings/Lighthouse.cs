/*
 * Stacks a lighthouse from tubes around the vertical axis: plinth, tapering striped tower,
 * gallery, bright lamp room and pointed cap. Heights hang on lamp, at 0.8 of the building's
 * height, and radii on half its width, so parts that touch must be changed together. Door, railing
 * and light are added only when mesh.Far is not set.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The lighthouse at the end of the mole.</summary>
public static class Lighthouse
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height, lamp = high * 0.8f;
        Paint white = Building.Skin(mesh, Paint.Plaster("F6F1E6")), red = Building.Skin(mesh, Paint.Plaster("D0402F")), dark = Building.Skin(mesh, Paint.Plain("3A3A42"));
        mesh.Tube(Building.Skin(mesh, Paint.Plain("A9A39A")), new(0f, -0.4f, 0f), new(0f, 0.7f, 0f), half * 1.05f, half, 14, true);
        const int Bands = 5;
        for (int i = 0; i < Bands; i++)
        {
            // a and b are the band's lower and upper share of the tower. Band 0 narrows from 0.8
            // to 0.74 of half, where band 1 begins, so the stripes join without a step; the last
            // ends at 0.5.
            float a = i / (float)Bands, b = (i + 1f) / Bands;
            mesh.Tube(i % 2 == 0 ? red : white, new(0f, 0.7f + (lamp - 0.7f) * a, 0f), new(0f, 0.7f + (lamp - 0.7f) * b, 0f), half * (0.8f - 0.3f * a), half * (0.8f - 0.3f * b), 14);
        }

        mesh.Tube(dark, new(0f, lamp, 0f), new(0f, lamp + 0.25f, 0f), half * 0.8f, half * 0.8f, 14, true);
        mesh.Tube(Building.Skin(mesh, Paint.Plain(new Color(1f, 0.94f, 0.72f), 1f)), new(0f, lamp + 0.25f, 0f), new(0f, high * 0.92f, 0f), half * 0.42f, half * 0.42f, 10);
        mesh.Tube(red, new(0f, high * 0.92f, 0f), new(0f, high, 0f), half * 0.6f, 0.05f, 12);
        mesh.Solid(new(-half, 0f, -half), new(half, high, half));
        if (!mesh.Far)
        {
            // The upper edge lies slightly further in than the lower, following the taper of the
            // wall.
            mesh.Picture(Paint.Plain("7A3A30"), Sheet.Door, new(-0.55f, 0.7f, -half * 0.83f), new(0.55f, 0.7f, -half * 0.83f), new(0.55f, 2.8f, -half * 0.81f), new(-0.55f, 2.8f, -half * 0.81f), 9f);
            for (int i = 0; i < 12; i++)
            {
                (float a, float b) = (i * MathF.Tau / 12f, (i + 1) * MathF.Tau / 12f);
                // Twelve chords make the railing's circle, just inside the gallery's edge at 0.8
                // of half. Posts reach 0.85 down from lamp + 1.1, which is the gallery floor at
                // lamp + 0.25.
                Vector3 p = new(MathF.Sin(a) * half * 0.78f, lamp + 1.1f, MathF.Cos(a) * half * 0.78f), q = new(MathF.Sin(b) * half * 0.78f, lamp + 1.1f, MathF.Cos(b) * half * 0.78f);
                mesh.Tube(dark, p, q, 0.03f, 0.03f, 4);
                mesh.Tube(dark, p - Vector3.UnitY * 0.85f, p, 0.025f, 0.025f, 4);
            }

            mesh.Light(LampKind.Lantern, new(0f, 3.2f, -half - 0.6f));
        }
    }
}
