/*
 * Starts a tween each time the part is enabled, from a displaced, clear or smaller state to its
 * rest, with Kind choosing which. The offset to return to is read from the part itself at that
 * moment. OnDisable therefore finishes what still runs on the transform, or the next entrance
 * could take a halfway offset for the rest.
 */
using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Brings a part in when its screen opens. It can be used at once: nobody waits for it.</summary>
public sealed class Entrance : Component
{
    private const float FadeSeconds = 0.12f;
    private const float RiseSeconds = 0.18f;
    private const float SlideSeconds = 0.24f;
    private const float PopSeconds = 0.17f;
    private const float BetweenPops = 0.014f;
    private const float RiseUnits = 36f;
    private const float SlideUnits = 110f;
    private const float SlideDegrees = 3.5f;

    public EntranceKind Kind { get; set; } = EntranceKind.Rise;

    protected internal override void OnEnable()
    {
        var part = (Rectangle)Transform;
        Vector2 rest = part.Offset;
        switch (Kind)
        {
            // Without a graphic on the object no case matches, and the part is simply there.
            case EntranceKind.Fade when Object.Get<Graphic>() is { } graphic:
                // Read before the fade starts from 0, so that it ends at the graphic's own alpha,
                // not at full.
                float alpha = graphic.Color.A;
                graphic.FadeTo(alpha, FadeSeconds).From(0f).Finally(() => graphic.Color = graphic.Color.WithAlpha(alpha));
                break;
            case EntranceKind.Rise:
                part.SlideTo(rest, RiseSeconds).From(rest - new Vector2(0f, RiseUnits)).WithEase(EaseKind.OutCubic);
                break;
            case EntranceKind.Slide:
                part.SlideTo(rest, SlideSeconds).From(rest + new Vector2(SlideUnits, 0f)).WithEase(EaseKind.OutBack);
                Host.Tweens.Value(part, "turn", () => part.LocalAngles.Z, value => part.LocalRotation = Maths.Turn(0f, 0f, value), 0f, SlideSeconds)
                    .From(-SlideDegrees).WithEase(EaseKind.OutBack);
                break;
            case EntranceKind.Pop:
                // Siblings follow each other by 0.014 seconds, so the one with index 5 waits 0.07.
                part.ScaleTo(1f, PopSeconds).From(new Vector3(0.8f)).WithEase(EaseKind.OutBack).After(part.SiblingIndex * BetweenPops);
                break;
        }
    }

    protected internal override void OnDisable() => Host.Tweens.Finish(Transform);
}
