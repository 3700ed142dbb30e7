/*
 * Checks where rectangles end up: pinned to an edge, stacked by Column, Row and Grid, turned and
 * scaled, or standing in the world. Sizes are mostly read straight after a change with no frame in
 * between, so reading Width, Height or ScreenArea must bring the layout up to date by itself.
 * Expected numbers are in units of the interface, which PixelsForUnit turns into pixels of the
 * window.
 */
using System.Numerics;
using Corvane.Engine.Cameras;
using Corvane.Engine.Interface;

namespace Corvane.Engine.Tests.Interface;

public class LayoutTests
{
    /// <summary>
    /// The unit is the smaller of width / 1920 and height / 1080. In a window of 1280 by 720 the
    /// left edge lies at 1920 - 40 - 200 = 1680 units, times 2/3 makes 1120 pixels. In the square
    /// one 1680 * 1000 / 1920 gives 875.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1120)]
    [InlineData(2560, 1080, 2320)]
    [InlineData(1000, 1000, 875)]
    public void A_widget_keeps_its_distance_from_the_edge_in_every_window(int width, int height, float leftEdge)
    {
        using var game = new ScreenGame();
        Button button = game.Canvas().AddButton(Look.Plain, "BUTTON_OK").Put(Pin.TopRight, 40f, 40f, 200f, 60f);
        game.User.Resize(width, height);
        Assert.Equal(leftEdge, button.Rectangle.ScreenArea.Left * UserInterface.PixelsForUnit(width, height), 1e-2f);
        // The screen is at least 1920 by 1080 units in all windows, and the longer side gets what
        // is left over; the small slack is for rounding.
        Assert.True(game.User.ScreenSize is { X: >= 1919.9f, Y: >= 1079.9f });
    }

    [Fact]
    public void A_column_has_its_final_size_right_after_a_change()
    {
        using var game = new ScreenGame();
        Rectangle column = game.Canvas().Add("Column").Put(0f, 0f, 400f, 0f);
        column.Object.Add<Column>().Spacing = 10f;
        column.FitsHeight = true;
        Rectangle first = column.Add("First").Put(0f, 0f, 100f, 50f);
        Label text = column.AddText(TextStyle.Body, Tone.Paper, "One line").Put(0f, 0f, 400f, 0f).Fit(false, true);
        text.Wraps = true;
        Rectangle last = column.Add("Last").Put(0f, 0f, 100f, 30f);
        float line = text.LineHeight;
        // Three children and the two gaps of 10 between them.
        Assert.Equal(50f + line + 30f + 20f, column.Height, 1e-3f);

        text.Text = "A text that is too long for one line";
        Assert.Equal(50f + 2f * line + 30f + 20f, column.Height, 1e-3f);
        Assert.Equal(30f, last.ScreenArea.Bottom - column.ScreenArea.Bottom + last.Height, 1e-3f);

        // A child that is switched off takes its gap with it, so one gap of 10 remains.
        first.Object.SetActive(false);
        Assert.Equal(2f * line + 30f + 10f, column.Height, 1e-3f);
        last.SetParent(game.Canvas(), false);
        Assert.Equal(2f * line, column.Height, 1e-3f);
    }

    /// <summary>
    /// The row has 500 - 2 * 20 = 460 to give; the fixed part takes 60 and the growing one the
    /// other 400. In the grid three cells need 3 * 100 + 2 * 10 = 320 of 330, so the fourth starts
    /// a second line, and two lines are 2 * 40 + 5 = 85 high.
    /// </summary>
    [Fact]
    public void What_grows_shares_the_rest_and_a_grid_breaks_its_lines()
    {
        using var game = new ScreenGame();
        Rectangle row = game.Canvas().Add("Row").Put(0f, 0f, 500f, 100f);
        row.Object.Add<Row>().Padding = new Edges(20f);
        Rectangle still = row.Add("Still").Put(0f, 0f, 60f, 20f);
        Rectangle growing = row.Add("Growing").Put(0f, 0f, 0f, 20f);
        growing.Grow = 1f;
        Assert.Equal((60f, 400f), (still.Width, growing.Width));

        Rectangle grid = game.Canvas().Add("Grid").Put(0f, 0f, 330f, 0f);
        grid.FitsHeight = true;
        Grid cells = grid.Object.Add<Grid>();
        cells.Cell = new Vector2(100f, 40f);
        cells.Spacing = new Vector2(10f, 5f);
        Rectangle[] parts = [.. Enumerable.Range(0, 4).Select(i => grid.Add($"Cell {i}"))];
        Assert.Equal(85f, grid.Height, 1e-3f);
        Assert.Equal(parts[0].ScreenArea.Left, parts[3].ScreenArea.Left, 1e-3f);
        Assert.Equal(45f, parts[0].ScreenArea.Top - parts[3].ScreenArea.Top, 1e-3f);
    }

    [Fact]
    public void Points_go_into_turned_and_scaled_rectangles_and_back()
    {
        using var game = new ScreenGame();
        Rectangle outer = game.Canvas().Add("Outer").Put(Pin.Center, 0f, 0f, 400f, 300f);
        outer.LocalRotation = Maths.Turn(0f, 0f, 30f);
        outer.LocalScale = new Vector3(2f);
        Rectangle inner = outer.Add("Inner").Put(Pin.TopLeft, 10f, 20f, 50f, 40f);
        Vector2 point = inner.ToScreen(new Vector2(7f, -5f));
        Assert.Equal(0f, Vector2.Distance(new Vector2(7f, -5f), inner.FromScreen(point)), 1e-2f);
        Span<Vector2> corners = stackalloc Vector2[4];
        inner.Corners(corners);
        // The first two corners lie along the side of 40, doubled by the outer scale; the turn
        // changes no length.
        Assert.Equal(80f, Vector2.Distance(corners[0], corners[1]), 1e-2f);
    }

    /// <summary>
    /// Only the side on which the camera stands differs. From the wrong one the canvas is missing
    /// from the drawn list altogether.
    /// </summary>
    [Theory]
    [InlineData(-3f, 1)]
    [InlineData(3f, 0)]
    public void A_board_in_the_world_is_read_from_its_front_only(float eyeAt, int boards)
    {
        using var game = new ScreenGame();
        Rectangle board = game.Canvas();
        board.Object.Get<Canvas>()!.IsInWorld = true;
        board.AddText(TextStyle.Body, Tone.Paper, "Closed").Put(0f, 0f, 400f, 60f);
        SceneObject eye = game.Host.World.Create("Main Camera");
        eye.Tag = CameraRoom.MainTag;
        eye.Add<SceneCamera>();
        eye.Transform.Position = new Vector3(0f, 0f, eyeAt);
        game.Frames();
        Assert.Equal(boards, game.User.Draw().Canvases.Count);
    }
}
