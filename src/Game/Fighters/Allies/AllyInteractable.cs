/*
 * Starts a conversation when the player interacts, and can report it to the quests. Waking settles
 * the dialogue tree and the label; acting closes this interactable, turns the speaker to the
 * player and hands the tree to the screens. The quest tracker hears of it only through the
 * callback given along with the tree.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Talk.Trees;
using Corvane.Game.UI;

namespace Corvane.Game.Fighters.Allies;

/// <summary>Around somebody who may join the player: one talks to him, once.</summary>
public sealed class AllyInteractable : Interactable
{
    /// <summary>What he has to say; the one on his own body when empty.</summary>
    public DialogueTreeController? dialogueTreeController;
    public string npcId = "";
    public string npcName = "NPC";
    public bool triggerQuestOnInteract = true;
    public SceneObject? objectToHideOnInteract;

    [Inject] private UIRegistry _screens = null!;
    [Inject] private DialogueObjectiveTracker _dialogueTracker = null!;

    /// <summary>
    /// With an empty npcId the talk still starts, but nothing is hidden, nobody turns and no quest
    /// is told.
    /// </summary>
    private bool TellsQuests => triggerQuestOnInteract && npcId.Length > 0;

    protected override void OnWake()
    {
        // A controller assigned beforehand wins over the search. The name is copied here, so a
        // later change of npcName does not reach objName.
        dialogueTreeController ??= Object.GetAbove<DialogueTreeController>();
        (objName, interactionType) = (npcName, InteractionType.DIALOGUE);
    }

    protected override bool Act()
    {
        Close();
        if (TellsQuests)
        {
            objectToHideOnInteract?.SetActive(false);
            // Turns the whole character above this object, or this object itself if there is none.
            if (Player is { } player && (Object.GetAbove<BaseCharacterAI>()?.Transform ?? Transform) is { } body)
            {
                Vector3 way = player.Transform.Position - body.Position;
                body.Place(body.Position, Maths.Turn(Maths.Yaw(way)));
            }
        }

        if (dialogueTreeController == null)
        {
            Log.Warning($"AllyInteractable on {Name}: there is no dialogue tree controller.");
            return true;
        }

        _screens.StartDialogue(dialogueTreeController, _ =>
        {
            // Read again when the callback runs, not remembered from the start of the talk.
            if (TellsQuests)
            {
                _dialogueTracker.OnNPCDialogue(npcId, null);
            }
        });
        return true;
    }
}
