/*
 * Carries out what the tester's buttons, toggles and page entries ask for. A handler changes the
 * game through one of the injected services, saves where progress or belongings have changed, and
 * reports through Tell, which logs a line and writes the panel's title anew. Jumping to a quest
 * rebuilds the whole quest record first and then refreshes the pages. Going to a named spot takes
 * two steps: the scene is switched at once, and a routine sets the player down when loading is
 * over.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Game.UI.Phone;

namespace Corvane.Game.UI.Testers;

/// <content>What its buttons do. Each writes a line into the log.</content>
public sealed partial class TesterCheatPanel
{
    /// <summary>
    /// How far from the planned spot Stand looks for walkable ground before it takes the spot as it
    /// is.
    /// </summary>
    private const float GroundSearch = 2f;

    /// <summary>Begins a quest as if everything before it were done: for one of the story all that comes earlier, for another what opens it.</summary>
    public void ApplyQuestProgress(QuestSO quest)
    {
        QuestSO[] story = [.. _quests.questDatabase?.AllQuests.OfType<QuestSO>() ?? []];
        // The number of story quests to count as completed. The fourth story quest has place 3, so
        // the three before it are done. A quest outside the story has place -1 and goes by the
        // quest that unlocks it: if that one is at index 4, five are done. If none matches,
        // FindIndex gives -1 and done becomes 0.
        int place = Array.IndexOf(story, quest), done = place >= 0 ? place : Array.FindIndex(story, earlier => earlier.questId == quest.unlockAfterQuestId) + 1;
        _story.Forget();
        // The old record has to go first, or quests from before the jump would stay among those
        // registered below.
        _quests.ClearAllQuests();
        foreach (QuestSO earlier in story.Take(done))
        {
            _quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(earlier, Host.Texts), QuestStatus.Completed);
        }

        // For a quest outside the story this starts the story quest that follows its opener, so
        // the story goes on beside it. Nothing starts when the story is at its end or the next
        // quest is marked as coming soon.
        if (done < story.Length && !story[done].comingSoon)
        {
            _quests.StartQuest(story[done].questId);
        }

        if (place < 0)
        {
            // StartQuest above only ever gets a story quest, so one from outside the story is
            // registered here by itself.
            _quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(quest, Host.Texts));
        }

        if (World.Find<PhoneHandover>() is { } phone)
        {
            // The flag follows from the quests completed above, so it is set after them and before
            // the save that keeps it.
            _saves.SetGameFlag(PhoneOpener.AwayFlag, !_quests.IsQuestCompleted(phone.untilQuestId));
        }

        _quests.SetTrackedQuest(quest.questId);
        _quests.TriggerOnQuestsLoadedFromSave();
        _saves.SaveGame();
        Tell($"{quest.questId} active, {done} done");
        // Completed and active quests have changed, so the pages need new colours.
        Refresh();
    }

    public void OnTeleport(SceneSO scene)
    {
        OnClose();
        _game.SwitchScene(scene, 0, false, true, null);
        Tell($"to {scene.sceneName}");
    }

    /// <param name="spot">A place of the town's plan.</param>
    public void OnTeleport(string spot)
    {
        // The spot names its scene, the town's chunk of that name gives the area, and the area
        // gives the scene to load. If one of these is not found, nothing happens and no line is
        // logged.
        if (_places.Find(spot) is { } place && _town.Places.chunks.Find(chunk => chunk.name == place.Scene) is { } part && _town.PlaceOf(part.area) is { } area)
        {
            OnTeleport(area);
            Host.Routines.Run(this, Stand(place));
        }
    }

    public void OnSetTime(float hour)
    {
        _time.SetTime(hour);
        Tell($"{hour:0} o'clock");
    }

    public void OnIndividualRankUp()
    {
        // False from the board is taken to mean that nobody is left to overtake.
        bool isFirst = !_fighterBoard.DebugRankUpOnce();
        Tell(isFirst ? "already the first fighter" : $"fighter number {_fighterBoard.GetPlayerRank().CurrentRank}");
    }

    public void OnGangRankUp()
    {
        int rank = _gangBoard.PlayerRank;
        // Rank 1 has no gang above it, and board[rank - 2] would reach before the start of the
        // list.
        if (rank < 2)
        {
            Tell("already the first gang");
            return;
        }

        IReadOnlyList<GangRank> board = _gangBoard.GetGangLeaderboard();
        // Ranks count from 1 and the list from 0, so the player's gang is read at rank - 1 and the
        // one above at rank - 2. At rank 5, with 850 points against 900, it gets 900 - 850 + 1 =
        // 51. Equal points give 1.
        _points.AddPoints(Math.Max(1, board[rank - 2].Gp - board[rank - 1].Gp + 1));
        Tell($"gang number {_gangBoard.PlayerRank}");
    }

    public void OnResetRewardClaims()
    {
        if (_saves.GetSaveData()?.Gangs is { } record)
        {
            record.claimedGangPlaces.Clear();
            record.claimedFighterPlaces.Clear();
            _saves.SaveGame();
            Tell("the envelopes are full again");
        }
    }

    public void OnUnlockAllCombatStyles()
    {
        // The count does the work: its predicate grants each style in turn, and only those for
        // which GrantStyle returns true are counted. Without a catalogue the result is 0.
        int granted = Host.Assets.Get<CombatStyleCatalog>(CombatStyleCatalog.SharedKey)?.Styles.Count(style => _styles.GrantStyle(style.StyleId)) ?? 0;
        _saves.SaveGame();
        Tell($"{granted} new styles");
    }

    public void OnGrantClothes()
    {
        foreach (string key in Host.Assets.KeysOf<CostumeSO>())
        {
            _wardrobe.AddOwnedSkin(Host.Assets.Get<CostumeSO>(key));
        }

        _saves.SaveGame();
        Tell("all clothes");
    }

    public void OnGrantStylePoints()
    {
        // The service may grant fewer points than were asked for, so the line tells what was
        // really given.
        int granted = _styles.GrantStylePoints(_styles.EquippedStyleId, styleSpGrant);
        _saves.SaveGame();
        Tell($"+ {granted} points for '{_styles.EquippedStyleId}'{(granted < styleSpGrant ? ", which has no use for more" : "")}");
    }

    public void OnGrantStatPoints()
    {
        _players.GetComponent<PlayerStats>()?.AddStatPoints(statPointsGrant);
        _saves.SaveGame();
        Tell($"+ {statPointsGrant} stat points");
    }

    public void OnGrantCurrency(CurrencyType type)
    {
        _money.AddCurrency(type, currencyGrant);
        _saves.SaveGame();
        Tell($"+ {currencyGrant:N0} {type.ToString().ToLowerInvariant()}, now {(type == CurrencyType.Gold ? _money.Gold : _money.Diamond):N0}");
    }

    public void OnGrantThing(ItemSO item)
    {
        _inventory.AddItem(item);
        _saves.SaveGame();
        Tell($"+ {item.itemID}");
    }

    public void OnOneHitKillChanged(bool isOn)
    {
        _switches.OneHitKill = isOn;
        _switches.Config?.oneHitKill = isOn;
        Tell($"one blow is enough: {(isOn ? "on" : "off")}");
    }

    public void OnUnlimitedHealthChanged(bool isOn)
    {
        _switches.Config?.unlimitedHealth = isOn;
        Tell($"health never ends: {(isOn ? "on" : "off")}");
    }

    private IEnumerator Stand(QuestPlaces.Spot place)
    {
        // The player can only be set down once the scene is there, since the ground is looked up
        // in it.
        yield return Wait.Until(() => !_game.IsLoading);
        Vector3 ground = Host.Navigation.Nearest(place.Position, GroundSearch, out Vector3 found) ? found : place.Position;
        _players.PlayerManager?.Teleport(ground, Maths.Turn(place.Yaw));
    }

    private void Tell(string what)
    {
        // Logged before the title is written, so that the panel's log shows this line at once and
        // not at the next timed update.
        Log.Info($"[CheatPanel] {what}");
        WriteTitle();
    }
}
