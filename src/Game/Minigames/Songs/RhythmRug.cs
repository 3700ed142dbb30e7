/*
 * Paints the whole carpet anew on each Draw, from the manager's song time and its perspective:
 * first the edges and the field, then the rolling rows, and the drums on top. Places are given as
 * a lane, whose middle is a whole number, and a progress along the carpet, which is 1 at the
 * drums; At turns them into points. Burst only leaves a mark for its lane, and the next Draw gives
 * it a starting time. Without a manager and its song nothing is painted.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Songs;

/// <summary>
/// The carpet on which the notes come: its pattern rolls with the beat, and below lie the drums. Its colour is white as a rule;
/// as it turns red, the carpet does.
/// </summary>
public sealed class RhythmRug : Graphic
{
    /// <summary>
    /// Far and Near are progress along the carpet, so it runs on past the drums at 1; Border and
    /// Fringe are shares of a lane's width.
    /// </summary>
    private const float Far = -0.35f, Near = 1.4f, Border = 0.14f, Fringe = 0.1f;
    private const float DrumRadius = 104f, DrumRim = 10f, BurstSeconds = 0.22f;
    private const int Spikes = 12;

    private static readonly Color s_night = Color.Parse("2B2450"), s_nightFar = Color.Parse("181430");
    private static readonly Color s_red = Color.Parse("A51D2C"), s_redFar = Color.Parse("560F1C");

    /// <summary>
    /// One place for each lane, so there can be at most four; -1 means that the drum has not burst
    /// yet.
    /// </summary>
    private readonly float[] _burstAt = [-1f, -1f, -1f, -1f];
    private readonly bool[] _isBurstNew = new bool[4];

    public RhythmGameManager? Manager { get; set; }

    /// <summary>A drum was struck at the right time.</summary>
    public void Burst(int lane) => _isBurstNew[lane] = true;

    protected override void Draw(Painter painter)
    {
        if (Manager is not { Config: { } song } game)
        {
            return;
        }

        // White has a green of 1 and gives no redness; a green of 0.25 gives 0.75. Four lanes
        // reach from -0.5 to 3.5, half a lane beyond the outer middles.
        float redness = 1f - Color.G, last = game.LaneCount - 0.5f;
        Color near = Color.Lerp(s_night, s_red, redness).WithAlpha(Color.A), far = Color.Lerp(s_nightFar, s_redFar, redness).WithAlpha(Color.A);
        // Each strip covers the middle of the one before, so only edges remain: 0.042 of a lane in
        // ink, then 0.098 in yellow.
        Strip(painter, -0.5f - Border, last + Border, Far, Near, Palette.Ink, Palette.Ink);
        Strip(painter, -0.5f - Border * 0.7f, last + Border * 0.7f, Far, Near, Color.Lerp(Palette.Yellow, far, 0.6f), Palette.YellowBlock);
        Strip(painter, -0.5f, last, Far, Near, far, near);
        // A row comes every half beat: at 120 beats a minute, each 0.25 seconds. Unless a game is
        // playing, the time stays 0 and the carpet lies still.
        float step = 30f / song.beatsPerMinute, now = game.IsPlaying ? game.SongTime : 0f;
        // Only rows between Far and Near are drawn. At 10 seconds, with an approach of 2 and a
        // step of 0.25, these are rows 37 to 50, whose progress goes from 1.375 to -0.25.
        int from = (int)MathF.Ceiling((now - (Near - 1f) * song.approachTime) / step), to = (int)((now + (1f - Far) * song.approachTime) / step);
        for (int row = from; row <= to; row++)
        {
            float progress = 1f - (row * step - now) / song.approachTime;
            // Rows before the start of the song have negative numbers; the remainder still finds
            // each fourth, as -4 % 4 is 0.
            DrawRow(painter, progress, row % 4 == 0, Color.Lerp(near, Color.White, 0.16f).WithAlpha(0.8f));
        }

        for (int lane = 0; lane < game.LaneCount; lane++)
        {
            DrawDrum(painter, lane);
        }
    }

    private Vector2 At(float lane, float progress)
    {
        Area area = Rectangle.Area;
        // The perspective counts from the middle of the lower edge.
        return new Vector2(area.Center.X, area.Bottom) + Manager!.PerspPoint(lane, progress).Place;
    }

    /// <summary>A part of the carpet between two places across it and two along it.</summary>
    private void Strip(Painter painter, float left, float right, float far, float near, Color farColor, Color nearColor)
    {
        // Each end has its own colour, and the triangles blend from one to the other.
        uint above = painter.Pack(farColor), below = painter.Pack(nearColor);
        Point a = new(At(left, far), above), b = new(At(right, far), above), c = new(At(right, near), below), d = new(At(left, near), below);
        painter.Triangles([a, b, c, a, c, d]);
    }

    /// <summary>Each fourth row is a golden line; the others have a diamond on every lane.</summary>
    private void DrawRow(Painter painter, float progress, bool isLine, Color pattern)
    {
        int lanes = Manager!.LaneCount;
        float scale = Manager.PerspPoint(0f, progress).Scale;
        if (isLine)
        {
            Strip(painter, -0.5f, lanes - 0.5f, progress, progress + 0.012f, Palette.YellowBlock, Palette.YellowBlock);
        }

        // Outside the loop, because stack memory is only given back when the method returns.
        Span<Point> diamonds = stackalloc Point[6];
        for (int lane = 0; lane < lanes && !isLine; lane++)
        {
            uint ink = painter.Pack(Color.Lerp(pattern, Manager.laneColors[lane], 0.35f).WithAlpha(0.55f));
            Vector2 middle = At(lane, progress);
            Vector2 wide = new(44f * scale, 0f), high = new(0f, 30f * scale);
            // Two triangles share the line from left to right: left, top, right and left, right,
            // bottom.
            diamonds[0] = diamonds[3] = new Point(middle - wide, ink);
            diamonds[1] = new Point(middle + high, ink);
            diamonds[2] = diamonds[4] = new Point(middle + wide, ink);
            diamonds[5] = new Point(middle - high, ink);
            painter.Triangles(diamonds);
        }

        // Its fringe.
        Strip(painter, -0.5f - Border - Fringe, -0.5f - Border, progress, progress + 0.008f, Palette.Sticker, Palette.Sticker);
        Strip(painter, lanes - 0.5f + Border, lanes - 0.5f + Border + Fringe, progress, progress + 0.008f, Palette.Sticker, Palette.Sticker);
    }

    private void DrawDrum(Painter painter, int lane)
    {
        Vector2 middle = At(lane, 1f);
        // The burst starts on the painter's clock, by which its age is measured below; a new
        // stroke starts a running burst over.
        if (_isBurstNew[lane])
        {
            (_isBurstNew[lane], _burstAt[lane]) = (false, painter.Time);
        }

        float age = (painter.Time - _burstAt[lane]) / BurstSeconds;
        // The keys are asked only while a game is playing.
        bool isDeaf = Manager!.IsPlaying && Manager.IsDeaf(lane), isDown = Manager.IsPlaying && Manager.keys!.IsDown(lane);
        Color own = isDeaf ? Palette.Faint : Manager.laneColors[lane];
        RoundThings.Disc(painter, middle, DrumRadius + 4f, Palette.Ink);
        RoundThings.Disc(painter, middle, DrumRadius, own);
        // The smaller disc leaves a rim in the drum's colour. It lights up under a pressed key,
        // but not on a deaf drum.
        RoundThings.Disc(painter, middle, DrumRadius - DrumRim, Color.Lerp(Palette.Ink, own, isDown && !isDeaf ? 0.55f : 0.14f));
        if (_burstAt[lane] >= 0f && age is >= 0f and < 1f)
        {
            // The star grows as it fades: halfway, at age 0.5, it is 1.55 drum radii wide from the
            // middle and half transparent.
            RoundThings.Star(painter, middle, DrumRadius * (1.2f + 0.7f * age), 0.5f, Spikes, Palette.Yellow.WithAlpha(1f - age));
            RoundThings.Star(painter, middle, DrumRadius * (0.9f + 0.6f * age), 0.5f, Spikes, Palette.Sticker.WithAlpha(1f - age));
        }
    }
}
