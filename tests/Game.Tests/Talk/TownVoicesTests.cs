/*
 * Listens to what the townspeople say while the player walks, visits rooms or fights. The
 * constructor hooks onto the Said event of Talks and keeps each line in _said with the game time
 * at which it came. The tests then only move the player, the clock and the enemies, let the game
 * run, and judge by that list. It grows for as long as a test runs, so a check may look back at
 * lines said long before.
 */
using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Play;

namespace Corvane.Game.Tests.Talk;

/// <summary>What the player hears while he does something else.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class TownVoicesTests : IDisposable
{
    private readonly OpenGame _game = new OpenGame().InTheStreet();
    private readonly List<(double At, TalkRow Line)> _said = [];

    public TownVoicesTests() => _game.Service<Talks>().Said += line => _said.Add((_game.Host.Time.Now, line));

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Passers_by_speak_now_and_then_and_only_of_what_has_happened()
    {
        PlayerManager player = _game.The<PlayerManager>();
        var people = new List<AmbientNPC>();
        // 300 rounds of 2 seconds make ten minutes of game time.
        for (int i = 0; i < 300; i++)
        {
            // Each part of the day has its own lines. About one is said in two minutes.
            if (i > 0 && i % 60 == 0)
            {
                // Round 60 sets the clock to 10 + 60 / 25 = 12.4, round 120 to 14.8, and the last
                // change, in round 240, to 19.6.
                _game.Service<TimeManager>().SetTime(10f + i / 25f);
            }

            // He meets one after the other of those who are out.
            people.Clear();
            _game.Host.World.FindAll(people);
            people.RemoveAll(person => !person.IsActiveAndEnabled || Vector3.Distance(person.Transform.Position, player.Transform.Position) > 30f);
            if (people.Count > 0)
            {
                // The remainder keeps the index within the list, whose length changes from round
                // to round. He lands 1.5 beside the person, not inside him.
                player.Teleport(people[i % people.Count].Transform.Position + Vector3.UnitX * 1.5f, player.Transform.Rotation);
            }

            _game.Seconds(2.0);
        }

        // Two lines show that somebody speaks at all; more than 40 in ten minutes would be
        // chatter.
        Assert.InRange(_said.Count, 2, 40);
        Assert.Equal(_said.Count, _said.DistinctBy(one => one.Line).Count());
        // Zip with the list moved on by one pairs each line with its successor, so at least 6
        // seconds lie between any two neighbours.
        Assert.All(_said.Zip(_said.Skip(1)), two => Assert.True(two.Second.At - two.First.At >= 6.0));
        // No quest is finished in this test, so lines bound to the end of one must stay unsaid.
        Assert.All(_said, one => Assert.False(one.Line.When.StartsWith("after_M", StringComparison.Ordinal), one.Line.When));
    }

    [Theory]
    [InlineData("Dingdong")]
    [InlineData("Bioskop")]
    [InlineData("Corvane_HQ")]
    [InlineData("Hospital_Lobby")]
    [InlineData("School")]
    public void Whoever_spends_his_hours_in_a_room_has_something_to_say(string room)
    {
        _game.Service<TimeManager>().SetTime(18f);
        _game.Registry.SwitchScene(_game.Host.Assets.Get<SceneSO>(room)!, 0, true, false, null);
        // Both conditions are needed: loading must be over, and the scene that is current must be
        // the one asked for.
        _game.Until(() => !_game.Registry.IsLoading && _game.Registry.CurrentScene?.sceneName == room);
        RoomPeople people = _game.The<RoomPeople>();
        Vector3 entrance = _game.The<PlayerManager>().Transform.Position;
        // The condition does work too: each time it is asked it moves the player, on even seconds
        // to the entrance, on odd ones next to the person nearest to it. It ends once a line of
        // the room's own talk, such as room_School, is in _said.
        _game.Until(() =>
        {
            // He walks to and fro between them.
            Vector3 place = (int)_game.Host.Time.Now % 2 == 0 ? entrance : people.NearestTo(entrance, 20f)!.Transform.Position + new Vector3(0.5f, 0.1f, -0.5f);
            _game.The<PlayerManager>().Teleport(place, Quaternion.Identity);
            return _said.Exists(one => _game.Service<Talks>().Find("room_" + room)!.Rows.Contains(one.Line));
        });
    }

    [Fact]
    public void A_gang_speaks_over_its_fight()
    {
        var gang = _game.Service<Talks>().Find("gang_SchoolBullies")!.Rows.ToHashSet();
        bool Heard(string moment) => _said.Exists(one => gang.Contains(one.Line) && one.Line.When == moment);
        _game.Service<EnemySpawner>().Challenge("ipul, wawan, gembul");
        // Gives the gang up to 240 seconds, but stops as soon as both moments were heard.
        for (int i = 0; i < 240 && !(Heard("wait") && Heard("hit")); i++)
        {
            // Healing him before each second keeps the fight from being cut short by his defeat.
            _game.The<PlayerStats>().Heal(100f, false);
            _game.Seconds(1.0);
        }

        Assert.True(Heard("wait") && Heard("hit"), string.Join("; ", _said.Select(one => $"{one.At:0} {one.Line.Who} {one.Line.When}")));
    }
}
