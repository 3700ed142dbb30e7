/*
 * Draws a kite 17 to 26 above its origin, with a tail of six bows and the upper end of its string.
 * It is drawn at any distance: Cover only changes to the Distant paint when the mesh is Far. Both
 * gives each triangle a front and a back, so the kite can be seen from below and above.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A kite over the roofs; somewhere below a child holds its string.</summary>
public static class Kite
{
    private static readonly string[] Colors = ["E0468A", "F0B429", "2FA8B5", "D2453C", "7A55C8", "F4ECDC", "4FAF6B"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        const float Wide = 0.95f, Up = 0.8f, Down = 1.25f;
        const int Tails = 6;
        float high = 17f + 9f * random.NextSingle(), lean = (random.NextSingle() - 0.5f) * 0.8f;
        int first = random.Next(Colors.Length);
        // Two steps apart in a list of seven, the colours of the cloth always differ. The six bows
        // take six different ones, starting again from the first.
        Paint one = Cover(0), two = Cover(2);
        // The cross product is at right angles to up, so the two spars cross squarely however the
        // kite leans; lean lies between -0.4 and 0.4.
        Vector3 middle = new(0f, high, 0f), up = Maths.Normalize(new Vector3(lean, 1f, 0.45f)), side = Maths.Normalize(Vector3.Cross(up, Vector3.UnitZ));
        Vector3 top = middle + up * Up, low = middle - up * Down, left = middle - side * Wide, right = middle + side * Wide;
        // Opposite quarters share a colour. All four go round the middle in the same direction, so
        // their brighter sides face the same way.
        Both(one, middle, left, top);
        Both(two, middle, top, right);
        Both(two, middle, low, left);
        Both(one, middle, right, low);
        for (int i = 0; i < Tails; i++)
        {
            Vector3 at = low + new Vector3(0.16f * MathF.Sin(i * 1.3f) + lean * 0.1f * i, -0.42f * (i + 0.6f), 0.12f * i);
            Both(Cover(i), at, at + new Vector3(-0.17f, 0.1f, 0f), at + new Vector3(-0.17f, -0.1f, 0f));
            Both(Cover(i), at, at + new Vector3(0.17f, -0.1f, 0f), at + new Vector3(0.17f, 0.1f, 0f));
        }

        // Farther down it is too thin to be seen.
        mesh.Wire(middle, middle + new Vector3(lean * -1.5f, -3.5f, -2.6f), 0.3f, 0.006f);

        Paint Cover(int i)
        {
            Color color = Color.Parse(Colors[(first + i) % Colors.Length]);
            return mesh.Far ? new Paint(Paint.Distant, color) : Paint.Plain(color);
        }

        void Both(Paint paint, Vector3 a, Vector3 b, Vector3 c)
        {
            mesh.Triangle(paint, a, b, c);
            // The swapped corners turn this triangle the other way, and the darker shade sets the
            // back off from the front.
            mesh.Triangle(paint.Shaded(0.9f), a, c, b);
        }
    }
}
