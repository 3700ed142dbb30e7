using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat;

namespace Corvane.Game.Tests.Combat;

public sealed class SparringTests
{
    [Fact]
    public void The_partner_follows_a_little_way_and_goes_home_afterwards()
    {
        using var fight = new FightCourse(role: SparringRole.Beat);
        Vector3 home = fight.Partner.Transform.Position;
        fight.Stats.ApplyBuff(Items.ItemEffectType.DEFENSE_BUFF, 10000f, 60f, null);
        fight.Course.Body.Position = new Vector3(0f, 0f, -3f);
        fight.Wait(4f);
        Assert.InRange(fight.Distance, 0.5f, 2.3f);

        fight.Course.Body.Position = new Vector3(0f, 0f, -7f);
        fight.Wait(3f);
        Assert.True(fight.Distance > 3f, "he left his place for good");

        fight.Mode.ExitCombat();
        fight.Wait(6f);
        Assert.True(Maths.Level(fight.Partner.Transform.Position - home).Length() < 0.4f, $"he stands at {fight.Partner.Transform.Position}");
        Assert.Equal(fight.Partner.maxHealth, fight.Partner.CurrentHealth);
    }
}
