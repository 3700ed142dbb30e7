using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI;

/// <summary>The corner with the player's portrait.</summary>
public sealed class PlayerStatsUI : Component
{
    public Portrait? portrait;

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
}
