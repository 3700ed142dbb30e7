/*
 * Starts tweens on widgets and transforms through the Tweens of their host. Most calls hand over a
 * getter, a setter and a property name: the getter is read when the tween begins, after any delay,
 * and the setter is called on each run. A tween that begins ends an older one that has begun with
 * the same target and name, so a name must stay the same for one value. Punch and Shake start a
 * SwayTween instead, which has no name and adds up with others.
 */
using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Engine;

/// <summary>The usual movements, in one call each.</summary>
public static class Movements
{
    public static ValueTween<float> FadeTo(this Group group, float alpha, float seconds) =>
        group.Host.Tweens.Value(group, "alpha", () => group.Alpha, value => group.Alpha = value, alpha, seconds);

    /// <summary>
    /// Color is read anew at each write, so that only alpha comes from this tween. ColorTo goes by
    /// another name, so neither ends the other.
    /// </summary>
    public static ValueTween<float> FadeTo(this Graphic graphic, float alpha, float seconds) =>
        graphic.Host.Tweens.Value(graphic, "alpha", () => graphic.Color.A, value => graphic.Color = graphic.Color.WithAlpha(value), alpha, seconds);

    public static ValueTween<Color> ColorTo(this Graphic graphic, Color color, float seconds) =>
        graphic.Host.Tweens.Value(graphic, "color", () => graphic.Color, value => graphic.Color = value, color, seconds, Color.Lerp);

    public static ValueTween<float> FillTo(this Image image, float filled, float seconds) =>
        image.Host.Tweens.Value(image, "filled", () => image.Filled, value => image.Filled = value, filled, seconds);

    /// <summary>Slides a widget to another distance from its anchors.</summary>
    public static ValueTween<Vector2> SlideTo(this Rectangle rectangle, Vector2 offset, float seconds) =>
        Tweens(rectangle).Value(rectangle, "offset", () => rectangle.Offset, value => rectangle.Offset = value, offset, seconds, Mix);

    public static ValueTween<Vector3> ScaleTo(this Transform transform, float scale, float seconds) => ScaleTo(transform, new Vector3(scale), seconds);

    public static ValueTween<Vector3> ScaleTo(this Transform transform, Vector3 scale, float seconds) =>
        Tweens(transform).Value(transform, "scale", () => transform.LocalScale, value => transform.LocalScale = value, scale, seconds, Mix);

    public static ValueTween<Vector3> MoveTo(this Transform transform, Vector3 position, float seconds) =>
        Tweens(transform).Value(transform, "position", () => transform.Position, value => transform.Position = value, position, seconds, Mix);

    /// <summary>
    /// Slerp takes the shorter way round: a turn by 270 degrees goes 90 degrees the other way.
    /// </summary>
    public static ValueTween<Quaternion> TurnTo(this Transform transform, Quaternion rotation, float seconds) =>
        Tweens(transform).Value(transform, "rotation", () => transform.Rotation, value => transform.Rotation = value, rotation, seconds, Quaternion.Slerp);

    /// <summary>Writes a text letter by letter; it stands as if it were all there.</summary>
    public static ValueTween<float> Type(this Label label, string text, float seconds)
    {
        // The text has to be set before LetterCount is read below as the end value.
        label.Text = text;
        label.VisibleLetters = 0;
        // The cast undoes the plain Tween that WithEase and Then return; both hand back the same
        // object. Letters are cut to whole ones: 10 letters in 2 seconds show 2 after 0.5 seconds.
        // Then runs on completion only, so a killed tween leaves the text partly visible.
        return (ValueTween<float>)label.Host.Tweens.Value(label, "letters", () => label.VisibleLetters, value => label.VisibleLetters = (int)value, label.LetterCount, seconds)
            .WithEase(EaseKind.Linear)
            .Then(() => label.VisibleLetters = int.MaxValue);
    }

    /// <summary>Swings out and back around its place; it always comes to rest there.</summary>
    public static SwayTween Punch(this Transform transform, Vector3 strength, float seconds, float vibrato = 10f, float elasticity = 1f, SwayKind kind = SwayKind.Move) =>
        Tweens(transform).Start(new SwayTween(transform, kind, strength, seconds, vibrato, elasticity, false));

    /// <summary>
    /// Z stays 0, so the depth keeps its scale.
    /// </summary>
    public static SwayTween PunchScale(this Transform transform, float strength, float seconds, float vibrato = 10f, float elasticity = 1f) =>
        Punch(transform, new Vector3(strength, strength, 0f), seconds, vibrato, elasticity, SwayKind.Grow);

    /// <summary>Trembles around its place, less and less; widgets only on the screen's plane.</summary>
    public static SwayTween Shake(this Transform transform, float strength, float seconds, float vibrato = 20f, SwayKind kind = SwayKind.Move) =>
        Tweens(transform).Start(new SwayTween(transform, kind, new Vector3(strength, strength, transform is Rectangle ? 0f : strength), seconds, vibrato, 1f, true));

    /// <summary>
    /// Ends only tweens whose target is this very component: a label stops typing, but a ScaleTo on
    /// its transform goes on. Values stay where they are, and Finally is called but Then is not.
    /// </summary>
    public static void KillTweens(this Component component) => component.Host.Tweens.Kill(component);

    /// <summary>
    /// Reaches further than the one for a component: tweens of components on this transform end
    /// too.
    /// </summary>
    public static void KillTweens(this Transform transform) => Tweens(transform).Kill(transform);

    private static Tweens Tweens(Transform transform) => transform.Object.World.Host.Tweens;

    /// <summary>
    /// Not limited to 0 to 1, so that curves can overshoot: from 0 to 10, a share of 1.1 gives 11.
    /// </summary>
    private static Vector2 Mix(Vector2 a, Vector2 b, float t) => a + (b - a) * t;

    private static Vector3 Mix(Vector3 a, Vector3 b, float t) => a + (b - a) * t;
}
