using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Friends;

/// <summary>
/// How a friend says hello: about what he has heard or sees before him, if there is anything, else about the hour or whatever
/// is on his mind. What was heard lately has to wait.
/// </summary>
public sealed class Greetings(FriendTalks talks, SaidLately said, TalkDays days, TimeManager time, IPlayerService player, Companions companions, FightRemarks fights, Weather weather, MotorcycleManager ride, StreetNews news, QuestManager quests, SkinManager wardrobe)
{
    /// <summary>A friend notices an absence of so many days, and so little health.</summary>
    private const int LongAbsence = 3;
    private const float Hurt = 0.4f;

    /// <summary>So near to him he has seen whose motorcycle it is.</summary>
    private const float Beside = 12f;

    /// <summary>From this quest on there is a market every evening.</summary>
    private const string Market = "M20";

    /// <summary>Nothing if he has said hello to all of it today.</summary>
    public TalkRow? Of(NPCDataSO friend) => TellNews(friend) ?? Greet(friend, SaidLately.LongRest) ?? Greet(friend, SaidLately.Rest);

    /// <summary>Whoever walks beside the player has always a word for him, if need be the one that he hasn't said for longest.</summary>
    public TalkRow? InPassing(NPCDataSO friend) => Of(friend) ?? (Moments(friend).SelectMany(when => talks.GetGreetings(friend.npcId, when)).MinBy(said.TimesOf) is { } line ? Hear(line) : null);

    /// <summary>He has had his time with the player. Nothing if he has said so before.</summary>
    public TalkRow? Refuse(NPCDataSO friend) => Once(friend, "twice_today");

    private TalkRow? Greet(NPCDataSO friend, int days) => Moments(friend).Select(when => Once(friend, when, days)).FirstOrDefault(line => line != null);

    private TalkRow? Once(NPCDataSO friend, string when, int days = SaidLately.Rest) =>
        talks.GetGreetings(friend.npcId, when).Where(line => said.IsFresh(line, days)).MinBy(said.TimesOf) is { } line && said.IsNew(friend.npcId, when) ? Hear(line) : null;

    private TalkRow Hear(TalkRow line)
    {
        said.Note(line);
        return line;
    }

    /// <summary>What the town talks about he has his own word for, once.</summary>
    private TalkRow? TellNews(NPCDataSO friend) => news.Next(who => who == friend.npcId).FirstOrDefault() is { } line ? Hear(line) : null;

    /// <summary>Whether he has never seen the player in what he wears.</summary>
    private bool AreClothesNew(NPCDataSO friend)
    {
        CostumeSO top = wardrobe.GetEquippedPart(CostumeType.TOP_WEAR);
        return !top.isDefaultCostume && said.IsNew($"{friend.npcId} {top.itemID}", "clothes", int.MaxValue);
    }

    private IEnumerable<string> Moments(NPCDataSO friend)
    {
        if (days.DaysSince(friend.npcId) >= LongAbsence && said.HasBeenSilent(friend.npcId, LongAbsence))
        {
            yield return "long_absence";
        }

        if (fights.Today is { } outcome)
        {
            yield return outcome == FightOutcome.Won ? "after_win" : "after_loss";
        }

        if (player.GetComponent<PlayerStats>() is { } stats && stats.CurrentHealth < stats.MaxHealth * Hurt)
        {
            yield return "hurt";
        }

        if (AreClothesNew(friend))
        {
            yield return "new_clothes";
        }

        if (ride.Parked is { } own && player.PlayerTransform is { } rider && Vector3.Distance(own.Position, rider.Position) < Beside)
        {
            yield return "motorcycle";
        }

        foreach (string other in companions.Names)
        {
            yield return "with_" + other;
        }

        if (weather.IsRaining)
        {
            yield return "rain";
        }

        if (time.CurrentTimeOfDay == TimeOfDay.Evening && quests.IsQuestCompleted(Market))
        {
            yield return "market";
        }

        yield return time.CurrentTimeOfDay.ToString().ToLowerInvariant();
        yield return "any";
    }
}
