using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Half of Haryo's hair hangs over his left eye: while he loads a heavy blow he doesn't see who walks round on that side.</summary>
public sealed class HairInHisEye : LeaderHabit
{
    private const float Seam = -0.12f;

    internal override bool Sees(Transform target, Attack blow) =>
        blow.Power != HitPower.Strong || Vector3.Dot(Boss.Transform.Right, Maths.Normalize(Maths.Level(target.Position - Boss.Transform.Position))) > Seam;
}
