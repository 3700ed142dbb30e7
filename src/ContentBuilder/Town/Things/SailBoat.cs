using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A fishing boat out at sea; its sail shows from the whole shore.</summary>
public static class SailBoat
{
    private static readonly string[] Sails = ["F4ECDC", "E3A92D", "D2453C", "2F7FA6", "E8862E"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        const float Foot = 0.9f, Top = 5.6f;
        Color color = Color.Parse(Sails[random.Next(Sails.Length)]);
        Paint Cover(Color of) => mesh.Far ? new Paint(Paint.Distant, of) : Paint.Plain(of);
        if (mesh.Far)
        {
            mesh.Box(Cover(Color.Parse("8A5A35")), new(-0.7f, -0.1f, -2.3f), new(0.7f, 0.6f, 2.3f), Sides.Standing);
        }
        else
        {
            Boat.Build(mesh, random, size);
            mesh.Tube(Paint.Plain("C9A26A"), new(0f, 0.2f, 0.5f), new(0f, Top + 0.3f, 0.5f), 0.06f, 0.04f, 5);
        }

        // Two fields of cloth, the lower one patched in the crew's own colour.
        Vector3 tack = new(0f, Foot, 0.4f), clew = new(0.55f, Foot + 0.15f, -2.3f), head = new(0f, Top, 0.45f);
        Vector3 luff = Vector3.Lerp(tack, head, 0.45f), leech = Vector3.Lerp(clew, head, 0.45f) + new Vector3(0.2f, 0f, 0f);
        mesh.Cloth(Cover(Color.Parse("F4ECDC")), clew, tack, luff, leech);
        mesh.Cloth(Cover(color), leech, luff, head, head);
    }
}
