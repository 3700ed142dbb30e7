using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>Around an enemy who stands in the town: one talks to him, challenges him, or first the one and then the other. Once.</summary>
public sealed class EnemyInteractable : Interactable
{
    /// <summary>Metres around the player from which others join in.</summary>
    private const float CompanyRadius = 15f;

    public bool canInteract;

    /// <summary>What he has to say; the one on his own body when empty.</summary>
    public DialogueTreeController? dialogueTreeController;
    public string npcId = "";
    public string npcName = "NPC";
    public bool triggerQuestOnInteract = true;
    public bool hasDialogueOption;
    public bool startCombatAfterDialogue;
    public EnemyAI? enemyAI;

    [Inject] private UIRegistry _screens = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private GameDifficultyManager _difficulty = null!;

    private bool HasDialogue => hasDialogueOption && dialogueTreeController != null;

    protected override void OnWake()
    {
        enemyAI ??= Object.GetAbove<EnemyAI>();
        dialogueTreeController ??= Object.GetAbove<DialogueTreeController>();
        (objName, interactionType) = HasDialogue ? (npcName, InteractionType.DIALOGUE) : (enemyAI?.Name ?? Name, InteractionType.COMBAT);
    }

    /// <summary>The player may be in a fight with somebody else.</summary>
    protected override bool IsOpen() => canInteract && enemyAI is { CombatState: EnemyAI.EnemyCombatState.Normal };

    protected override bool Act()
    {
        Close();
        if (HasDialogue)
        {
            _screens.StartDialogue(dialogueTreeController!, _ => EndDialogue());
        }
        else
        {
            Challenge();
        }

        return true;
    }

    private void EndDialogue()
    {
        if (triggerQuestOnInteract && npcId.Length > 0)
        {
            _dialogueTracker.OnNPCDialogue(npcId, null);
        }

        if (startCombatAfterDialogue)
        {
            Challenge();
        }
    }

    private void Challenge()
    {
        if (!enemyAI.IsAlive())
        {
            return;
        }

        List<EnemyAI> company = [.. _enemies.GetActiveEnemies().Where(other => other != enemyAI && other.IsActiveAndEnabled
            && Player is { } near && Vector3.Distance(other.Transform.Position, near.Transform.Position) <= CompanyRadius)];
        if (Player is { } player)
        {
            _difficulty.FightByRank(enemyAI.characterData?.faction ?? CharacterFaction.None);
            Run(_fights.StartCombatIntro(player.Object, enemyAI, company, repositionCharacters: true));
        }
    }
}
