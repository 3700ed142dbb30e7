/*
 * Watches the children and the pigeons of a living street. The first test stands near a game,
 * records for twenty seconds who plays, then stages a fight and expects no child to be left. The
 * second walks up to a pigeon, sees it fly, goes away and expects it back near its old place.
 */
using System.Numerics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Tests.Town;

/// <summary>Children and animals in the streets.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class SmallLifeTests
{
    [Fact]
    public void Children_only_play_and_run_home_from_a_fight()
    {
        using var street = new LivingStreet();
        street.Host.Services.Resolve<TimeManager>()!.SetTime(15f);
        // The config says who plays; the people in the street are compared with it below.
        HashSet<string> children = [.. street.Pool.config!.figurantTemplateVariants.Where(who => who.plays).Select(who => who.person)];
        List<PlayAnchor> games = [];
        street.Host.World.FindAll(games);
        Assert.True(games.Select(game => game.Game).Distinct().Count() >= 3, "They always play the same.");
        // Stands about 18 m from the game with the airplanes, or from the first game if there is
        // none, so that he watches without being in the way.
        Assert.True(street.Host.Navigation.Nearest((games.Find(static game => game.Game == PlayedGame.Airplanes) ?? games[0]).Transform.Position + new Vector3(18f, 0f, 0f), 6f, out Vector3 near));
        street.GoTo(near);
        street.Host.Services.Resolve<GameManager>()!.NotifySwitchScene();
        var playing = new HashSet<AmbientNPC>();
        street.Play(60 * 20, () =>
        {
            foreach (AmbientNPC person in street.People.Where(person => person.Object.IsActive))
            {
                Assert.Equal(children.Contains(person.Figure!.Person), person.IsChild);
                // The set counts a child once, however many frames it is seen in.
                _ = person.IsChild && playing.Add(person);
            }
        });
        Assert.True(playing.Count >= 2, "Nobody plays.");

        // Staged only after playing has been seen; otherwise the absence of children below would
        // prove nothing.
        street.Host.Services.Resolve<CombatModeRegistry>()!.RegisterImplementation(new StagedFight { State = CombatModeState.InCombat });
        street.Play(60 * 3);
        Assert.DoesNotContain(street.People, person => person.Object.IsActive && person.IsChild);
    }

    [Fact]
    public void Pigeons_fly_off_and_come_back_when_nobody_looks()
    {
        using var street = new LivingStreet();
        List<StreetAnimal> animals = [];
        street.Host.World.FindAll(animals);
        StreetAnimal pigeon = animals.First(animal => animal.flies);
        Vector3 home = pigeon.Transform.Position;
        street.GoTo(home + new Vector3(2f, 0f, 0f));
        street.Play(60);
        // Flying off means both the state and a real climb of more than 1 m.
        Assert.True(pigeon.IsAway && pigeon.Transform.Position.Y > home.Y + 1f);

        // The player has to be elsewhere before the bird may return.
        street.GoTo(street.Host.Services.Resolve<TownScenes>()!.Places.spawns.Find(spawn => spawn.name == "TUTORIAL")!.position);
        street.Player.Get<PlayerCameraController>()!.SetYaw(0f);
        street.Play(60 * 30);
        Assert.False(pigeon.IsAway);
        // It may land up to 4 m from where it sat.
        Assert.True(Vector3.Distance(pigeon.Transform.Position, home) < 4f);

        // Whoever speaks to an animal at his feet is answered, whatever it is doing.
        Assert.All(animals.Where(static animal => !animal.IsAway), static animal => Assert.Equal((true, false),
            (animal.Answer(animal.Transform.Position + Vector3.UnitX), animal.Answer(animal.Transform.Position + Vector3.UnitX * 5f))));
    }
}
