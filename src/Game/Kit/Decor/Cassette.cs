/*
 * Paints a cassette from back to front: shadow, rim, body, label, window, two reels and the strip
 * at the foot. Draw measures them in units of 1/222 of the height, so the details scale with the
 * height alone. Played shares the tape between the reels, and DrawReel paints one reel at a time.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A cassette; its reels show how much of it has been played.</summary>
public sealed class Cassette : Graphic
{
    private const float TurnsPerSecond = 0.5f;
    private const int Teeth = 6;

    public Cassette() => Color = Palette.Teal;

    /// <summary>0 at its beginning, 1 at its end.</summary>
    public float Played { get; set; }

    public bool IsRunning { get; set; }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float unit = area.Height / 222f;
        painter.Shadow(area with { Bottom = area.Bottom - 8f * unit }, 16f * unit, 24f * unit, Color.Black.WithAlpha(0.45f));
        painter.Box(area, Palette.Sticker, 16f * unit);
        Area body = area.Grow(-6f * unit);
        painter.Box(body, Color, Color.Lerp(Color, Color.Black, 0.35f), new Vector4(11f * unit));
        var label = new Area(body.Left + 18f * unit, body.Bottom + 46f * unit, body.Width - 36f * unit, body.Height - 62f * unit);
        painter.Box(label, Palette.SheetTop, 7f * unit);
        painter.Box(new Area(label.Left, label.Top - 16f * unit, label.Width, 8f * unit), Palette.Crimson);
        var window = new Area(area.Center.X - 98f * unit, label.Bottom + 10f * unit, 196f * unit, 60f * unit);
        painter.Box(window, Palette.Ink, window.Height * 0.5f);
        // One reel empties as the other fills: at Played 0.25 the tape radii are 24.75 units on
        // the left and 18.25 on the right.
        DrawReel(painter, new Vector2(window.Left + window.Height * 0.5f, window.Center.Y), unit, 1f - Played);
        DrawReel(painter, new Vector2(window.Right - window.Height * 0.5f, window.Center.Y), unit, Played);
        painter.Box(new Area(area.Center.X - 90f * unit, body.Bottom, 180f * unit, 30f * unit), Color.Lerp(Color, Color.Black, 0.5f), 8f * unit);
    }

    private void DrawReel(Painter painter, Vector2 middle, float unit, float full)
    {
        // The clamp keeps the radius between 15 and 28 units, so tape shows round the hub of 14
        // and stays inside the window, whose half height is 30.
        float tape = (15f + 13f * Maths.Clamp01(full)) * unit, hub = 14f * unit;
        painter.Box(new Area(middle.X - tape, middle.Y - tape, tape * 2f, tape * 2f), Color.Parse("5A3A2C"), tape);
        painter.Box(new Area(middle.X - hub, middle.Y - hub, hub * 2f, hub * 2f), Palette.Sticker, hub);
        Matrix3x2 before = painter.Place;
        painter.Turn(IsRunning ? -painter.Time * TurnsPerSecond * 360f : 0f, middle);
        // A bar crosses the whole hub and makes two teeth, so three bars, 60 degrees apart, give
        // six. The turns add up, which is why the earlier transform is put back afterwards.
        for (int i = 0; i < Teeth / 2; i++)
        {
            painter.Box(new Area(middle.X - 2f * unit, middle.Y - hub * 0.8f, 4f * unit, hub * 1.6f), Palette.Ink);
            painter.Turn(360f / Teeth, middle);
        }

        painter.Place = before;
    }
}
