/*
 * Shows a sum of change as a row of notes and coins in a dish. Show breaks the sum down into
 * entries of _notes, and Draw lays these out from left to right. The two also share _changedAt, by
 * which Draw lets the newest piece fly to its place.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Kit.Decor;

namespace Corvane.Game.Minigames.Till;

/// <summary>The dish on the counter, with the change that lies in it.</summary>
public sealed class MoneyDish : Graphic
{
    private const int Most = 12;
    private const float FlySeconds = 0.16f, FlyHeight = 120f;

    private readonly Banknote.Print _print = new();
    /// <summary>
    /// Positions in CashierShift.Notes, not values, in the order in which they were laid.
    /// </summary>
    private readonly List<int> _notes = [];
    private int _amount;
    private float _changedAt;

    /// <summary>Lays so much into it, in the notes of the till.</summary>
    public void Show(int amount)
    {
        if (amount == _amount)
        {
            return;
        }

        int added = amount - _amount;
        // A smaller sum is laid anew from nothing; a larger one only adds the difference to what
        // lies there.
        if (added < 0)
        {
            _notes.Clear();
            added = amount;
        }

        // Largest first: 11,500 more adds the positions 3, 2 and 1, for 10,000, 1,000 and 500.
        for (int i = CashierShift.Notes.Count - 1; i >= 0; i--)
        {
            for (; added >= CashierShift.Notes[i]; added -= CashierShift.Notes[i])
            {
                _notes.Add(i);
            }
        }

        _amount = amount;
        // Below zero tells the next Draw to start the flight at its own time.
        _changedAt = -1f;
    }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float round = area.Height * 0.5f;
        _changedAt = _changedAt < 0f ? painter.Time : _changedAt;
        painter.Shadow(area with { Bottom = area.Bottom - 8f }, round, 22f, Color.Black.WithAlpha(0.4f));
        painter.Box(area, Color.Parse("D9DCE2"), Color.Parse("A9AFBA"), new Vector4(round));
        painter.Box(area.Grow(-9f), Color.Parse("8D94A1"), Color.Parse("B4BAC5"), new Vector4(round - 9f));
        int first = Math.Max(0, _notes.Count - Most);
        // With one piece or none the divisor would be 0 or -1, so it is held at 1.
        float step = MathF.Min(78f, (area.Width - 150f) / MathF.Max(1f, _notes.Count - first - 1));
        for (int i = first; i < _notes.Count; i++)
        {
            bool isLast = i == _notes.Count - 1;
            float flown = isLast ? Maths.Clamp01((painter.Time - _changedAt) / FlySeconds) : 1f;
            var place = new Vector2(area.Left + 74f + (i - first) * step, area.Center.Y - (1f - flown) * FlyHeight);
            // The tilt, from -6 to 6, hangs on the place in the whole list, so a piece keeps it
            // when older ones drop out of view.
            _print.Draw(painter, Interface!, _notes[i], place, 0.52f, (i * 37 % 5 - 2) * 3f);
        }
    }
}
