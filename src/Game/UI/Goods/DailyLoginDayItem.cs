/*
 * Draws one day's reward as eaten, ready to take or still covered, wholly from what
 * DailyLoginPanel passes to Setup, which keeps none of it and so can run again at each refresh.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Kiosk;

namespace Corvane.Game.UI.Goods;

/// <summary>What stands in the fridge for one day: a plate where it was eaten, today's present in the light, a cover over the rest.</summary>
public sealed class DailyLoginDayItem : Component
{
    private const float AmountSize = 30f, WordSize = 22f;

    public Button? claimButton;
    public Image? rewardIconImage;
    public Graphic? light;
    public Image? tape;
    public Label? dayText;
    public Label? amountText;

    [Inject] private UserInterface _interface = null!;

    public void Setup(int dayIndex, DailyRewardData reward, RewardIconConfig icons, bool isClaimed, bool isAvailable)
    {
        claimButton?.Interactable = isAvailable;
        // Claimed is asked before available, so an eaten day shows the plate whatever the other
        // flag says.
        rewardIconImage?.PictureName = isClaimed ? "plate" : isAvailable ? icons.GetRewardIcon(reward) : "foodcover";
        light?.Object.SetActive(isAvailable);
        tape?.Color = Color.Parse(isAvailable ? "#F6C344" : "#FFF8E2");
        // The index counts from 0 and the text keys from 1, so index 2 asks for FRIDGE_DAY_3.
        dayText?.Text = Host.Texts.Get(isAvailable ? "FRIDGE_TODAY" : $"FRIDGE_DAY_{dayIndex + 1}");
        dayText?.Tone = isAvailable ? Tone.Ink : Tone.Brown;
        // A covered day still tells its amount; an eaten one has a word there instead, in smaller
        // type.
        amountText?.Text = isClaimed ? Host.Texts.Get("FRIDGE_EATEN") : Describe(reward);
        amountText?.Tone = isClaimed ? Tone.LightBrown : Tone.Ink;
        amountText?.Size = isClaimed ? WordSize : AmountSize;
    }

    /// <summary>
    /// Stats and the types without a case print the bare number, so 3 of the latter reads 3×.
    /// </summary>
    private string Describe(DailyRewardData reward) => reward.Type switch
    {
        DailyRewardType.Money => $"<sprite name=\"Money\"> {_interface.Number(reward.Amount)}",
        DailyRewardType.Gem => $"<sprite name=\"Gem\"> {_interface.Number(reward.Amount)}",
        DailyRewardType.Stats => $"<sprite name=\"star\"> {reward.Amount}",
        _ => $"{reward.Amount}×",
    };
}
