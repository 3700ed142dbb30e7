using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI;

/// <summary>The screen between two places, with a bar that never jumps.</summary>
public sealed class LoadingUI : Component
{
    private const float BarSeconds = 2f;

    public Image? loadingImage;
    public Label? percentageText;

    private int _lastPercent = -1;

    public void Show() => Object.SetActive(true);

    public void Hide() => Object.SetActive(false);

    /// <summary>Lets the bar run to a value; 0.9 is full, because the last tenth belongs to the arrival.</summary>
    public void SetLoadingBar(float value)
    {
        if (loadingImage != null)
        {
            Host.Tweens.Value(loadingImage, "fill", () => loadingImage.Filled, ShowFill, Maths.Clamp01(value / 0.9f), BarSeconds);
        }
    }

    protected override void OnEnable()
    {
        _lastPercent = -1;
        ShowFill(0f);
    }

    private void ShowFill(float fill)
    {
        if (loadingImage != null)
        {
            loadingImage.Filled = fill;
        }

        int percent = (int)(fill * 100f);
        if (percentageText != null && percent != _lastPercent)
        {
            _lastPercent = percent;
            percentageText.Text = $"{percent}%";
        }
    }
}
