using Corvane.Engine.Graphics;

namespace Corvane.Engine.Tests.Graphics;

public sealed class PersonFigureTests : IDisposable
{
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
        for (int frame = 0; frame < 60 * 60; frame++)
        {
            int now = 0;
            for (int i = 0; i < people.Length; i++)
            {
                bool isClosed = people[i].EyesAt(frame / 60.0) == Eyes.Blink;
                blinks[i] += isClosed && !were[i] ? 1 : 0;
                closed[i] += isClosed ? 1 : 0;
                now += isClosed ? 1 : 0;
                were[i] = isClosed;
            }

            together += now == people.Length ? 1 : 0;
        }

        Assert.All(blinks, count => Assert.InRange(count, 8, 30));
        Assert.All(closed, frames => Assert.InRange(frames, 30, 200));
        Assert.InRange(together, 0, 5);
    }

    [Fact]
    public void A_look_that_was_asked_for_stays_and_only_who_talks_moves_his_mouth()
    {
        PersonFigure figure = Somebody("Budi");
        figure.Eyes = Eyes.Rage;
        Assert.All(Enumerable.Range(0, 600), frame => Assert.Equal(Eyes.Rage, figure.EyesAt(frame / 60.0)));
        Assert.All(Enumerable.Range(0, 600), frame => Assert.Equal(Mouth.Rest, figure.MouthAt(frame / 60.0)));
        figure.IsTalking = true;
        Mouth[] said = [.. Enumerable.Range(0, 600).Select(frame => figure.MouthAt(frame / 60.0)).Distinct()];
        Assert.Equal([Mouth.Rest, Mouth.Ajar, Mouth.Open, Mouth.Round], said.Order());
    }
}
