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
        float width = house.Width, door = random.Next(2) == 0 ? width * 0.12f : width * 0.88f - Entrance.Width, w = WindowOpening.Width;
        float first = door < width / 2f ? width * 0.46f : width * 0.1f, second = first + w + width * 0.06f, sill = WindowOpening.Sill + 0.1f, top = sill + WindowOpening.Height;
        bool two = second + w < width - 0.15f && (door < width / 2f || second + w < door - 0.15f);
        if (two)
        {
            Wall.Front(mesh, wall, 0f, width, 0f, House.GroundFloor, 0f, new(first, sill, first + w, top), new(second, sill, second + w, top));
            WindowOpening.Build(mesh, house, second, sill, w, WindowOpening.Height, random, false);
            SillThings.Build(mesh, house, second, second + w, sill, top, house.Luck(21));
        }
        else
        {
            Wall.Front(mesh, wall, 0f, width, 0f, House.GroundFloor, 0f, new Vector4(first, sill, first + w, top));
        }

        WindowOpening.Build(mesh, house, first, sill, w, WindowOpening.Height, random, !two);
        SillThings.Build(mesh, house, first, first + w, sill, top, house.Luck(20));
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
        mesh.Box(Paint.Plain(house.Accent * 0.95f), new(0f, -house.Foot, -0.03f), new(width, 0.55f, 0f), Sides.Front | Sides.Top);
        if (house.Sign >= 0)
        {
            SignBoard.Build(mesh, house.Sign, house.Accent, door - 0.3f, door + Entrance.Width + 0.3f, 2.5f, 2.9f, 0f, 0.08f, 0.5f);
        }

        ShopHouse.Ledge(mesh, house, House.GroundFloor - 0.08f);
        for (int floor = 1; floor < house.Floors; floor++)
        {
            ShopHouse.Upper(mesh, house, wall, floor);
        }

        ShopHouse.Ends(mesh, house, wall);
        Roofs.Build(mesh, house);
    }
}
