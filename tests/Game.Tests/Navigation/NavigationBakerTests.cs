/*
 * Checks navigation from the written scene to the running game, in a temporary folder that holds
 * one scene called Yard. The first test bakes a mesh and opens the game three times: with the
 * scene as baked, with the scene changed and the mesh left as it was, and with the mesh file
 * turned into plain text. Each stage builds on the files the previous one left, so their order
 * matters. The second test writes small broken scenes and reads what ContentCheck says of them
 * without starting a game.
 */
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Navigation;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Navigation;

public sealed class NavigationBakerTests : IDisposable
{
    /// <summary>
    /// The floor reaches 10 m each way with its top at y = 0, so the Kiosk at x = 40 stands beyond
    /// it. The House covers at least 2 m around its centre at z = 3, however it is turned.
    /// </summary>
    private const string Yard = """
        { "objects": [
          { "name": "Floor", "components": [ { "is": "BoxCollider", "size": [20, 1, 20], "center": [0, -0.5, 0] }, { "is": "NavigationSurface" } ] },
          { "name": "House", "layer": "Obstacle", "at": [0, 2, 3], "turn": [0, 30, 0], "components": [ { "is": "BoxCollider", "size": [6, 4, 4] } ] },
          { "name": "Kiosk", "at": [40, 0, 0], "components": [ { "is": "BoxCollider", "size": [4, 1, 4] } ] },
          { "name": "Arrival", "at": [0, 0, -5], "components": [ { "is": "SpawnPos" } ] } ] }
        """;

    /// <summary>
    /// xUnit makes a new instance for each case, so no case sees another's files.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-navigation-").FullName;

    public NavigationBakerTests()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "content", "scenes"));
        Directory.CreateDirectory(Path.Combine(_folder, "built", "navigation"));
        Write(Yard);
    }

    public void Dispose() => Directory.Delete(_folder, true);

    private void Write(string scene) => File.WriteAllText(Path.Combine(_folder, "content", "scenes", "Yard.json"), scene);

    /// <summary>
    /// The caller must dispose the host. Scene and mesh are read from the folders as they are at
    /// this moment, so files have to be written before the call.
    /// </summary>
    private Host Open()
    {
        var host = new Host(new HostOptions
        {
            DataFolder = Path.Combine(_folder, "content"),
            ContentFolder = Path.Combine(_folder, "built"),
            SavesFolder = Path.Combine(_folder, "saves"),
            Assemblies = [typeof(CorvaneGame).Assembly],
            IsDeterministic = true,
        });
        host.Services.Add<GameManager>().MakeAll();
        host.Navigation.GroundMask = Layers.Cover;
        Assert.NotNull(host.World.LoadNow("Yard"));
        host.Frame(0.02);
        return host;
    }

    private static string[] Errors(Host game) => [.. game.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text)];

    [Fact]
    public void The_game_uses_the_baked_mesh_until_the_ground_changes()
    {
        string built = Path.Combine(_folder, "built");
        var told = new List<string>();
        new NavigationBaker().Bake(new BakeContext(_folder, Path.Combine(_folder, "content"), built, Path.Combine(built, "navigation"), told.Add));
        // Assert.Single also fails if the baker tells anything more than this one line.
        Assert.Contains("1 islands", Assert.Single(told));

        using (Host game = Open())
        {
            Assert.Empty(Errors(game));
            Assert.True(game.Navigation.Nearest(new Vector3(0f, 0f, -8f), 0.1f, out _));
            // A reach of 1 m from the middle of the House ends inside its walls, so a hit would
            // mean that the mesh runs through it.
            Assert.False(game.Navigation.Nearest(new Vector3(0f, 0f, 3f), 1f, out _));
            Assert.False(game.Navigation.Nearest(new Vector3(40f, 0.5f, 0f), 1f, out _));
        }

        // House and Arrival change sides while the baked file stays. Free ground at z = 3 then
        // proves that the old mesh is not in use.
        Write(Yard.Replace("[0, 2, 3]", "[0, 2, -3]").Replace("[0, 0, -5]", "[0, 0, 5]"));
        using (Host game = Open())
        {
            Assert.Contains("other ground", Assert.Single(Errors(game)));
            Assert.True(game.Navigation.Nearest(new Vector3(0f, 0f, 3f), 0.1f, out _));
            Assert.False(game.Navigation.Nearest(new Vector3(0f, 0f, -3f), 1f, out _));
        }

        File.WriteAllText(Path.Combine(built, "navigation", "Yard.navigation"), "no mesh at all");
        using (Host game = Open())
        {
            Assert.Contains("can't be read", Assert.Single(Errors(game)));
            Assert.True(game.Navigation.Nearest(new Vector3(0f, 0f, 3f), 0.1f, out _));
        }
    }

    [Theory]
    [InlineData("""{ "is": "BoxCollider", "isVolume": true, "size": [3, 2, 0.4], "visitorMask": ["Player"] }""", "thinner than 1 m")]
    [InlineData("""{ "is": "BoxCollider", "isVolume": true, "size": [3, 2, 3] }""", "notices nobody")]
    [InlineData("""{ "is": "SphereCollider", "radius": 0 }""", "has no size")]
    [InlineData("""{ "is": "CharacterBody" }""", "top of its scene")]
    public void Mistakes_in_colliders_are_told_before_anybody_plays(string component, string complaint)
    {
        // With two dollar signs only double braces insert a value, so the single ones stay JSON.
        // Door sits under Folder because the CharacterBody case needs an object that is not at the
        // top.
        Write($$"""{ "objects": [ { "name": "Folder", "children": [ { "name": "Door", "components": [ {{component}} ] } ] } ] }""");
        string content = Path.Combine(_folder, "content");
        Assert.Contains(ContentCheck.Run(content, content, typeof(CorvaneGame).Assembly), problem => problem.ToString().Contains(complaint));
    }
}
