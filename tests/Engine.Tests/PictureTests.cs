/*
 * Checks what is drawn: materials and their values, visibility and level of detail, mesh bounds,
 * effects, emitters and trails. The tests share no state, because xUnit makes a new instance, and
 * so a new TestGame, for each case. Most set up objects in that game's world, advance it with
 * Frames and then read the results. Effect tests must first write the recipe text into the game's
 * folder with Author, before an effect is played or the file is read.
 */
using System.Numerics;
using Corvane.Engine.Cameras;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Tests;

public sealed class PictureTests : IDisposable
{
    /// <summary>
    /// Several tests depend on these numbers: the burst in Short has four pieces that live 0.2 to
    /// 0.4 seconds, and Aura streams 20 a second that live half a second. The text has eight lines,
    /// which the test of mistakes relies on for its line number.
    /// </summary>
    private const string Recipes = """
        colour gold FFD23C
        shape block poly -1 -1 1 -1 1 1 -1 1 gone edge 0
        shape ring round .8 .1 .1 .1 0 360 gone thin 0 hollow .7
        effect Short
        block x4 life .2..0.4 from ring .5 out 1 speed 2 fall 9 paint gold size 0>.2@.5>.1
        effect Aura loop outline gold .8
        ring life 0 flat size .5
        block 20/s life .5 paint gold or FFFFFF size .1>.2
        """;

    private readonly TestGame _game = new();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void MaterialsAreSharedUntilSomebodyTouchesTheirOwnAndAnOverrideLeavesNoTrace()
    {
        Material shared = Material.Plain();
        shared.Values.SetColor("_BaseColor", new Color(0.2f, 0.4f, 0.6f));
        MeshRenderer one = _game.World.Create("one").Add<MeshRenderer>(), other = _game.World.Create("other").Add<MeshRenderer>();
        one.SharedMaterials = other.SharedMaterials = [shared];
        one.Override = new MaterialValues();
        one.Override.SetColor("_RimLightColor", new Color(9f, 9f, 0f));
        // The override wins for the value it holds, while a value it lacks still comes from the
        // material beneath.
        Assert.Equal(9f, one.Value("_RimLightColor").X);
        Assert.Equal(0.4f, one.Value("_BaseColor").Y);
        one.Override = null;
        Assert.Equal(0f, one.Value("_RimLightColor").X);
        Assert.Same(shared, one.SharedMaterials[0]);

        // Reading Materials gives this renderer its own copies, so the write reaches neither the
        // shared material nor the other renderer.
        one.Materials[0].Values.SetColor("_BaseColor", Color.White);
        Assert.Equal(1f, one.Value("_BaseColor").Y);
        Assert.Equal(0.4f, other.Value("_BaseColor").Y);
        // Assigning the shared list again drops the private copy, and the old colour is back.
        one.SharedMaterials = [shared];
        Assert.Equal(0.4f, one.Value("_BaseColor").Y);
        Assert.False(shared.Values.Has("_Unknown"));
    }

    [Theory]
    [InlineData(true, 0f)]
    [InlineData(false, 1f)]
    public void AValueThatAMaterialLacksIsLoudForMakersOnlyAndToldOnce(bool isDeveloper, float green)
    {
        // A separate game is needed here, since the developer setting is chosen when the game is
        // made.
        using var game = new TestGame(isDeveloper: isDeveloper);
        MeshRenderer body = game.World.Create("body").Add<MeshRenderer>();
        body.SharedMaterials = [new Material { Name = "bare" }];
        Assert.Equal(new Vector4(1f, green, 1f, 1f), body.Value("_BaseColor"));
        Assert.Equal(green, body.Value("_BaseColor").Y);
        // The value was read more than once by now, yet exactly one error may be there. Players
        // get the message too, only the loud colour is withheld.
        Assert.Contains("'bare' has no value '_BaseColor'", Assert.Single(game.Errors));
    }

    [Fact]
    public void OverlaysShineOverABodyAndAreTakenOffAgain()
    {
        PersonFigure body = _game.World.Create("body").Add<PersonFigure>(), copy = _game.World.Create("copy").Add<PersonFigure>();
        Material[] before = body.SharedMaterials;
        var glow = new Material { Surface = "overlay/plain" };
        // Index 2 is the Z axis; the switch must survive Copy and leave the Y axis off.
        glow.Values.Switch(Material.GradientAxes[2], true);
        Assert.True(glow.Copy().Values.IsOn("_GRADIENT_AXIS_Z"));
        Assert.False(glow.Values.IsOn("_GRADIENT_AXIS_Y"));

        body.SharedMaterials = [.. before, glow];
        // An empty first slot with an overlay behind it makes the figure a shell: only the overlay
        // is left to draw, and its base colour reads as zero.
        copy.SharedMaterials = [null!, glow];
        Assert.Same(glow, body.Overlay);
        Assert.False(body.IsShell);
        Assert.True(copy.IsShell);
        Assert.Equal(Vector4.Zero, copy.Value(Material.BaseColor));

        body.SharedMaterials = before;
        Assert.Null(body.Overlay);
        // The plain colour of the figure's own first material is what Dye reports.
        body.Materials[0].Values.SetColor(Material.PlainColor, new Color(0.5f, 1f, 1f));
        Assert.Equal(0.5f, body.Dye.X);
    }

    [Fact]
    public void ThingsKnowWhetherTheyWereSeenAndHowFineTheyShouldBe()
    {
        SceneObject eye = _game.World.Create("Main Camera");
        eye.Tag = CameraRoom.MainTag;
        // All layers except 9 are drawn, so the thing at z 4 is left out although it stands
        // straight in front of the camera.
        eye.Add<SceneCamera>().Layers = ~(1 << 9);
        MeshRenderer near = Thing(new Vector3(0, 0, 3)), far = Thing(new Vector3(0, 0, 80)), behind = Thing(new Vector3(0, 0, -5)), hidden = Thing(new Vector3(0, 0, 4));
        hidden.Object.Layer = 9;
        // Both visibility and the choice of mesh are read only after a frame has run.
        _game.Frames(1);
        Assert.Equal([true, true, false, false], [near.IsSeen, far.IsSeen, behind.IsSeen, hidden.IsSeen]);
        Assert.Equal("fine", near.Mesh);
        Assert.Equal("coarse", far.Mesh);

        MeshRenderer Thing(Vector3 place)
        {
            SceneObject thing = _game.World.Create("thing");
            thing.Transform.Position = place;
            MeshRenderer renderer = thing.Add<MeshRenderer>();
            // The names go from fine to coarse: at distance 3 the first is chosen, at 80 the last.
            renderer.Meshes = ["fine", "middle", "coarse"];
            return renderer;
        }
    }

    [Fact]
    public void AMeshRendererIsAsLargeAsItsMesh()
    {
        var mesh = new MeshData { Positions = [new(-1, 0, 0), new(2, 0, 0), new(0, 3, 1)], Normals = new Vector3[3], TexCoords = new Vector2[3], Colors = new uint[3], Indices = [0, 1, 2] };
        mesh.RecalculateBounds();
        // The block closes the file before the renderer asks for the mesh, so the data is fully
        // written by then.
        using (var file = new BinaryWriter(File.Create(Path.Combine(_game.Folder, "wheel.mesh"))))
        {
            mesh.Write(file);
        }

        MeshRenderer renderer = _game.World.Create("wheel").Add<MeshRenderer>();
        renderer.Meshes = ["wheel"];
        renderer.Transform.Position = new Vector3(10, 0, 0);
        // The corners span (-1, 0, 0) to (2, 3, 1), and moving the object by 10 along x shifts
        // both ends.
        Assert.Equal(new Box(new(9, 0, 0), new(12, 3, 1)), renderer.Bounds);
    }

    [Fact]
    public void EffectsEndByThemselvesLoopsWhenStoppedAndAnUnknownOneIsToldOnce()
    {
        _game.Author(EffectFile.Path, Recipes);
        EffectRoom effects = _game.Host.Effects;
        Effect shot = effects.Play("Short", Vector3.Zero, Vector3.UnitZ)!;
        Transform carrier = _game.World.Create("carrier").Transform;
        Effect aura = effects.PlayOn("Aura", carrier, Vector3.UnitY)!;
        carrier.Position = new Vector3(5, 0, 0);
        // Thirty frames are half a second, longer than the 0.4 seconds a piece of Short can live,
        // while a loop goes on.
        _game.Frames(30);
        Assert.True(shot.IsOver);
        Assert.False(aura.IsOver);
        // The offset given to PlayOn is kept while the carrier moves: (5, 0, 0) plus (0, 1, 0).
        Assert.Equal(new Vector3(5, 1, 0), aura.Place);
        // Losing its carrier stops a loop from emitting, but it stays in the list until its last
        // pieces have faded, hence the long wait that follows.
        carrier.Object.Destroy();
        _game.Frames(1);
        Assert.False(aura.IsEmitting);
        _game.Frames(240);
        Assert.Empty(effects.Playing);

        Assert.Null(effects.Play("Nobody", Vector3.Zero, Vector3.UnitZ));
        Assert.Null(effects.Play("Nobody", Vector3.Zero, Vector3.UnitZ));
        Assert.Single(_game.Errors, "[Effects] There is no effect 'Nobody'.");
    }

    [Fact]
    public void PiecesMoveInGameTimeAndCostNoMemory()
    {
        _game.Author(EffectFile.Path, Recipes);
        var pieces = new EffectPieces(static _ => 0f);
        CameraView camera = CameraView.Looking(new Vector3(0, 1, -5), Vector3.Zero);
        EffectRoom effects = _game.Host.Effects;
        effects.Play("Short", Vector3.Zero, Vector3.UnitZ);
        effects.Play("Aura", Vector3.Zero, Vector3.UnitZ);
        Show(1f / 60f, 3);
        float before = pieces.Build(1f, Vector3.One, Vector3.UnitY)[0].A.X;
        // Only game time stands still here; the last argument of Step still advances by a
        // sixtieth, and must not move the pieces.
        Show(0f, 3); // frozen for a blow
        Assert.Equal(before, pieces.Build(1f, Vector3.One, Vector3.UnitY)[0].A.X);
        // A second of running first lets the burst die out and the stream fill up, so the measured
        // second that follows shows the steady state.
        Show(1f / 60f, 60);
        Assert.Equal(0, Allocation.Of(() => Show(1f / 60f, 60)));
        Assert.InRange(pieces.Count, 9, 12); // the ring, and half a second of a stream of 20

        void Show(float time, int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                for (int e = 0; e < effects.Playing.Count; e++)
                {
                    // No game frames run in this test, so the ages are advanced by hand before
                    // Step reads them.
                    effects.Playing[e].Age += time;
                }

                pieces.Step(effects.Playing, camera, time, 1f / 60f);
                pieces.Build(1f, Vector3.One, Vector3.UnitY);
            }
        }
    }

    [Theory]
    [InlineData(0.1f, 4)]
    [InlineData(0.45f, 0)]
    public void WhatBurstWhileNobodyDrewIsAsOldAsItWouldBe(float seconds, int left)
    {
        _game.Author(EffectFile.Path, Recipes);
        var pieces = new EffectPieces(static _ => 0f);
        // The age is set before the first Step, as if nobody had drawn until then. At 0.1 seconds
        // all four pieces still live, as the shortest life is 0.2; at 0.45 even the longest, 0.4,
        // is over.
        _game.Host.Effects.Play("Short", Vector3.Zero, Vector3.UnitZ)!.Age = seconds;
        pieces.Step(_game.Host.Effects.Playing, CameraView.Looking(new Vector3(0, 1, -5), Vector3.Zero), 1f / 60f, 1f / 60f);
        Assert.Equal(left, pieces.Count);
    }

    [Fact]
    public void EmittersStartAndStopWithThoseBelowThem()
    {
        _game.Author(EffectFile.Path, Recipes);
        SceneObject top = _game.World.Create("top"), below = _game.World.Create("below", top.Transform);
        EffectEmitter first = top.Add<EffectEmitter>(), second = below.Add<EffectEmitter>();
        first.Effect = second.Effect = "Aura";
        // Playing the upper emitter starts the one below as well, but stopping the lower one does
        // not reach upwards.
        first.Play();
        _game.Frames(2);
        Assert.True(first.IsPlaying && second.IsPlaying);
        second.Stop(true);
        _game.Frames(1);
        Assert.True(first.IsPlaying);
        Assert.False(second.IsPlaying);
        // Switching the object off ends its emitter too, without a call to Stop.
        top.SetActive(false);
        _game.Frames(240);
        Assert.False(first.IsPlaying);
    }

    [Fact]
    public void ATrailFollowsAndFades()
    {
        Trail trail = _game.World.Create("wheel").Add<Trail>();
        for (int i = 0; i < 10; i++)
        {
            trail.Transform.Position += Vector3.UnitX;
            _game.Frames(1);
        }

        // One point is kept for each move with a frame after it. Index 0 is the newest, at the
        // object's own place, and the higher the index, the older and weaker the point.
        Assert.Equal(10, trail.Count);
        Assert.Equal(trail.Transform.Position, trail.At(0).Place);
        Assert.True(trail.At(9).Strength < trail.At(1).Strength);
        // The object also stands still from here, so the points can only fade; 40 frames are two
        // thirds of a second.
        trail.IsEmitting = false;
        _game.Frames(40);
        Assert.True(trail.IsEmpty);
    }

    [Theory]
    [InlineData("block x2 lief 1", "lief")]
    [InlineData("blok x2", "blok")]
    [InlineData("block size a", "'a'")]
    [InlineData("block land plop", "plop")]
    public void AMistakeInARecipeIsToldWithItsLine(string line, string word)
    {
        _game.Author(EffectFile.Path, Recipes + "\n" + line);
        var problem = Assert.Throws<Engine.Content.ContentException>(() => EffectFile.Read(Path.Combine(_game.Folder, "data", EffectFile.Path)));
        // The bad line comes right after the eight lines of Recipes, which end without a line
        // break, so it is the ninth.
        Assert.Equal(9, problem.Problem.Line);
        Assert.Contains(word, problem.Problem.Text, StringComparison.Ordinal);
    }
}
