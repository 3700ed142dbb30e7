/*
 * Checks that the names of places agree wherever the player meets them, and that the map takes him
 * to the place he picked. The first test compares the name of each suitable door with its painted
 * sign and with the phone, and collects the differences. The second opens the map, presses Enter
 * on a sign, waits for the load and then looks at which way the player faces and what the prompt
 * says.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Player;
using Corvane.Game.Town;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Map;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

/// <summary>Whoever is told of a place finds it by that name on the map, in the phone and over its door.</summary>
public class PlaceNamesTests
{
    /// <summary>
    /// Index for SetLanguage; the other cases use 0.
    /// </summary>
    private const int Indonesian = 1;

    [Fact]
    public void Every_door_is_called_what_its_sign_says()
    {
        using OpenGame game = new OpenGame().InTheMenu();
        TownPlaces town = game.Service<TownScenes>().Places;
        IReadOnlyList<Sign> signs = Sign.Read(Path.Combine(ContentFolder.Find(), "data", "town", "signs.txt"));
        game.Host.Texts.SetLanguage(Indonesian);
        var wrong = new List<string>();
        int seen = 0;
        foreach (TownPlaces.Door door in town.doors.Where(door => game.Host.Texts.Has(door.scene, PlaceNames.Table) && door.title != "Halte Pelajar" && !PlaceNames.LeadsOut(door, town)))
        {
            string name = PlaceNames.Of(door.scene, game.Host.Texts);
            // Doors without a sign of their title, or in a chunk that lies apart, skip the sign
            // check but still go through the phone check below.
            if (signs.FirstOrDefault(sign => sign.Name == door.title) is { } sign && town.chunks.Find(chunk => chunk.name == door.chunk) is { apart: false })
            {
                seen++;
                // A sign may carry the name in either of its two texts, and capitals don't matter.
                // The phone below must match exactly.
                if (!name.Equals(sign.Name, StringComparison.OrdinalIgnoreCase) && !name.Equals(sign.Line, StringComparison.OrdinalIgnoreCase))
                {
                    wrong.Add($"{name}: {sign.Name}");
                }
            }

            if (door.outside.Length > 0 && PhoneFormat.PlaceOf(new NPCScheduleEntry { near = door.outside }, town, game.Host.Texts) is var called && called != name)
            {
                wrong.Add($"{name}: {called} in the phone");
            }
        }

        Assert.Empty(wrong);
        // Without a lower bound the test would also pass if no door matched a sign.
        Assert.InRange(seen, 15, 40);
    }

    /// <summary>The way there by the map ends before the place, not with one's back to it.</summary>
    [Theory]
    [InlineData("House", 0)]
    [InlineData("Gym", Indonesian)]
    [InlineData("Warung_Intan", 0)]
    public void The_map_brings_the_player_before_the_place_that_it_names(string key, int language)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Host.Texts.SetLanguage(language);
        game.CompleteQuests("M01", "M04", "M05");
        // From where he starts the map must refuse this place, so nothing may load. Only after he
        // has been put elsewhere does the same sign lead there.
        if (key == "Warung_Intan")
        {
            game.Press(Key.M);
            PressEnterOnSign();
            Assert.False(game.Registry.IsLoading, "The map says that he has to walk.");
            game.Press(Key.Escape);
            game.The<PlayerManager>().Teleport(new(190f, 1.5f, 56f), Quaternion.Identity);
            game.Seconds(0.5);
        }

        game.Press(Key.M);
        PressEnterOnSign();
        Assert.True(game.Registry.IsLoading, "The map leads nowhere.");
        game.Until(() => !game.Registry.IsLoading);
        game.Seconds(1.5);

        TownPlaces town = game.Service<TownScenes>().Places;
        // A key without a door of its own falls back to the quest place of the warung.
        Vector3 place = town.doors.Find(door => door.scene == key)?.place ?? town.questPlaces.Find(place => place.name == "warung")!.position;
        Transform player = game.Service<PlayerRegistry>().PlayerTransform!;
        // He may look up to 30 degrees past the place on either side.
        Assert.InRange(MathF.Abs(Maths.DeltaAngle(player.Yaw, Maths.Yaw(place - player.Position))), 0f, 30f);
        // Only a place with a door has its name checked in the prompt.
        if (town.doors.Exists(door => door.scene == key))
        {
            Assert.Contains(PlaceNames.Of(key, game.Host.Texts), game.The<InteractableUI>().interactText!.Text, StringComparison.Ordinal);
        }

        // Needs the map open. The pause before and the frames after the focus let the interface
        // catch up before Enter is pressed.
        void PressEnterOnSign()
        {
            game.Seconds(0.5);
            game.The<MiniMapManager>().Signs.First(sign => sign.Title == key).Sign!.Focus();
            game.Frames(2);
            game.Press(Key.Enter);
        }
    }
}
