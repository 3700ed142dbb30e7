/*
 * Checks the minimap against a running game and, for its still pictures, against plain byte
 * arrays. Two tests need no game: one compares the painter's constants with those of the map, the
 * other styles a tiny picture. The others open a game of their own, walk into the street and read
 * the small and the large map through MiniMapManager. Frames must pass after each change before
 * anything is read, as the game only moves on while frames are run.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;
using Corvane.Play;

namespace Corvane.Game.Tests.UI;

public class MiniMapTests
{
    [Fact]
    public void The_painted_map_lies_where_the_land_lies() =>
        Assert.Equal((Land.Left, Land.Bottom, Land.Size, MapPainter.Scale), (TownMap.Left, TownMap.Bottom, TownMap.Size, TownMap.Scale));

    [Theory]
    [InlineData(RoadStyleMode.FilledRoads, 1, "#########")]
    [InlineData(RoadStyleMode.OutlinedRoads, 1, "####.####")]
    [InlineData(RoadStyleMode.OutlinedRoads, 0, "####.####")]
    [InlineData(RoadStyleMode.OutlinedRoads, 2, "#########")]
    public void Ways_are_filled_or_outlined(RoadStyleMode mode, int thickness, string expected)
    {
        const int size = 7;
        var pixels = new byte[size * size * 4];
        // Sets the first of four channels in the middle 3 by 3 block, columns and rows 2 to 4. For
        // i = 4 that is row 3, column 3, so byte (3 * 7 + 3) * 4 = 96.
        for (int i = 0; i < 9; i++)
        {
            pixels[((2 + i / 3) * size + 2 + i % 3) * 4] = 100;
        }

        // Only the other channels of the corner pixel are filled. It must still come out with 0 in
        // its first channel, as the last assertion demands.
        pixels[1] = pixels[2] = 99;
        byte[] styled = MinimapRoadStyle.Build(pixels, size, size, 100, mode, thickness, Color.White, Color.Black);
        // Reads the block back row by row, so the fifth sign is its centre. An outline of 1 leaves
        // that centre open, one of 2 reaches it from all sides and closes it.
        string drawn = string.Concat(Enumerable.Range(0, size * size).Where(i => i % size is > 1 and < 5 && i / size is > 1 and < 5).Select(i => styled[i * 4] == 255 ? '#' : '.'));
        Assert.Equal(expected, drawn);
        Assert.Equal(0, styled[0]);
    }

    [Fact]
    public void Dots_on_both_maps_lead_along_the_streets_to_where_the_quest_goes_on()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        MiniMapManager map = game.The<MiniMapManager>();
        game.Service<QuestManager>().SetObjectiveCompleted("M01", "bus");
        game.Service<QuestDirectionIndicatorService>().ClaimPosition(this, "M01", null, game.Service<QuestPlaces>().Find("GARAGE_OUTSIDE")!.Value.Position, QuestDirectionIndicatorService.Local + 1);
        PlaceDots(map.SmallMapIconContainer!, 4, 16);
        map.SetExpanded(true);
        PlaceDots(map.LargeMapIconContainer!, 4, 80);

        // Counts active dots only, after 1.5 seconds or 90 frames. The small map has to be counted
        // before the large one is opened.
        void PlaceDots(Rectangle icons, int least, int most)
        {
            game.Seconds(1.5);
            Transform way = icons.Find("Way")!;
            Assert.InRange(way.Children.Count(dot => dot.Object.IsActive), least, most);
        }
    }

    /// <summary>With the doors open that the story opens: neither the map's edge nor another name covers one.</summary>
    [Fact]
    public void Every_name_on_the_large_map_can_be_read()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.CompleteQuests("M07", "M08", "M09", "M10");
        game.Seconds(1.5);
        MiniMapManager map = game.The<MiniMapManager>();
        map.SetExpanded(true);
        game.Seconds(0.5);
        Area paper = map.LargeMapIconContainer!.ScreenArea;
        // Icons without a title drop out in OfType, since it passes over null.
        List<Area> names = [.. map.LargeMapIconContainer.Children.Where(icon => icon.Object.ActiveSelf).Select(icon => icon.Find("Title")).OfType<Rectangle>().Select(name => name.ScreenArea)];
        Assert.InRange(names.Count, 15, 40);
        Assert.All(names, name =>
        {
            // Adds what sticks out of the paper to what other names cover. A name of 100 by 20
            // with 200 beyond the edge and 100 under a neighbour has 300 of 2000 hidden, which is
            // 0.15 and just passes.
            float hidden = SizeOf(name) - SizeOf(name.Common(paper)) + names.Where(other => other != name).Sum(other => SizeOf(name.Common(other)));
            Assert.InRange(hidden / SizeOf(name), 0f, 0.15f);
        });

        static float SizeOf(Area area) => area.Width * area.Height;
    }

    [Fact]
    public void The_arrow_stays_under_the_players_feet_on_both_maps()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        MiniMapManager map = game.The<MiniMapManager>();
        PlayerManager player = game.Service<PlayerRegistry>().PlayerManager!;
        foreach (Vector3 place in (Vector3[])[player.Transform.Position, new(-62f, 1.2f, 40f), new(90f, 1.2f, -30f)])
        {
            player.Teleport(place, Quaternion.Identity);
            game.Frames();
            map.SetExpanded(true);
            game.Frames();
            // Read after the frames and not taken from the place given, so that any movement since
            // the teleport counts on both sides of the comparison.
            Vector3 feet = player.Transform.Position;
            // Icon positions count from the middle of the map, so a half is added to get a share
            // from 0 to 1, beginning at the left and bottom edge.
            Vector2 share = map.GetIconPosition(feet, map.LargeMapIconContainer) / map.LargeMapIconContainer!.Size + new Vector2(0.5f);
            Assert.Equal((feet.X - Land.Left) / Land.Size, share.X, 1e-3f);
            Assert.Equal((feet.Z - Land.Bottom) / Land.Size, share.Y, 1e-3f);

            // The middle of the small window is the same point of the picture, counted from above.
            Vector4 part = map.smallMapImage!.Part;
            Assert.Equal(share.X, part.X + part.Z * 0.5f, 1e-3f);
            // The picture's part counts downwards and the share upwards: a share of 0.3 has to
            // meet a middle of 0.7.
            Assert.Equal(1f - share.Y, part.Y + part.W * 0.5f, 1e-3f);
            Assert.Equal(Vector2.Zero, map.GetIconPosition(feet, map.SmallMapIconContainer));
            map.SetExpanded(false);
        }
    }
}
