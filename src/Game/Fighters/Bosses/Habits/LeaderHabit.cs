using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>The one thing about a leader that can be read, where his blows alone don't show it.</summary>
public abstract class LeaderHabit : Component
{
    private protected BossAI Boss { get; private set; } = null!;

    /// <summary>Whether he would strike where the two stand now.</summary>
    internal virtual bool MayStrike => true;

    /// <summary>How he stands there meanwhile, if it isn't as always.</summary>
    internal virtual MotionClip? Stance => null;

    /// <summary>How much he has used up of what he brought. It doesn't come back after a defeat.</summary>
    internal virtual int Spent
    {
        get => 0;
        set { }
    }

    /// <summary>How much likelier than usual he guards.</summary>
    internal virtual float GuardBonus => 0f;

    /// <summary>Whether a blow opens any guard of his.</summary>
    internal virtual bool IsOpenedBy(in HitData hit) => false;

    /// <summary>Whether he turns after somebody while he loads a blow.</summary>
    internal virtual bool Sees(Transform target, Attack blow) => true;

    /// <summary>A blow of his begins.</summary>
    internal virtual void OnBlow(Attack blow) { }

    /// <summary>A blow of his has landed.</summary>
    internal virtual void OnLanded(Attack blow) { }

    /// <summary>He has been hit.</summary>
    internal virtual void OnStruck(in HitData hit) { }

    protected override void OnWake() => Boss = Get<BossAI>()!;
}
