using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound;

/// <summary>Makes the recordings of an effect: as loud as its recipe says, and cut where they can't be heard any more.</summary>
internal static class EffectRecorder
{
    private const float Ceiling = 0.9f;

    public static Wave Record(Recipe recipe, int copy, DrumKit drums)
    {
        var dice = new Dice($"{recipe.Name} {copy}");
        float pitch = dice.Around(recipe.Vary / 100f);
        Wave wave = new SoundPainter(drums, dice) { Pitch = pitch }.Paint(recipe.Steps, recipe.Loop);
        float peak = wave.Peak();
        if (!(peak > 1e-6f))
        {
            return wave;
        }

        if (recipe.Loop == 0f)
        {
            wave.Trim(peak * 0.0006f);
        }

        wave.Scale(MathF.Pow(10f, (recipe.Level - Loudness.Loudest(wave.Left.AsSpan(0, wave.Length), wave.Right.AsSpan(0, wave.Length))) / 20f));
        Master.Hold(wave, Ceiling, recipe.Loop > 0f);
        return wave;
    }
}
