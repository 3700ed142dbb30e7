/*
 * Looks up a typed code among the rewards of the RedeemCodes asset and pays it out into the
 * running game. RedeemCode checks that the code exists, that there is a save to note it in and
 * that it is unused, and only then calls Grant. The text that Grant returns is both the message
 * for the player and the sign that something was given. What was used is kept in the save's
 * inventory as the word that was typed.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Kit;
using Corvane.Game.Save;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Kiosk;

/// <summary>Pays for codes that the player found, each once in a saved game.</summary>
public sealed class RedeemCodeManager(Host host, SaveSystemManager saves, MoneyManager money, SkinManager wardrobe, UIRegistry screens, TestSwitches switches)
{
    private List<RedeemableReward> Rewards => host.Assets.Get<RedeemCodes>(RedeemCodes.AssetKey)?.redeemableRewards ?? [];

    public bool IsCodeRedeemed(string code) => Find(code) is { } reward && IsRedeemed(reward);

    /// <returns>What was paid; nothing for a code that is wrong or used.</returns>
    public RedeemableReward? RedeemCode(string code)
    {
        code = code.Trim();
        // Blank input ends here as well, because IsCalled refuses an empty word.
        if (Find(code) is not { } reward || saves.GetSaveData() is not { } record)
        {
            host.Log.Info($"Invalid code: {code}");
            return null;
        }

        if (IsRedeemed(reward))
        {
            host.Log.Info($"Code {code} has already been redeemed.");
            return null;
        }

        if (Grant(reward) is not { } news)
        {
            host.Log.Error($"[RedeemCodeManager] Code {code} has nothing to give.");
            return null;
        }

        // The word is noted only after Grant has succeeded, so a code with nothing to give is not
        // used up. OneShot merely sets a switch and is not noted, so it can be entered again.
        if (reward.rewardType != CodeReedemRewardType.OneShot)
        {
            record.Inventory.redeemedCodes.Add(code);
            saves.SaveGame();
        }

        host.Log.Info($"Successfully redeemed code {code}");
        screens.ShowMessageDialog(news, null);
        return reward;
    }

    private RedeemableReward? Find(string code) => Rewards.Find(reward => reward.IsCalled(code));

    /// <summary>
    /// Compares by reward, not by word: a code redeemed in one spelling also counts as used in the
    /// other, whatever the case of its letters.
    /// </summary>
    private bool IsRedeemed(RedeemableReward reward) => saves.GetSaveData()?.Inventory.redeemedCodes.Exists(reward.IsCalled) == true;

    /// <summary>Gives it, and says so.</summary>
    private string? Grant(RedeemableReward reward)
    {
        switch (reward.rewardType)
        {
            // A value of zero or less fails the guard and falls through to null, so RedeemCode
            // notes nothing.
            case CodeReedemRewardType.Gold or CodeReedemRewardType.Gems when reward.rewardValue > 0:
                bool isGold = reward.rewardType == CodeReedemRewardType.Gold;
                money.AddCurrency(isGold ? CurrencyType.Gold : CurrencyType.Diamond, reward.rewardValue);
                return host.Texts.Get("REDEEM_SUCCESS_CURRENCY", values: [reward.rewardValue, host.Texts.Get(isGold ? "GOLD" : "DIAMOND")]);
            case CodeReedemRewardType.Skin when reward.rewardSkin is { } costume:
                wardrobe.AddOwnedSkin(costume);
                return host.Texts.Get("REDEEM_SUCCESS_ITEM", values: [costume.GetDisplayName(host.Texts)]);
            case CodeReedemRewardType.OneShot:
                switches.OneHitKill = true;
                return host.Texts.Get("REDEEM_SUCCESS_ONESHOT");
            default:
                return null;
        }
    }
}
