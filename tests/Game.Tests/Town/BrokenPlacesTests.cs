/*
 * Checks that the town copes with faulty data and that its own data fit together. The first test
 * hands the game a scene, a sound and a part of the town that don't exist and counts the
 * complaints in the log: exactly one for each, after which the player still moves through a
 * working town. The second loads all places at once and compares doors with arrival points, so
 * that each door leads to an existing point near a door back.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

/// <summary>What is missing or broken is told once, and the player walks on.</summary>
public sealed class BrokenPlacesTests
{
    [Fact]
    public void ADoorToNowhereABrokenPartAndASilentSoundStopNobody()
    {
        using var town = new WalkingTown();
        GameManager game = town.Host.Services.Resolve<GameManager>()!;
        SceneSO here = game.CurrentScene!;

        Assert.Single(Complaints(() => game.SwitchScene(new SceneSO { sceneName = "Nowhere", spawnPos = [SpawnPosition.TUTORIAL] }, 0, false, false, null)));
        // The failed journey must leave him in the same scene and not in a loading state that
        // never ends.
        Assert.Same(here, game.CurrentScene);
        Assert.False(game.IsLoading);

        Assert.Single(Complaints(() => town.Host.Services.Resolve<AudioManager>()!.PlaySFX("NobodyRecordedThis")));

        WorldStreamController stream = town.Host.World.Find<WorldStreamController>()!;
        // The broken part is put in front of the real ones, with the bounds of the first of them
        // and the order to stay loaded, so the controller meets it before any other.
        stream.chunks = [new WorldStreamController.Chunk { sceneName = "Torn", bounds = stream.chunks[0].bounds, keepLoaded = true }, .. stream.chunks];
        // The deed is empty because the streaming works by itself while time passes; three seconds
        // with a part that can't be loaded may bring only one complaint.
        Assert.Single(Complaints(static () => { }));
        town.Player.Teleport(new(190f, 1.5f, 56f), town.Player.Transform.Rotation);
        // A real part far away still gets loaded, so the torn one didn't stop the streaming.
        town.Until(() => town.Host.World.GetScene("City_Central_East") != null);

        string[] Complaints(Action deed)
        {
            // Remembers the log's length before the deed, so only lines written during it and the
            // three seconds after are returned. Information is left out; anything more serious
            // counts.
            int before = town.Host.Log.Lines.Length;
            deed();
            town.Wait(3.0);
            return [.. town.Host.Log.Lines.Skip(before).Where(line => line.Level != LogLevel.Info).Select(line => line.Text)];
        }
    }

    /// <summary>
    /// Every arrival point exists once and lies before its door, not in it, or looks away from one that answers only those who look
    /// its way; and every door has one that leads back.
    /// </summary>
    [Fact]
    public void WhoeverGoesThroughADoorCanComeBack()
    {
        using var town = new WalkingTown();
        var doors = new List<Teleport>();
        var points = new List<SpawnPos>();
        var names = new List<SpawnPosition>();
        IEnumerable<string> places = town.Host.Assets.Get<SceneDatabaseSO>("SceneDatabase")!.allScenes.Where(place => !place!.IsMainMenu).Select(place => place!.sceneName);
        // Parts of the town that the scene list may lack are added by name; Union keeps a name
        // that is in both from being loaded twice.
        foreach (string scene in places.Union(["City_Central_Mid_South", "City_Central_East", "City_Central_East_South"]))
        {
            town.Host.World.LoadNow(scene);
        }

        town.Frame();
        town.Host.World.FindAll(doors, true);
        town.Host.World.FindAll(points, true);
        names.AddRange(points.Select(point => point.spawnPosition));

        // A door finds its arrival by the position's name alone, so a name used twice would make
        // the target ambiguous.
        Assert.Equal(names.Distinct().Count(), names.Count);
        Assert.True(doors.Count >= 10);
        // A point fails if, a metre above it, it lies inside a door's box grown by 20 cm. A door
        // that needs a look is let off when the point faces at least 120 degrees away from the
        // door's direction, which is a dot product of -0.5 or less.
        Assert.All(points, point => Assert.DoesNotContain(doors, door => (!door.needsLook || System.Numerics.Vector3.Dot(point.Transform.Forward, door.Transform.Forward) > -0.5f)
            && door.Get<Engine.Physics.BoxCollider>()!.Bounds.Grown(0.2f).Contains(point.Transform.Position + System.Numerics.Vector3.UnitY)));
        Assert.Contains(doors, static door => door.Object.Scene.Name == "Corvane_HQ" && door.objName == "Gang Pompa");
        Assert.All(doors, door =>
        {
            // The door stores only an index into its target scene's list, so changing the order of
            // that list changes where doors lead.
            SpawnPosition wanted = door.targetScene!.spawnPos[door.targetSpawnIndex];
            SpawnPos? arrival = points.Find(point => point.spawnPosition == wanted);
            Assert.True(arrival != null && arrival.Object.Scene.Name == Behind(door), $"Behind {door.Object.Name} in {door.Object.Scene.Name} nobody arrives at {wanted}.");
            // The way back must start in the scene of arrival, lead to the scene of the first
            // door, and lie within 18 m of the arrival point.
            Assert.Contains(doors, back => back.Object.Scene == arrival.Object.Scene && Behind(back) == door.Object.Scene.Name && System.Numerics.Vector3.Distance(back.Transform.Position, arrival.Transform.Position) < 18f);
        });

        // The scene named on the door goes before the target scene, because the point may lie in a
        // part of the town that is loaded under a name of its own.
        static string Behind(Teleport door) => door.physicalDestinationSceneName.Length > 0 ? door.physicalDestinationSceneName : door.targetScene!.sceneName;
    }
}
