using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Minigames;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Gangs.Brawls;

/// <summary>The letter box beside the bus stop: who puts a letter in is expected at another school, and the bus takes him there.</summary>
public sealed class BrawlSchoolSystem : MinigameTrigger
{
    public List<SchoolData> schools = [];

    [Inject] private Screens _screens = null!;
    [Inject] private BrawlManager _brawls = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TestSwitches _switches = null!;

    /// <summary>Takes the challenge to a school.</summary>
    /// <returns>Whether the bus leaves.</returns>
    public bool SelectSchool(int schoolIndex)
    {
        if (schoolIndex < 0 || schoolIndex >= schools.Count || schools[schoolIndex] is not { brawlConfig: { } brawl } school)
        {
            Log.Error($"Invalid school index: {schoolIndex}");
            return false;
        }

        (brawl.xpReward, brawl.moneyReward) = (school.xpReward, school.moneyReward);
        return _brawls.StartBrawl(brawl, school.difficulty);
    }

    internal override bool IsPastime => true;

    protected override bool Serves(ObjectiveType step) => step == ObjectiveType.WinBrawl;

    /// <summary>As long as he knows nobody at any other school it is a letter box like all others.</summary>
    protected override bool IsOpen() => base.IsOpen() && schools.Exists(IsOnTheWay);

    protected override bool Act()
    {
        if (_brawls.GetRemainingChallenges() == 0)
        {
            Wonder("SCHOOL_BOX_TODAY");
            return true;
        }

        Leave();
        _screens.Open(Screens.Schools);
        return true;
    }

    /// <summary>Whether the bus goes there yet.</summary>
    private bool IsOnTheWay(SchoolData school) => _switches.AreDoorsOpen
        || _town.Places.doors.Exists(door => door.scene == school.brawlConfig?.brawlScene?.sceneName && (door.quest.Length == 0 || _quests.IsQuestCompleted(door.quest)));
}
