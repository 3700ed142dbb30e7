using System.Numerics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Gangs;
using Corvane.Game.Fighters;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Friends;

/// <summary>
/// How a friend says hello: about what he has heard or sees before him, if there is anything, else about the hour or whatever
/// is on his mind. What was heard lately has to wait.
/// </summary>
public sealed class Greetings(FriendTalks talks, SaidLately said, TalkDays days, TimeManager time, IPlayerService player, Companions companions, FightRemarks fights, VFXEffectPooler effects, MotorcycleManager ride)
{
    /// <summary>A friend notices an absence of so many days, and so little health.</summary>
    private const int LongAbsence = 3;
    private const float Hurt = 0.4f;

    /// <summary>So near to him he has seen whose motorcycle it is.</summary>
    private const float Beside = 12f;

    /// <summary>Nothing if he has said hello to all of it today.</summary>
    public TalkRow? Of(NPCDataSO friend) => Moments(friend).Select(when => Once(friend, when)).FirstOrDefault(line => line != null);

    /// <summary>He has had his time with the player. Nothing if he has said so before.</summary>
    public TalkRow? Refuse(NPCDataSO friend) => Once(friend, "twice_today");

    private TalkRow? Once(NPCDataSO friend, string when) =>
        talks.GetGreetings(friend.npcId, when).Where(said.IsFresh).MinBy(said.TimesOf) is { } line && said.IsNew(friend.npcId, when) ? Hear(line) : null;

    private TalkRow Hear(TalkRow line)
    {
        said.Note(line);
        return line;
    }

    private IEnumerable<string> Moments(NPCDataSO friend)
    {
        if (days.DaysSince(friend.npcId) >= LongAbsence)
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

        if (ride.Parked is { } own && player.PlayerTransform is { } rider && Vector3.Distance(own.Position, rider.Position) < Beside)
        {
            yield return "motorcycle";
        }

        foreach (string other in companions.Names)
        {
            yield return "with_" + other;
        }

        if (effects.IsGoingOn("Rain") == true)
        {
            yield return "rain";
        }

        yield return time.CurrentTimeOfDay.ToString().ToLowerInvariant();
        yield return "any";
    }
}
