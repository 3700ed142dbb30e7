/*
 * Plays randomly chosen scene talks at random spots of the town in one running game, and checks
 * the pictures the stage makes of them. The spots come from the town's places file, the talks from
 * the game's own list. The talks are pressed forward from here, so that no player is needed. A
 * picture is tested both for a person cut by the rim and for a fault above Hidden. Only hidden
 * people and game errors fail the run; cut ones are counted and printed.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;

namespace Corvane.Soak.Talks;

/// <summary>Starts talks all over the town, at every hour and wherever people walk, and counts pictures in which somebody is hidden, or cut by the rim.</summary>
internal static class TalksEverywhere
{
    private const float Hidden = 10f;

    /// <summary>
    /// Returns 0 when no picture hid anybody and the game had no errors, else 1. The count must be
    /// at least 1, since the summary reads the middle and the last of the start times.
    /// </summary>
    public static int Run(int count)
    {
        using var game = new PlayedGame(isHurried: true);
        Host host = game.Host;
        host.Services.Resolve<QuestActionHandler>()!.PlaysOpenings = false;
        game.InTheStreet();
        Game.Talk.Talks talks = host.Services.Resolve<Game.Talk.Talks>()!;
        TownPlaces places = new Serializer().FromText<TownPlaces>(File.ReadAllText(Path.Combine(host.Options.ContentFolder, TownPlaces.File)))!;
        Vector3[] spots = [.. places.walks.SelectMany(walk => walk.points), .. places.seats.Select(seat => seat.position), .. places.questPlaces.Select(place => place.position)];
        TalkScript[] scripts = [.. talks.All.Where(talk => talk.Kind == TalkKind.Scene)];
        PlayerManager player = host.World.Find<PlayerManager>()!;
        TalkStage stage = host.World.Find<TalkStage>()!;
        DialogueScreen screen = host.World.Find<DialogueScreen>(true)!;
        int staged = 0, pictures = 0, hidden = 0, cut = 0;
        var starts = new List<double>();
        for (int i = 0; i < count; i++)
        {
            // The hour changes at talk 0, 25, 50 and so on, so 60 talks see three hours.
            if (i % 25 == 0)
            {
                host.World.Find<TimeManager>()!.SetTime(host.Chance.Between(0f, 24f));
            }

            player.Teleport(host.Chance.Pick(spots) + Vector3.UnitY * 0.1f, player.Transform.Rotation);
            game.Seconds(1.5);
            TalkScript script = host.Chance.Pick(scripts);
            bool isOver = false;
            long before = Stopwatch.GetTimestamp();
            DialogueTreeController talk = talks.Start(script.Id, _ => isOver = true);
            starts.Add(Stopwatch.GetElapsedTime(before).TotalMilliseconds);
            staged += stage.IsOn ? 1 : 0;
            // Read after the start, so only changes from here on count as pictures.
            int seen = stage.PictureCount;
            // At 3600 frames the loop gives up, so a talk that never reports its end cannot hold
            // up the run.
            for (int frame = 0; frame < 60 * 60 && !isOver; frame++)
            {
                game.Frame();
                if (stage.IsOn && stage.PictureCount != seen)
                {
                    seen = stage.PictureCount;
                    pictures++;
                    if (stage.WhoIsCut is { } person)
                    {
                        cut++;
                        Console.WriteLine($"cut: {person} in {stage.Picture} in {script.Id} at {player.Transform.Position:0}");
                    }

                    if (stage.Fault > Hidden)
                    {
                        hidden++;
                        Console.WriteLine($"hidden ({stage.Fault:0}): {stage.Picture} in {script.Id} at {player.Transform.Position:0}");
                    }
                }

                // Presses on at frames 19, 39, 59 and so on. If a choice then waits, the first
                // option is taken so that the talk can go on.
                if (frame % 20 == 19)
                {
                    screen.nextDialogue();
                    if (screen.IsWaitingChoice)
                    {
                        screen.optionButtons[0].Click();
                    }
                }
            }

            // Reached by talks that ended as well as by those that ran out of frames.
            talk.Stop(false);
        }

        starts.Sort();
        // With the times sorted, the middle one is the upper of two for an even count: of 4 talks,
        // the third fastest.
        Console.WriteLine($"{count} talks, {staged} of them staged, {pictures} pictures, {hidden} with somebody hidden, {cut} with somebody cut; starting one took {starts[starts.Count / 2]:0.0} ms, {starts[^1]:0.0} ms at most; {game.ErrorCount} errors");
        return hidden == 0 && game.ErrorCount == 0 ? 0 : 1;
    }
}
