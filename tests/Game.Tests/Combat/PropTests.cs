/*
 * Checks breakable things in and after a fight: they fly when struck, go to pieces, and return to
 * their places once combat has ended and nobody stands there. The tests put props into the
 * course's world with Put, strike them with Blow or the player's own fists, and let time pass,
 * since breaking and returning take frames. Pieces then counts the break effects in that same
 * world.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Props;
using Corvane.Game.Player;
using Corvane.Game.Tests.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class PropTests : IDisposable
{
    private readonly EnemyCourse _course = new();

    public void Dispose() => _course.Dispose();

    [Fact]
    public void What_flew_about_and_broke_in_a_fight_stands_there_again_after_it()
    {
        BattleObject[] crates = [.. Enumerable.Range(0, 5).Select(i => Put("crate", new Vector3(i * 1.5f - 3f, 0f, 4f)))];
        Vector3[] places = [.. crates.Select(crate => crate.Transform.Position)];
        _course.Mode.EnterCombatImmediate();
        _course.Wait(0.2f);
        crates[0].TakeDamage(Blow(1f));
        _course.Wait(0.6f);
        Assert.True(Vector3.Distance(places[0], crates[0].Transform.Position) > 0.3f);
        foreach (BattleObject crate in crates)
        {
            crate.TakeDamage(Blow(100f));
        }

        // So many pieces at once would be seen as a stutter.
        Assert.Equal([2, 4, 5], Enumerable.Range(0, 3).Select(_ => { _course.Frame(); return Pieces(); }));
        Assert.DoesNotContain(crates, crate => crate.Object.IsActive);
        _course.Mode.ExitCombat();
        _course.Wait(0.5f);
        Assert.All(crates.Zip(places), pair => Assert.True(pair.First.Object.IsActive && Vector3.Distance(pair.Second, pair.First.Transform.Position) < 0.01f));
        _course.Wait(4f);
        Assert.Equal(0, Pieces());
    }

    [Fact]
    public void Nobody_finds_himself_inside_a_crate_that_comes_back()
    {
        BattleObject chair = Put("chair", new Vector3(0f, 0f, 3f));
        _course.Mode.EnterCombatImmediate();
        chair.TakeDamage(Blow(100f));
        PlayerManager player = _course.Player.Object.Get<PlayerManager>()!;
        player.Teleport(new Vector3(0f, 0f, 3f), Quaternion.Identity);
        _course.Mode.ExitCombat();
        // The player stands on the very spot, so two seconds bring nothing back. The same wait
        // brings the chair once he has left.
        _course.Wait(2f);
        Assert.False(chair.Object.IsActive);
        player.Teleport(Vector3.Zero, Quaternion.Identity);
        _course.Wait(2f);
        Assert.True(chair.Object.IsActive);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_players_fists_break_what_can_be_broken(bool canDestroy)
    {
        BattleObject chair = Put("chair", new Vector3(0f, 0f, 0.9f));
        chair.canDestroy = canDestroy;
        chair.TakeHit(Blow(1f));
        _course.Mode.EnterCombatImmediate();
        _course.Wait(0.3f);
        for (int i = 0; i < 12 && chair.Object.IsActive; i++)
        {
            _course.Player.Object.Get<PlayerInputs>()!.fire = true;
            _course.Wait(0.5f);
            // A blow can push the chair out of reach, so it is set back 0.8 in front of the player
            // after each try. Twelve tries end the loop for the chair that can't break.
            chair.Transform.Position = new Vector3(0f, 0f, 0.8f) + _course.Player.Position;
        }

        Assert.Equal(canDestroy, !chair.Object.IsActive);
        Assert.Equal(canDestroy, chair.health < 30f);
    }

    private int Pieces()
    {
        var found = new List<Engine.Effects.EffectEmitter>();
        _course.Host.World.FindAll(found);
        return found.Count(emitter => emitter.Effect == "BreakCrate");
    }

    private BattleObject Put(string what, Vector3 place)
    {
        SceneObject thing = _course.Host.World.Copy(_course.Host.Assets.Get<Template>("breakables/" + what)!, null, place, Quaternion.Identity);
        _course.Wait(0.1f);
        return thing.Get<BattleObject>()!;
    }

    /// <summary>
    /// The push of 12 sideways and 6 upwards comes with whatever damage is asked for, so even a
    /// blow of 1 moves a crate by more than 0.3.
    /// </summary>
    private HitData Blow(float damage) => _course.Blow(damage) with { KnockbackForce = new Vector3(12f, 6f, 0f) };
}
