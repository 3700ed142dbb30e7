using System.Globalization;

namespace Corvane.Engine.Interface;

/// <summary>Writes the value of the slider above it: whole numbers, or percent where the slider ends at 1.</summary>
public sealed class SliderNumber : Component
{
    private float _written = float.NaN;

    protected internal override void OnLateFrame()
    {
        if (Object.GetAbove<Slider>() is { } slider && Object.Get<Label>() is { } label && slider.Value != _written)
        {
            _written = slider.Value;
            label.Text = slider.Most <= 1f
                ? string.Create(CultureInfo.InvariantCulture, $"{MathF.Round(_written * 100f)}%")
                : _written.ToString(slider.IsWhole ? "0" : "0.#", CultureInfo.InvariantCulture);
        }
    }
}
