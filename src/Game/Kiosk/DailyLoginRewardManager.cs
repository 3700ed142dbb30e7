/*
 * Keeps the week's progress in the preferences and the mark of the last paid present in the saved
 * game, so that each can make good what the other lacks. UpdateDailyLoginStatus moves the week on
 * to today, and ClaimReward then pays for the current day. A claim marks both in memory at once,
 * but writes the preferences only after the game's save has succeeded. Everything reads the week
 * through one cached object, which is loaded on first use and again after a failed save.
 */
using System.Text.Json;
using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Kiosk;

/// <summary>
/// One present a day, seven in a row; whoever leaves one out starts over. The week counts for this computer, whichever saved game is
/// played. The game that was paid remembers the present too: a program that ends in between neither pays twice nor forgets it.
/// </summary>
public sealed class DailyLoginRewardManager(Host host, SaveSystemManager saves, MoneyManager money, InventoryManager things, PlayerRegistry players)
{
    private const string DataKey = "DailyLoginData";

    private DailyLoginData? _data;

    private DailyLoginData Data => _data ??= Load();

    public DailyLoginConfig? GetDailyLoginConfig() => host.Assets.Get<DailyLoginConfig>(DailyLoginConfig.AssetKey);

    public int GetCurrentDay() => Data.CurrentDay;

    public IReadOnlyList<bool> GetClaimedDays() => Data.ClaimedDays;

    public bool IsNewDay() => host.Calendar.LocalNow >= WallCalendar.Next(Data.LastLoginDate, host.Calendar.LocalNow);

    /// <summary>Whoever opens the fridge sees today's present.</summary>
    public void UpdateDailyLoginStatus()
    {
        // The saved game has this present but the preferences don't, so the day is marked without
        // paying again. This has to come before the date moves on, since Present is made from
        // LastLoginDate and CurrentDay.
        if (!Data.IsTaken && saves.GetSaveData()?.Daily.present == Data.Present)
        {
            Data.Take();
        }

        if (!IsNewDay())
        {
            return;
        }

        DateTime today = host.Calendar.LocalNow.Date;
        // A present left untaken counts as missed too, even if the fridge was opened yesterday.
        bool isMissed = !Data.IsTaken || !WallCalendar.Has(Data.LastLoginDate, today.AddDays(-1));
        // Without a config the comparison with false still holds, so the week starts over.
        if (isMissed && GetDailyLoginConfig()?.resetStreakOnMissedDay != false)
        {
            _data = DailyLoginData.Begin(today, Data.LastLoginDate);
        }
        else
        {
            // Day 3 becomes 4 if it was taken and stays 3 if not. It can't reach 8, because taking
            // day 7 already sets day 1, untaken.
            Data.CurrentDay += Data.IsTaken ? 1 : 0;
            Data.LastLoginDate = WallCalendar.With(Data.LastLoginDate, today);
        }

        Store();
        host.Log.Info($"[DailyLoginRewardManager] Updated daily login status - CurrentDay: {Data.CurrentDay}, LastLoginDate: {Data.LastLoginDate}");
    }

    /// <param name="dayIndex">0 to 6.</param>
    public DailyRewardData? GetRewardForDay(int dayIndex) => GetDailyLoginConfig()?.weeklyRewards.ElementAtOrDefault(dayIndex);

    /// <summary>
    /// The last condition matters after day 7: day 1 is open at once, but the same date has already
    /// paid.
    /// </summary>
    public bool CanClaimReward(int dayIndex) => dayIndex == Data.CurrentDay - 1 && !Data.IsTaken && Data.LastPresentDate != Data.LastLoginDate;

    /// <summary>Pays, saves, and only then counts the day as taken.</summary>
    public bool ClaimReward(int dayIndex)
    {
        if (!CanClaimReward(dayIndex) || saves.GetSaveData() is not { } record)
        {
            return false;
        }

        if (GetRewardForDay(dayIndex) is not { } reward || !Pay(reward))
        {
            host.Log.Error($"[DailyLoginRewardManager] No reward data found for day {dayIndex + 1}");
            return false;
        }

        // Must be read before Take, which on day 7 sets CurrentDay to 1 and so would change the
        // name.
        record.Daily.present = Data.Present;
        Data.Take();
        StoreOnceSaved(saves.SaveGameAsync(saves.LiveSlot));
        return true;
    }

    private bool Pay(DailyRewardData reward)
    {
        switch (reward.Type)
        {
            case DailyRewardType.Money or DailyRewardType.Gem:
                money.AddCurrency(reward.Type == DailyRewardType.Gem ? CurrencyType.Diamond : CurrencyType.Gold, reward.Amount);
                return true;
            // An unknown ItemId falls through to default, so nothing is paid and the day stays
            // open.
            case DailyRewardType.Item or DailyRewardType.Skin when things.Find(reward.ItemId) != null:
                things.AddItem(reward.ItemId, reward.Type == DailyRewardType.Skin ? 1 : reward.Amount);
                return true;
            case DailyRewardType.Stats when players.GetComponent<PlayerStats>() is { } stats:
                stats.AddStatPoints(reward.Amount);
                return true;
            default:
                return false;
        }
    }

    /// <summary>What could not be saved may be lost; then the day is open again.</summary>
    private async void StoreOnceSaved(Task<SaveResult> save)
    {
        if ((await save).IsSaved)
        {
            Store();
        }
        else
        {
            // The next access loads the week as last stored, without this claim.
            _data = null;
        }
    }

    private void Store()
    {
        host.Preferences.SetText(DataKey, new Serializer(host.Log).ToText(Data));
        host.Preferences.Flush();
    }

    private DailyLoginData Load()
    {
        string stored = host.Preferences.GetText(DataKey);
        try
        {
            // Text that parses but breaks the week's rules, such as a CurrentDay of 8, is dropped
            // for a new week.
            if (stored.Length > 0 && new Serializer(host.Log).FromText<DailyLoginData>(stored) is { } data && data.IsValid())
            {
                return data;
            }
        }
        catch (JsonException failure)
        {
            host.Log.Error($"[DailyLoginRewardManager] Error loading daily login data: {failure.Message}");
        }

        return DailyLoginData.Begin(host.Calendar.LocalNow);
    }
}
