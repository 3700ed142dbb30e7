using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>KM Harapan: a small freighter that hasn't left for years.</summary>
public static class Ship
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The long side lies at the pier.
        float half = building.Size.X / 2f, wide = building.Size.Y / 2f, deck = 3f;
        Paint hull = Building.Skin(mesh, Paint.Plain("24436B")), red = Building.Skin(mesh, Paint.Plain("A8382E")), white = Building.Skin(mesh, Paint.Plain("F4F1E8")), floor = Building.Skin(mesh, Paint.Planks(Color.Parse("B98F62"))), dark = Building.Skin(mesh, Paint.Plain("2B2B32"));
        const int Steps = 12;
        for (int i = 0; i < Steps; i++)
        {
            (float a, float b) = (X(i), X(i + 1));
            (float wa, float wb) = (Wide(i), Wide(i + 1));
            (float ha, float hb) = (High(i), High(i + 1));
            foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
            {
                Vector3 p = new(a, -0.6f, side * wa * 0.82f), q = new(b, -0.6f, side * wb * 0.82f), r = new(b, 0.7f, side * wb * 0.93f), s = new(a, 0.7f, side * wa * 0.93f), t = new(b, hb, side * wb), u = new(a, ha, side * wa);
                if (side < 0f)
                {
                    mesh.Quad(red, p, q, r, s, 3f);
                    mesh.Quad(hull, s, r, t, u, 3f);
                }
                else
                {
                    mesh.Quad(red, q, p, s, r, 3f);
                    mesh.Quad(hull, r, s, u, t, 3f);
                }
            }

            mesh.Quad(floor, new(a, deck - 0.4f, -wa), new(b, deck - 0.4f, -wb), new(b, deck - 0.4f, wb), new(a, deck - 0.4f, wa), 3f);
        }

        // Bridge and funnel stand towards the stern.
        mesh.Box(white, new(-half * 0.82f, deck - 0.4f, -wide * 0.7f), new(-half * 0.35f, deck + 3f, wide * 0.7f), Sides.Standing, 0.06f);
        mesh.Box(white, new(-half * 0.76f, deck + 3f, -wide * 0.6f), new(-half * 0.42f, deck + 5.4f, wide * 0.6f), Sides.Standing, 0.06f);
        mesh.Tube(red, new(-half * 0.68f, deck + 5f, 0f), new(-half * 0.7f, deck + 7.6f, 0f), 0.9f, 0.8f, 10);
        mesh.Tube(dark, new(-half * 0.7f, deck + 7.6f, 0f), new(-half * 0.7f, deck + 8.2f, 0f), 0.82f, 0.8f, 10, true);
        mesh.Tube(white, new(half * 0.2f, deck - 0.4f, 0f), new(half * 0.2f, deck + 7f, 0f), 0.2f, 0.12f, 6);
        mesh.Solid(new(-half, -1f, -wide), new(half, deck, wide), Engine.Physics.GroundKind.Metal);
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("F0B02E"), new(half * 0.2f, deck + 1.2f, 0f), new(half * 0.62f, deck + 5f, 0f), 0.12f, 0.08f, 5);
        for (int i = 0; i < 4; i++)
        {
            float z = -wide * 0.56f + i * wide * 0.3f;
            mesh.Picture(new Paint(Paint.Glass, new Color(0.7f, 0.82f, 0.88f), 0f, 0.9f), Sheet.Window(7), new(-half * 0.415f, deck + 3.8f, z), new(-half * 0.415f, deck + 3.8f, z + wide * 0.24f), new(-half * 0.415f, deck + 4.8f, z + wide * 0.24f), new(-half * 0.415f, deck + 4.8f, z), 9f);
        }

        foreach (float at in (ReadOnlySpan<float>)[-0.1f, 0.4f])
        {
            mesh.Box(Paint.Plain("C98A3A"), new(half * at, deck - 0.4f, -wide * 0.5f), new(half * (at + 0.26f), deck + 0.7f, wide * 0.5f), Sides.Standing, 0.05f);
        }

        if (building.Sign >= 0)
        {
            SignBoard.Build(mesh, building.Sign, Color.Parse("F4F1E8"), half * 0.3f, half * 0.3f + 5f, 1.4f, 2.65f, -wide * 0.985f, 0.06f, 0.2f);
        }

        mesh.Light(LampKind.Lantern, new(0f, deck + 2f, -wide - 0.8f));

        float X(int i) => -half + building.Size.X * i / Steps;
        float Wide(int i) => wide * MathF.Min(1f, MathF.Sqrt(MathF.Max(0f, 1f - MathF.Pow(MathF.Max(0f, (i / (float)Steps - 0.62f) / 0.38f), 2f)))) * (i == 0 ? 0.8f : 1f);
        float High(int i) => deck + 1.3f * MathF.Pow(i / (float)Steps, 4f);
    }
}
