using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;

namespace Corvane.Game.UI.Display;

/// <summary>What the keys do in a fight. Whoever has raised his fists against nobody reads how to lower them.</summary>
public sealed class FightKeysUI : Component
{
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    protected override void OnFrame()
    {
        string key = _enemies.IsFightOn || _fights.IsCombatModeForced() ? "KEYS_FIGHT" : "KEYS_FIGHT_FREE";
        if (Get<Label>() is { } label)
        {
            Get<Image>()?.Enabled = label.Enabled;
            if (label.Key != key)
            {
                label.Key = key;
            }
        }
    }
}
