using Corvane.Engine;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What tells him from the others in a crowd: one sees at once whom one hits, and who strikes next.</content>
public partial class EnemyAI
{
    private static readonly Color s_meant = Color.Parse("FFC53D"), s_coming = Color.Parse("F0283C");

    /// <summary>The line and the sign of a blow against which only a step aside helps.</summary>
    internal static readonly Color BeyondGuard = Color.Parse("9A4DF0");

    /// <summary>Whether one sees that he is on his way to the player.</summary>
    internal bool IsComing => (HasSign || SecondsToContact > 0f) && _currentFoe != null && _currentFoe == _players.PlayerTransform;

    /// <summary>Whether only a step aside helps against what he is about to do.</summary>
    internal bool ComesBeyondGuard => IsBeyondGuard;

    /// <summary>Also while he is only on his way.</summary>
    private protected override PlayerCombat? Warned => IsComing ? Player : null;

    private bool IsMarked => Player?.Marked == this;

    /// <summary>One alone needs no line, but where he lies in the dark he is looked for.</summary>
    private void ShowMarks()
    {
        bool isCrowd = _enemies.Standing > 1 && (!IsDead || IsMarked);
        Draw(!isCrowd ? (IsMarked && !IsDead && Body.IsDown ? s_meant : Color.Clear) : !IsDead && IsComing && (SecondsToContact > 0f || _enemies.Next == this) ? IsBeyondGuard ? BeyondGuard : s_coming : IsMarked ? s_meant : Color.Clear);
        healthBar?.StandFor(isCrowd, IsMarked);
    }
}
