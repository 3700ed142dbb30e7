/*
 * Draws the one landmark that Sight selects, between the farthest row of houses and the nearer
 * ones. DrawSight builds a Scissors, which holds the painter, the origin, the scale and three
 * tones, and hands it to the method for that landmark. Those methods give places in a picture 1080
 * high, with y counted upwards from the bottom edge; Scissors turns them into painter coordinates
 * and ends in boxes and triangles. Later pieces cover earlier ones, so the order of calls within a
 * landmark matters.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>What the town is recognised by, cut from the same paper: it stands against the sun, behind the nearer houses.</summary>
public sealed partial class Skyline
{
    /// <summary>
    /// Is mixed with the paper or light tone wherever it is used, so that red parts sink into the
    /// dusk; a share of 0.45 leaves 55% of the red.
    /// </summary>
    private static readonly Color s_red = Color.Parse("C8323C");

    /// <summary>Which part of the town one sees.</summary>
    public Sight Sight { get; set; }

    /// <summary>
    /// The landmarks are cut off at y 250 and rely on the second row of houses to hide that edge.
    /// In a picture 1080 high the lowest roof line of that row is at about 282: its ground at 151
    /// plus a least height of 150 * 0.87.
    /// </summary>
    private void DrawSight(Painter painter, Area area)
    {
        // Draw centres the sun at the same 0.7 of the width, so change both together. The scale
        // follows the height alone: at 1920 by 1080 the foot is at x 1344, and a place at -672
        // falls 672 from the left. The paper's 0.62 is also the wall tone of the second row, 0.18
        // + 0.66 * 2/3.
        var cut = new Scissors(painter, new Vector2(area.Left + area.Width * 0.7f, area.Bottom), area.Height / 1080f, Color.Lerp(Horizon, Near, 0.62f), Color.Lerp(Horizon, Near, 0.82f), Color.Lerp(Palette.Yellow, Horizon, 0.15f));
        switch (Sight)
        {
            case Sight.Harbour:
                DrawHarbour(cut);
                break;
            case Sight.School:
                DrawSchool(cut);
                break;
            case Sight.Factory:
                DrawFactory(cut);
                break;
            case Sight.Station:
                DrawStation(cut);
                break;
            case Sight.Square:
                DrawSquare(cut);
                break;
            case Sight.Offices:
                DrawOffices(cut);
                break;
            case Sight.Market:
                DrawMarket(cut);
                break;
            case Sight.Cinema:
                DrawCinema(cut);
                break;
            case Sight.Home:
                DrawHome(cut);
                break;
            // The plain town, like a value outside the enum, adds nothing to the rows of houses.
            case Sight.Town:
            default:
                break;
        }
    }

    /// <summary>The lighthouse, a crane with its load, and fishing boats.</summary>
    private static void DrawHarbour(Scissors cut)
    {
        // The tower narrows from 104 to 52. The corners of the dark band below are worked out to
        // lie on its sloping sides, so a change of slope needs new corners there.
        cut.Piece((-672f, 250f), (-568f, 250f), (-594f, 690f), (-646f, 690f));
        cut.Piece(cut.Shade, (-660f, 450f), (-580f, 450f), (-585f, 540f), (-655f, 540f));
        cut.Box(-660f, 690f, 80f, 12f, cut.Shade);
        cut.Box(-642f, 702f, 44f, 42f, cut.Light);
        cut.Piece(cut.Shade, (-654f, 744f), (-586f, 744f), (-620f, 784f));

        cut.Beam(14f, (-250f, 250f), (-190f, 650f));
        cut.Beam(14f, (-50f, 250f), (-110f, 650f));
        cut.Beam(7f, (-232f, 370f), (-88f, 500f));
        cut.Beam(7f, (-68f, 370f), (-212f, 500f));
        cut.Beam(9f, (-212f, 505f), (-88f, 505f));
        cut.Beam(20f, (-330f, 660f), (250f, 660f));
        cut.Beam(12f, (-190f, 665f), (-150f, 820f));
        cut.Beam(12f, (-110f, 665f), (-150f, 820f));
        cut.Beam(4f, (-150f, 818f), (245f, 668f));
        cut.Beam(4f, (-150f, 818f), (-325f, 668f));
        cut.Box(-60f, 606f, 52f, 46f, cut.Shade);
        cut.Box(-52f, 618f, 36f, 20f, cut.Light);
        // The load hangs at x 170: the rope leaves the jib at 660, the slings spread from 590 and
        // end at 560, which is the top of the box (505 + 55) and centred over it (115 + 55).
        cut.Beam(3f, (170f, 660f), (170f, 560f));
        cut.Beam(3f, (170f, 590f), (130f, 560f));
        cut.Beam(3f, (170f, 590f), (210f, 560f));
        cut.Box(115f, 505f, 110f, 55f, Color.Lerp(s_red, cut.Paper, 0.45f));

        // The second boat is smaller: 125 further right takes 75 off its mast, so the tops are at
        // 640 and 565, and its sail and stay shrink with it.
        foreach (float x in (ReadOnlySpan<float>)[330f, 455f])
        {
            cut.Beam(8f, (x, 250f), (x, 640f - (x - 330f) * 0.6f));
            cut.Piece(cut.Shade, (x + 8f, 400f), (x + 84f, 400f), (x + 8f, 590f - (x - 330f) * 0.6f));
            cut.Beam(3f, (x, 620f - (x - 330f) * 0.6f), (x - 70f, 380f));
        }
    }

    /// <summary>A long roof over two storeys of windows, with the flag before it.</summary>
    private static void DrawSchool(Scissors cut)
    {
        cut.Box(-420f, 250f, 760f, 290f);
        cut.Windows(-390f, 450f, 700f, 56f, 13, 1);
        cut.Box(-430f, 425f, 780f, 8f, cut.Shade);
        // The eaves start at 536, a little under the wall's top at 540, so that no sky shows
        // through the joint. The other roofs overlap their walls in the same way.
        cut.Piece(cut.Shade, (-460f, 536f), (380f, 536f), (310f, 640f), (-390f, 640f));
        cut.Box(-100f, 536f, 120f, 130f);
        cut.Piece(cut.Shade, (-125f, 660f), (45f, 660f), (-40f, 740f));
        cut.Disc(-40f, 610f, 32f, cut.Light);
        cut.Beam(4f, (-40f, 610f), (-40f, 632f), cut.Shade);
        cut.Beam(4f, (-40f, 610f), (-24f, 602f), cut.Shade);
        cut.Beam(8f, (-540f, 250f), (-540f, 830f));
        // Both strips begin at -536, the right edge of the pole (-540 plus half of 8), and share
        // the edge from 790 to 776, so neither a gap nor an overlap shows.
        cut.Piece(Color.Lerp(s_red, cut.Paper, 0.2f), (-536f, 790f), (-420f, 776f), (-420f, 812f), (-536f, 826f));
        cut.Piece(Color.Lerp(Palette.Paper, cut.Paper, 0.2f), (-536f, 754f), (-420f, 740f), (-420f, 776f), (-536f, 790f));
    }

    /// <summary>Three chimneys, of which one still smokes, over a saw-tooth roof.</summary>
    private static void DrawFactory(Scissors cut)
    {
        ReadOnlySpan<(float X, float Top)> chimneys = [(-190f, 840f), (-40f, 760f), (110f, 690f)];
        // The chimneys come before the hall, whose wall up to 480 then covers their feet. The red
        // band is 58 wide because the chimney is still about 55 to 56 wide at that height.
        foreach ((float x, float top) in chimneys)
        {
            cut.Piece((x - 40f, 250f), (x + 40f, 250f), (x + 25f, top), (x - 25f, top));
            cut.Box(x - 32f, top - 6f, 64f, 18f, cut.Shade);
            cut.Box(x - 29f, top - 90f, 58f, 14f, Color.Lerp(s_red, cut.Paper, 0.5f));
        }

        // The smoke leaves the tallest chimney and drifts right, growing and thinning: the first
        // puff is at (-170, 880) with radius 24 and alpha 0.5, the last at (62, 948) with radius
        // 56 and alpha 0.18.
        for (int i = 0; i < 5; i++)
        {
            cut.Disc(-170f + i * (34f + i * 6f), 880f + i * 17f, 24f + i * 8f, cut.Paper.WithAlpha(0.5f - i * 0.08f));
        }

        cut.Box(-420f, 250f, 780f, 230f);
        // Six teeth of 130 fill the wall's 780 exactly. With a width that is no multiple of 130
        // the last tooth would stick out.
        for (float x = -420f; x < 360f; x += 130f)
        {
            cut.Piece(cut.Shade, (x, 478f), (x + 130f, 478f), (x, 570f));
            cut.Piece(cut.Light.WithAlpha(0.7f), (x + 10f, 488f), (x + 60f, 488f), (x + 10f, 524f));
        }
    }

    /// <summary>The hall with its round window, a signal, and the tower that watered the engines.</summary>
    private static void DrawStation(Scissors cut)
    {
        cut.Box(-330f, 250f, 620f, 250f);
        cut.Piece(cut.Shade, (-370f, 496f), (330f, 496f), (250f, 570f), (-290f, 570f));
        cut.Box(-130f, 250f, 220f, 380f);
        cut.Piece(cut.Shade, (-160f, 626f), (120f, 626f), (-20f, 740f));
        cut.Disc(-20f, 566f, 44f, cut.Light);
        cut.Beam(5f, (-20f, 566f), (-20f, 598f), cut.Shade);
        cut.Beam(5f, (-20f, 566f), (6f, 554f), cut.Shade);
        // The two groups end at -150 and begin again at 110, which leaves the middle part of the
        // hall, from -130 to 90, free.
        cut.Windows(-300f, 420f, 150f, 50f, 3, 1);
        cut.Windows(110f, 420f, 150f, 50f, 3, 1);

        cut.Beam(10f, (-500f, 250f), (-500f, 800f));
        cut.Beam(18f, (-506f, 760f), (-400f, 800f), Color.Lerp(s_red, cut.Paper, 0.25f));
        cut.Beam(18f, (-506f, 670f), (-395f, 670f), Color.Lerp(s_red, cut.Paper, 0.25f));
        cut.Disc(-522f, 760f, 13f, cut.Light);

        // The legs lean inwards by 20 and run 5 into the tank, whose underside is at 615.
        cut.Beam(10f, (380f, 250f), (400f, 620f));
        cut.Beam(10f, (500f, 250f), (480f, 620f));
        cut.Beam(5f, (385f, 420f), (488f, 560f));
        cut.Beam(5f, (495f, 420f), (392f, 560f));
        cut.Box(370f, 615f, 140f, 110f);
        cut.Box(370f, 660f, 140f, 8f, cut.Shade);
        cut.Piece(cut.Shade, (358f, 722f), (522f, 722f), (440f, 776f));
    }

    /// <summary>The banyan with its roots and lanterns, and the clock tower.</summary>
    private static void DrawSquare(Scissors cut)
    {
        cut.Piece((-70f, 250f), (70f, 250f), (34f, 600f), (-34f, 600f));
        cut.Beam(26f, (-20f, 500f), (-190f, 640f));
        cut.Beam(26f, (20f, 500f), (190f, 640f));
        ReadOnlySpan<(float X, float Y, float Radius)> leaves = [(-230f, 640f, 110f), (-120f, 710f, 130f), (20f, 740f, 140f), (150f, 700f, 125f), (250f, 630f, 100f), (0f, 640f, 130f)];
        foreach ((float x, float y, float radius) in leaves)
        {
            // The discs have the trunk's own tone and overlap, so they merge with it into one
            // crown.
            cut.Disc(x, y, radius, cut.Paper);
        }

        // The roots start at 640, inside the crown. As i * 5 % 4 equals i % 4, their ends step
        // through 560, 536, 512 and 488 and begin again; the odd ones carry lanterns, at 536 and
        // 488 in turn.
        for (int i = 0; i < 9; i++)
        {
            float x = -270f + i * 66f, y = 560f - 24f * (i * 5 % 4);
            cut.Beam(4f, (x, 640f), (x, y));
            if (i % 2 == 1)
            {
                cut.Disc(x, y, 15f, cut.Light);
            }
        }

        cut.Box(-610f, 250f, 110f, 430f);
        cut.Box(-624f, 676f, 138f, 14f, cut.Shade);
        cut.Box(-602f, 690f, 94f, 96f);
        cut.Disc(-555f, 738f, 36f, cut.Light);
        cut.Beam(4f, (-555f, 738f), (-555f, 764f), cut.Shade);
        cut.Beam(4f, (-555f, 738f), (-537f, 730f), cut.Shade);
        cut.Piece(cut.Shade, (-620f, 784f), (-490f, 784f), (-555f, 870f));
    }

    /// <summary>Towers full of windows in which somebody still works.</summary>
    private static void DrawOffices(Scissors cut)
    {
        ReadOnlySpan<(float X, float Width, float Top, int Columns)> towers = [(-380f, 150f, 640f, 4), (40f, 190f, 700f, 5), (250f, 140f, 580f, 4), (-200f, 200f, 830f, 5), (-620f, 130f, 560f, 3)];
        foreach ((float x, float width, float top, int columns) in towers)
        {
            // The row count is cut to a whole number so that floors stay at least about 40 high: a
            // top of 640 gives 240 / 44, thus 5 rows in 210. A tower with its top below 444 would
            // get no windows.
            cut.Box(x, 250f, width, top - 250f);
            cut.Box(x - 5f, top - 8f, width + 10f, 12f, cut.Shade);
            cut.Windows(x + 14f, 400f, width - 28f, top - 430f, columns, (int)((top - 400f) / 44f));
        }

        // Stands on the middle of the tallest tower: -200 plus half of 200, from its top at 830.
        cut.Beam(6f, (-100f, 830f), (-100f, 940f));
        cut.Disc(-100f, 940f, 8f, Color.Lerp(s_red, cut.Light, 0.2f));
        cut.Piece(cut.Shade, (40f, 700f), (230f, 700f), (230f, 760f));
    }

    /// <summary>The market hall's two roofs with light between them, and sunshades.</summary>
    private static void DrawMarket(Scissors cut)
    {
        cut.Box(-360f, 250f, 680f, 250f);
        cut.Piece(cut.Shade, (-430f, 490f), (390f, 490f), (220f, 610f), (-260f, 610f));
        cut.Box(-220f, 606f, 400f, 62f);
        // The lit strip fills the wall between the roofs, which overlap it by 4 at either end.
        cut.Windows(-205f, 616f, 370f, 40f, 11, 1);
        cut.Piece(cut.Shade, (-280f, 664f), (240f, 664f), (90f, 770f), (-130f, 770f));
        cut.Beam(7f, (-20f, 770f), (-20f, 850f));
        cut.Piece(Color.Lerp(s_red, cut.Paper, 0.25f), (-16f, 816f), (62f, 831f), (-16f, 848f));
        foreach (float x in (ReadOnlySpan<float>)[-600f, -490f, 450f])
        {
            cut.Beam(7f, (x, 250f), (x, 510f));
            // The pale piece painted next shares this apex and takes the middle 50 of the 150
            // below, which leaves three panels: red, pale, red.
            cut.Piece(Color.Lerp(s_red, cut.Paper, 0.45f), (x - 75f, 470f), (x + 75f, 470f), (x, 530f));
            cut.Piece(Color.Lerp(Palette.Paper, cut.Paper, 0.45f), (x - 25f, 470f), (x + 25f, 470f), (x, 530f));
        }
    }

    /// <summary>A front with its tower of bulbs, and a roof over the queue.</summary>
    private static void DrawCinema(Scissors cut)
    {
        cut.Box(-360f, 250f, 620f, 330f);
        cut.Box(-372f, 572f, 644f, 16f, cut.Shade);
        cut.Box(-300f, 450f, 380f, 84f, cut.Shade);
        cut.Windows(-285f, 468f, 350f, 48f, 9, 1);
        cut.Box(110f, 250f, 120f, 590f, cut.Shade);
        cut.Piece(cut.Shade, (110f, 838f), (230f, 838f), (230f, 900f));
        // The bulbs run up both sides, 14 in from the edges of the tower, and end at 816, under
        // its top at 840.
        for (int i = 0; i < 9; i++)
        {
            cut.Disc(124f, 480f + i * 42f, 6f, cut.Light);
            cut.Disc(216f, 480f + i * 42f, 6f, cut.Light);
        }

        for (int i = 0; i < 4; i++)
        {
            cut.Box(146f, 500f + i * 84f, 48f, 58f, Color.Lerp(s_red, cut.Paper, 0.25f));
        }
    }

    /// <summary>Somebody is up at home: one lit window under the roof, palms beside it and a kite above.</summary>
    private static void DrawHome(Scissors cut)
    {
        cut.Box(-190f, 250f, 360f, 320f);
        cut.Piece(cut.Shade, (-235f, 560f), (215f, 560f), (-10f, 710f));
        // With two columns and one row the pattern in Windows makes the first dark and the second
        // lit; a third one would be lit too.
        cut.Windows(-65f, 470f, 110f, 74f, 2, 1);
        cut.Box(90f, 640f, 34f, 70f, cut.Shade);
        ReadOnlySpan<(float X, float Top)> palms = [(-370f, 700f), (330f, 640f)];
        foreach ((float x, float top) in palms)
        {
            cut.Beam(16f, (x - 30f, 250f), (x, top));
            // Seven fronds fan out from -25 to 203 degrees. SinCos gives the sine first, hence up
            // before aside. Each frond rises to a bend and droops to its tip: the middle one, at
            // 89 degrees, bends about 74 above the crown and ends about 18 above it.
            for (int i = 0; i < 7; i++)
            {
                (float up, float aside) = MathF.SinCos((-25f + i * 38f) * Maths.DegreesToRadians);
                (float bend, float high) = (x + aside * 62f, top + up * 48f + 26f);
                cut.Piece(cut.Shade, (x, top), (bend, high - 15f), (x + aside * 128f, top + up * 52f - 34f), (bend + aside * 14f, high + 12f));
            }
        }

        cut.Piece(Color.Lerp(s_red, cut.Paper, 0.1f), (90f, 850f), (130f, 800f), (170f, 850f), (130f, 900f));
        // The string runs from the kite's lowest corner to a point just inside the roof, which is
        // about 663 high at x 60.
        cut.Beam(2.5f, (130f, 800f), (60f, 650f), cut.Shade);
    }

    /// <summary>Cuts paper: places are measured from the foot of the sun, for a picture 1080 high.</summary>
    private readonly ref struct Scissors(Painter painter, Vector2 foot, float scale, Color paper, Color shade, Color light)
    {
        public Color Paper => paper;

        public Color Shade => shade;

        public Color Light => light;

        public void Box(float left, float bottom, float width, float height) => Box(left, bottom, width, height, paper);

        public void Box(float left, float bottom, float width, float height, Color color) =>
            painter.Box(new Area(foot.X + left * scale, foot.Y + bottom * scale, width * scale, height * scale), color);

        /// <summary>
        /// A box whose corner radius is half its side comes out as a circle.
        /// </summary>
        public void Disc(float x, float y, float radius, Color color) =>
            painter.Box(new Area(foot.X + (x - radius) * scale, foot.Y + (y - radius) * scale, radius * 2f * scale, radius * 2f * scale), color, radius * scale);

        /// <summary>Rows of windows; in some of them it is dark.</summary>
        public void Windows(float left, float bottom, float width, float height, int columns, int rows)
        {
            // Each window takes 0.64 by 0.6 of its cell, with margins of 0.18 at the sides and 0.2
            // above and below.
            float across = width / columns, up = height / rows;
            for (int i = 0; i < columns * rows; i++)
            {
                // Cells are counted from the lower left, row by row. i * 7 % 5 runs through 0, 2,
                // 4, 1, 3, so the first and fourth of every five are dark, and they stay so from
                // one frame to the next.
                Box(left + (i % columns + 0.18f) * across, bottom + (i / columns + 0.2f) * up, across * 0.64f, up * 0.6f, i * 7 % 5 < 2 ? shade : light);
            }
        }

        public void Beam(float width, (float X, float Y) from, (float X, float Y) to) => Beam(width, from, to, paper);

        public void Beam(float width, (float X, float Y) from, (float X, float Y) to, Color color)
        {
            // Half the width along the beam; turned by a right angle it gives the offset to either
            // side. A vertical beam 8 wide gets (0, 4) and so corners at x - 4 and x + 4.
            Vector2 way = Maths.Normalize(new Vector2(to.X - from.X, to.Y - from.Y)) * width * 0.5f;
            Piece(color, (from.X - way.Y, from.Y + way.X), (from.X + way.Y, from.Y - way.X), (to.X + way.Y, to.Y - way.X), (to.X - way.Y, to.Y + way.X));
        }

        public void Piece(params ReadOnlySpan<(float X, float Y)> corners) => Piece(paper, corners);

        public void Piece(Color color, params ReadOnlySpan<(float X, float Y)> corners)
        {
            Span<Point> points = stackalloc Point[3];
            uint packed = painter.Pack(color);
            // Fans out from the first corner: four corners give the triangles 0-1-2 and 0-2-3. The
            // corners must therefore go round the outline in order, with the whole shape visible
            // from the first; fewer than three draw nothing.
            for (int i = 2; i < corners.Length; i++)
            {
                points[0] = new Point(At(corners[0]), packed);
                points[1] = new Point(At(corners[i - 1]), packed);
                points[2] = new Point(At(corners[i]), packed);
                painter.Triangles(points);
            }
        }

        private Vector2 At((float X, float Y) place) => foot + new Vector2(place.X, place.Y) * scale;
    }
}
