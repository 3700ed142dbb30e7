using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Fajar looks past the player and nods, and somebody else kicks. Sometimes nobody is there, and he knows it.</summary>
public sealed class PassesOn : LeaderHabit
{
    [MustBeSet] public Attack? nod;

    /// <summary>What the friend does with the pass.</summary>
    [MustBeSet] public Attack? kick;

    internal override void OnBlow(Attack blow)
    {
        if (blow == nod)
        {
            Host.Routines.After(this, blow.Animation?.Clip?.TimeOf("nod") ?? 0f, Pass);
        }
    }

    private void Pass()
    {
        if (Boss.CurrentAttackId != nod!.Key || Boss.CombatTarget is not { } target)
        {
            return;
        }

        EnemyAI? nearest = null;
        foreach (EnemyAI friend in Boss.Minions)
        {
            if (friend is { IsDead: false, CurrentState: EnemyAI.State.Circling, Body.IsFree: true }
                && (nearest == null || Vector3.Distance(friend.Transform.Position, target.Position) < Vector3.Distance(nearest.Transform.Position, target.Position)))
            {
                nearest = friend;
            }
        }

        nearest?.StrikeNow(kick!);
    }
}
