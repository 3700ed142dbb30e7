/*
 * Paints a progress picture with raylib: a harbour that fills up as the share of work reported by
 * ContentMaker rises. The constructor lays out the houses once; after that each Draw moves _shown
 * towards the reported share, paints the scene from back to front onto _paper, and puts that on
 * the screen. Houses, lamps, kite and percentage follow _shown, while clouds, waves and the
 * changing lines follow _clock. Show repeats Draw until the work has ended, but Draw can also be
 * called alone for a single picture. Both need an open raylib window, and Dispose has to run
 * before that window is closed.
 */
using System.Diagnostics;
using System.Numerics;
using Raylib_cs;
using Color = Raylib_cs.Color;

namespace Corvane.Desktop.Growing;

/// <summary>
/// The harbour at sunset, where house after house grows and lamp after lamp goes on while the content is made. It is
/// painted out of plain shapes, because everything else is only being made.
/// </summary>
internal sealed class GrowingTown : IDisposable
{
    /// <summary>
    /// The scene is laid out in these units whatever the window's size; the camera in Draw scales
    /// them.
    /// </summary>
    private const int PaperWidth = 1280, PaperHeight = 720;
    private const float Quay = 498f, Sea = 530f, LampStep = 20f, SecondsALine = 6f;

    /// <summary>The cores are busy with the town; this picture takes little of them.</summary>
    private const double SecondsAPicture = 1.0 / 12.0;

    private static readonly Color s_ink = Hex(0x15181F), s_paper = Hex(0xF4F1EA), s_yellow = Hex(0xF6C344), s_crimson = Hex(0xC8323C), s_orange = Hex(0xE98A4B);
    private static readonly Color[] s_walls = [Hex(0xC8323C), Hex(0x2FA8B5), Hex(0xF0E3C6), Hex(0xE9A13B), Hex(0x5F9F6A), Hex(0xD9776B), Hex(0x7CCBD3), Hex(0xB7687E)];
    private static readonly Color[] s_roofs = [Hex(0x7E1B2B), Hex(0x8E4A32), Hex(0x2E4A5A), Hex(0x5A4A3C)];

    private readonly ContentMaker _maker;
    private readonly GrowingWords _words;
    private readonly bool _tellsTime;
    private readonly List<House> _houses = [];
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    /// <summary>
    /// Empty until the first Draw, which makes it in the size the window needs.
    /// </summary>
    private RenderTexture2D _paper;
    private Font _bold, _plain;
    /// <summary>
    /// Set only once both typefaces are loaded, so DrawWords and Dispose may rely on it for the two
    /// together.
    /// </summary>
    private bool _canWrite;
    /// <summary>
    /// The share of the work as painted, from 0 to 1. It trails the maker's percentage so that
    /// nothing jumps.
    /// </summary>
    private float _shown;

    /// <param name="tellsTime">Whether it is shown until everything is done, and says how long that will take.</param>
    public GrowingTown(ContentMaker maker, GrowingWords words, bool tellsTime = true)
    {
        (_maker, _words, _tellsTime) = (maker, words, tellsTime);
        // Without a time to tell, the picture begins at the share already reached instead of
        // growing up from an empty quay.
        _shown = tellsTime ? 0f : maker.Percent / 100f;

        // The same harbour each time; far houses first, and in each row one here, one there.
        var chance = new Random(2006);
        // A fixed seed repeats the harbour only while the draws keep their number and order: one
        // more call to chance changes every house after it.
        for (int row = 0; row < 2; row++)
        {
            var inRow = new List<House>();
            // The step reads the house just added, so it works only because the body has run
            // first. The last house may start just short of 1230 and run off the paper's edge.
            for (float x = row == 0 ? 6f : 30f; x < 1230f; x += inRow[^1].Width + (row == 0 ? 2f : chance.Next(4, 34)))
            {
                inRow.Add(new House(row, x, chance.Next(58, 104), chance.Next(row == 0 ? 3 : 2, row == 0 ? 6 : 4), s_walls[chance.Next(s_walls.Length)], s_roofs[chance.Next(s_roofs.Length)], chance.Next(3)));
            }

            int[] order = [.. Enumerable.Range(0, inRow.Count)];
            // Shuffled places rather than random starts: each place is used once, so the houses of
            // a row begin at even distances in the work.
            chance.Shuffle(order);
            for (int i = 0; i < inRow.Count; i++)
            {
                // Far houses begin between 0 and 0.6, near ones between 0.3 and 0.9. With ten in
                // the near row, place 9 begins at 0.3 + 0.6 * 9 / 10 = 0.84. As growing takes 0.1,
                // the last one is complete before the share reaches 1.
                inRow[i] = inRow[i] with { From = row * 0.3f + 0.6f * order[i] / inRow.Count };
            }

            _houses.AddRange(inRow);
        }
    }

    /// <param name="From">The share of the work at which it begins to grow.</param>
    private readonly record struct House(int Row, float X, float Width, int Floors, Color Wall, Color Roof, int Shape, float From = 0f);

    /// <summary>Shows the town until it is done; false when the player has closed the window.</summary>
    public bool Show()
    {
        while (!_maker.HasEnded)
        {
            // Taken before drawing, so the time spent on painting counts towards the twelfth of a
            // second.
            double next = _clock.Elapsed.TotalSeconds + SecondsAPicture;
            Draw();
            while (_clock.Elapsed.TotalSeconds < next)
            {
                // Short sleeps with polling in between keep the window answering while no picture
                // is due.
                Thread.Sleep(5);
                Raylib.PollInputEvents();
                if (Raylib.WindowShouldClose())
                {
                    return false;
                }
            }
        }

        return true;
    }

    public void Dispose()
    {
        // The fonts exist only after FetchLetters has succeeded; leaving early, before they were
        // made, is normal.
        if (_canWrite)
        {
            Raylib.UnloadFont(_bold);
            Raylib.UnloadFont(_plain);
        }

        Raylib.UnloadRenderTexture(_paper);
    }

    /// <summary>Shows one picture of it.</summary>
    public void Draw()
    {
        // Twice the size and made smaller: that is what smooths the edges.
        float scale = MathF.Max((float)Raylib.GetRenderWidth() / PaperWidth, (float)Raylib.GetRenderHeight() / PaperHeight);
        // The larger ratio fills the window and lets the rest hang over. A window of 1280 by 1080
        // gives max(1, 1.5) = 1.5, so the paper is 3840 by 2160.
        int width = (int)(PaperWidth * scale * 2f), height = (int)(PaperHeight * scale * 2f);
        if (_paper.Texture.Width != width || _paper.Texture.Height != height)
        {
            // On the first call there is nothing to unload: raylib passes over a render texture
            // whose id is 0.
            Raylib.UnloadRenderTexture(_paper);
            _paper = Raylib.LoadRenderTexture(width, height);
            // Shown at half its size, a bilinear read falls between neighbouring paper pixels and
            // blends them, which does the smoothing.
            Raylib.SetTextureFilter(_paper.Texture, TextureFilter.Bilinear);
        }

        FetchLetters();
        float time = (float)_clock.Elapsed.TotalSeconds;
        // Each picture closes 12 percent of the gap, so it never overshoots. From 0 towards 0.5 it
        // goes 0.06, 0.113 and so on; at twelve pictures a second about 78 percent of a gap is
        // gone after one second. The pace hangs on the number of pictures, not on time.
        _shown += (_maker.Percent / 100f - _shown) * 0.12f;
        Raylib.BeginTextureMode(_paper);
        Raylib.BeginMode2D(new Camera2D(default, default, 0f, scale * 2f));
        // Later things cover earlier ones: the quay hides the feet of houses and hills, and far
        // houses come first in _houses.
        DrawSky(time);
        _houses.ForEach(house => Draw(house, time));
        DrawQuay(time);
        DrawKite(time);
        DrawWords(time);
        Raylib.EndMode2D();
        Raylib.EndTextureMode();

        Raylib.BeginDrawing();
        // Centred, so what hangs over is cut evenly. In the window of 1280 by 1080 the picture is
        // 1920 wide and starts at -320.
        var place = new Rectangle((Raylib.GetRenderWidth() - width / 2f) / 2f, (Raylib.GetRenderHeight() - height / 2f) / 2f, width / 2f, height / 2f);
        // OpenGL keeps render textures bottom row first; the negative height turns the picture
        // upright.
        Raylib.DrawTexturePro(_paper.Texture, new Rectangle(0f, 0f, width, -height), place, Vector2.Zero, 0f, Color.White);
        // These three calls do the work of EndDrawing without its wait for a target frame rate, as
        // Show keeps its own pace. The batch has to go out before the swap, or the picture would
        // be missing from the screen.
        Rlgl.DrawRenderBatchActive();
        Raylib.SwapScreenBuffer();
        Raylib.PollInputEvents();
    }

    private static void DrawSky(float time)
    {
        Raylib.DrawRectangleGradientV(0, 0, PaperWidth, 250, Hex(0x2B3A5E), Hex(0x8A5A7A));
        Raylib.DrawRectangleGradientV(0, 250, PaperWidth, 250, Hex(0x8A5A7A), Hex(0xF0A860));
        var sun = new Vector2(930f, 300f);
        const float Radius = 168f;
        Raylib.DrawCircleV(sun, Radius, s_yellow);
        for (int row = -8; row <= 8; row++)
        {
            for (int column = -8; column <= 8; column++)
            {
                // Odd rows are shifted by half a step, as in a printed halftone; row & 1 is 1 for
                // negative odd rows too.
                var at = new Vector2(column * 20f + (row & 1) * 10f, row * 19f);
                // The dots grow downwards: about 1.8 in the top row, 4.75 in the middle and 7.7 at
                // the bottom.
                float dot = 1.5f + (at.Y + Radius) / (2f * Radius) * 6.5f;
                // Dots that would cross the rim are left out, so the sun keeps a clean edge.
                if (at.Length() + dot < Radius)
                {
                    Raylib.DrawCircleV(sun + at, dot, s_orange);
                }
            }
        }

        for (int i = 0; i < 5; i++)
        {
            // Each cloud drifts at its own speed, leaves on the right at 1400 and comes back at
            // -200.
            float x = (i * 317f + time * (3f + i)) % 1600f - 200f, y = 70f + i * 37f % 130f;
            Cloud(x, y, 120f + i * 23f);
        }

        for (int i = 0; i < 9; i++)
        {
            // The ellipses are 380 wide but stand 170 apart, so they join into one ridge. Their
            // lower parts vanish under the quay and the sea.
            Raylib.DrawEllipse(i * 170 - 40, 520, 190f, 120f + i * 53 % 70, Hex(0x6B4C6E));
        }

        static void Cloud(float x, float y, float length)
        {
            Color color = Hex(0xF4D9C0, 70);
            Raylib.DrawRectangleRounded(new Rectangle(x, y, length, 13f), 1f, 8, color);
            Raylib.DrawRectangleRounded(new Rectangle(x + length * 0.25f, y - 11f, length * 0.5f, 13f), 1f, 8, color);
        }
    }

    private void Draw(House house, float time)
    {
        // Growing takes a tenth of the work: a house with From 0.42 is half grown at 0.47.
        float grown = Math.Clamp((_shown - house.From) / 0.1f, 0f, 1f);
        if (grown <= 0f)
        {
            return;
        }

        bool isFar = house.Row == 0;
        // The walls use the first three quarters of the growth, the roof the rest. At grown 0.5,
        // Spring gets 0.667 and gives 1.067, so the walls stand 7 percent too high before they
        // settle at exactly 1.
        float floor = isFar ? 34f : 37f, ground = Quay + 2f, full = house.Floors * floor + 8f, walls = full * Spring(Math.Min(1f, grown / 0.75f));
        // Far houses are mixed with the colour of the hills, which makes them look hazy and
        // distant.
        Color wall = isFar ? Mix(house.Wall, Hex(0x6B4C6E), 0.62f) : house.Wall, roof = isFar ? Mix(house.Roof, Hex(0x4A3658), 0.6f) : house.Roof;
        float top = ground - walls;
        Raylib.DrawRectangleRec(new Rectangle(house.X, top, house.Width, walls), wall);
        Raylib.DrawRectangleRec(new Rectangle(house.X + house.Width * 0.8f, top, house.Width * 0.2f, walls), Mix(wall, s_ink, 0.22f));
        int across = house.Width > 84f ? 3 : 2;
        for (int i = 0; i < house.Floors; i++)
        {
            float y = ground - i * floor - floor + 7f;
            // Floors are walked from the ground up, so once one doesn't fit under the rising top,
            // those above it don't either.
            if (y < top + 3f)
            {
                break;
            }

            if (i == 0 && !isFar)
            {
                Shop(house, y, across);
                continue;
            }

            for (int j = 0; j < across; j++)
            {
                // Each window has a fixed number from 0 to 9, so it doesn't flicker and, once lit,
                // stays lit while the share rises. At 0.5 the limit is 5.5 and numbers 0 to 5
                // shine; at 1 it is 9, and those with number 9 stay dark.
                bool isLit = grown >= 1f && ((int)(house.X * 7f) + i * 5 + j * 3) % 10 < 2f + 7f * _shown;
                var window = new Rectangle(house.X + house.Width * (j + 0.5f) / across - 7f, y + 3f, 14f, 18f);
                Raylib.DrawRectangleRec(window, isLit ? isFar ? Mix(s_yellow, Hex(0x6B4C6E), 0.3f) : Hex(0xFFE08A) : Mix(wall, s_ink, 0.55f));
            }
        }

        // The roof comes down from above and sits.
        float fall = Math.Clamp((grown - 0.75f) / 0.25f, 0f, 1f);
        if (fall > 0f)
        {
            // The square makes it speed up like something falling: halfway through it still hangs
            // 45 of the 60 units above the walls.
            float y = top - (1f - fall * fall) * 60f;
            Roof(house, y, roof, time);
        }
    }

    private static void Shop(House house, float y, int across)
    {
        Raylib.DrawRectangleRec(new Rectangle(house.X + 8f, y + 6f, house.Width - 16f, 24f), Hex(0xFFD27A));
        Raylib.DrawRectangleRec(new Rectangle(house.X + house.Width * 0.5f - 7f, y + 4f, 14f, 28f), Mix(house.Roof, s_ink, 0.3f));
        // The awning reaches 2 units past the house on both sides. A width of 100 with three
        // windows across gives twelve stripes of 104 / 12 = 8.67.
        float stripe = (house.Width + 4f) / (across * 4f);
        for (int i = 0; i < across * 4; i++)
        {
            // The extra half unit overlaps the next stripe, so no gap shows between them.
            Raylib.DrawRectangleRec(new Rectangle(house.X - 2f + i * stripe, y - 2f, stripe + 0.5f, 10f), (i & 1) == 0 ? s_paper : house.Roof);
        }
    }

    private static void Roof(House house, float y, Color color, float time)
    {
        float left = house.X - 5f, right = house.X + house.Width + 5f, middle = house.X + house.Width * 0.5f;
        switch (house.Shape)
        {
            case 0:
                Triangle(new(left, y), new(right, y), new(middle, y - 34f), color);
                break;
            case 1:
                // Two triangles make one roof with a flat top, 16 units narrower at each end than
                // its foot.
                Triangle(new(left, y), new(right, y), new(right - 16f, y - 22f), color);
                Triangle(new(left, y), new(right - 16f, y - 22f), new(left + 16f, y - 22f), color);
                break;
            default:
                Raylib.DrawRectangleRec(new Rectangle(left + 2f, y - 7f, right - left - 4f, 8f), color);

                // A tank, and washing in the wind.
                Raylib.DrawRectangleRec(new Rectangle(left + 12f, y - 25f, 16f, 18f), s_orange);
                for (int i = 0; i < 3; i++)
                {
                    // The house's place is part of the phase, so washing on different roofs
                    // doesn't swing in step.
                    float x = left + 40f + i * 13f, swing = MathF.Sin(time * 2f + i + house.X) * 1.5f;
                    Triangle(new(x, y - 24f), new(x + 9f, y - 24f), new(x + 4f + swing, y - 9f), i == 1 ? s_crimson : s_paper);
                }

                Raylib.DrawLineEx(new(left + 34f, y - 24f), new(right - 4f, y - 24f), 1f, s_ink);
                break;
        }
    }

    private void DrawQuay(float time)
    {
        Raylib.DrawRectangleRec(new Rectangle(0f, Quay, PaperWidth, Sea - Quay), Hex(0x4B4252));
        Raylib.DrawRectangleRec(new Rectangle(0f, Quay, PaperWidth, 6f), Hex(0x8A7A80));
        for (int i = 0; i < 27; i++)
        {
            Raylib.DrawRectangleRec(new Rectangle(i * 48f + 10f, Quay + 12f, 1.5f, 20f), Hex(0x3A3342));
        }

        Raylib.DrawRectangleGradientV(0, (int)Sea, PaperWidth, PaperHeight - (int)Sea, Hex(0x35506B), Hex(0x141D2B));
        for (int i = 0; i < 15; i++)
        {
            // The sun's reflection: strips lie further apart, get narrower and fade towards the
            // viewer. The 930 below is the sun's place in DrawSky, and the two have to change
            // together.
            float y = Sea + 8f + i * i * 0.24f, half = 130f - i * 3f + MathF.Sin(time * 1.3f + i * 1.7f) * 26f;
            Raylib.DrawRectangleRounded(new Rectangle(930f - half + MathF.Sin(i * 2.4f) * 24f, y, half * 2f, 2f + i * 0.09f), 1f, 4, Hex(0xF6B55A, 120 - i * 7));
        }

        Boat(250f, time, s_crimson);
        Boat(1120f, time + 2f, Hex(0x2FA8B5));

        // One bulb after the other: that is how far it is.
        int bulbs = (int)((PaperWidth - 80f) / LampStep) + 1;
        for (int i = 0; i < bulbs; i++)
        {
            // The wire hangs between posts eight bulbs apart: 0 at a post, 13 units lower at the
            // fourth bulb.
            float x = 40f + i * LampStep, hang = MathF.Sin(i % 8 / 8f * MathF.PI) * 13f, y = Quay - 66f + hang;
            if (i % 8 == 0)
            {
                Raylib.DrawRectangleRec(new Rectangle(x - 1.5f, y, 3f, 68f), s_ink);
            }

            if (i + 1 < bulbs)
            {
                // Worked out as the next bulb will do it, so the wire meets that bulb; after the
                // seventh the remainder is 0 and it climbs back to the post.
                float next = MathF.Sin((i + 1) % 8 / 8f * MathF.PI) * 13f;
                Raylib.DrawLineEx(new(x, y), new(x + LampStep, Quay - 66f + next), 1.5f, s_ink);
            }

            // At 0.5 the limit is 30.5, so bulbs 0 to 30 shine, the last of them at 640, the
            // middle of the paper.
            bool isLit = i < _shown * bulbs;
            if (isLit)
            {
                Raylib.DrawCircleV(new(x, y + 5f), 13f, Hex(0xFFD27A, 50));
                Raylib.DrawRectangleRounded(new Rectangle(x - 5f, Sea + 6f + i * 7 % 9, 10f, 2f), 1f, 4, Hex(0xFFD27A, 90));
            }

            Raylib.DrawCircleV(new(x, y + 5f), 4.5f, isLit ? Hex(0xFFF3C4) : Hex(0x5A4A5A));
        }
    }

    private static void Boat(float x, float time, Color color)
    {
        float y = 566f + MathF.Sin(time * 1.1f) * 3f, tilt = MathF.Sin(time * 0.9f) * 2f;
        // The tilt is added at one end and taken off at the other, so the hull rocks; the cabin
        // only rises and sinks with y.
        Triangle(new(x - 54f, y - 12f + tilt), new(x + 60f, y - 16f - tilt), new(x + 34f, y + 10f), color);
        Triangle(new(x - 54f, y - 12f + tilt), new(x + 34f, y + 10f), new(x - 32f, y + 10f), color);
        Raylib.DrawRectangleRec(new Rectangle(x - 16f, y - 36f, 34f, 22f), s_paper);
        Raylib.DrawRectangleRec(new Rectangle(x - 10f, y - 31f, 9f, 9f), Hex(0x35506B));
        Raylib.DrawRectangleRec(new Rectangle(x + 4f, y - 31f, 9f, 9f), Hex(0x35506B));
        Raylib.DrawRectangleRec(new Rectangle(x - 20f, y - 41f, 42f, 5f), color);
    }

    /// <summary>The red kite, that shows the way later on, flies ahead of the light.</summary>
    private void DrawKite(float time)
    {
        // The string starts above the front of the lit lamps, by the same 40 and 1200 units as in
        // DrawQuay.
        var foot = new Vector2(40f + (PaperWidth - 80f) * _shown, Quay - 60f);
        // Near the end the clamp keeps the kite on the paper: with the foot at 1240 it hovers
        // around 1190 instead of 1300.
        Vector2 at = new(Math.Clamp(foot.X + 60f, 90f, 1190f) + MathF.Sin(time * 0.8f) * 16f, 130f + MathF.Sin(time * 1.3f) * 12f);
        Raylib.DrawLineBezier(foot, at, 1.2f, Hex(0xF4F1EA, 150));
        Triangle(at + new Vector2(0f, -40f), at + new Vector2(28f, 0f), at + new Vector2(-28f, 0f), s_crimson);
        Triangle(at + new Vector2(28f, 0f), at + new Vector2(0f, 50f), at + new Vector2(-28f, 0f), Mix(s_crimson, s_ink, 0.25f));
        Raylib.DrawLineEx(at + new Vector2(0f, -40f), at + new Vector2(0f, 50f), 2f, Hex(0x7E1B2B));
        for (int i = 1; i < 6; i++)
        {
            // Each bow lags the one before it and swings wider, so a wave seems to run down the
            // tail.
            Vector2 bow = at + new Vector2(MathF.Sin(time * 3f - i * 0.8f) * (4f + i * 2f) - i * 3f, 50f + i * 15f);
            Triangle(bow, bow + new Vector2(-8f, -5f), bow + new Vector2(-8f, 5f), s_yellow);
            Triangle(bow, bow + new Vector2(8f, 5f), bow + new Vector2(8f, -5f), s_yellow);
        }
    }

    private void DrawWords(float time)
    {
        if (!_canWrite)
        {
            return;
        }

        string percent = $"{(int)MathF.Round(_shown * 100f)}%";
        Raylib.DrawTextEx(_bold, _words.Title, new(64f, 606f), 40f, 0f, s_paper);
        Raylib.DrawTextEx(_bold, percent, new(1216f - Raylib.MeasureTextEx(_bold, percent, 40f, 0f).X, 606f), 40f, 0f, s_yellow);
        float inLine = time % SecondsALine;
        // Fades in and out over 0.35 seconds at either end of a line's six; 0.175 seconds in, the
        // shade is 127.
        int shade = (int)(255f * Math.Clamp(Math.Min(inLine, SecondsALine - inLine) / 0.35f, 0f, 1f));
        // Needs at least one line, since the index is a remainder by their count.
        Raylib.DrawTextEx(_plain, _words.Lines[(int)(time / SecondsALine) % _words.Lines.Count], new(64f, 656f), 23f, 0f, Hex(0xF4F1EA, shade));

        // The first minute of work isn't the last one's measure before a twentieth is done.
        double? rest = !_tellsTime || _shown < 0.05f ? null : time / _shown * (1f - _shown);
        string wait = _words.Rest(rest);
        Raylib.DrawTextEx(_plain, wait, new(1216f - Raylib.MeasureTextEx(_plain, wait, 23f, 0f).X, 656f), 23f, 0f, Hex(0xB9B4A8));
    }

    /// <summary>The typefaces are among the first things made.</summary>
    private void FetchLetters()
    {
        string folder = Path.Combine(_maker.Repository, "artifacts");
        // Asked again for each picture until the stamp is there; the stamp, not the font files
        // themselves, counts as the sign that they can be read.
        if (_canWrite || !File.Exists(Path.Combine(folder, "stamps", "fonts.txt")))
        {
            return;
        }

        _bold = Load("Inter-Bold.ttf");
        _plain = Load("Inter-Medium.ttf");
        _canWrite = true;

        Font Load(string name)
        {
            Font font = Raylib.LoadFontEx(Path.Combine(folder, "content", "fonts", name), 96, null, 0);
            // The smaller sizes have to exist before the filter is set, because trilinear
            // filtering blends between them. They keep letters made at 96 smooth when drawn
            // smaller.
            Raylib.GenTextureMipmaps(ref font.Texture);
            Raylib.SetTextureFilter(font.Texture, TextureFilter.Trilinear);
            return font;
        }
    }

    /// <summary>Rises a little too far and comes back.</summary>
    private static float Spring(float t) => 1f + 2.4f * MathF.Pow(t - 1f, 3f) + 1.4f * MathF.Pow(t - 1f, 2f);

    /// <summary>In either order of its corners.</summary>
    private static void Triangle(Vector2 a, Vector2 b, Vector2 c, Color color)
    {
        // The y axis points down, so a positive cross product means clockwise: (0, 0), (10, 0),
        // (0, 10) gives 100. raylib wants the corners counter-clockwise and would otherwise leave
        // the triangle out, hence the swap.
        bool isClockwise = (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X) > 0f;
        Raylib.DrawTriangle(a, isClockwise ? c : b, isClockwise ? b : c, color);
    }

    /// <summary>
    /// A share of 0 gives one, 1 gives other; it has to stay between them to fit a byte. The result
    /// is opaque whatever the alpha of the two.
    /// </summary>
    private static Color Mix(Color one, Color other, float share) => new(
        (byte)(one.R + (other.R - one.R) * share), (byte)(one.G + (other.G - one.G) * share), (byte)(one.B + (other.B - one.B) * share), (byte)255);

    /// <summary>
    /// The casts keep the lowest eight bits, so 0xF6C344 becomes F6, C3 and 44.
    /// </summary>
    private static Color Hex(int color, int alpha = 255) => new((byte)(color >> 16), (byte)(color >> 8), (byte)color, (byte)Math.Clamp(alpha, 0, 255));
}
