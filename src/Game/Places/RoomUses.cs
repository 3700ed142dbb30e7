/*
 * Turns each use in a room's plan into an interactable at the planned position and yaw. The word
 * in use.what picks the case: fixed words come first, and whatever they don't take is tried as a
 * sight that Talks may know. A use that no case accepts places nothing and raises no error.
 */
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.Places;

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
                    // The seat counts as a lying place only if use.sits is set; otherwise lies
                    // stays null, while head is copied either way.
                    Interactable.Place<BedInteractable>(scene, "Bed", use.position, use.yaw, bed => (bed.lies, bed.head) = (use.sits ? use.seat : null, use.head));
                    break;
                case "wardrobe":
                    Interactable.Place<WardrobeInteractable>(scene, "Wardrobe", use.position, use.yaw);
                    break;
                case "fridge_notes":
                    Interactable.Place<FridgeInteractable>(scene, "Fridge", use.position, use.yaw);
                    break;
                case "try_on":
                    Interactable.Place<BoutiqueInteractable>(scene, "Mirror", use.position, use.yaw);
                    break;
                case "haircut":
                    Interactable.Place<BarberShopInteractable>(scene, "Barber's Chair", use.position, use.yaw, chair => chair.seat = use.seat);
                    break;
                case "motorcycle":
                    Interactable.Place<MotorcycleShopInteractable>(scene, "Motorcycles", use.position, use.yaw);
                    break;
                case "exam":
                    Interactable.Place<ExamMiniGameTrigger>(scene, "Exam", use.position, use.yaw);
                    break;
                case "rhythm":
                    RhythmGameTrigger.Place(scene, use);
                    break;
                // With one corner or none this guard fails, and "boxing" goes on to the sight case
                // below instead of stopping here.
                case "boxing" when places.corners.Count > 1:
                    BoxingRingTrigger.Place(scene, places, use);
                    break;
                // The guard keeps queues[0] from failing on an empty list; only the first queue is
                // used.
                case "cashier" when places.queues.Count > 0:
                    CashierMiniGameTrigger.Place(scene, use, places.queues[0]);
                    break;
                // Must stay last, since it matches any word and would take those above.
                case var what when scene.World.Host.Services.Resolve<Talks>() is { } talks && SightInteractable.Has(talks, what):
                    Interactable.Place<SightInteractable>(scene, "Sight", use.position, use.yaw, sight => (sight.what, sight.objName) = (what, "SIGHT_LOOK"));
                    break;
            }
        }
    }
}
