/*
 * Pays out a quest's reward when QuestManager raises QuestCompleted, one kind after the other,
 * skipping those that the reward leaves empty. A newly granted style also starts a routine that
 * waits for a quiet moment and then opens the styles screen. That routine is held in
 * _introduction, so that a later style, a reload from the save or Dispose can stop it. Dispose
 * also ends both subscriptions made in the constructor.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Quests;

/// <summary>Pays for finished quests.</summary>
public sealed class QuestRewardDistributor : IDisposable
{
    private const double QuietBeforeStyle = 0.6;

    private readonly QuestManager _quests;
    private readonly IPlayerService _players;
    private readonly MoneyManager _money;
    private readonly SaveSystemManager _saves;
    private readonly InventoryManager _inventory;
    private readonly StyleMasteryService _styles;
    private readonly Host _host;
    private readonly Screens _screens;
    private readonly QuietMoment _quiet;
    /// <summary>
    /// Null until the first style is granted, and not cleared when the routine ends.
    /// </summary>
    private Routine? _introduction;

    public QuestRewardDistributor(QuestManager quests, IPlayerService player, MoneyManager money, SaveSystemManager saves, InventoryManager things, StyleMasteryService styles,
        Host host, Screens screens, QuietMoment quiet)
    {
        (_host, _screens, _quiet) = (host, screens, quiet);
        _inventory = things;
        _styles = styles;
        _quests = quests;
        _players = player;
        _money = money;
        _saves = saves;
        quests.QuestCompleted += DistributeRewards;
        saves.OnReloadFromSave += Forget;
    }

    public void Dispose()
    {
        Forget();
        _saves.OnReloadFromSave -= Forget;
        _quests.QuestCompleted -= DistributeRewards;
    }

    /// <summary>
    /// Keeps no record of what was paid: a second call for the same quest adds its gold again.
    /// </summary>
    public void DistributeRewards(RuntimeQuest quest)
    {
        if (quest.reward is not { } reward)
        {
            return;
        }

        // Only the experience depends on a ready player; everything below is paid without one.
        if (reward.experience > 0 && _players.IsPlayerReady)
        {
            _players.GetComponent<PlayerStats>()?.GainXp(reward.experience);
        }

        if (reward.gold > 0)
        {
            _money.AddCurrency(CurrencyType.Gold, reward.gold);
        }

        if (reward.characterReward is { } character)
        {
            Unlock(character);
        }

        // Only the id is tested, because 0 points has a meaning of its own in QuestReward and must
        // reach the service.
        if (reward.fundStyleTreeId.Length > 0)
        {
            _styles.GrantQuestStylePoints(reward.fundStyleTreeId, reward.stylePointsReward);
        }

        if (reward.styleRewardId.Length > 0 && _styles.GrantStyle(reward.styleRewardId))
        {
            // Two styles in quick succession leave one wait running, the one for the later style.
            _introduction?.Stop();
            _introduction = _host.Routines.Run(null, Introduce(reward.styleRewardId));
        }

        foreach (ItemSO? thing in reward.itemRewards)
        {
            _inventory.AddItem(thing);
        }
    }

    /// <summary>A new style shows itself as soon as the story leaves the player alone.</summary>
    private IEnumerator Introduce(string styleId)
    {
        yield return _quiet.Last(QuietBeforeStyle);
        _screens.Open(Screens.Styles, styleId);
    }

    private void Forget() => _introduction?.Stop();

    /// <summary>The slot remembers it; the shared record only follows until another slot is played.</summary>
    private void Unlock(CharacterBaseStats character)
    {
        // The key is added only if no entry matches yet, so the list gets no duplicates. Without
        // save data only the shared record below changes.
        if (_saves.GetSaveData()?.Inventory.unlockedCharacters is { } unlocked && !unlocked.Exists(character.MatchesSaveKey))
        {
            unlocked.Add(character.SaveKey);
        }

        character.isLocked = false;
    }
}
