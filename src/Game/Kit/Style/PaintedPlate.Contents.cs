/*
 * Paints what lies on a slot or in a text field, after the other half of the class has painted the
 * board. DrawSlot calls DrawThing, which ends with DrawCount, and DrawField calls DrawWriting. The
 * picture and the count are kept between draws and renewed when the plate's values change, while
 * the writing is laid out at each draw.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

internal sealed partial class PaintedPlate
{
    private static readonly Vector4 s_whole = new(0f, 0f, 1f, 1f);
    private static readonly Color s_faded = Color.Parse("7A735F");
    private static readonly Color s_off = Color.Parse("575243");

    private readonly TextLayout _written = new();
    private readonly TextLayout _count = new();
    private string _pictureName = "";
    private Picture? _picture;
    /// <summary>
    /// No count that gets as far as the comparison is below 2, so -1 makes the first one lay out
    /// its text.
    /// </summary>
    private int _countWritten = -1;

    /// <summary>
    /// A locked plate shows the lock in its first place unless it is a Row or a Slot, and in its
    /// second place if it has a LockReason. A locked Row with a reason therefore has just the
    /// second lock.
    /// </summary>
    public override string SignOf(bool isSecond)
    {
        ControlState state = State;
        return state == ControlState.Locked && (isSecond ? Plate.LockReason.Length > 0 : Look is not (Look.Row or Look.Slot)) ? "lock"
            : state == ControlState.Chosen && Look == Look.Main && !isSecond ? "check"
            : "";
    }

    private void DrawThing(Painter painter, Area area, ControlState state)
    {
        // The name is stored before the lookup, so a lookup that gives null is not repeated until
        // the name changes.
        if (_pictureName != Plate.Picture)
        {
            _pictureName = Plate.Picture;
            _picture = Interface?.Picture(_pictureName);
        }

        // Without a picture the lock, the badge and the count are left out too.
        if (_picture == null)
        {
            return;
        }

        bool isGrey = state is ControlState.Disabled or ControlState.Locked;
        float size = MathF.Min(area.Width, area.Height) * 0.80f;
        // The rise makes the picture smaller and lifts it. In a slot of 120 with a rise of 10 it
        // is 96 - 10 = 86 wide, and its middle lies 10 above the slot's.
        size -= Plate.PictureRise;
        var place = new Area(area.Center.X - size * 0.5f, area.Center.Y - size * 0.5f + Plate.PictureRise, size, size);
        painter.Picture(_picture, place with { Bottom = place.Bottom - 5f }, Color.Black.WithAlpha(isGrey ? 0.12f : 0.3f), s_whole);
        painter.Picture(_picture, place, isGrey ? Color.White.WithAlpha(0.35f) : Color.White, s_whole, 0f, isGrey ? 1f : 0f);
        if (state == ControlState.Locked)
        {
            painter.Box(new Area(area.Center.X - 24f, area.Center.Y - 24f, 48f, 48f), Palette.Ink, Palette.Ink, new Vector4(24f), Palette.Off, 2.5f);
            painter.Icon(Interface!.Icon("lock"), area.Center, 22f, Palette.Paper);
        }

        if (Icon.Length > 0)
        {
            var badge = new Vector2(area.Left + 22f, area.Top - 22f);
            painter.Box(new Area(badge.X - 17f, badge.Y - 17f, 34f, 34f), Palette.Ink, 17f);
            painter.Icon(Interface!.Icon(Icon), badge, 22f, Palette.Better);
        }

        DrawCount(painter, area);
    }

    private void DrawCount(Painter painter, Area area)
    {
        if (Plate.Count < 2)
        {
            return;
        }

        if (_countWritten != Plate.Count)
        {
            _countWritten = Plate.Count;
            _count.Set(Interface!.Fonts, null, string.Create(CultureInfo.InvariantCulture, $"×{_countWritten}"), new TextSettings(TextFace.Bold, 21f, 30f, IsPlain: true));
            _count.Arrange(_count.NaturalWidth, 30f);
        }

        // The 16 units are 8 on each side of the number, which is why the text starts at Left + 8.
        float width = _count.NaturalWidth + 16f;
        var tag = new Area(area.Right - width - 7f, area.Bottom + 7f, width, 30f);
        painter.Box(tag, Palette.Ink.WithAlpha(0.93f), 7f);
        painter.Text(_count, new Vector2(tag.Left + 8f, tag.Top), Palette.Paper, Palette.Paper);
    }

    private void DrawWriting(Painter painter, Area area, TextInput? input, bool isWriting, bool isGrey)
    {
        string text = input?.Text ?? "";
        bool isEmpty = text.Length == 0;
        _written.Set(Interface!.Fonts, null, isEmpty ? input?.Placeholder ?? "" : text,
            new TextSettings(isEmpty ? TextFace.Medium : TextFace.Bold, 27f, 38f, IsPlain: true));
        _written.Arrange(_written.NaturalWidth, 38f);
        // With no text the layout holds the placeholder, so the cursor stands at its start instead
        // of being measured in it.
        float cursor = isEmpty ? 0f : _written.CursorAt(input!.Cursor);

        string sign = State == ControlState.Locked ? "lock" : Control is { IsNew: true } || State == ControlState.New ? "check" : "";
        float signRoom = sign.Length > 0 ? 22f : 0f;
        if (sign.Length > 0)
        {
            painter.Icon(Interface.Icon(sign), new Vector2(area.Right - 26f, area.Center.Y), 22f, isGrey ? s_off : Palette.BetterOnSheet);
        }

        // A long line slides so that its cursor is seen.
        float room = area.Width - 34f - signRoom;
        float slide = MathF.Max(0f, cursor - room);
        var at = new Vector2(area.Left + 16f - slide, area.Center.Y + 19f);
        int before = painter.EnterClip(Rectangle.ScreenArea.Inside(new Edges(8f, 2f, 8f + signRoom, 2f)), 0f);
        Color color = isGrey ? s_off : isEmpty ? s_faded : Palette.Ink;
        painter.Text(_written, at, color, color);
        painter.LeaveClip(before);
        // The cursor shows for 0.55 of each second, but steadily when the plate is given a state
        // to show. It is painted after the clip is left, so the clip does not cut it.
        if (isWriting && (Shown != null || Plate.Time.UnscaledNow % 1.0 < 0.55))
        {
            painter.Box(new Area(at.X + cursor + 2f, area.Center.Y - 16f, 2.5f, 32f), Palette.Crimson);
        }
    }
}
