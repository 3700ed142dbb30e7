/*
 * Leads an NPC through a sparring match and back to his place. StartSparring marks him as busy and
 * lets him say his line if he has one; Spar then hands his body to the SparringController, whose
 * callback ends in GoBack. Where he stood and which way he faced is noted at the start and passed
 * along. Each way out calls EndInteraction, except a return to an NPC who no longer exists.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Boards;

namespace Corvane.Game.Friends;

/// <content>A friendly match. He says a word first.</content>
public sealed partial class SocialNPC
{
    [Inject] private SparringController _sparring = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;

    /// <summary>A fighter stands in for him meanwhile.</summary>
    public bool IsSparring { get; private set; }

    public void StartSparring()
    {
        (Vector3 place, float yaw) = (Body.Position, _restYaw);
        IsInteracting = true;
        if (_friendTalks.GetAnswer(NPCId, "spar_yes") is not { } word)
        {
            Spar(place, yaw);
            return;
        }

        _talks.Start(word, success =>
        {
            // The talk may end long after it began, so he is checked again before the match.
            if (success && this.IsAlive())
            {
                Spar(place, yaw);
            }
            else
            {
                EndInteraction();
            }
        }, _takesPart);
    }

    private void Spar(Vector3 place, float yaw, string words = "")
    {
        // Set before StartMatch, so it already holds while the match is being set up, and taken
        // back if there are no data or the match is refused.
        IsSparring = true;
        if (npcData == null || !_sparring.StartMatch(npcData, Body, outcome => GoBack(place, yaw, outcome != null), words))
        {
            IsSparring = false;
            EndInteraction();
        }
    }

    /// <param name="isOver">Whether somebody has won; the board tells what that is worth.</param>
    private void GoBack(Vector3 place, float yaw, bool isOver)
    {
        if (!this.IsAlive())
        {
            return;
        }

        IsSparring = false;
        EndInteraction();
        // If he is already walking, that way is left alone. If no way leads back, he is put there
        // directly, with both yaws set so that he doesn't turn away again.
        if (!IsWalking && !WalkInTo(place, yaw))
        {
            Body.Place(place, Maths.Turn(yaw));
            _restYaw = _wantedYaw = yaw;
        }

        if (isOver && !_game.IsLoading)
        {
            _screens.Open(Screens.Boards, LeaderboardKind.Individual);
        }
    }
}
