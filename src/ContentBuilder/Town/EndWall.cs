using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>The side of a house where the row ends: a painted foot, then windows, an old advertisement or a gang's mark.</summary>
public static class EndWall
{
    /// <param name="at">A pose inside the house's own, looking out from the wall: x runs along it.</param>
    public static void Build(MeshBuilder mesh, House house, Pose at, float length)
    {
        Pose before = mesh.Pose;
        mesh.Pose = before.Then(at.Origin, at.Yaw);
        var random = new Random(house.Seed * 31 + (int)at.Yaw);
        const float Out = -0.02f;
        Paint foot = Paint.Plaster(house.Accent * 0.95f);
        mesh.Quad(foot, new(0f, -house.Foot, Out), new(length, -house.Foot, Out), new(length, 1.15f, Out), new(0f, 1.15f, Out));
        if (house.Mark >= 0)
        {
            Mural.Build(mesh, house.Mark, length / 2f, MathF.Max(3.4f, house.Height * 0.52f), MathF.Min(length - 0.8f, house.Height - 1.6f), Out);
        }
        else
        {
            for (int floor = 0; floor < house.Floors; floor++)
            {
                float sill = house.Floor(floor) + (floor == 0 ? 1.35f : WindowOpening.Sill);
                if (floor == 0 && random.Next(3) == 0 && house.Sign >= 0)
                {
                    SignBoard.Build(mesh, house.Sign, house.Accent, length * 0.2f, length * 0.8f, 1.5f, 1.5f + length * 0.15f, 0f, 0.05f, 0f);
                    continue;
                }

                foreach (float place in (ReadOnlySpan<float>)[0.24f, 0.68f])
                {
                    if (random.Next(4) > 0)
                    {
                        FlatWindow(mesh, house, length * place - 0.45f, sill, random);
                    }
                    else if (floor > 0 && mesh.Near)
                    {
                        AirConditioner.Build(mesh, new(length * place - 0.4f, sill, 0f));
                    }
                }
            }

            if (mesh.Near)
            {
                // A drain pipe, as every wall here has one.
                mesh.Tube(Paint.Plain(house.Trim * 0.85f), new(length * 0.47f, -0.1f, -0.07f), new(length * 0.47f, house.Height - 0.1f, -0.07f), 0.05f, 0.05f, 6);
            }
        }

        mesh.Pose = before;
    }

    /// <summary>A window on a closed wall: frame and sill stand out, so that the wall needs no hole.</summary>
    public static void FlatWindow(MeshBuilder mesh, House house, float left, float sill, Random random, float width = 0.95f, float height = 1.25f)
    {
        float glow = random.NextSingle() < 0.5f ? 0f : 0.6f + 0.4f * random.NextSingle();
        var glass = new Paint(Paint.Glass, new Color(0.86f, 0.86f, 0.86f), 0f, glow);
        mesh.Picture(glass, Sheet.Window(random.Next(Sheet.Windows)), new(left, sill, -0.025f), new(left + width, sill, -0.025f), new(left + width, sill + height, -0.025f), new(left, sill + height, -0.025f), 9f);
        if (!mesh.Near)
        {
            return;
        }

        Paint frame = Paint.Plain(house.Trim);
        mesh.Box(frame, new(left - 0.08f, sill, -0.07f), new(left, sill + height, 0f), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left + width, sill, -0.07f), new(left + width + 0.08f, sill + height, 0f), Sides.Front | Sides.Left | Sides.Right);
        mesh.Box(frame, new(left - 0.08f, sill + height, -0.07f), new(left + width + 0.08f, sill + height + 0.08f, 0f), Sides.OnWall);
        mesh.Box(frame, new(left - 0.13f, sill - 0.08f, -0.15f), new(left + width + 0.13f, sill, 0f), Sides.OnWall, 0.02f);
        mesh.Box(frame, new(left + width / 2f - 0.025f, sill, -0.05f), new(left + width / 2f + 0.025f, sill + height, -0.02f), Sides.Front | Sides.Left | Sides.Right);
    }
}
