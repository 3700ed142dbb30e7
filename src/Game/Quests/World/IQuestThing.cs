using Corvane.Engine;

namespace Corvane.Game.Quests.World;

/// <summary>A component of something that stands in the world for a quest.</summary>
public interface IQuestThing
{
    /// <summary>Called before it wakes, and again when somebody stays for another step.</summary>
    void Bind(QuestStep step);

    /// <summary>Whether it can go now: nobody vanishes while he talks, or while one looks at him.</summary>
    bool MayLeave => true;

    /// <summary>Whether the player is busy with it: then nothing has to lead there.</summary>
    bool IsInHand => false;

    /// <summary>Whether the player is on his way with it, through streets where nobody should waylay him meanwhile.</summary>
    bool IsUnderWay => false;

    /// <summary>Whether it goes at once when its next step begins where it is, so that it isn't there twice.</summary>
    bool IsRelievedByNext => false;

    /// <summary>What the kite leads to, where that isn't the thing itself.</summary>
    Transform? Target => null;

    /// <summary>What the step says now instead of its own text, a key of table "Quest"; nothing for that.</summary>
    string Task => "";

    /// <summary>Whether the player carries something for it with both hands, wherever he is.</summary>
    bool HasHisHands => false;

    /// <summary>Whether the player has him on his motorcycle: so he is wherever the next step wants him.</summary>
    bool RidesAlong => false;
}
