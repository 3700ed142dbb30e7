using Corvane.Game.Player;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Whether the player is somebody just now, or isn't.</summary>
public sealed class IsPlayed : ConditionTask
{
    public string who = "";
    public bool isNot;

    protected override bool Check() => Service<IPlayerService>() is { } players && players.IsPlayed(who) != isNot;
}
