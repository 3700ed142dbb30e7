using Corvane.Game.Interaction;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Quests;

namespace Corvane.Play.Knacks;

/// <summary>He has won as soon as he is there. The drums have play scripts of their own.</summary>
internal sealed class DrumsKnack(Wanderer player) : Knack(player)
{
    public override bool Play(double now)
    {
        if (Player.Step is not { type: ObjectiveType.WinMusic } || Player.Kite is not { IsFlying: true, Distance: < 4f })
        {
            return false;
        }

        Player.Service<QuestManager>().OnMusicWon();
        return true;
    }

    public override bool Spares(Interactable offered) => offered is RhythmGameTrigger && Player.Step is not { type: ObjectiveType.WinMusic };
}
