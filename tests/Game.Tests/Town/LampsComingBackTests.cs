/*
 * Plays the real game to see lamps fail and return, once through quest M19 and once through a
 * LampsOut placed in the scene. What is watched is TownLamps.LitCircle, which holds the centre's X
 * and Z and, as its third number, the radius. Each test is one chain of states, so its steps can't
 * be reordered, and each ends with light everywhere again.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;
using Corvane.Play;

namespace Corvane.Game.Tests.Town;

[Collection(nameof(OpenGame))]
public sealed class LampsComingBackTests
{
    [Fact]
    public void One_place_has_light_until_the_switch_is_pulled_then_they_come_back_before_the_player_and_at_the_end_everywhere()
    {
        using var street = new LivingStreet();
        QuestManager quests = street.Host.Services.Resolve<QuestManager>()!;
        TownLamps lamps = street.Host.Services.Resolve<TownLamps>()!;
        QuestPlaces places = street.Host.Services.Resolve<QuestPlaces>()!;
        Vector3 source = places.Find("gudang")!.Value.Position, last = places.Find("warung")!.Value.Position;
        Assert.Equal(TownLamps.Everywhere, At(40f));

        quests.StartQuest("M19");
        street.Find<TimeManager>()!.SetTime(21f);
        // Until the switch, the light stays round "warung" with a fixed reach, though the player
        // is 40 m from "gudang".
        Assert.Equal(new Vector3(last.X, last.Z, street.Find<LampsComingBack>()!.reach), At(40f));
        street.Play(60 * 5);
        Assert.Equal(1f, lamps.Candles);

        foreach (string step in (string[])["moths", "intan", "plate", "pair", "yard", "strings", "galih", "floor", "piece", "why", "switch"])
        {
            quests.SetObjectiveCompleted("M19", step);
        }

        // The centre has moved to the source, and the radius now runs ahead of the player: 20 to
        // 40 at 10 m, 70 to 90 at 60 m.
        Assert.InRange(At(10f).Z, 20f, 40f);
        float far = At(60f).Z;
        Assert.InRange(far, 70f, 90f);
        // Walking back doesn't shrink the circle; it keeps the largest radius reached.
        Assert.Equal(new Vector3(source.X, source.Z, far), At(10f));

        quests.ClearAllQuests();
        street.Play(60 * 15);
        Assert.Equal((TownLamps.Everywhere, 0f), (lamps.LitCircle, lamps.Candles));

        Vector3 At(float metresFromSource)
        {
            street.GoTo(source + Vector3.UnitX * metresFromSource);
            street.Play(30);
            return lamps.LitCircle;
        }
    }

    [Fact]
    public void In_a_scene_they_go_out_row_by_row_towards_the_last_one_and_come_back_when_nobody_needs_the_dark()
    {
        using var street = new LivingStreet();
        TownLamps lamps = street.Host.Services.Resolve<TownLamps>()!;
        SceneObject last = street.Host.World.Create("Last");
        last.Transform.Position = street.Host.Services.Resolve<QuestPlaces>()!.Find("warung")!.Value.Position;
        LampsOut row = last.Add<LampsOut>();

        street.Play(60 * 2);
        // After two seconds at least one row is out and at least one is still to go.
        Assert.InRange(lamps.LitCircle.Z, row.last + row.row, row.first - row.row);
        street.Play(60 * 4);
        Assert.Equal((last.Transform.Position.X, row.last, true), (lamps.LitCircle.X, lamps.LitCircle.Z, lamps.IsBlackout));
        Assert.True(lamps.Blindness > 0.3f);

        // With the object goes its LampsOut, and nothing asks for the dark any more.
        last.Destroy();
        street.Play(60 * 15);
        Assert.Equal((TownLamps.Everywhere, false, 0f), (lamps.LitCircle, lamps.IsBlackout, lamps.Blindness));
    }
}
