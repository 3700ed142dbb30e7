using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;

namespace Corvane.Game.Town;

/// <summary>Which animals live where in the streets.</summary>
public sealed class StreetAnimals : Asset
{
    private const float GroundSearch = 3f, FlockRoom = 1.4f;

    public List<Home> homes = [];

    public sealed class Home
    {
        /// <summary>The arrival point or the named place near which it lives: whoever moves that moves it.</summary>
        public string near = "";
        public Template? template;

        /// <summary>Whose model it is.</summary>
        public string animal = "";

        /// <summary>How many of the kind live here together.</summary>
        public int count = 1;

        /// <summary>East, up and north of a place; as one sees it who arrives at a point.</summary>
        public Vector3 at;
        public float yaw;
    }

    /// <summary>One after the other, so that no frame has to wait for all of them.</summary>
    internal IEnumerable Add(Scene scene, TownPlaces places)
    {
        foreach (Home home in homes)
        {
            if (home.template == null || FindPlace(home, scene.Name, places) is not { } place)
            {
                continue;
            }

            for (int i = 0; i < home.count; i++)
            {
                Vector3 at = place.Position + Vector3.Transform(Vector3.UnitZ * (i == 0 ? 0f : FlockRoom * (0.5f + i % 3 * 0.35f)), Maths.Turn(i * 137f));
                at = scene.World.Host.Navigation.Nearest(at, GroundSearch, out Vector3 ground) ? ground : at;
                SceneObject animal = scene.World.Copy(home.template, null, at, Maths.Turn(place.Yaw + i * 97f), active: false);
                animal.Get<AnimalFigure>()!.Animal = home.animal;
                scene.World.MoveToScene(animal, scene);
                animal.SetActive(true);
                yield return null;
            }
        }
    }

    private static (Vector3 Position, float Yaw)? FindPlace(Home home, string chunk, TownPlaces places)
    {
        if (places.spawns.Find(spawn => spawn.chunk == chunk && spawn.name == home.near) is { } spawn)
        {
            return (spawn.position + Vector3.Transform(home.at, Maths.Turn(spawn.yaw)), spawn.yaw + home.yaw);
        }

        return places.questPlaces.Find(named => named.chunk == chunk && named.name == home.near) is { } spot ? (spot.position + home.at, home.yaw) : null;
    }
}
