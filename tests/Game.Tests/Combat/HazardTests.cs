/*
 * Covers harm that does not come from fists: a chilli cloud, caltrops on the ground and sand in
 * the eyes. The objects are copied from their templates by Drop and then act by themselves while
 * time passes. Health before and after tells whom they hurt.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Tests.Fighters;

namespace Corvane.Game.Tests.Combat;

public sealed class HazardTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class anew for each test case, so no case sees the world or the health
    /// left by another.
    /// </summary>
    private readonly EnemyCourse _course = new();

    public void Dispose() => _course.Dispose();

    /// <summary>
    /// The columns are who threw it, the most the player may lose, and the least the enemy must
    /// lose. With 10 the player's loss must lie between 9 and 10; with 0 he must lose nothing.
    /// Where the enemy's least is 0, his health must not change at all.
    /// </summary>
    [Theory]
    [InlineData(true, 10f, 0)]
    [InlineData(false, 0f, 9)]
    public void A_cloud_hurts_the_other_side_for_five_seconds(bool isThrownByEnemy, float toPlayer, int leastToEnemy)
    {
        EnemyAI enemy = _course.Meet("ipul", ahead: 1.5f);
        enemy.SetCombatModeEnabled(false);
        // Stunned for longer than the six seconds of the test, so that he neither strikes the
        // player nor walks out of the cloud.
        enemy.Body.Stun(20f);
        (float player, int other) = (_course.Stats.CurrentHealth, enemy.CurrentHealth);
        SceneObject cloud = Drop("combat/chilli", new Vector3(0f, 1.3f, 0.7f));
        // The attacker named in the blow decides which side the cloud spares.
        cloud.Get<IProjectileImpact>()!.OnProjectileImpact(_course.Blow(1f) with { Attacker = isThrownByEnemy ? enemy.Transform : _course.Player });
        _course.Wait(6f);
        Assert.False(cloud.IsActive);
        Assert.InRange(player - _course.Stats.CurrentHealth, toPlayer - 1f, toPlayer);
        Assert.True(other - enemy.CurrentHealth >= leastToEnemy && (leastToEnemy > 0 || other == enemy.CurrentHealth), $"{other} {enemy.CurrentHealth}");
    }

    [Fact]
    public void Caltrops_lie_on_the_ground_and_prick_once()
    {
        SceneObject trap = Drop("combat/caltrops", new Vector3(0f, 1.4f, 3f));
        SceneObject other = Drop("combat/caltrops", new Vector3(9f, 1f, 3f));
        // Dropped from a height of 1.4, it must already lie on the floor after the two frames that
        // Drop runs.
        Assert.InRange(trap.Transform.Position.Y, -0.05f, 0.05f);
        float health = _course.Stats.CurrentHealth;
        _course.Player.Object.Get<PlayerManager>()!.Teleport(new Vector3(0f, 0f, 3f), Quaternion.Identity);
        _course.Wait(1f);
        Assert.Equal((false, health - 10f), (trap.IsActive, _course.Stats.CurrentHealth));
        _course.Wait(15f);
        // Nobody stepped on this one, so it has gone by its own time, about 16 seconds after it
        // was laid.
        Assert.False(other.IsActive);

        // Whoever laid them lays the same ones again.
        trap.SetActive(true);
        // The player still stands on the spot, so the trap that is switched on again pricks him
        // once more: 10 and 10 make 20.
        _course.Wait(0.2f);
        Assert.Equal((false, health - 20f), (trap.IsActive, _course.Stats.CurrentHealth));
    }

    [Fact]
    public void Sand_is_on_his_face_for_as_long_as_he_sees_nothing()
    {
        string effect = _course.Host.Assets.Get<EnemyArchetype>("dirty")!.BlindVFX;
        _course.Stats.ApplyBlind(1f, effect);
        _course.Wait(0.6f);
        // The second blinding starts the second anew instead of adding to it. At 1.2 seconds he is
        // still blind, with one emitter and not two; at 1.8 seconds it is over, while added times
        // would have lasted until 2.
        _course.Stats.ApplyBlind(1f, effect);
        _course.Wait(0.6f);
        EffectEmitter sand = Assert.Single(Emitters(effect));
        Assert.InRange(sand.Transform.Position.Y - _course.Player.Position.Y, 1.3f, 1.7f);
        _course.Wait(0.6f);
        Assert.False(_course.Stats.IsBlinded);
        Assert.Empty(Emitters(effect));
    }

    private List<EffectEmitter> Emitters(string effect)
    {
        var emitters = new List<EffectEmitter>();
        // FindAll fills the list with emitters of all effects, so those of other effects are
        // sifted out afterwards.
        _course.Host.World.FindAll(emitters);
        return emitters.FindAll(emitter => emitter.Effect == effect);
    }

    private SceneObject Drop(string what, Vector3 place)
    {
        SceneObject thing = _course.Host.World.Copy(_course.Host.Assets.Get<Template>(what)!, null, place, Quaternion.Identity);
        // Two frames let the copy start and take its place before the test looks at it.
        _course.Frame();
        _course.Frame();
        return thing;
    }
}
