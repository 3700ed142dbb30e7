using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Testers;

/// <summary>Many small buttons on a few pages, which go round: what lies on the last one is one click away from the first.</summary>
public sealed class TestPages : Component
{
    public Rectangle? grid;
    public AssetKey<Template> buttonTemplate;
    public Button? previous;
    public Button? next;
    public Label? page;
    [AtLeast(1)] public int perPage = 40;

    private IReadOnlyList<Choice> _choices = [];
    private int _page;

    /// <summary>Something to press, and how its button looks: done, under way, or neither.</summary>
    public readonly record struct Choice(string Text, Action Press, bool IsDone = false, bool IsCurrent = false);

    public int PageCount => Math.Max(1, (_choices.Count + perPage - 1) / perPage);

    /// <summary>Shows other choices, and the page with whatever is under way.</summary>
    public void Fill(IReadOnlyList<Choice> choices)
    {
        _choices = choices;
        for (int i = 0; i < choices.Count; i++)
        {
            _page = choices[i].IsCurrent ? i / perPage : _page;
        }

        Show(_page);
    }

    public void Show(int number)
    {
        _page = (number + PageCount) % PageCount;
        if (grid == null || Host.Assets.Get(buttonTemplate) is not { } template)
        {
            return;
        }

        while (grid.ChildCount > 0)
        {
            grid.Children[0].Object.Destroy();
        }

        foreach (Choice choice in _choices.Skip(_page * perPage).Take(perPage))
        {
            SceneObject thing = World.Copy(template, grid, active: true);
            thing.GetBelow<Label>()!.Text = choice.Text;
            Paint(thing, choice.IsDone, choice.IsCurrent);
            Button button = thing.Get<Button>()!;
            button.Clicked.Add(choice.Press);
        }

        page?.Text = $"{_page + 1}/{PageCount}";
    }

    /// <summary>Green for what is done, yellow for what is so now.</summary>
    internal static void Paint(SceneObject button, bool isDone, bool isCurrent)
    {
        button.Get<Image>()!.Color = isCurrent ? Palette.Yellow : isDone ? Palette.BetterOnSheet : Palette.Off;
        button.GetBelow<Label>()!.Tone = isCurrent ? Tone.Ink : Tone.Paper;
    }

    protected override void OnWake()
    {
        previous?.Clicked.Add(() => Show(_page - 1));
        next?.Clicked.Add(() => Show(_page + 1));
    }
}
