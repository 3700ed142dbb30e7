/*
 * Fills a list with one card for each boxer of the arena and starts a single match against the one
 * that is clicked. The arena has to be set before OnStart, which reads its boxers and the saved
 * number of those beaten to decide which cards are open. AddCard ties each button to its boxer,
 * and Choose closes the list before the match begins.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Mang Ujang's notes: what each boxer does just before he hits, and how long one sees it. One chooses whom to box with.</summary>
public sealed class BoxersUI : Component
{
    /// <summary>So much time fills a bar.</summary>
    private const float LongestSign = 0.9f;

    private static readonly string[] s_blows = ["jab", "hook", "upper"];

    public Rectangle? cards;
    public Template? cardTemplate;
    public Button? backButton;

    internal BoxingArenaController? arena;

    [Inject] private Talks _talks = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private readonly List<Button> _buttons = [];

    protected override void OnWake() => backButton?.Clicked.Add(() => Object.Destroy());

    protected override void OnStart()
    {
        // Open are the beaten ones and the next: with 2 beaten of 5 that makes 3. Once all are
        // beaten, the length of the list is the limit.
        int open = Math.Min(arena!.boxers.Count, _saves.GetIntValue(BoxingArenaController.BeatenKey) + 1);
        for (int i = 0; i < arena.boxers.Count; i++)
        {
            AddCard(arena.boxers[i], i < open);
        }

        // The last open card is the furthest the player has come.
        _buttons.FindLast(static button => button.Interactable)?.Focus();
    }

    private void AddCard(string boxer, bool isOpen)
    {
        Transform card = World.Copy(cardTemplate!, cards, active: true).Transform;
        card.Find("Name")!.Object.Get<Label>()!.Text = _talks.NameOf(boxer);
        card.Find("Portrait")!.Object.Get<Portrait>()!.Person = boxer;
        card.Find("Portrait")!.Object.Get<Portrait>()!.Grey = isOpen ? 0f : 1f;
        card.Find("Shut")!.Object.SetActive(!isOpen);
        TalkScript? talk = _talks.Find("ring_" + boxer);
        foreach (string blow in s_blows)
        {
            Transform line = card.Find(blow)!;
            line.Object.SetActive(isOpen);
            // The sign is the text row whose speaker is the blow. A language without a text of its
            // own gets the last one, and without a row the line stays empty.
            line.Find("Sign")!.Object.Get<Label>()!.Text = talk?.Rows.Find(row => row.Kind == TalkRowKind.Text && row.Who == blow) is { } sign ? sign.Texts[Math.Min(Host.Texts.Language, sign.Texts.Length - 1)].Text : "";
            // Two fifths of the clip: 0.9 seconds give 0.36, which fills 0.4 of the bar. A missing
            // clip leaves it empty.
            float seconds = (Host.Animation.ClipOf($"ring_{boxer}_{blow}")?.Length ?? 0f) * 0.4f;
            line.Find("Time")!.Object.Get<Image>()!.Filled = seconds / LongestSign;
        }

        Button button = card.Object.Get<Button>()!;
        button.Interactable = isOpen;
        button.Clicked.Add(() => Choose(boxer));
        _buttons.Add(button);
    }

    private void Choose(string boxer)
    {
        // Ring and opponent are fetched before the list is destroyed. If there is no such
        // template, EnterSingle starts nothing, and the list is closed all the same.
        BoxingArenaController ring = arena!;
        Template? opponent = Host.Assets.Get<Template>(BoxingArenaController.BoxersFolder + boxer);
        Object.Destroy();
        ring.EnterSingle(opponent, null);
    }
}
