using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Places;

/// <summary>
/// Around an enemy who stands in the town: one talks to him, challenges him, or first the one and then the other. Once; whoever has
/// words of his own is there for another fight on another day, and has told his story.
/// </summary>
public sealed class EnemyInteractable : Interactable
{
    /// <summary>Metres around the player from which others join in.</summary>
    private const float CompanyRadius = 15f;

    /// <summary>Whoever was in a quest's fight comes back once the player has gone so far away.</summary>
    private const float OutOfSight = 60f;
    private const float SecondsBetweenLooks = 1f;

    public bool canInteract;

    /// <summary>What he has to say; the one on his own body when empty.</summary>
    public DialogueTreeController? dialogueTreeController;
    public string npcId = "";
    public string npcName = "NPC";
    public bool triggerQuestOnInteract = true;
    public bool hasDialogueOption;
    public bool startCombatAfterDialogue;
    public EnemyAI? enemyAI;

    /// <summary>The block with what he calls out: before the fight, when he has lost it or won, and when one meets again on another day.</summary>
    public string words = "";

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private GameDifficultyManager _difficulty = null!;

    [Inject] private FightNews _fightNews = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private SaidLately _said = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;

    private bool _isGreeted;
    private Routine? _watch;

    private bool HasDialogue => hasDialogueOption && dialogueTreeController != null && !HasFought;

    private bool HasFought => words.Length > 0 && !_said.IsFresh(words, int.MaxValue);

    protected override void OnWake()
    {
        enemyAI ??= Object.GetAbove<EnemyAI>();
        dialogueTreeController ??= Object.GetAbove<DialogueTreeController>();
        (objName, interactionType) = HasDialogue ? (npcName, InteractionType.DIALOGUE) : (enemyAI?.Name ?? Name, InteractionType.COMBAT);
        _questWorld.Came += GiveWay;
        _watch = Host.Routines.Repeat(null, 0f, SecondsBetweenLooks, ComeOrGo);
    }

    /// <summary>Nobody is there twice: a quest's fight has him at its own place.</summary>
    private void GiveWay(string came)
    {
        if (came.Length > 0 && came == enemyAI?.characterData?.characterId && enemyAI.CombatState == EnemyAI.EnemyCombatState.Normal)
        {
            enemyAI.Object.SetActive(false);
        }
    }

    private void ComeOrGo()
    {
        if (enemyAI is not { IsDestroyed: false, characterData.characterId: var who })
        {
            return;
        }

        if (_questWorld.Holds(who))
        {
            GiveWay(who);
        }
        else if (!enemyAI.Object.ActiveSelf && Player is { } player && Vector3.Distance(player.Transform.Position, enemyAI.Transform.Position) > OutOfSight)
        {
            enemyAI.Object.SetActive(true);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsPlayerInRange && !_isGreeted)
        {
            _isGreeted = true;
            if (HasFought)
            {
                _talks.SayFresh(words, "next", days: SaidLately.LongRest);
            }
        }
    }

    protected override void OnDestroy()
    {
        _fightNews.Ended -= Report;
        _questWorld.Came -= GiveWay;
        _watch?.Stop();
    }

    /// <summary>The player may have his fists up, but nobody challenges from the saddle, or one more in the middle of a fight.</summary>
    protected override bool IsOpen() => canInteract && Player is not { IsRiding: true } && enemyAI is { CombatState: EnemyAI.EnemyCombatState.Normal, IsLookingOn: false } && !_enemies.IsFightOn && (words.Length == 0 || _said.IsFresh(words, 1));

    protected override bool Act()
    {
        Close();
        if (HasDialogue)
        {
            _uiRegistry.StartDialogue(dialogueTreeController!, _ => EndDialogue());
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
        if (company.Count == 0)
        {
            enemyAI.FightAlone();
        }

        if (Player is { } player)
        {
            if (words.Length > 0)
            {
                _talks.SayFresh(words, "before");
            }

            _fightNews.Ended += Report;

            _difficulty.FightByRank(enemyAI.characterData?.faction ?? CharacterFaction.None);
            Run(_fights.StartCombatIntro(player.Object, enemyAI, company, repositionCharacters: true));
        }
    }

    private void Report(FightOutcome? outcome)
    {
        _fightNews.Ended -= Report;
        if (outcome == FightOutcome.Lost && enemyAI.IsAlive())
        {
            // He has what he wanted, and runs after nobody who has got up elsewhere.
            enemyAI.ExitCombatMode();
        }

        if (outcome is { } result && words.Length > 0)
        {
            _said.Note(words);
            _talks.Say(words, result == FightOutcome.Won ? "lost" : "won");
        }
    }
}
