using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Friends.Phone;

/// <summary>A gang as the town knows it: name, colour and mark.</summary>
public sealed class GangProfileSO : Asset
{
    /// <summary>What the plan of the town calls it.</summary>
    public string gangId = "";
    public string displayName = "";
    public Color factionColor = Color.White;

    /// <summary>The mark's name in interface/signs.txt.</summary>
    public string emblemSprite = "";

    /// <summary>Once this quest is done their leader is the player's friend; empty for a gang that sits at no corner.</summary>
    public string leaderQuestId = "";

    /// <summary>Before this quest is done nobody of them is to be found anywhere.</summary>
    public string knownAfterQuestId = "";
}
