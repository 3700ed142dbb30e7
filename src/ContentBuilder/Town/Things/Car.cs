/*
 * Picks a colour and one of two body forms, lets Vehicle draw the car, and sometimes opens a door
 * when near; a far mesh gets nothing.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A small parked car. In two of five the driver's door stands open.</summary>
public static class Car
{
    private static readonly string[] Colors = ["C8443A", "E8E4DA", "3F6FA0", "4F8A7A", "E0B040", "5A5E66", "7A4FA0"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(Colors[random.Next(Colors.Length)]);
        // Two cars in three are tall, and the door's ends further down must match the form chosen
        // here.
        bool isTall = random.Next(3) > 0;
        Vehicle car = isTall ? new Vehicle(color, 2f, 0.82f, 0.94f, 1.62f, -1.1f, 1.94f) : new Vehicle(color, 2f, 0.82f, 0.84f, 1.38f, -0.75f, 1.3f);
        car.Build(mesh, isTall ? 3 : 2);
        // The draw comes before the Near test, so it uses up a random number at either level.
        if (random.Next(5) < 2 && mesh.Near)
        {
            car.OpenDoor(mesh, -1, isTall ? -0.62f : -0.3f, isTall ? 0.28f : 0.5f, Color.Parse("B98A5A"));
        }
    }
}
