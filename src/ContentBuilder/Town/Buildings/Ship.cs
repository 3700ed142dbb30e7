/*
 * Builds a freighter along x, with the stern at negative x and the bow at positive x. Build lays
 * the hull in twelve sections from three local formulas, X, Wide and High, then adds houses,
 * funnel, mast and one solid, and stops there for a far mesh. Otherwise it goes on with windows,
 * deck boxes and sign, and calls Cabins for each long side of the houses. Trim comes last and
 * receives the hull's shape as two functions, so that portholes, rust, anchors and rails follow
 * the plates. Cabins repeats the houses' measures from Build, so the two must change together.
 */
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
        // The floor lies at 2.6, where the side has leaned in to about 0.988 of its width at the
        // rim; 0.95 keeps its edge inside the plates.
        const float Inner = 0.95f;
        for (int i = 0; i < Steps; i++)
        {
            (float a, float b) = (X(i), X(i + 1));
            (float wa, float wb) = (Wide(i), Wide(i + 1));
            (float ha, float hb) = (High(i), High(i + 1));
            foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
            {
                // Each side has two bands: red from -0.6 to 0.7, widening from 0.82 to 0.93 of the
                // width, and hull colour from there to the full width at the rim. OnHull uses the
                // same numbers and must change with them.
                Vector3 p = new(a, -0.6f, side * wa * 0.82f), q = new(b, -0.6f, side * wb * 0.82f), r = new(b, 0.7f, side * wb * 0.93f), s = new(a, 0.7f, side * wa * 0.93f), t = new(b, hb, side * wb), u = new(a, ha, side * wa);
                // The sides mirror each other, so the corners run the other way round on one of
                // them to keep the same face of the plate outwards.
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

            mesh.Quad(floor, new(a, deck - 0.4f, -wa * Inner), new(b, deck - 0.4f, -wb * Inner), new(b, deck - 0.4f, wb * Inner), new(a, deck - 0.4f, wa * Inner), 3f);
        }

        // Bridge and funnel stand towards the stern.
        mesh.Box(white, new(-half * 0.82f, deck - 0.4f, -wide * 0.7f), new(-half * 0.35f, deck + 3f, wide * 0.7f), Sides.Standing, 0.06f);
        mesh.Box(white, new(-half * 0.76f, deck + 3f, -wide * 0.6f), new(-half * 0.42f, deck + 5.4f, wide * 0.6f), Sides.Standing, 0.06f);
        // It starts 0.4 below the upper house's roof so that no gap shows, and leans slightly
        // towards the stern.
        mesh.Tube(red, new(-half * 0.68f, deck + 5f, 0f), new(-half * 0.7f, deck + 7.6f, 0f), 0.9f, 0.8f, 10);
        mesh.Tube(dark, new(-half * 0.7f, deck + 7.6f, 0f), new(-half * 0.7f, deck + 8.2f, 0f), 0.82f, 0.8f, 10, true);
        mesh.Tube(white, new(half * 0.2f, deck - 0.4f, 0f), new(half * 0.2f, deck + 7f, 0f), 0.2f, 0.12f, 6);
        mesh.Solid(new(-half, -1f, -wide), new(half, deck, wide), Engine.Physics.GroundKind.Metal);
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("F0B02E"), new(half * 0.2f, deck + 1.2f, 0f), new(half * 0.62f, deck + 5f, 0f), 0.12f, 0.08f, 5);
        // The panes stand a little before the front wall at -0.42 of half and span -0.56 to 0.58
        // of wide, within the wall's 0.6.
        for (int i = 0; i < 4; i++)
        {
            float z = -wide * 0.56f + i * wide * 0.3f;
            mesh.Picture(new Paint(Paint.Glass, new Color(0.7f, 0.82f, 0.88f), 0f, 0.9f), Sheet.Window(7), new(-half * 0.415f, deck + 3.8f, z), new(-half * 0.415f, deck + 3.8f, z + wide * 0.24f), new(-half * 0.415f, deck + 4.8f, z + wide * 0.24f), new(-half * 0.415f, deck + 4.8f, z), 9f);
        }

        for (int i = 0; i < 5; i++)
        {
            float z = -wide * 0.58f + i * wide * 0.24f;
            mesh.Picture(new Paint(Paint.Glass, new Color(0.7f, 0.82f, 0.88f), 0f, 0.9f), Sheet.Window(7), new(-half * 0.35f + 0.02f, deck + 1.1f, z), new(-half * 0.35f + 0.02f, deck + 1.1f, z + wide * 0.17f), new(-half * 0.35f + 0.02f, deck + 1.95f, z + wide * 0.17f), new(-half * 0.35f + 0.02f, deck + 1.95f, z), 9f);
        }

        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            Cabins(mesh, half, wide, deck, side);
        }

        // The boxes cover -0.1 to 0.16 and 0.4 to 0.66 of half, which leaves the mast at 0.2 free
        // between them.
        foreach (float at in (ReadOnlySpan<float>)[-0.1f, 0.4f])
        {
            mesh.Box(Paint.Plain("C98A3A"), new(half * at, deck - 0.4f, -wide * 0.5f), new(half * (at + 0.26f), deck + 0.7f, wide * 0.5f), Sides.Standing, 0.05f);
        }

        // A negative number means that the ship has no sign; Trim is told the same, so it knows
        // whether to keep portholes clear of the board.
        if (building.Sign >= 0)
        {
            SignBoard.Build(mesh, building.Sign, Color.Parse("F4F1E8"), half * 0.3f, half * 0.3f + 5f, 1.4f, 2.65f, -wide * 0.985f, 0.06f, 0.2f);
        }

        mesh.Light(LampKind.Lantern, new(0f, deck + 2f, -wide - 0.8f));
        // The last function turns a place along the ship into a step count for High: x = 0 gives
        // step 6 and a rim of about 3.08.
        Trim(mesh, half, wide, deck, building.Sign >= 0, OnHull, x => High((x + half) / building.Size.X * Steps));

        // A place on the ship's side, a hair before the plates.
        Vector3 OnHull(float x, float y, float side)
        {
            // Kept just below 12, so that i is at most 11 and i + 1 is still a station of the
            // hull. Places beyond the ends take the width of the end.
            float step = Math.Clamp((x + half) / building.Size.X * Steps, 0f, Steps - 0.001f);
            int i = (int)step;
            // The plates are straight between stations, so width and height are blended in a
            // straight line too; the curved formulas would leave the plates between stations.
            float width = Wide(i) + (Wide(i + 1) - Wide(i)) * (step - i), high = High(i) + (High(i + 1) - High(i)) * (step - i);
            // The share of the width at height y, in the two bands of the plates: 0.82 at -0.6,
            // 0.93 at 0.7, 1 at the rim. With a rim of 3, a porthole at 2.05 gets about 0.971.
            float lean = y < 0.7f ? 0.82f + 0.11f * (y + 0.6f) / 1.3f : 0.93f + 0.07f * (y - 0.7f) / (high - 0.7f);
            return new Vector3(x, y, side * (width * lean + 0.03f));
        }

        float X(int i) => -half + building.Size.X * i / Steps;
        // Full width up to 62 percent of the length, then a quarter ellipse down to 0 at the bow:
        // station 10 has about 0.83. The outer Max keeps rounding at the bow from giving the root
        // a negative number. The stern alone is cut to 0.8.
        float Wide(int i) => wide * MathF.Min(1f, MathF.Sqrt(MathF.Max(0f, 1f - MathF.Pow(MathF.Max(0f, (i / (float)Steps - 0.62f) / 0.38f), 2f)))) * (i == 0 ? 0.8f : 1f);
        // The fourth power keeps the rim almost level until near the bow: 3 at the stern, 3.08 in
        // the middle, 4.3 at the tip. It takes a float because the rail asks for heights between
        // stations.
        float High(float i) => deck + 1.3f * MathF.Pow(i / Steps, 4f);
    }

    /// <summary>The long sides of the house on deck: two rows of windows, a door, a painted line, belts for whoever falls in.</summary>
    private static void Cabins(MeshBuilder mesh, float half, float wide, float deck, float side)
    {
        Paint line = Paint.Plain("24436B"), frame = Paint.Plain("C9BFA8"), glass = new(Paint.Glass, new Color(0.62f, 0.74f, 0.8f), 0f, 0.8f), door = Paint.Plain("B98F62"), belt = Paint.Plain("E8662A"), stain = Paint.Plain("D9C8AE");
        float low = deck - 0.4f, from = -half * 0.82f, to = -half * 0.35f, upperFrom = -half * 0.76f, upperTo = -half * 0.42f;
        Face(line, from, to, deck + 2.55f, deck + 2.8f, 0.7f, 0.02f);
        Face(line, upperFrom, upperTo, deck + 4.95f, deck + 5.15f, 0.6f, 0.02f);
        // Five places with the door in the third; the upper row below passes -1, which no place
        // matches, and so has no door.
        Row(from, to, deck + 1.15f, 0.8f, 0.7f, 5, 2);
        Row(upperFrom, upperTo, deck + 3.75f, 0.95f, 0.6f, 4, -1);

        void Row(float left, float right, float sill, float high, float out1, int count, int doorAt)
        {
            float step = (right - left) / count;
            for (int i = 0; i < count; i++)
            {
                // A window takes 64 percent of its place but is never wider than 0.84, so a long
                // house gets wider gaps, not wider panes.
                float middle = left + (i + 0.5f) * step, wideHalf = MathF.Min(0.42f, step * 0.32f);
                if (i == doorAt)
                {
                    // A door stands on the deck, so it starts at low and takes no notice of sill.
                    Face(frame, middle - 0.5f, middle + 0.5f, low, low + 2.15f, out1, 0.02f);
                    Face(door, middle - 0.42f, middle + 0.42f, low, low + 2.05f, out1, 0.03f);
                    continue;
                }

                // Stain, frame and glass lie 0.015, 0.02 and 0.03 off the wall. The different
                // depths keep them from fighting for one plane, and let the frame cover the stain
                // where they overlap.
                Face(frame, middle - wideHalf - 0.08f, middle + wideHalf + 0.08f, sill - 0.08f, sill + high + 0.08f, out1, 0.02f);
                Face(glass, middle - wideHalf, middle + wideHalf, sill, sill + high, out1, 0.03f);
                Face(stain, middle + wideHalf - 0.05f, middle + wideHalf + 0.03f, sill - 0.65f - 0.3f * Noise.At(i, 21), sill - 0.08f, out1, 0.015f);
                // Belts go on the row that has a door, half a place inwards from its first and
                // last windows, so they hang between two panes. The 4 fits a row of five.
                if (mesh.Near && doorAt >= 0 && i is 0 or 4)
                {
                    mesh.Disc(belt, new(middle + step * 0.5f * (i == 0 ? 1f : -1f), sill + 0.3f, side * (wide * out1 + 0.05f)), Vector3.UnitZ * side, 0.34f, 14);
                    // The smaller disc lies 0.01 further out and leaves a ring of the belt
                    // showing.
                    mesh.Disc(frame, new(middle + step * 0.5f * (i == 0 ? 1f : -1f), sill + 0.3f, side * (wide * out1 + 0.06f)), Vector3.UnitZ * side, 0.19f, 14);
                }
            }
        }

        void Face(Paint paint, float left, float right, float bottom, float top, float share, float off)
        {
            // share must be that of the wall behind, 0.7 for the lower house and 0.6 for the
            // upper, or the piece sinks in or floats.
            float z = side * (wide * share + off);
            (left, right) = side < 0f ? (left, right) : (right, left);
            mesh.Quad(paint, new(left, bottom, z), new(right, bottom, z), new(right, top, z), new(left, top, z), 9f);
        }
    }

    /// <summary>What years in a harbour leave on a ship, and what nobody sails without.</summary>
    private static void Trim(MeshBuilder mesh, float half, float wide, float deck, bool hasName, Func<float, float, float, Vector3> onHull, Func<float, float> rim)
    {
        Paint brass = Paint.Plain("D8C9A0"), glass = Paint.Plain("2C4456", 0.7f), iron = Paint.Plain("2F3036"), rust = Paint.Plain("7A4334"), steel = Paint.Plain("E9E4D6"), orange = Paint.Plain("E8662A");
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            // plate looks slightly downwards because the hull narrows towards the bottom; discs
            // facing straight out would cut into it.
            Vector3 away = Vector3.UnitZ * side, plate = Vector3.Normalize(new Vector3(0f, -0.17f, side));
            for (int i = 0; i < 14; i++)
            {
                float x = half * (-0.86f + i * 0.115f);
                // The sign runs from 0.3 of half to 5 further on; the gap is 0.04 of half wider at
                // each end.
                if (hasName && x > half * 0.26f && x < half * 0.34f + 5f)
                {
                    continue;
                }

                mesh.Disc(brass, onHull(x, 2.05f, side), plate, 0.27f, mesh.Near ? 14 : 8);
                mesh.Disc(glass, onHull(x, 2.05f, side) + plate * 0.012f, plate, 0.19f, mesh.Near ? 14 : 8);
                // The streak starts at 1.78, the lower edge of a ring of 0.27 around 2.05.
                Run(x, 1.78f, 0.1f + 0.16f * Noise.At(i, 3), 0.35f + 0.8f * Noise.At(i, 5));
            }

            // Where the water reaches the paint has gone first.
            for (int i = 0; i < 46; i++)
            {
                // The 46 streaks go from -0.94 to about 0.77 of half, each moved by noise so that
                // they don't stand in even steps.
                Run(half * (-0.94f + (i + 0.6f * Noise.At(i, 8)) * 0.038f), 0.85f + 0.5f * Noise.At(i, 11) * Noise.At(i, 12), 0.06f + 0.16f * Noise.At(i, 9), 0.2f + 0.35f * Noise.At(i, 10));
            }

            // The anchor hangs at the bow.
            Vector3 anchor = onHull(half * 0.72f, 1.75f, side) + away * 0.12f;
            mesh.Tube(iron, anchor + Vector3.UnitY * 0.55f, anchor - Vector3.UnitY * 0.45f, 0.07f, 0.07f, 6);
            mesh.Tube(iron, anchor + new Vector3(-0.28f, 0.38f, 0f), anchor + new Vector3(0.28f, 0.38f, 0f), 0.05f, 0.05f, 5);
            mesh.Tube(iron, anchor - Vector3.UnitY * 0.45f, anchor + new Vector3(-0.42f, -0.1f, 0f), 0.08f, 0.03f, 5);
            mesh.Tube(iron, anchor - Vector3.UnitY * 0.45f, anchor + new Vector3(0.42f, -0.1f, 0f), 0.08f, 0.03f, 5);
            for (int i = 0; i < 4; i++)
            {
                Run(half * 0.72f + (i - 1.5f) * 0.14f, 1.4f - 0.1f * (i % 2), 0.09f, 0.5f + 0.5f * Noise.At(i, 13));
            }

            // Starts just before the lower house's front, which stands at -0.35 of half.
            Rail(-half * 0.33f, half * 0.84f);

            // Lifeboats hang beside the bridge.
            Vector3 boat = new(-half * 0.585f, deck + 3.75f, side * wide * 0.72f);
            mesh.Ball(orange, boat, new(1.75f, 0.62f, 0.66f), mesh.Near ? 10 : 6, -90f, 20f);
            mesh.Ball(steel, boat + Vector3.UnitY * 0.16f, new(1.66f, 0.3f, 0.6f), mesh.Near ? 10 : 6, 0f, 90f);
            foreach (float end in (ReadOnlySpan<float>)[-1.2f, 1.2f])
            {
                // The boat's middle is at deck + 3.75, so the post's foot is at deck + 2.95, sunk
                // 0.05 into the lower house's roof. Minus side leads towards the middle of the
                // ship.
                mesh.Tube(steel, boat + new Vector3(end, -0.8f, -side * 0.5f), boat + new Vector3(end, 1f, -side * 0.2f), 0.06f, 0.06f, 5);
                mesh.Tube(steel, boat + new Vector3(end, 1f, -side * 0.2f), boat + new Vector3(end, 0.4f, 0f), 0.05f, 0.03f, 5);
            }

            void Run(float x, float top, float width, float length)
            {
                // Each corner is asked from the hull, so the streak follows its slope. It narrows
                // to 24 percent of its width at the bottom.
                Vector3 a = onHull(x - width / 2f, top, side), b = onHull(x + width / 2f, top, side), c = onHull(x + width * 0.12f, top - length, side), d = onHull(x - width * 0.12f, top - length, side);
                if (side < 0f)
                {
                    mesh.Quad(rust, d, c, b, a, 9f);
                }
                else
                {
                    mesh.Quad(rust, c, d, a, b, 9f);
                }
            }

            void Rail(float from, float to)
            {
                const float Step = 1.4f, High = 0.95f;
                Vector3 before = Foot(from);
                // A rest shorter than 1.4 stays open: with a half of 10 the rail could run from
                // -3.3 to 8.4, and its last post stands at 7.9.
                for (float x = from + Step; x <= to; x += Step)
                {
                    Vector3 foot = Foot(x);
                    foreach (float y in (ReadOnlySpan<float>)[High, High * 0.5f])
                    {
                        mesh.Tube(steel, before + Vector3.UnitY * y, foot + Vector3.UnitY * y, 0.03f, 0.03f, 4);
                    }

                    mesh.Tube(steel, foot, foot + Vector3.UnitY * High, 0.035f, 0.035f, 4);
                    before = foot;
                }

                // onHull gives a place outside the plates, so the foot is drawn in by 0.1 to stand
                // on the rim.
                Vector3 Foot(float x) => onHull(x, rim(x), side) - away * 0.1f;
            }
        }
    }
}
