/*
 * Paints a background in the look that Kind chooses. Setting Kind also sets Color and TakesClicks,
 * so a colour of one's own must be assigned after it. Draw then switches on the kind and layers
 * its shapes from back to front, a shadow first where there is one, with DrawPaper and DrawPhone
 * doing the larger looks. Ruled, Margin, Painted, Dryness, Whole and Drips count only for the
 * kinds whose case passes them on.
 */
using System.Numerics;
using Corvane.Engine.Interface;
using Corvane.Engine;

namespace Corvane.Game.Kit.Style;

/// <summary>What texts and controls lie on.</summary>
public sealed class Surface : Graphic
{
    /// <summary>
    /// Starts as Backdrop, the enum's first value, without the setter having run: Color and
    /// TakesClicks are matched to a kind only once Kind is assigned.
    /// </summary>
    private SurfaceKind _kind;

    public SurfaceKind Kind
    {
        get => _kind;
        set
        {
            _kind = value;
            TakesClicks = value is SurfaceKind.Backdrop or SurfaceKind.Dim or SurfaceKind.Board or SurfaceKind.Sheet or SurfaceKind.Ruled or SurfaceKind.Receipt or SurfaceKind.Phone;
            // Assigning the same kind again resets the colour too. White leaves the factor Color.A
            // in Draw at 1: a panel has alpha 0.9, and 0.45 once Color fades to half. Board, the
            // papers and the bubbles don't read this Color.
            Color = value switch
            {
                SurfaceKind.Backdrop => Color.Parse("14121A").WithAlpha(0.66f),
                SurfaceKind.Stroke => Palette.Yellow,
                SurfaceKind.Tag => Palette.Sticker,
                SurfaceKind.Phone => Palette.SheetTop,
                _ => Color.White,
            };
        }
    }

    /// <summary>The distance between the lines of ruled paper.</summary>
    public float Ruled { get; set; } = 54f;

    /// <summary>Where its red margin line runs, 0 for none.</summary>
    public float Margin { get; set; } = 78f;

    /// <summary>How much of a stroke is painted, 0 to 1.</summary>
    public float Painted { get; set; } = 1f;

    /// <summary>How dry the brush is; below 0 as the kind has it.</summary>
    public float Dryness { get; set; } = -1f;

    /// <summary>The share of a stroke that lies under words and shows no hairs.</summary>
    public float Whole { get; set; }

    /// <summary>How many drops run down from a stroke.</summary>
    public int Drips { get; set; }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        switch (Kind)
        {
            case SurfaceKind.Backdrop:
                painter.Backdrop(area, Color);
                break;
            case SurfaceKind.Dim:
                painter.Box(area, Color.Parse("0B0C10").WithAlpha(0.66f * Color.A));
                break;
            case SurfaceKind.Board:
                painter.Shadow(area with { Bottom = area.Bottom - 13f }, Measures.BoardCorner, 38f, Color.Black.WithAlpha(0.5f));
                painter.Box(area, Palette.BoardTop.WithAlpha(0.95f), Palette.BoardBottom.WithAlpha(0.95f), new Vector4(Measures.BoardCorner));
                painter.Batik(area, Color.White.WithAlpha(0.024f), 66f, Measures.BoardCorner);
                break;
            case SurfaceKind.Sheet:
                DrawPaper(painter, area, 0f, 0f);
                break;
            case SurfaceKind.Ruled:
                DrawPaper(painter, area, Ruled, Margin);
                break;
            case SurfaceKind.Receipt:
                painter.Shadow(area with { Bottom = area.Bottom - 13f }, 4f, 38f, Color.Black.WithAlpha(0.5f));
                painter.Paper(area, Palette.Sticker, Color.Parse("F4EFE2"), 2f, 0f, 0f, 0.4f, 20f);
                break;
            case SurfaceKind.Stroke:
                // The object's id picks one of 17 variants, so a stroke keeps its look from frame
                // to frame while neighbours differ: id 35 gives 35 % 17 + 1 = 2. A negative
                // Dryness means this kind's own 0.75.
                painter.Brush(area, Color, Dryness < 0f ? 0.75f : Dryness, Object.Id % 17 + 1f, Painted, Drips, Whole);
                break;
            case SurfaceKind.DarkStroke:
                // Takes only the alpha of Color, is far less dry by default, and passes 0 for the
                // drops, so Drips has no effect here.
                painter.Brush(area, Palette.Ink.WithAlpha(0.88f * Color.A), Dryness < 0f ? 0.06f : Dryness, Object.Id % 17 + 1f, Painted, 0f, Whole);
                break;
            case SurfaceKind.Panel or SurfaceKind.Prompt:
                painter.Shadow(area with { Bottom = area.Bottom - 5f }, Measures.ButtonCorner, 20f, Color.Black.WithAlpha(0.35f));
                painter.Box(area, Palette.Ink.WithAlpha(0.9f * Color.A), Palette.Ink.WithAlpha(0.9f * Color.A), new Vector4(Measures.ButtonCorner));
                if (_kind == SurfaceKind.Prompt)
                {
                    // Drawn after the box, or the box would cover it.
                    painter.Frame(area.Grow(-5f), Palette.Yellow.WithAlpha(0.55f * Color.A), 1.6f, Measures.ButtonCorner - 4f);
                }

                break;
            case SurfaceKind.Tag:
                painter.Shadow(area with { Bottom = area.Bottom - 3f }, 8f, 10f, Color.Black.WithAlpha(0.35f));
                painter.Box(area, Color, 9f);
                break;
            case SurfaceKind.Phone:
                DrawPhone(painter, area);
                break;
            case SurfaceKind.BubbleLeft or SurfaceKind.BubbleRight:
                painter.Shadow(area with { Bottom = area.Bottom - 3f }, 20f, 10f, Color.Black.WithAlpha(0.18f));
                Color paper = _kind == SurfaceKind.BubbleLeft ? Palette.Sticker : Color.Parse("CDE8C9");
                // The one tight corner, 5 against 20, changes sides with the speaker.
                painter.Box(area, paper, paper, _kind == SurfaceKind.BubbleLeft ? new Vector4(5f, 20f, 20f, 20f) : new Vector4(20f, 5f, 20f, 20f));
                break;
            case SurfaceKind.Line:
                painter.Box(area, Color.White.WithAlpha(0.09f * Color.A));
                break;
        }
    }

    /// <summary>
    /// Color is the screen's colour here, not the case's. The corners shrink with each inset so
    /// that the rounded edges stay parallel: 58 for the case, 53 at 5 inwards, 44 at 14. The last
    /// two boxes are centred bars placed from the screen's top and bottom, and must come after it
    /// to be seen.
    /// </summary>
    private void DrawPhone(Painter painter, Area area)
    {
        const float corner = 58f;
        painter.Shadow(area with { Bottom = area.Bottom - 16f }, corner, 60f, Color.Black.WithAlpha(0.55f));
        painter.Box(area, Color.Parse("3A4152"), Color.Parse("1C2029"), new Vector4(corner));
        painter.Box(area.Grow(-5f), Color.Parse("0C0E13"), corner - 5f);
        Area screen = area.Grow(-14f);
        painter.Box(screen, Color, Color.Lerp(Color, Palette.SheetBottom, 0.5f), new Vector4(corner - 14f));
        painter.Box(new Area(area.Center.X - 58f, screen.Top - 40f, 116f, 30f), Color.Parse("0C0E13"), 15f);
        painter.Box(new Area(area.Center.X - 70f, screen.Bottom + 14f, 140f, 6f), Palette.Ink.WithAlpha(0.55f), 3f);
    }

    /// <summary>
    /// A plain sheet passes 0 for both ruled and margin, which leaves out the lines.
    /// </summary>
    private static void DrawPaper(Painter painter, Area area, float ruled, float margin)
    {
        painter.Shadow(area with { Bottom = area.Bottom - 13f }, Measures.SheetCorner, 38f, Color.Black.WithAlpha(0.5f));
        painter.Paper(area, Palette.SheetTop, Palette.SheetBottom, Measures.SheetCorner, ruled, margin);
    }
}
