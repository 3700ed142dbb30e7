using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// The picture of one person: for each pixel the place on the body it shows, and from that place its colour.
/// So borders of cloth are as sharp as pixels, however few triangles carry them.
/// </summary>
internal sealed class PersonPicture(Tailor tailor, Atlas atlas, Piece[][] pieces)
{
    private const int Size = FaceCells.PictureSize;

    /// <summary>Drawn lines where one thing ends on another, in millimetres.</summary>
    private const float LineWidth = 2.6f;

    /// <summary>By so much an upper thing grows over a lower one, and its thin side walls take its colour.</summary>
    private const float Lead = 1.4f;

    private const int Tile = 8, TilesAcross = Size / Tile;

    /// <summary>Where the four pixels around one differ by less than this, it is their mean.</summary>
    private const int Alike = 3;

    private const int ThroatSteps = 9;

    /// <summary>Below this height above the chin nothing hangs over the face.</summary>
    private const float CheekTop = 100f;

    private const int SwatchColumn = 1000, SwatchSize = 24;

    /// <summary>What may be seen where locks hang beside the face: not the skin behind them.</summary>
    private readonly Piece[] _locks = [.. pieces[(int)Layer.Head].Where(piece => piece.Stuff != Stuff.Skin)];

    private readonly List<Color> _swatches = [];
    private readonly Vector3[] _places = new Vector3[Size * Size];
    private readonly byte[] _layers = new byte[Size * Size];
    private readonly byte[] _charts = new byte[Size * Size];

    /// <summary>
    /// How finely the place is known: twice the version of the body it is from, and one more beside a triangle. On cheeks a coarser
    /// version may show hair where the finer has skin, so nothing of it stays in narrow gaps.
    /// </summary>
    private readonly byte[] _ranks = new byte[Size * Size];
    private readonly bool[] _isFace = new bool[Size * Size];

    /// <summary>Beside a scarf or a fringe: face too, but under its edge's line.</summary>
    private readonly bool[] _isFaceAtEdge = new bool[Size * Size];

    /// <summary>Remembers which place of the surface each pixel of a triangle shows.</summary>
    public void Cover(ReadOnlySpan<Vector2> flat, Vector3 a, Vector3 b, Vector3 c, Layer layer, Chart chart, int detail)
    {
        PictureArea area = atlas.AreaOf(chart);
        Vector2 fa = flat[0], fb = flat[1], fc = flat[2];
        float turn = (fb.X - fa.X) * (fc.Y - fa.Y) - (fb.Y - fa.Y) * (fc.X - fa.X);
        if (MathF.Abs(turn) < 1e-6f)
        {
            return;
        }

        int x0 = Math.Max(area.X, (int)MathF.Floor(MathF.Min(fa.X, MathF.Min(fb.X, fc.X)) - 1.2f));
        int x1 = Math.Min(area.X + area.Width - 1, (int)MathF.Ceiling(MathF.Max(fa.X, MathF.Max(fb.X, fc.X)) + 1.2f));
        int y0 = Math.Max(area.Y, (int)MathF.Floor(MathF.Min(fa.Y, MathF.Min(fb.Y, fc.Y)) - 1.2f));
        int y1 = Math.Min(area.Y + area.Height - 1, (int)MathF.Ceiling(MathF.Max(fa.Y, MathF.Max(fb.Y, fc.Y)) + 1.2f));
        float slackB = (MathF.Abs(fc.X - fa.X) + MathF.Abs(fc.Y - fa.Y)) * 0.9f / MathF.Abs(turn);
        float slackC = (MathF.Abs(fb.X - fa.X) + MathF.Abs(fb.Y - fa.Y)) * 0.9f / MathF.Abs(turn);
        float slackA = (MathF.Abs(fc.X - fb.X) + MathF.Abs(fc.Y - fb.Y)) * 0.9f / MathF.Abs(turn);
        bool isCheek = chart == Chart.Face && Head.ToHead(a).Y < CheekTop;
        for (int y = y0; y <= y1; y++)
        {
            for (int x = x0; x <= x1; x++)
            {
                float px = x + 0.5f - fa.X, py = y + 0.5f - fa.Y;
                float wb = (px * (fc.Y - fa.Y) - py * (fc.X - fa.X)) / turn;
                float wc = (py * (fb.X - fa.X) - px * (fb.Y - fa.Y)) / turn;
                float wa = 1f - wb - wc;
                bool inside = wa >= 0f && wb >= 0f && wc >= 0f;
                int at = y * Size + x;
                byte rank = (byte)(detail * 2 + (inside ? 0 : 1));
                if (!inside && (wa < -slackA || wb < -slackB || wc < -slackC || (_layers[at] != 0 && (_ranks[at] <= rank || !isCheek))))
                {
                    continue;
                }

                _places[at] = a * wa + b * wb + c * wc;
                _layers[at] = (byte)(layer + 1);
                _charts[at] = (byte)chart;
                _ranks[at] = rank;
            }
        }
    }

    /// <summary>A few pixels of one colour, for wires.</summary>
    public Vector2 Swatch(Color color)
    {
        int number = _swatches.IndexOf(color);
        if (number < 0)
        {
            number = _swatches.Count;
            _swatches.Add(color);
        }

        return new Vector2(SwatchColumn + SwatchSize / 2f, (number + 0.5f) * SwatchSize);
    }

    public byte[] Paint()
    {
        byte[] pixels = new byte[Size * Size * 4];
        for (int i = 0; i < _swatches.Count; i++)
        {
            for (int k = 0; k < SwatchSize * SwatchSize; k++)
            {
                Write(pixels, (i * SwatchSize + k / SwatchSize) * Size + SwatchColumn + k % SwatchSize, (_swatches[i], PersonModel.Cloth));
            }
        }

        // First the black squares of a chess board; most of the white ones then follow from those around them.
        var near = new Piece[]?[TilesAcross * TilesAcross];
        for (int white = 0; white < 2; white++)
        {
            for (int tile = 0; tile < near.Length; tile++)
            {
                (int x, int y) = (tile % TilesAcross * Tile, tile / TilesAcross * Tile);
                near[tile] = white == 0 ? NearPieces(x, y) : near[tile];
                PaintTile(pixels, x, y, near[tile], white);
            }
        }

        ClearCheeks(pixels);
        PaintCells(pixels);
        Spread(pixels);
        return pixels;
    }

    /// <summary>On cheeks skin covers the edge of hair that lies beside it: what of it reaches into skin's triangles would be a scratch there.</summary>
    private static void ClearCheeks(byte[] pixels)
    {
        const int Reach = 2;
        PictureArea face = FaceCells.Face;
        var covered = new List<(int To, int From)>();
        for (int y = (int)((190f - CheekTop) * FaceCells.Scale); y < face.Height - Reach; y++)
        {
            for (int x = face.X + Reach; x < face.X + face.Width - Reach; x++)
            {
                int at = y * Size + x;
                for (int step = 1; step <= Reach && pixels[at * 4 + 3] >= PersonModel.Hair; step++)
                {
                    ReadOnlySpan<int> around = [at - step, at + step, at - step * Size, at + step * Size];
                    foreach (int other in around)
                    {
                        if (pixels[other * 4 + 3] is >= PersonModel.Skin and <= PersonModel.Throat)
                        {
                            covered.Add((at, other));
                        }
                    }
                }
            }
        }

        foreach ((int to, int from) in covered)
        {
            pixels.AsSpan(from * 4, 4).CopyTo(pixels.AsSpan(to * 4, 4));
        }
    }

    private static void Write(byte[] pixels, int at, (Color Color, byte Kind) spot)
    {
        pixels[at * 4] = (byte)(Math.Clamp(spot.Color.R, 0f, 1f) * 255f + 0.5f);
        pixels[at * 4 + 1] = (byte)(Math.Clamp(spot.Color.G, 0f, 1f) * 255f + 0.5f);
        pixels[at * 4 + 2] = (byte)(Math.Clamp(spot.Color.B, 0f, 1f) * 255f + 0.5f);
        pixels[at * 4 + 3] = spot.Kind;
    }

    /// <summary>Most tiles lie in the middle of one cloth, where nothing else needs to be measured. Null where everything counts.</summary>
    private Piece[]? NearPieces(int x0, int y0)
    {
        int middle = (y0 + Tile / 2) * Size + x0 + Tile / 2;
        Piece[]? near = null;
        if (_layers[middle] != 0 && _charts[middle] != (byte)Chart.Hair)
        {
            float reach = 0f;
            bool same = true;
            for (int i = 0; i < Tile * Tile; i++)
            {
                int at = (y0 + i / Tile) * Size + x0 + i % Tile;
                same &= _layers[at] == _layers[middle] && _charts[at] == _charts[middle];
                reach = MathF.Max(reach, Vector3.Distance(_places[at], _places[middle]));
            }

            if (same && reach < 60f)
            {
                Piece[] all = pieces[_layers[middle] - 1];
                Span<float> distances = stackalloc float[all.Length];
                float best = float.MaxValue;
                for (int i = 0; i < all.Length; i++)
                {
                    Vector3 p = _places[middle];
                    Vector3 off = Vector3.Max(Vector3.Max(all[i].Bounds.Min - p, p - all[i].Bounds.Max), Vector3.Zero);
                    distances[i] = off.LengthSquared() > 900f + reach * reach ? float.MaxValue : all[i].Distance(p) - all[i].Rank * Lead;
                    best = MathF.Min(best, distances[i]);
                }

                near = new Piece[all.Length];
                int count = 0;
                for (int i = 0; i < all.Length; i++)
                {
                    if (distances[i] < best + reach * 1.6f + LineWidth + 4f)
                    {
                        near[count++] = all[i];
                    }
                }

                near = near[..count];
            }
        }

        return near;
    }

    private void PaintTile(byte[] pixels, int x0, int y0, Piece[]? near, int white)
    {
        for (int i = 0; i < Tile * Tile; i++)
        {
            int x = x0 + i % Tile, y = y0 + i / Tile, at = y * Size + x;
            if (((x + y) & 1) == white && _layers[at] != 0 && (white == 0 || !FollowsFromAround(pixels, at)))
            {
                Write(pixels, at, ColorAt(at, tailor.Person.Face.Look, near ?? (_charts[at] == (byte)Chart.Hair ? _locks : pieces[_layers[at] - 1])));
            }
        }
    }

    /// <summary>Fills in a pixel that lies between four alike ones of the same stretch of the body.</summary>
    private bool FollowsFromAround(byte[] pixels, int at)
    {
        if (at < Size || at >= Size * (Size - 1))
        {
            return false;
        }

        ReadOnlySpan<int> around = [at - 1, at + 1, at - Size, at + Size];
        foreach (int other in around)
        {
            if (_layers[other] != _layers[at] || _charts[other] != _charts[at] || pixels[other * 4 + 3] != pixels[around[0] * 4 + 3] || _isFace[other] != _isFace[around[0]] || _isFaceAtEdge[other] != _isFaceAtEdge[around[0]])
            {
                return false;
            }
        }

        for (int channel = 0; channel < 3; channel++)
        {
            int sum = 0, least = 255, most = 0;
            foreach (int other in around)
            {
                int value = pixels[other * 4 + channel];
                (sum, least, most) = (sum + value, Math.Min(least, value), Math.Max(most, value));
            }

            if (most - least > Alike)
            {
                return false;
            }

            pixels[at * 4 + channel] = (byte)((sum + 2) / 4);
        }

        pixels[at * 4 + 3] = pixels[around[0] * 4 + 3];
        _isFace[at] = _isFace[around[0]];
        _isFaceAtEdge[at] = _isFaceAtEdge[around[0]];
        return true;
    }

    private (Color Color, byte Kind) ColorAt(int at, in Expression look, Piece[] candidates)
    {
        Slopes slopes = default;
        (Color color, byte kind, bool isBorder) = ColorAt(_places[at], (Chart)_charts[at], look, candidates, ref slopes);
        if (!isBorder || at < Size || at >= Size * (Size - 1))
        {
            _isFace[at] = IsFace(kind) && _charts[at] == (byte)Chart.Face;
            return (color, kind);
        }

        // Pixels on a border are the mean of four spots.
        Vector3 across = Step(at, 1) * 0.25f, down = Step(at, Size) * 0.25f;
        Vector3 sum = Vector3.Zero;
        bool isFace = _charts[at] == (byte)Chart.Face && IsFace(kind);
        for (int i = 0; i < 4; i++)
        {
            (Color spot, byte kindOfSpot, _) = ColorAt(_places[at] + ((i & 1) == 0 ? across : -across) + ((i & 2) == 0 ? down : -down), (Chart)_charts[at], look, candidates, ref slopes);
            sum += spot.Rgb;
            isFace &= IsFace(kindOfSpot);
        }

        _isFaceAtEdge[at] = isFace;
        sum *= 0.25f;
        return (new Color(sum.X, sum.Y, sum.Z), kind);
    }

    /// <summary>The way over the body from one pixel to the next; none where another stretch begins.</summary>
    private Vector3 Step(int at, int by)
    {
        int next = _charts[at + by] == _charts[at] && _layers[at + by] == _layers[at] ? at + by : at;
        int last = _charts[at - by] == _charts[at] && _layers[at - by] == _layers[at] ? at - by : at;
        Vector3 step = next == last ? Vector3.Zero : (_places[next] - _places[last]) / (next - last == by ? 1f : 2f);
        return step.LengthSquared() > 100f ? Vector3.Zero : step;
    }

    private (Color Color, byte Kind, bool IsBorder) ColorAt(Vector3 p, Chart chart, in Expression look, Piece[] candidates, ref Slopes slopes)
    {
        bool isBorder = false;
        float best = float.MaxValue, second = float.MaxValue;
        Piece? top = null, next = null;
        foreach (Piece piece in candidates.Length == 1 ? [] : candidates)
        {
            Box bounds = piece.Bounds;
            if (p.X < bounds.Min.X - 3f || p.Y < bounds.Min.Y - 3f || p.Z < bounds.Min.Z - 3f || p.X > bounds.Max.X + 3f || p.Y > bounds.Max.Y + 3f || p.Z > bounds.Max.Z + 3f)
            {
                continue;
            }

            float d = piece.Distance(p) - piece.Rank * Lead;
            if (d < best)
            {
                (second, next) = (best, top);
                (best, top) = (d, piece);
            }
            else if (d < second)
            {
                (second, next) = (d, piece);
            }
        }

        if (candidates.Length == 1)
        {
            top = candidates[0];
        }

        if (top == null)
        {
            return (tailor.Person.Skin, PersonModel.Skin, false);
        }

        if (next != null && second - best < 7f)
        {
            isBorder = second - best < 4f;

            // From the flat triangle onto the round surface, or the border would follow the triangles.
            p -= slopes.Of(top, p) * (best + top.Rank * Lead);
            best = top.Distance(p) - top.Rank * Lead;
            second = next.Distance(p) - next.Rank * Lead;
            if (second < best)
            {
                (best, second, top, next) = (second, best, next, top);
            }
        }

        var brush = new Brush(atlas.PixelOf(chart)) { Stuff = top.Stuff };
        if (top.Name == "head")
        {
            tailor.PaintHead(p, look, ref brush);
        }
        else
        {
            top.Paint(p, ref brush);
        }

        float pixel = brush.Pixel;
        if (next != null && second - best < LineWidth + pixel && !next.Soft && !(top.Stuff == Stuff.Skin && next.Stuff == Stuff.Hair) && !(top.Soft && top.Stuff == next.Stuff) && next.Rank >= top.Rank && !IsShorn(p, next) && !IsUnderCollar(p, top, next))
        {
            // Two surfaces may lie close without an edge nearby; their slopes against each other tell how far it is.
            Vector3 apart = slopes.Of(next, p) - slopes.Of(top, p);
            float slant = apart.Length();
            float away = (second - best) / MathF.Max(0.05f, slant);
            float line = 1f - Math.Clamp((away - LineWidth + pixel * 0.5f) / pixel, 0f, 1f);
            Color c = brush.Color;
            brush.Color = Color.Lerp(c, new Color(c.R * c.R * 0.34f + 0.045f, c.G * c.G * 0.27f + 0.025f, c.B * c.B * 0.31f + 0.035f), line * 0.85f * MathF.Min(1f, LineWidth / pixel) * Solid.Smooth(0.08f, 0.28f, slant));
        }

        return (brush.Color, KindOf(brush), isBorder);
    }

    /// <summary>Hair that was shorn on one side only grows out of the skin there, without a line.</summary>
    private bool IsShorn(Vector3 p, Piece piece) => piece.Stuff == Stuff.Hair && tailor.Hair?.IsShorn(Head.ToHead(p)) == true;

    /// <summary>Lapels run up under a collar so steeply that a drawn edge would be a few large dark pixels.</summary>
    private static bool IsUnderCollar(Vector3 p, Piece top, Piece next) => p.Y > 1425f && (top.Name == "lapels" || next.Name == "lapels");

    private static bool IsFace(byte kind) => kind is PersonModel.Eye or >= PersonModel.Skin and <= PersonModel.Throat;

    private static byte KindOf(in Brush brush) => brush.Stuff switch
    {
        Stuff.Cloth => PersonModel.Cloth,
        // In few steps, so that most pixels still follow from those around them.
        Stuff.Skin => (byte)(PersonModel.Skin + (int)(Math.Clamp(brush.Throat, 0f, 1f) * ThroatSteps + 0.5f) * (PersonModel.Throat - PersonModel.Skin) / ThroatSteps),
        Stuff.Eye => PersonModel.Eye,
        _ => (byte)(PersonModel.Hair + (int)(Math.Clamp(brush.Shine, 0f, 1f) * 55f)),
    };

    /// <summary>Which way the pieces at one pixel lead away from their surfaces: measured once for all spots of the pixel.</summary>
    private struct Slopes
    {
        private Piece? _first, _second;
        private Vector3 _slope, _secondSlope;

        public Vector3 Of(Piece piece, Vector3 p)
        {
            if (piece == _first)
            {
                return _slope;
            }

            if (piece == _second)
            {
                return _secondSlope;
            }

            float d = piece.Distance(p);
            var slope = new Vector3(piece.Distance(p + Vector3.UnitX) - d, piece.Distance(p + Vector3.UnitY) - d, piece.Distance(p + Vector3.UnitZ) - d);
            (_second, _secondSlope, _first, _slope) = (_first, _slope, piece, slope);
            return slope;
        }
    }

    private void PaintCells(byte[] pixels)
    {
        Expression rest = tailor.Person.Face.Look;
        for (Eyes eyes = Eyes.Blink; eyes <= Eyes.Sad; eyes++)
        {
            Expression look = eyes switch
            {
                Eyes.Blink => rest with { Lid = 0f },
                Eyes.Half => rest with { Lid = 0.56f },
                Eyes.Happy => rest with { Lid = 0.85f, Raise = 0.7f, Smile = 1.8f, Skew = 0f },
                Eyes.Rage => Expression.Rage,
                Eyes.Surprise => Expression.Surprise,
                _ => Expression.Sad,
            };
            PaintCell(pixels, FaceCells.RestingPartOf(eyes), FaceCells.Of(eyes), look);
        }

        for (Mouth mouth = Mouth.Ajar; mouth <= Mouth.Smile; mouth++)
        {
            Expression look = mouth switch
            {
                // Whoever smiles on one side speaks nearly straight.
                Mouth.Ajar => rest with { Open = 0.36f, Smile = 0.1f, Skew = 0.3f * rest.Skew },
                Mouth.Open => rest with { Open = 0.75f, Smile = 0.2f, Skew = 0.3f * rest.Skew },
                Mouth.Round => rest with { Open = 0.8f, Smile = -0.9f, Skew = 0f },
                Mouth.Laugh => Expression.Laugh,
                Mouth.Rage => Expression.Rage,
                Mouth.Sad => Expression.Sad,
                // Everybody smiles his own smile: more or less of it, on one side, or with his teeth.
                _ => Expression.Smiling with { Smile = Math.Clamp(0.62f + 0.5f * rest.Smile, 0.45f, 1.1f), Skew = rest.Skew, Open = 0.5f * rest.Open },
            };
            PaintCell(pixels, FaceCells.RestingMouth, FaceCells.Of(mouth), look);
        }
    }

    private void PaintCell(byte[] pixels, PictureArea from, PictureArea to, in Expression look)
    {
        const float Moved = 0.12f;
        const int Seam = 6;
        for (int y = 0; y < from.Height; y++)
        {
            for (int x = 0; x < from.Width; x++)
            {
                int source = (from.Y + y) * Size + from.X + x;
                int target = (to.Y + y) * Size + to.X + x;
                if (_isFace[source])
                {
                    Brush painted = Painted(look);
                    if ((y < Seam || y >= from.Height - Seam) && painted.Color == Painted(tailor.Person.Face.Look).Color)
                    {
                        // Where nothing moves the cell goes on into the face, with every line and shade that lies there.
                        pixels.AsSpan(source * 4, 4).CopyTo(pixels.AsSpan(target * 4, 4));
                        continue;
                    }

                    Write(pixels, target, (painted.Color, KindOf(painted)));
                }
                else
                {
                    // A fringe or a scarf stays as it is, whatever the face does. But a brow moves up to it in one piece.
                    pixels.AsSpan(source * 4, 4).CopyTo(pixels.AsSpan(target * 4, 4));
                    if (_isFaceAtEdge[source] && Painted(look) is var moved && (moved.Color.Rgb - Painted(tailor.Person.Face.Look).Color.Rgb).Length() > Moved)
                    {
                        Write(pixels, target, (moved.Color, KindOf(moved)));
                    }
                }

                Brush Painted(in Expression shown)
                {
                    var brush = new Brush(atlas.PixelOf(Chart.Face)) { Stuff = Stuff.Skin };
                    tailor.PaintHead(_places[source], shown, ref brush);
                    return brush;
                }
            }
        }
    }

    /// <summary>Lets colours run over the borders of the charts, so that smaller versions of the picture stay clean.</summary>
    private static void Spread(byte[] pixels)
    {
        bool[] full = new bool[Size * Size];
        for (int i = 0; i < full.Length; i++)
        {
            full[i] = pixels[i * 4] + pixels[i * 4 + 1] + pixels[i * 4 + 2] > 0;
        }

        var added = new List<int>();
        for (int round = 0; round < 10; round++)
        {
            added.Clear();
            for (int y = 1; y < Size - 1; y++)
            {
                for (int x = 1; x < Size - 1; x++)
                {
                    int at = y * Size + x;
                    if (full[at])
                    {
                        continue;
                    }

                    int from = full[at - 1] ? at - 1 : full[at + 1] ? at + 1 : full[at - Size] ? at - Size : full[at + Size] ? at + Size : -1;
                    if (from >= 0)
                    {
                        pixels.AsSpan(from * 4, 4).CopyTo(pixels.AsSpan(at * 4, 4));
                        added.Add(at);
                    }
                }
            }

            foreach (int at in added)
            {
                full[at] = true;
            }
        }
    }
}
