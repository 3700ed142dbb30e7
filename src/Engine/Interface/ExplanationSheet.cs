namespace Corvane.Engine.Interface;

/// <summary>Writes about the control in focus.</summary>
public sealed class ExplanationSheet : Component
{
    private Explanation? _shown;

    public Label? Title { get; set; }

    public Label? Text { get; set; }

    [Inject] private UserInterface? _interface = null;

    protected internal override void OnEnable() => _shown = null;

    protected internal override void OnLateFrame()
    {
        if (_interface?.Focused?.Object.GetAbove<Explanation>() is { } explanation && explanation != _shown)
        {
            _shown = explanation;
            Title?.Bind(explanation.Title);
            Text?.Bind(explanation.Text);
        }
    }
}
