using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Quests.Trackers;

namespace Corvane.Game.Minigames.Exam;

/// <summary>A stopwatch whose rim is cut into the marks; in its middle stands the one that the right answer would earn now.</summary>
public sealed class ExamWatch : Graphic
{
    /// <summary>Once round; whoever takes longer gets the last mark.</summary>
    private const float Round = 60f;

    private static readonly (float From, float To, Color Color)[] s_parts =
    [
        (0f, 10f, Palette.Yellow), (10f, 20f, Palette.Sky), (20f, 30f, Palette.Better), (30f, 60f, Palette.Mute),
    ];

    private static readonly string[] s_names = Enum.GetNames<ExamGrade>();

    private readonly TextLayout _mark = new();

    public float Seconds { get; set; }

    /// <summary>So many answers on the same paper were wrong, and each has cost a mark.</summary>
    public int Misses { get; set; }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float radius = MathF.Min(area.Width, area.Height) * 0.5f;
        Vector2 middle = area.Center;
        painter.Box(new Area(middle.X - 16f, middle.Y + radius - 4f, 32f, 22f), Palette.Sticker, 5f);
        painter.Shadow(new Area(middle.X - radius, middle.Y - radius - 6f, radius * 2f, radius * 2f), radius, 26f, Color.Black.WithAlpha(0.45f));
        painter.Box(new Area(middle.X - radius, middle.Y - radius, radius * 2f, radius * 2f), Palette.Sticker, radius);
        painter.Box(new Area(middle.X - radius + 8f, middle.Y - radius + 8f, radius * 2f - 16f, radius * 2f - 16f), Palette.Ink, radius - 8f);
        foreach ((float from, float to, Color color) in s_parts)
        {
            float left = MathF.Max(from, Seconds);
            painter.Ring(middle, radius - 16f, 14f, from / Round, (to - from) / Round - 0.006f, color.WithAlpha(0.22f));
            painter.Ring(middle, radius - 16f, 14f, left / Round, (to - left) / Round - 0.006f, color);
        }

        ExamGrade mark = SchoolExamController.CalculateGrade(1, 1 + Misses, Seconds);
        _mark.Set(Interface!.Fonts, null, s_names[(int)mark], new TextSettings(TextFace.Lettering, 46f, 56f, IsPlain: true));
        _mark.Arrange(_mark.NaturalWidth, 56f);
        Color ink = mark == ExamGrade.C ? Palette.Worse : s_parts[(int)mark].Color;
        painter.Text(_mark, new Vector2(middle.X - _mark.NaturalWidth * 0.5f, middle.Y + 50f), ink, ink);
    }
}
