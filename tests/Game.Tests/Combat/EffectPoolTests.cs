/*
 * Checks that VFXEffectPooler reuses short effects, while a lasting one exists once and follows
 * the player until it is stopped. The pooler gets its database before the first frame runs, and
 * Spawn asks for effects by name.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Combat;

public sealed class EffectPoolTests
{
    [Fact]
    public void Effects_are_used_again_and_lasting_ones_are_there_once()
    {
        using var course = new PlayerCourse();
        VFXEffectPooler effects = course.Host.World.Create("Effects").Add<VFXEffectPooler>();
        effects.database = course.Host.Assets.Get<VFXEffectDatabase>("effects/named");
        course.Frame();
        SceneObject Spawn(string name) => effects.Spawn(name, Vector3.Zero, default, null)!;

        int before = effects.ObjectCount;
        SceneObject[] crosses = [Spawn("ParryEffect"), Spawn("ParryEffect"), Spawn("ParryEffect")];
        // Three at the same time must be three objects, but only one is newly made: the pool
        // already held the other two.
        Assert.Equal((3, before + 1), (crosses.Distinct().Count(), effects.ObjectCount));
        course.Wait(2f);
        Assert.All(crosses, cross => Assert.False(cross.IsActive));
        Assert.Contains(Spawn("ParryEffect"), crosses);

        SceneObject aura = Spawn("BuffAuraHeal");
        course.Wait(3f);
        Assert.Same(aura, Spawn("BuffAuraHeal"));
        // Spawn was given no parent, yet the lasting effect hangs on the player's body.
        Assert.Same(course.Body, aura.Transform.Parent);
        effects.StopPersistent("BuffAuraHeal", fadeOut: true, 0.5f);
        // While the old aura fades for half a second it no longer counts, so a new one is made.
        // The old one is destroyed, not pooled.
        Assert.NotSame(aura, Spawn("BuffAuraHeal"));
        course.Wait(1f);
        Assert.True(aura.IsDestroyed);
    }
}
