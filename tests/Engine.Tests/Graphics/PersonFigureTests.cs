/*
 * Checks how a PersonFigure shows its face, fades out of the way and puts its costume together.
 * EyesAt, MouthAt, GazeAt and MakeWay are given the time, so the tests step through seconds as
 * frame / 60.0 without running the game. Only the costume test runs a frame, after destroying a
 * part.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Tests.Graphics;

public sealed class PersonFigureTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test and disposes it afterwards, so no test
    /// sees the people of another.
    /// </summary>
    private readonly TestGame _game = new();

    public void Dispose() => _game.Dispose();

    private PersonFigure Somebody(string name) => _game.World.Create(name).Add<PersonFigure>();

    [Fact]
    public void Everybody_blinks_now_and_then_and_never_all_at_once()
    {
        PersonFigure[] people = [Somebody("Budi"), Somebody("Wati"), Somebody("Agus")];
        int together = 0;
        int[] blinks = new int[people.Length], closed = new int[people.Length];
        bool[] were = new bool[people.Length];
        // One minute at 60 frames a second.
        for (int frame = 0; frame < 60 * 60; frame++)
        {
            int now = 0;
            for (int i = 0; i < people.Length; i++)
            {
                bool isClosed = people[i].EyesAt(frame / 60.0) == Eyes.Blink;
                // A blink counts on its first closed frame only, while the next line counts every
                // closed one: eyes shut for frames 10 to 15 give one blink and six closed frames.
                blinks[i] += isClosed && !were[i] ? 1 : 0;
                closed[i] += isClosed ? 1 : 0;
                now += isClosed ? 1 : 0;
                were[i] = isClosed;
            }

            together += now == people.Length ? 1 : 0;
        }

        // Over the minute this allows one blink every 2 to 7.5 seconds. The three may be shut at
        // once for up to five frames, since separate rhythms do meet by chance.
        Assert.All(blinks, count => Assert.InRange(count, 8, 30));
        Assert.All(closed, frames => Assert.InRange(frames, 30, 200));
        Assert.InRange(together, 0, 5);
    }

    [Fact]
    public void A_look_that_was_asked_for_stays_and_only_who_talks_moves_his_mouth()
    {
        PersonFigure figure = Somebody("Budi");
        figure.Eyes = Eyes.Rage;
        // Ten seconds, long enough for several blinks, yet none may break through eyes that were
        // set.
        Assert.All(Enumerable.Range(0, 600), frame => Assert.Equal(Eyes.Rage, figure.EyesAt(frame / 60.0)));
        Assert.All(Enumerable.Range(0, 600), frame => Assert.Equal(Mouth.Rest, figure.MouthAt(frame / 60.0)));
        figure.IsTalking = true;
        Mouth[] said = [.. Enumerable.Range(0, 600).Select(frame => figure.MouthAt(frame / 60.0)).Distinct()];
        // Distinct keeps the order in which the mouths turned up, so Order sorts them by their
        // enum values; the expected list has to follow that order too.
        Assert.Equal([Mouth.Rest, Mouth.Ajar, Mouth.Open, Mouth.Round], said.Order());
    }

    [Theory]
    [InlineData(false, 1f, 1f)]
    [InlineData(true, 0.8f, 0.95f)]
    public void Whoever_is_looked_for_never_leaves_the_picture_wholly(bool isSought, float least, float most)
    {
        PersonFigure figure = Somebody("Budi");
        for (int frame = 0; frame < 60; frame++)
        {
            // The time must run on between the two loops: the first goes from 1.0 to just under
            // 2.0, the second starts at 2.0. Whoever is sought stops at 0.8 to 0.95 gone, and both
            // kinds come back to exactly 0.
            figure.MakeWay(1f, 1.0 + frame / 60.0, isSought);
        }

        Assert.InRange(figure.Gone, least, most);
        for (int frame = 0; frame < 60; frame++)
        {
            figure.MakeWay(0f, 2.0 + frame / 60.0, isSought);
        }

        Assert.Equal(0f, figure.Gone);
    }

    [Fact]
    public void The_face_goes_with_the_uppermost_movement_that_has_one()
    {
        _game.Author("clips/a.txt", """
            clip rest 2 loop
            0 hips 0 .92 0 turn 0 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0 | rhand .23 -.53 .02 8 0 | lhand -.23 -.53 .03 8 0 | rfoot .10 0 .02 8 0 0 | lfoot -.10 0 .02 -8 0 0
            clip grim 2 loop face rage sad
            0 hips 0 .92 0 turn 0 0 0 | chest 0 0 0 | head 0 0 0 | grip 0 0 | rhand .23 -.53 .02 8 0 | lhand -.23 -.53 .03 8 0 | rfoot .10 0 .02 8 0 0 | lfoot -.10 0 .02 -8 0 0
            clip grim_left mirror grim
            """);
        SceneObject budi = _game.World.Create("Budi");
        ClipPlayer player = budi.Add<ClipPlayer>();
        PersonFigure figure = budi.Add<PersonFigure>();
        player.Play(_game.Host.Animation.ClipOf("rest"), 0f);
        Assert.Equal(Mouth.Rest, figure.MouthAt(1.0));
        // The mirrored clip names no face itself, so the sad mouth and the rage must come from the
        // clip it mirrors. The clip below it, still playing, has no face and gives Mouth.Rest.
        player.Play(_game.Host.Animation.ClipOf("grim_left"), 0f, ClipPlayer.HitLayer);
        Assert.Equal(Mouth.Sad, figure.MouthAt(1.0));
        // One frame with the look is enough, so a blink in between does no harm.
        Assert.Contains(Eyes.Rage, Enumerable.Range(0, 60).Select(frame => figure.EyesAt(frame / 60.0)));
        // Without weight the layer no longer counts for the face, though its clip was never
        // stopped.
        player.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0f);
        Assert.Equal(Mouth.Rest, figure.MouthAt(1.0));
    }

    [Fact]
    public void Eyes_never_stand_still_for_long_and_never_wander_far()
    {
        PersonFigure figure = Somebody("Budi");
        Vector2[] looks = [.. Enumerable.Range(0, 600).Select(frame => figure.GazeAt(frame / 60.0))];
        // Six to 14 different looks in ten seconds mean that each is held for about 0.7 to 1.7
        // seconds on average; a gaze that drifted every frame would give far more.
        Assert.InRange(looks.Distinct().Count(), 6, 14);
        Assert.All(looks, look => Assert.True(look.Length() < 10f));
    }

    [Fact]
    public void A_costume_is_drawn_in_parts_as_soon_as_one_is_not_his_own()
    {
        PersonFigure figure = Somebody("Model");
        figure.Person = "budi";
        // Hangs the part below the figure, which is how it finds whose body it dresses.
        SkinnedRenderer Part(string mesh)
        {
            SkinnedRenderer part = _game.World.Create(mesh, figure.Transform).Add<SkinnedRenderer>();
            part.Mesh = mesh;
            return part;
        }

        SkinnedRenderer top = Part("top-own"), shoes = Part("shoes-own");
        Assert.False(figure.IsInParts);
        top.Mesh = "top-hoodie";
        Assert.True(figure.IsInParts);
        // The model is put together from the person and the mesh, so changing either one renames
        // it: "budi" with "top-hoodie" gives "parts/budi-top-hoodie". An empty mesh gives an empty
        // model, not a name with a gap.
        Assert.Equal(("parts/budi-top-hoodie", "parts/budi-shoes-own"), (top.Model, shoes.Model));
        (top.Mesh, figure.Person) = ("top-jacket", "sari");
        Assert.Equal(("parts/sari-top-jacket", "parts/sari-shoes-own"), (top.Model, shoes.Model));
        shoes.Mesh = "";
        Assert.Equal("", shoes.Model);

        // A copy hangs anywhere and goes with the same body, but doesn't dress it.
        SkinnedRenderer glow = top.CloneInto(_game.World.Create("Aura"));
        Assert.Equal((figure, top.Model), (glow.Wearer, glow.Model));
        // The copy was taken while the jacket was on. With the top his own again and the shoes
        // gone, only a copy wrongly counted as clothing could keep the figure in parts.
        top.Mesh = "top-own";
        shoes.Object.Destroy();
        _game.Frames(1);
        Assert.False(figure.IsInParts);
    }
}
