/*
 * Chooses an explanation in each late frame and rewrites the labels and the figure only when the
 * choice differs from the one shown.
 */
namespace Corvane.Engine.Interface;

/// <summary>Writes about the control in focus; without one about the last that was, or the first on the open page.</summary>
public sealed class ExplanationSheet : Component
{
    private Explanation? _shown;

    public Label? Title { get; set; }

    public Label? Text { get; set; }

    public Image? Figure { get; set; }

    [Inject] private UserInterface _interface = null!;

    /// <summary>
    /// Forgets the last choice and empties the labels until the next late frame chooses anew.
    /// </summary>
    protected internal override void OnEnable() => Show(null);

    protected internal override void OnLateFrame()
    {
        // The focused control's explanation comes first, then the shown one while it is still
        // active and enabled, then one found below the root.
        Explanation? explanation = _interface.Focused?.Object.GetAbove<Explanation>() ?? (_shown is { IsActiveAndEnabled: true } ? _shown : Object.Root.GetBelow<Explanation>());
        if (explanation != _shown)
        {
            Show(explanation);
        }
    }

    private void Show(Explanation? explanation)
    {
        _shown = explanation;
        Write(Title, explanation?.Title);
        Write(Text, explanation?.Text);
        // An explanation that names no picture leaves the figure as it was.
        if (Figure != null && explanation is { Picture.Length: > 0 })
        {
            Figure.PictureName = explanation.Picture;
        }
    }

    private static void Write(Label? label, string? key)
    {
        if (key != null)
        {
            label?.Bind(key);
        }
        else if (label != null)
        {
            label.Text = "";
        }
    }
}
