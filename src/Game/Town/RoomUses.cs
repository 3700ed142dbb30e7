/*
 * Turns the uses in a room's plan into objects, one for each entry it knows. Beds and exams go
 * through Interactable.Place, a shop becomes a counter with its trade and title set; an unknown
 * kind is passed over silently.
 */
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Things;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <summary>Puts into a room what its plan says one can do there.</summary>
internal static class RoomUses
{
    public static void Add(Scene scene, RoomPlaces places)
    {
        foreach (RoomPlaces.Use use in places.uses)
        {
            switch (use.what)
            {
                case "bed":
                    Interactable.Place<BedInteractable>(scene, "Bed", use.position, use.yaw);
                    break;
                case "exam":
                    Interactable.Place<ExamMiniGameTrigger>(scene, "Exam", use.position, use.yaw);
                    break;
                // Only this room's shop has a counter: the same entry in another room matches no
                // case and adds nothing.
                case "shop" when places.scene == "Mini_Market":
                    SceneObject spot = scene.World.Create("Counter", scene: scene);
                    spot.Transform.Place(use.position, Maths.Turn(use.yaw));
                    ShopCounter counter = spot.Add<ShopCounter>();
                    (counter.trade, counter.title) = ("minimarket", places.title);
                    break;
            }
        }
    }
}
