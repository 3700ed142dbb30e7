/*
 * Draws its rectangle as a grid of triangles whose points are shifted by noise, most at the
 * border. SetWobble switches the effect, and Draw paints a plain box while it is off. Otherwise
 * Shape refills the kept triangles when the time step or the grid size changes, and the frames in
 * between repeat them.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Talk;

/// <summary>A plain sheet whose edge boils while it is switched on, as if it were drawn anew a dozen times a second.</summary>
public sealed class UIEdgeWobble : Graphic
{
    public int subdivisions = 14;

    /// <summary>How far the border moves at most.</summary>
    public float amplitude = 7f;
    public float stepsPerSecond = 12f;
    public float noiseScale = 0.02f;

    /// <summary>The higher, the stiller lies what is inside.</summary>
    public float edgePower = 2.5f;

    /// <summary>0 to 1; at 0 the edge is straight.</summary>
    public float intensity;

    private Point[] _triangles = [];
    private float _lastStep;

    public void SetWobble(bool on)
    {
        intensity = on ? 1f : 0f;
        // NaN equals nothing, not even itself, so the next Draw that wobbles rebuilds the
        // triangles.
        _lastStep = float.NaN;
    }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        if (intensity <= 0f || area.Width <= 0f || area.Height <= 0f)
        {
            painter.Box(area, Color);
            return;
        }

        // At 12 steps a second, time 0.30 gives floor(3.6) = 3, and the shape holds until step 4.
        float step = MathF.Floor(painter.Time * MathF.Max(1f, stepsPerSecond));
        int cells = Math.Max(2, subdivisions);
        if (step != _lastStep || _triangles.Length != cells * cells * 6)
        {
            _lastStep = step;
            Shape(area, cells, step * 0.37f, painter.Pack(Color));
        }

        painter.Triangles(_triangles);
    }

    private void Shape(Area area, int cells, float moment, uint color)
    {
        if (_triangles.Length != cells * cells * 6)
        {
            _triangles = new Point[cells * cells * 6];
        }

        int next = 0;
        for (int row = 0; row < cells; row++)
        {
            for (int column = 0; column < cells; column++)
            {
                // Neighbouring cells work out a shared corner from the same column and row, so no
                // gap opens between them.
                Point lower = At(column, row), upper = At(column, row + 1), right = At(column + 1, row), far = At(column + 1, row + 1);
                (_triangles[next], _triangles[next + 1], _triangles[next + 2]) = (lower, upper, right);
                (_triangles[next + 3], _triangles[next + 4], _triangles[next + 5]) = (right, upper, far);
                next += 6;
            }
        }

        Point At(int column, int row)
        {
            float u = (float)column / cells, v = (float)row / cells;
            float x = area.Left + area.Width * u, y = area.Bottom + area.Height * v;
            // 0 in the middle and 1 on the border before the power: halfway out, 0.5 to the power
            // 2.5 is about 0.18, so a reach of 7 shrinks to about 1.2.
            float edge = MathF.Pow(MathF.Max(MathF.Abs(2f * v - 1f), MathF.Abs(2f * u - 1f)), edgePower) * amplitude * Maths.Clamp01(intensity);
            float aside = Chance.Noise(moment + x * noiseScale, 1.7f * moment + y * noiseScale);
            float up = Chance.Noise(x * noiseScale + 53.3f - 1.3f * moment, moment + y * noiseScale + 17.9f);
            // Noise of 0.5 leaves a point in place; less and more push it opposite ways.
            return new Point(new Vector2(x + (2f * aside - 1f) * edge, y + (2f * up - 1f) * edge), color);
        }
    }
}
