using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat;

namespace Corvane.Game.UI;

/// <summary>The corner with the player's portrait, his health, level and experience.</summary>
public sealed class PlayerStatsUI : Component
{
    public Portrait? portrait;
    public Bar? health;
    public Bar? experience;
    public Label? level;

    private PlayerStats? _stats;

    public bool IsVisible => Get<Group>() is { } group ? group.Alpha > 0f : Object.IsActive;

    public void SetStatsUIVisibility(bool visible)
    {
        if (Get<Group>() is { } group)
        {
            group.Alpha = visible ? 1f : 0f;
            group.Interactable = group.BlocksClicks = visible;
        }
    }

    public void UpdatePortrait(string person)
    {
        if (portrait != null && person.Length > 0)
        {
            portrait.Person = person;
        }
    }

    /// <summary>From now on it shows this player.</summary>
    public void ConnectToPlayerStats(PlayerStats stats)
    {
        Disconnect();
        _stats = stats;
        stats.OnHealthChanged += ShowHealth;
        stats.OnXpGained += ShowExperience;
        stats.OnLevelUp += ShowLevel;
        health?.Object.SetActive(true);
        experience?.Object.SetActive(true);
        level?.Transform.Parent?.Object.SetActive(true);
        health?.SetSilently(ShareOf(stats.CurrentHealth, stats.MaxHealth));
        experience?.SetSilently(ShareOf(stats.CurrentXP, stats.XPToNextLevel));
        ShowLevel(stats.CurrentLevel);
    }

    protected override void OnDestroy() => Disconnect();

    private static float ShareOf(float value, float whole) => whole > 0f ? value / whole : 0f;

    private void Disconnect()
    {
        if (_stats != null)
        {
            _stats.OnHealthChanged -= ShowHealth;
            _stats.OnXpGained -= ShowExperience;
            _stats.OnLevelUp -= ShowLevel;
        }
    }

    private void ShowHealth(float value, float most)
    {
        if (health != null)
        {
            health.Value = ShareOf(value, most);
        }
    }

    private void ShowExperience(float value, float next)
    {
        if (experience != null)
        {
            experience.Value = ShareOf(value, next);
        }
    }

    private void ShowLevel(int value)
    {
        if (level != null)
        {
            level.Text = value.ToString(CultureInfo.InvariantCulture);
        }
    }
}
