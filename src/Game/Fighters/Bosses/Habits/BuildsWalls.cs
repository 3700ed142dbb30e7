using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Dimas builds whenever he is left in peace: with each second his guard closes. Only a strong blow takes it down.</summary>
public sealed class BuildsWalls : LeaderHabit
{
    private const float EachSecond = 0.12f, WallIsSeenFrom = 0.48f;

    /// <summary>How he stands behind it.</summary>
    [MustBeSet] public MotionClip? wall;

    private double _lastHitAt;

    internal override float GuardBonus => EachSecond * (float)(Time.Now - _lastHitAt);

    internal override MotionClip? Stance => GuardBonus >= WallIsSeenFrom ? wall : null;

    internal override bool IsOpenedBy(in HitData hit) => hit.Power == HitPower.Strong;

    internal override void OnStruck(in HitData hit) => _lastHitAt = Time.Now;

    protected override void OnStart() => _lastHitAt = Time.Now;
}
