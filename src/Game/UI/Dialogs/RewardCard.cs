using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Quests;

namespace Corvane.Game.UI.Dialogs;

/// <summary>Something that was won, as a card with its picture.</summary>
internal static class RewardCard
{
    /// <returns>The label with the number. It is written as large as there is room for it.</returns>
    public static Label Add(Rectangle list, Template template, QuestReward.Line line, UserInterface screens)
    {
        SceneObject card = list.Object.World.Copy(template, list, active: true);
        card.Transform.Find("Picture")!.Object.Get<Image>()!.PictureName = line.Picture;
        card.Transform.Find("Name")!.Object.Get<Label>()!.Text = line.Name;
        Label amount = card.Transform.Find("Amount")!.Object.Get<Label>()!;
        amount.Text = line.Amount > 0 ? "+" + screens.Number(line.Amount) : "";
        amount.Size *= MathF.Min(1f, amount.Rectangle.Width / MathF.Max(1f, amount.ContentWidth));
        return amount;
    }
}
