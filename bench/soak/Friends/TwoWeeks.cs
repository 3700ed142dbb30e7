using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Screens;
using Corvane.Game.Phone;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Soak.Friends;

/// <summary>
/// The time after the first chapter, lived by four kinds of player: who talks to everybody, who brings presents, who does what
/// each day asks for, and who does all of it. A line a day tells what was new, and the end what was heard too often.
/// </summary>
internal sealed class TwoWeeks
{
    private const int MostOften = 10, ApartDays = 3, Level = 6;
    private const double Tap = 0.05, Reads = 0.35;

    private static readonly float[] s_hours = [8f, 13f, 18f, 22f];

    private readonly PlayedGame _game = new(isHurried: true);
    private readonly Dictionary<string, List<int>> _heard = [];
    private readonly HashSet<string> _talks = [];
    private readonly List<string> _today = [];
    private double _newSeconds;

    private enum Kind
    {
        Talks,
        Gives,
        Helps,
        Everything,
    }

    private Host Host => _game.Host;

    private PlayerStats Stats => Host.World.Find<PlayerStats>()!;

    private TimeManager Clock => Host.World.Find<TimeManager>()!;

    private List<NPCDataSO> Everybody => Host.Assets.Get<PhoneContactsSO>("PhoneContacts")!.socialContacts;

    public static int Run(int days)
    {
        int faults = 0;
        foreach (Kind kind in Enum.GetValues<Kind>())
        {
            var life = new TwoWeeks();
            using (life._game)
            {
                faults += life.Live(kind, days);
            }
        }

        return faults == 0 ? 0 : 1;
    }

    private T Get<T>() where T : class => Host.Services.Resolve<T>()!;

    private int Live(Kind kind, int days)
    {
        Get<QuestActionHandler>().PlaysOpenings = false;
        _game.StartNew();
        QuestManager quests = Get<QuestManager>();
        quests.ClearAllQuests();
        foreach (string quest in (string[])["M01", "M02", "M03", "M04", "M05"])
        {
            quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quests.FindDefinition(quest)!, Host.Texts), QuestStatus.Completed);
        }

        while (Stats.CurrentLevel < Level)
        {
            Stats.LevelUp(false);
        }

        Get<MoneyManager>().AddCurrency(CurrencyType.Gold, 600);
        Get<Game.Talk.Talks>().Said += line => Hear(line.Texts[0].Text);
        Get<DialogueNotices>().Started += Begin;
        Console.WriteLine($"{kind}: day, level, gold, friendship in all, seconds of new talk, what there was");
        for (int day = 2; day < days + 2; day++)
        {
            _today.Clear();
            _newSeconds = 0.0;
            foreach (float hour in s_hours)
            {
                Clock.SetTime(hour);
                _game.Play(0.2);
                if (kind is Kind.Helps or Kind.Everything && hour == s_hours[1])
                {
                    Help();
                }

                if (kind != Kind.Helps)
                {
                    Meet(kind == Kind.Gives);
                }
            }

            Console.WriteLine($"{day,3} {Stats.CurrentLevel,3} {Get<MoneyManager>().Gold,7} {Everybody.Sum(LevelOf),4} {_newSeconds,4:0}  {string.Join(", ", _today)}");
        }

        List<string> faults = [.. _heard.Where(static line => line.Value.Count >= MostOften || line.Value.Zip(line.Value.Skip(1)).Any(static two => two.Second - two.First < ApartDays)).Select(static line => $"  on days {string.Join(" ", line.Value)}: {line.Key}")];
        Console.WriteLine($"{_heard.Count} lines, {faults.Count} of them too often, {_game.Errors} errors\n{string.Join('\n', faults.Take(20))}");
        return faults.Count + _game.Errors;
    }

    private int LevelOf(NPCDataSO friend) => Get<RelationshipSystemManager>().GetRelationshipData(friend.relationShipData?.characterId ?? "")?.relationshipLevel ?? 0;

    private void Hear(string line)
    {
        if (!_heard.TryGetValue(line, out List<int>? days))
        {
            _heard.Add(line, days = []);
        }

        days.Add(Clock.CurrentDay);
    }

    private void Begin()
    {
        if (Get<DialogueNotices>().Running?.Name is not { } id || Get<Game.Talk.Talks>().Find(id) is not { } talk)
        {
            return;
        }

        bool isNew = _talks.Add(id);
        _today.Add(isNew ? id : $"({id})");
        foreach (string line in talk.Rows.Where(static row => row.Texts.Length > 0 && row.Only == 0).Select(static row => row.Texts[0].Text))
        {
            Hear(line);
            _newSeconds += isNew ? CallsUI.SecondsFor(line) : 0.0;
        }
    }

    /// <summary>Goes to whoever waits for him, else to the first who has time, and takes what he offers.</summary>
    private void Meet(bool gives)
    {
        NPCSpawner people = Get<NPCSpawner>();
        Meetings meetings = Get<Meetings>();
        if (Everybody.Where(friend => people.WhereIs(friend) != null && !Get<TalkDays>().HasInteractedToday(friend.npcId))
            .OrderBy(friend => meetings.WhereWaits(friend.npcId) == null).ThenByDescending(friend => Get<TalkDays>().DaysSince(friend.npcId) is > 0 and var since ? since : int.MaxValue).FirstOrDefault() is not { } friend)
        {
            return;
        }

        GoTo(people.WhereIs(friend)!);
        if (people.GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>() is { IsPlayerInRange: false } aside)
        {
            // At work he stands a few steps from where one is led.
            Host.World.Find<PlayerManager>()!.Teleport(aside.Body.Position + aside.Body.Forward * 1.3f + Vector3.UnitY * 0.1f, Quaternion.Identity);
            _game.Play(0.5);
        }

        if (people.GetSpawnedNPC(friend.npcId)?.GetBelow<SocialNPC>() is not { IsPlayerInRange: true } person || !person.Interact(null))
        {
            _today.Add($"{friend.npcId} wasn't there");
            return;
        }

        if (Host.World.Find<SocialInteractUI>() is { } menu)
        {
            Hear($"{friend.npcId}: {menu.greetingText?.Text}");
            InventoryManager things = Get<InventoryManager>();
            if (gives && friend.relationShipData?.favoriteGifts.FirstOrDefault() is { } gift && Get<MoneyManager>().SpendCurrency(CurrencyType.Gold, (int)gift.itemPrice))
            {
                things.AddItem(gift);
                menu.giveGiftButton!.Click();
                menu.confirmGiftButton!.Click();
                if (Host.World.Find<SocialInteractUI>() != null)
                {
                    Press(Key.Enter);
                    Press(Key.Enter);
                }
            }
            else if (((Button?[])[menu.talkTopicButton, menu.talkHobbiesButton]).FirstOrDefault(static button => button is { Object.IsActive: true }) is { } choice)
            {
                choice.Click();
            }
        }

        Listen();
    }

    private void GoTo(NPCScheduleEntry entry)
    {
        QuestPlaces.Spot spot = Get<QuestPlaces>().Find(entry.near, entry.at, entry.yaw)!.Value;
        string area = Host.Assets.Has<SceneSO>(spot.Scene) ? spot.Scene : entry.location == SpawnArea.CITY ? "City" : "City_Central";
        _game.Manager.SwitchScene(Host.Assets.Get<SceneSO>(area)!, 0, true, false, null);
        _game.Play(0.2);
        _game.PlayUntil(() => !_game.Manager.IsLoading);
        Vector3 before = spot.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(spot.Yaw)) * 1.3f;
        Vector3 ground = Host.Navigation.Nearest(before, 2f, out Vector3 found) ? found : before;
        PlayerManager player = Host.World.Find<PlayerManager>()!;
        player.Teleport(ground + Vector3.UnitY * 0.1f, Maths.Turn(Maths.Yaw(spot.Position - ground)));
        player.LookAhead();
        _game.Play(2.0);
    }

    private void Help()
    {
        foreach (RuntimeQuest quest in Host.World.Find<DailyQuestManager>()!.ActiveDailyQuests.Where(static quest => quest.status == QuestStatus.Active).ToArray())
        {
            _today.Add(quest.questId);
            Get<QuestManager>().CompleteQuestById(quest.questId);
            _game.Play(0.5);
            Listen();
        }
    }

    /// <summary>Reads until he can walk again.</summary>
    private void Listen()
    {
        for (double end = Host.Time.RealNow + 120.0; Host.Time.RealNow < end && (Get<DialogueNotices>().Running != null || _game.Manager.IsInteractionLocked);)
        {
            Press(Host.World.Find<SocialInteractUI>() != null ? Key.Escape : Key.Enter);
        }
    }

    private void Press(Key key)
    {
        Host.Devices.Set(key, true);
        _game.Play(Tap);
        Host.Devices.Set(key, false);
        _game.Play(Reads);
    }
}
