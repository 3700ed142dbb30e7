/*
 * Each frame it looks for the first living boss in combat among the active enemies and, when the
 * answer changes, lets Show swap the display over. While there is a boss, his health and posture
 * are copied into the two bars. Show also moves the OnBroken handler from the old boss to the new
 * one; Flash notes when the posture broke, and OnFrame colours the bar by that time.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Feel;

/// <summary>The leader's name, health and posture at the top of the picture, for as long as he fights.</summary>
public sealed class BossPostureBar : Component
{
    [MustBeSet] public Group? group;
    [MustBeSet] public Label? nameText;
    [MustBeSet] public Label? aboutText;
    [MustBeSet] public Bar? healthBar;

    /// <summary>Grows with every blow; full means that he sways.</summary>
    [MustBeSet] public Bar? postureFillBar;

    /// <summary>The word in large letters that has the same place to itself as long as it is there.</summary>
    public Group? banner;
    public float fadeDuration = 0.3f;
    public float breakFlashDuration = 0.4f;
    public Color breakFlashColor = Color.White;

    [Inject] private EnemyAIManager _enemies = null!;

    private BossAI? _boss;
    /// <summary>
    /// Infinitely long ago, so that nothing flashes before the first break.
    /// </summary>
    private double _brokeAt = double.NegativeInfinity;

    protected override void OnFrame()
    {
        // A visible banner counts as no boss: the group fades out for it and returns afterwards.
        BossAI? boss = banner is { Object.ActiveSelf: true } ? null : FindBoss();
        if (boss != _boss)
        {
            Show(boss);
        }

        if (boss == null)
        {
            return;
        }

        SetIfChanged(healthBar!, boss.CurrentHpFraction);
        // Turned round, since the bar fills as posture is lost: 0.25 left shows as 0.75.
        SetIfChanged(postureFillBar!, 1f - boss.Posture.NormalisedPosture);
        postureFillBar!.Paint = Time.Now - _brokeAt < breakFlashDuration ? breakFlashColor : null;
    }

    /// <summary>
    /// This also clears _boss, so that once enabled again OnFrame sees a change and shows him anew.
    /// </summary>
    protected override void OnDisable() => Show(null);

    private static void SetIfChanged(Bar bar, float value)
    {
        if (MathF.Abs(bar.Value - value) > 0.001f)
        {
            bar.Value = value;
        }
    }

    private BossAI? FindBoss()
    {
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] is BossAI { CurrentHealth: > 0, CombatState: EnemyAI.EnemyCombatState.InCombat } boss)
            {
                return boss;
            }
        }

        return null;
    }

    private void Show(BossAI? boss)
    {
        // Must come before _boss is overwritten, or Flash would stay subscribed to the old boss.
        if (_boss.IsAlive())
        {
            _boss.Posture.OnBroken -= Flash;
        }

        _boss = boss;
        // Ends a fade still under way, which would work against the new one. Without a boss the
        // texts and bars keep their last values while the group fades.
        Host.Tweens.Kill(group!);
        group!.FadeTo(boss == null ? 0f : 1f, fadeDuration);
        if (boss != null)
        {
            boss.Posture.OnBroken += Flash;
            nameText!.Text = boss.characterData?.characterName ?? boss.enemyType;
            aboutText!.Bind(boss.characterData?.description ?? "");
            healthBar!.SetSilently(boss.CurrentHpFraction);
            postureFillBar!.SetSilently(1f - boss.Posture.NormalisedPosture);
        }
    }

    private void Flash() => _brokeAt = Time.Now;
}
