/*
 * Draws one stroke and carries it from Init to Despawn, but leaves the judging to others. Pointer
 * presses and releases go out through the two callbacks given to Init; whoever judges them answers
 * with Hold, PlayHit or PlayMiss. Both endings run through End, which marks the note as consumed,
 * lets it fade and then hands it back through Despawned. A note can be used again after another
 * Init, which must be followed by SetPlacement and, for a held note, SetHoldBar, as Init leaves
 * place, scale and tip as they were.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Songs;

/// <summary>A stroke on its way along a lane. Each drum has a shape as well as a colour: a disc, a ring, a square, a star.</summary>
public sealed class RhythmNote : Graphic, IPointerDown, IPointerUp
{
    private const float HitSeconds = 0.16f, MissSeconds = 0.22f;

    /// <summary>The tail of a held note, as shares of the note, and how thick the note itself is.</summary>
    private const float HoldAlpha = 0.55f, BarWidth = 0.5f, Thickness = 0.09f;
    private const int Spikes = 8;

    /// <summary>
    /// Its alpha is 0, so a missed note turns red and vanishes in the same tween.
    /// </summary>
    private static readonly Color s_missed = new(0.55f, 0.12f, 0.12f, 0f);

    private Action<RhythmNote>? _tapped, _released;
    private Vector2 _tip;
    private float _tipScale, _holdFill;

    public RhythmNote() => TakesClicks = true;

    /// <summary>Takes it back when it has faded.</summary>
    public Action<RhythmNote>? Despawned { get; set; }

    public int Lane { get; private set; }

    public float TargetTime { get; private set; }

    public float HoldDuration { get; private set; }

    public bool IsHolding { get; private set; }

    public float HoldStartTime { get; private set; }

    /// <summary>Judged: it only fades.</summary>
    public bool Consumed { get; private set; }

    public Vector2 AnchoredPos => Rectangle.Offset;

    public void Init(RhythmNoteData data, Color color, Action<RhythmNote> tapped, Action<RhythmNote> released)
    {
        // A fade left from the note's last use would end in Despawn and take the new stroke away.
        // Colour tweens hang on the note and scale tweens on its transform, so both are stopped.
        this.KillTweens();
        Transform.KillTweens();
        (Lane, TargetTime, HoldDuration) = (data.lane, data.time, MathF.Max(0f, data.holdDuration));
        (_tapped, _released) = (tapped, released);
        (Consumed, IsHolding, _holdFill, Color) = (false, false, 1f, color);
    }

    public void SetPlacement(Vector2 place, float scale)
    {
        Rectangle.Offset = place;
        Rectangle.LocalScale = new Vector3(scale, scale, 1f);
    }

    /// <summary>How far the bar of a held note reaches.</summary>
    public void SetHoldBar(Vector2 tip, float scale) => (_tip, _tipScale) = (tip, scale);

    /// <summary>
    /// 1 shows the whole bar, 0.5 half its length, 0 nothing.
    /// </summary>
    public void SetHoldFill(float fill) => _holdFill = Maths.Clamp01(fill);

    /// <summary>
    /// From here on further presses are ignored, and LetGo has something to report.
    /// </summary>
    public void Hold(float now) => (IsHolding, HoldStartTime) = (true, now);

    /// <summary>Whoever holds it stops.</summary>
    public void LetGo()
    {
        // A release counts only between Hold and the judgement; lifting the finger from a mere
        // stroke reports nothing.
        if (IsHolding && !Consumed)
        {
            _released?.Invoke(this);
        }
    }

    public void PlayHit() => End(1.5f, EaseKind.OutQuad, Color.White.WithAlpha(0f), HitSeconds);

    public void PlayMiss() => End(0.7f, EaseKind.InQuad, s_missed, MissSeconds);

    public void Despawn()
    {
        this.KillTweens();
        Transform.KillTweens();
        // An object that is already inactive is not handed back again.
        if (Object.IsActive)
        {
            Despawned?.Invoke(this);
        }
    }

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        if (!Consumed && !IsHolding)
        {
            _tapped?.Invoke(this);
        }
    }

    void IPointerUp.OnPointerUp(PointerEvent pointer) => LetGo();

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float radius = area.Width * 0.5f;
        // The bar comes first, so that the note lies on top of it; once judged, the note fades
        // without it.
        if (HoldDuration > 0f && !Consumed)
        {
            DrawBar(painter, radius);
        }

        // Both shades take the note's own alpha, so that rim and middle fade together with it.
        Color dark = Color.Lerp(Color, Color.Black, 0.72f).WithAlpha(Color.A);
        Color pale = Color.Lerp(Color, Color.White, 0.75f).WithAlpha(Color.A);
        // A dark copy a little lower looks like the note's thickness: with a radius of 100 it lies
        // 9 lower.
        var under = new Vector2(0f, -radius * Thickness);
        switch (Lane)
        {
            case 0:
                RoundThings.Disc(painter, under, radius, dark);
                RoundThings.Disc(painter, Vector2.Zero, radius, dark);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.92f, Color);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.36f, pale);
                break;
            case 1:
                RoundThings.Disc(painter, under, radius, dark);
                RoundThings.Disc(painter, Vector2.Zero, radius, dark);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.92f, Color);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.58f, dark);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.5f, pale);
                break;
            case 2:
                Square(painter, under, radius, dark);
                Square(painter, Vector2.Zero, radius, dark);
                Square(painter, Vector2.Zero, radius * 0.92f, Color);
                painter.Box(new Area(-radius * 0.52f, radius * 0.12f, radius * 1.04f, radius * 0.13f), pale, radius * 0.06f);
                painter.Box(new Area(-radius * 0.52f, -radius * 0.25f, radius * 1.04f, radius * 0.13f), pale, radius * 0.06f);
                break;
            default:
                RoundThings.Star(painter, under, radius * 1.1f, 0.66f, Spikes, dark);
                RoundThings.Star(painter, Vector2.Zero, radius * 1.1f, 0.66f, Spikes, dark);
                RoundThings.Star(painter, Vector2.Zero, radius * 0.98f, 0.66f, Spikes, Color);
                RoundThings.Disc(painter, Vector2.Zero, radius * 0.3f, pale);
                break;
        }
    }

    private static void Square(Painter painter, Vector2 middle, float half, Color color)
    {
        // Flattened like the discs: a half width of 100 gives a box 200 wide and 124 high.
        float height = half * RoundThings.Flatness;
        painter.Box(new Area(middle.X - half, middle.Y - height, half * 2f, height * 2f), color, half * 0.2f);
    }

    /// <summary>A strip up the lane, narrower where it is farther away.</summary>
    private void DrawBar(Painter painter, float radius)
    {
        float scale = Rectangle.LocalScale.X;
        // Tip and offset are in the lane's units, but drawing happens in the note's own, which are
        // scaled afterwards; hence the division, which needs a scale other than 0. From offset 100
        // to tip 300 at scale 0.5 and fill 0.5 that is 200 / 0.5 * 0.5 = 200 here, and 100 on the
        // lane.
        Vector2 tip = (_tip - Rectangle.Offset) / scale * _holdFill;
        // The far end narrows only as far as the bar reaches: with scale 1, tip scale 0.5 and fill
        // 0.5 it is 0.75 of the near width.
        float near = radius * BarWidth, far = near * Maths.Lerp(1f, _tipScale / scale, _holdFill);
        uint ink = painter.Pack(Color.WithAlpha(HoldAlpha));
        Point a = new(new Vector2(-near, 0f), ink), b = new(new Vector2(near, 0f), ink);
        Point c = new(tip + new Vector2(far, 0f), ink), d = new(tip - new Vector2(far, 0f), ink);
        painter.Triangles([a, b, c, a, c, d]);
    }

    private void End(float size, EaseKind ease, Color color, float seconds)
    {
        // The first judgement stands; a later hit or miss changes nothing and starts no second
        // fade.
        if (Consumed)
        {
            return;
        }

        Consumed = true;
        // Measured from the present scale, since a note far up the lane is smaller than one at the
        // drums.
        Transform.ScaleTo(Rectangle.LocalScale.X * size, seconds).WithEase(ease);
        this.ColorTo(color, seconds).Then(Despawn);
    }
}
