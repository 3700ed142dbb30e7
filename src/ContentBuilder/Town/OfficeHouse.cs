/*
 * Builds an office house in one of two ways. From afar it is a box with a plain band for each
 * upper storey, and Build returns early. Otherwise the ground floor comes first, then for each
 * upper storey Band makes the wall and windows and Dress hangs things on them, and the other
 * walls, end walls and roof follow. Choices are drawn from house.Luck under a number for each
 * purpose, and the code counts on the same number giving the same draws.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>A pale office block with bands of glass.</summary>
public static class OfficeHouse
{
    /// <summary>Between them the ground floor is glass, up to the lintel.</summary>
    public const float Pillar = 0.5f, Lintel = 2.8f;

    /// <summary>What a firm shows of itself on a pale house: it is seen from across the square.</summary>
    private static readonly string[] s_firms = ["E3732D", "C8443A", "2F8F8A", "E0A22D", "3F6FB0", "C25A86"];

    /// <summary>Of the sheet's windows: sky in the glass, blinds in all positions, and somebody's plant.</summary>
    private static readonly int[] s_behind = [7, 7, 7, 1, 1, 4, 4, 5, 3];

    public static void Build(MeshBuilder mesh, House house)
    {
        Random random = house.Luck(0);
        // Walls start at minus the foot, below the house's zero height.
        float width = house.Width, depth = house.Depth, high = house.Height, low = -house.Foot;
        Paint wall = mesh.Far ? new Paint(Paint.Distant, house.Wall) : Paint.Plaster(house.Wall);
        if (mesh.Far)
        {
            mesh.Box(wall, new(0f, low, 0f), new(width, high + 0.8f, depth), Sides.Standing);
            var band = new Paint(Paint.Distant, house.Accent, 0f, 0.4f);
            DistantHouse.OnSides(mesh, house, (length, _) =>
            {
                // Starts at 1, as the ground floor has no band; a house of one storey gets none.
                for (int floor = 1; floor < house.Floors; floor++)
                {
                    float y = house.Floor(floor) + 0.8f;
                    mesh.Quad(band, new(0.4f, y, -0.06f), new(length - 0.4f, y, -0.06f), new(length - 0.4f, y + 1.6f, -0.06f), new(0.4f, y + 1.6f, -0.06f));
                }
            });

            return;
        }

        // Ground floor: a glazed lobby between pillars.
        mesh.Box(wall, new(0f, low, -0.1f), new(Pillar, House.GroundFloor, 0f), Sides.Front | Sides.Left | Sides.Right, 0.03f);
        mesh.Box(wall, new(width - Pillar, low, -0.1f), new(width, House.GroundFloor, 0f), Sides.Front | Sides.Left | Sides.Right, 0.03f);
        // Closes the front between the pillars from the lintel up to the first floor; what lies
        // below is left to the lobby.
        mesh.Quad(wall, new(Pillar, Lintel, 0f), new(width - Pillar, Lintel, 0f), new(width - Pillar, House.GroundFloor, 0f), new(Pillar, House.GroundFloor, 0f));
        OfficeLobby.Build(mesh, house, Pillar, width - Pillar, Lintel, random);
        mesh.Box(Paint.Plain("C4C0B6"), new(0f, low, -0.12f), new(width, 0.03f, 0.3f), Sides.Front | Sides.Top);
        // A negative sign number means that the house has none. The board is 3 m wide about the
        // middle, so on a front of 10 m it runs from 3.5 to 6.5.
        if (house.Sign >= 0)
        {
            SignBoard.Build(mesh, house.Sign, house.Accent, width * 0.5f - 1.5f, width * 0.5f + 1.5f, 2.82f, 3.45f, 0f, 0.12f);
        }

        for (int floor = 1; floor < house.Floors; floor++)
        {
            Band(mesh, house, wall, floor, width, house.Luck(10 + floor));
            Dress(mesh, house, floor, width);
        }

        // Two out of three such houses get the upright board. It is 3.8 m tall and starts half a
        // metre above the ground floor, hence the demand for more than two floors.
        if (house.Sign >= 0 && house.Floors > 2 && house.Luck(41).Next(3) > 0)
        {
            const float Board = 0.95f;
            SignBoard.Blade(mesh, house.Sign, Firm(house), width - 0.3f, House.GroundFloor + 0.5f, House.GroundFloor + 0.5f + Board * 4f, 0f, Board);
        }

        // Only back and sides are left to close, as Band has made the front storey by storey.
        // Corners run from left to right as seen from outside, so here from width down to 0.
        mesh.Quad(wall, new(width, low, depth), new(0f, low, depth), new(0f, high, depth), new(width, high, depth), 2.4f);
        mesh.Quad(wall, new(0f, low, depth), new(0f, low, 0f), new(0f, high, 0f), new(0f, high, depth), 1.8f);
        mesh.Quad(wall, new(width, low, 0f), new(width, low, depth), new(width, high, depth), new(width, high, 0f), 1.8f);
        if (house.BackFree)
        {
            EndWall.BuildBack(mesh, house);
        }

        if (house.LeftFree)
        {
            // The left wall is measured from the back corner forwards, the right one from the
            // front corner backwards.
            EndWall.Build(mesh, house, new Pose(new(0f, 0f, depth), 90f), depth);
        }

        if (house.RightFree)
        {
            EndWall.Build(mesh, house, new Pose(new(width, 0f, 0f), -90f), depth);
        }

        Roofs.Flat(mesh, house);
    }

    /// <summary>
    /// Drawn anew on each call, yet under one number, so the upright board and the dressing of all
    /// storeys share a colour.
    /// </summary>
    private static Color Firm(House house) => Color.Parse(s_firms[house.Luck(40).Next(s_firms.Length)]);

    /// <summary>Each house does one thing against the sun and the boredom of its clerks: cloth over the windows, plants below them, or at least paint.</summary>
    private static void Dress(MeshBuilder mesh, House house, int floor, float width)
    {
        // These repeat the measures in Band, where the glass runs from 0.8 to 0.8 + 1.65 = 2.45,
        // and so does the count of panes below. Change both together, or blinds and boxes no
        // longer meet the windows.
        const float Edge = 0.4f, Sill = 0.8f, Top = 2.45f;
        float low = house.Floor(floor);
        Color color = Firm(house);
        Random random = house.Luck(42 + floor);
        // Way 0 is blinds, 1 paint alone, 2 paint with flower boxes. Its number leaves out the
        // floor, so all storeys agree, while the draws for single panes differ by storey.
        int way = house.Luck(39).Next(3), panes = Math.Max(2, (int)MathF.Round((width - Edge * 2f) / 1.35f));
        float pane = (width - Edge * 2f) / panes;
        if (way != 0)
        {
            mesh.Quad(Paint.Plaster(Color.Lerp(color, house.Wall, 0.15f)), new(Edge, low + 0.06f, -0.02f), new(width - Edge, low + 0.06f, -0.02f), new(width - Edge, low + Sill - 0.14f, -0.02f), new(Edge, low + Sill - 0.14f, -0.02f), 4f);
        }

        for (int i = 0; i < panes; i++)
        {
            float left = Edge + i * pane + 0.05f, right = left + pane - 0.1f;
            if (way == 0 && random.Next(4) > 0)
            {
                SunBlind.Build(mesh, Paint.Plain(i % 2 == 0 ? color : Color.Parse("F6F1E6")), left, right, low + Top + 0.05f, 0.55f + 0.25f * random.Next(2), 0.8f);
            }
            else if (way == 2 && random.Next(5) < 2)
            {
                FlowerBox.Build(mesh, left, right, low + Sill - 0.06f, Color.Parse("F1E7D4"), random);
            }
        }
    }

    private static void Band(MeshBuilder mesh, House house, Paint wall, int floor, float width, Random random)
    {
        float low = house.Floor(floor), high = low + House.UpperFloor, sill = low + 0.8f, top = sill + 1.65f;
        // Panes come out near 1.35 m but fill the band exactly: a front of 10 m gives 9.2 / 1.35,
        // rounded to 7 panes of 1.31 m. There are at least two.
        int panes = Math.Max(2, (int)MathF.Round((width - 0.8f) / 1.35f));
        // Close up the glass sits 14 cm deep in the wall; otherwise it lies 2 cm in front of it.
        float pane = (width - 0.8f) / panes, back = mesh.Near ? 0.14f : -0.02f;
        Wall.Front(mesh, wall, 0f, width, low, high, 0f, new Vector4(0.4f, sill, width - 0.4f, top));
        for (int i = 0; i < panes; i++)
        {
            // Half the panes stay dark, the others glow from 0.6 to 1.
            float x = 0.4f + i * pane, glow = random.Next(2) == 0 ? 0f : 0.6f + 0.4f * random.NextSingle();
            var glass = new Paint(Paint.Glass, Color.Lerp(house.Accent, new Color(0.9f, 0.95f, 0.95f), 0.45f), 0f, glow);
            // Repeated entries act as weights: picture 7 comes up three times in nine, 5 and 3
            // once each.
            mesh.Picture(glass, Sheet.Window(s_behind[random.Next(s_behind.Length)]), new(x, sill, back), new(x + pane, sill, back), new(x + pane, top, back), new(x, top, back), 9f);
            // Bars stand only between panes, so seven panes have six.
            if (mesh.Near && i > 0)
            {
                mesh.Box(Paint.Plain(house.Trim), new(x - 0.035f, sill, -0.03f), new(x + 0.035f, top, back), Sides.Front | Sides.Left | Sides.Right);
            }
        }

        if (mesh.Near)
        {
            mesh.Box(Paint.Plain(house.Trim), new(0.3f, sill - 0.09f, -0.16f), new(width - 0.3f, sill, 0.14f), Sides.All & ~Sides.Back, 0.02f);
            mesh.Box(Paint.Plain(house.Trim), new(0f, top + 0.18f, -0.45f), new(width, top + 0.28f, 0f), Sides.OnWall, 0.02f);
            // This draw happens only close up and so has to follow the panes; before them it would
            // change the windows as the viewer comes nearer.
            if (random.Next(3) == 0)
            {
                AirConditioner.Build(mesh, new(0.6f + random.NextSingle() * (width - 2f), low + 0.12f, 0f));
            }
        }
    }
}
