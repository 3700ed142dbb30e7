/*
 * Builds a house front with the door towards one end and one or two windows beside it. Build
 * chooses the layout from the Random objects the house hands out, cuts the wall's openings to
 * match, then lets shared helpers add windows, blinds, entrance, sign, upper floors and roof. A
 * far mesh leaves early with a distant house and a roof. Foot paints the base of the wall and puts
 * the mesh's pose back when it is done.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A narrow town house without a shop: rooms to let, a gallery above the door.</summary>
public static class BoardingHouse
{
    private static readonly string[] s_cloths = ["E3732D", "F2B92E", "F6F1E6", "E0608F", "3FA7A0"];

    public static void Build(MeshBuilder mesh, House house)
    {
        Random random = house.Luck(0);
        if (mesh.Far)
        {
            DistantHouse.Build(mesh, house);
            Roofs.Build(mesh, house);
            return;
        }

        Paint wall = Paint.Plaster(house.Wall);
        // The door keeps 12 % of the width free at its end: on a house 6 wide it starts at 0.72,
        // or ends at 5.28.
        float width = house.Width, door = random.Next(2) == 0 ? width * 0.12f : width * 0.88f - Entrance.Width, w = WindowOpening.Width;
        // The windows go where the door is not: for a width of 6 the first starts at 2.76 with the
        // door on the left, and at 0.6 with it on the right.
        float first = door < width / 2f ? width * 0.46f : width * 0.1f, second = first + w + width * 0.06f, sill = WindowOpening.Sill + 0.1f, top = sill + WindowOpening.Height;
        // A second window must leave 0.15 of wall before the end of the house and, with the door
        // on the right, before the door. Openings, windows and blinds all follow this one answer.
        bool two = second + w < width - 0.15f && (door < width / 2f || second + w < door - 0.15f);
        if (two)
        {
            Wall.Front(mesh, wall, 0f, width, 0f, House.GroundFloor, 0f, new(first, sill, first + w, top), new(second, sill, second + w, top));
            // Both windows share random and this one gets it first, so swapping the two calls
            // would change the draws each receives.
            WindowOpening.Build(mesh, house, second, sill, w, WindowOpening.Height, random, false);
            SillThings.Build(mesh, house, second, second + w, sill, top, house.Luck(21));
        }
        else
        {
            Wall.Front(mesh, wall, 0f, width, 0f, House.GroundFloor, 0f, new Vector4(first, sill, first + w, top));
        }

        WindowOpening.Build(mesh, house, first, sill, w, WindowOpening.Height, random, !two);
        SillThings.Build(mesh, house, first, first + w, sill, top, house.Luck(20));
        // Two houses in three get blinds. The draw has its own number, apart from the one for the
        // cloth.
        if (house.Luck(9).Next(3) > 0)
        {
            // Whoever lives behind them sees the street and not the sun.
            const float Fall = 0.32f, Reach = 0.6f;
            Color cloth = Color.Parse(s_cloths[house.Luck(19).Next(s_cloths.Length)]);
            SunBlind.Build(mesh, Paint.Plain(cloth), first - 0.1f, first + w + 0.1f, top + 0.22f, Fall, Reach);
            if (two)
            {
                SunBlind.Build(mesh, Paint.Plain(cloth), second - 0.1f, second + w + 0.1f, top + 0.22f, Fall, Reach);
            }
        }

        Entrance.Build(mesh, house, door, 0f);
        Foot(mesh, house, door);
        if (house.Sign >= 0)
        {
            SignBoard.Build(mesh, house.Sign, house.Accent, door - 0.3f, door + Entrance.Width + 0.3f, 2.78f, 3.18f, 0f, 0.08f, 0.5f);
        }

        ShopHouse.Ledge(mesh, house, House.GroundFloor - 0.08f);
        for (int floor = 1; floor < house.Floors; floor++)
        {
            ShopHouse.Upper(mesh, house, wall, floor);
        }

        ShopHouse.Ends(mesh, house, wall);
        Roofs.Build(mesh, house);
    }

    /// <summary>Painted on both sides of the door, and as high as its sill below it.</summary>
    private static void Foot(MeshBuilder mesh, House house, float door)
    {
        const float High = 0.55f, Out = -0.03f, Beside = 0.1f;
        Color color = house.Accent * 0.95f;
        float left = MathF.Max(0f, door - Beside), right = MathF.Min(house.Width, door + Entrance.Width + Beside);
        // Left of the door, below it, and right of it; the middle strip rises just 0.02 so that it
        // stays under the sill.
        foreach ((float from, float to, float top) in (ReadOnlySpan<(float, float, float)>)[(0f, left, High), (left, right, 0.02f), (right, house.Width, High)])
        {
            // A door close to an end clamps its neighbour strip to no width, and such a sliver is
            // left out.
            if (to - from < 0.02f)
            {
                continue;
            }

            mesh.Box(Paint.Plain(color), new(from, -house.Foot, Out), new(to, top, 0f), Sides.Front | Sides.Top | Sides.Left | Sides.Right);
            // The height comes out of the list unchanged, so this exact comparison picks the two
            // high strips.
            if (top == High)
            {
                Pose before = mesh.Pose;
                // FootPaint is given a length and no start, so the pose moves to the strip's left
                // end first.
                mesh.Pose = before.Then(new Vector3(from, 0f, Out / 2f), 0f);
                FootPaint.Build(mesh, color, to - from, MathF.Max(0f, MathF.Max(house.LeftRise, house.RightRise)), High, house.Luck(37));
                mesh.Pose = before;
            }
        }
    }
}
