using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.Kit;

/// <summary>
/// Covers everything in a colour, types a text on it and uncovers again, also while the game stands still. Without a colour the
/// last picture stands until the next one is there, in one cut.
/// </summary>
public sealed class FadeUI : Component
{
    private const string Lock = "Fade";

    public Image? targetImage;
    public HeldPicture? lastPicture;
    public Label? targetText;
    public Group? canvasGroup;
    public float fadeDuration = 0.5f;
    public float fadeInDuration = 0.2f;

    /// <summary>Seconds for each letter.</summary>
    public float textSpeed = 0.05f;

    [Inject] private GameManager _game = null!;

    private Routine? _sequence;
    private Action? _onComplete;

    public bool IsFading { get; private set; }

    /// <summary>A fade that is replaced still tells that it is complete: somebody's story waits for it.</summary>
    public void Show(string? text, float time, Color color, Color textColor, Action? onComplete)
    {
        while (IsFading)
        {
            Finish();
        }

        IsFading = true;
        _onComplete = onComplete;
        _game.PushInteractionLock(Lock);

        // Dots alone would only hang in the picture, which says that time passes by itself.
        _sequence = Run(Play(text?.Any(char.IsLetterOrDigit) == true ? text : "", time, color, textColor));
    }

    protected override void OnWake()
    {
        canvasGroup ??= Get<Group>();
        Uncover();
    }

    protected override void OnDisable()
    {
        if (IsFading)
        {
            Finish();
        }

        Uncover();
    }

    private IEnumerator Play(string text, float time, Color color, Color textColor)
    {
        if (targetImage != null)
        {
            targetImage.Color = color;
        }

        bool holdsPicture = color.A <= 0f;
        lastPicture?.Object.SetActive(holdsPicture);

        if (targetText != null)
        {
            // A long one is lettered smaller, so that all of it stands in the picture.
            (targetText.Style, targetText.Text) = (TextStyle.Title, text);
            if (targetText.ContentHeight(targetText.Rectangle.Width) > targetText.Rectangle.Height)
            {
                targetText.Style = TextStyle.Banner;
            }

            targetText.Text = "";
            targetText.Color = textColor;
        }

        if (canvasGroup != null)
        {
            canvasGroup.BlocksClicks = true;
            if (holdsPicture)
            {
                canvasGroup.Alpha = 1f;
            }
            else
            {
                canvasGroup.FadeTo(1f, fadeInDuration);
            }
        }

        yield return Wait.UnscaledSeconds(fadeInDuration);
        if (text.Length > 0)
        {
            targetText?.Type(text, textSpeed * text.Length);
        }

        yield return Wait.UnscaledSeconds(time);
        Complete();
        yield return Wait.UnscaledSeconds(fadeDuration);
        if (!holdsPicture && canvasGroup != null)
        {
            canvasGroup.FadeTo(0f, fadeDuration);
            yield return Wait.UnscaledSeconds(fadeDuration);
        }

        Uncover();
        _sequence = null;
        Finish();
    }

    private void Complete()
    {
        Action? callback = _onComplete;
        _onComplete = null;
        try
        {
            callback?.Invoke();
        }
        catch (Exception failure)
        {
            // Whatever failed, the screen has to become free again.
            Log.Error($"[FadeUI] What follows a fade failed: {failure}");
        }
    }

    /// <summary>Ends the sequence, gives its lock back and calls whoever still waits.</summary>
    private void Finish()
    {
        _sequence?.Stop();
        _sequence = null;
        canvasGroup?.KillTweens();
        targetText?.KillTweens();
        IsFading = false;
        _game.PopInteractionLock(Lock);
        Complete();
    }

    private void Uncover()
    {
        if (canvasGroup != null)
        {
            canvasGroup.Alpha = 0f;
            canvasGroup.BlocksClicks = false;
        }

        lastPicture?.Object.SetActive(false);
        targetText?.Text = "";
    }
}
