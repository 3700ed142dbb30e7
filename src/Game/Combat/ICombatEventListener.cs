namespace Corvane.Game.Combat;

/// <summary>Somebody who watches what the player does, to block or dodge it.</summary>
public interface ICombatEventListener
{
    void OnCombatAction(CombatAction action);
}
