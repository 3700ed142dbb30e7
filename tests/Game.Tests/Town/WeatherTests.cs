/*
 * Checks the weather in two ways: as a plain function of the day number, and at work in a running
 * street. The first test asks Weather.On about 300 days and looks only at the numbers. The second
 * sets the clock shortly before and after a known beginning of rain, lets the street play on, and
 * then reads the picture, the effects, the sounds and the people. Its steps build on each other,
 * because the wetness and the crowd carry over from one to the next.
 */
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Things;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class WeatherTests
{
    [Fact]
    public void It_rains_every_third_day_or_so_but_not_at_the_beginning()
    {
        // On gives null for a dry day, so what remains are the numbers of the wet days in rising
        // order.
        int[] wet = [.. Enumerable.Range(1, 300).Where(static day => Weather.On(day) != null)];
        Assert.True(wet[0] > 2);
        Assert.InRange(wet.Length, 80, 110);
        // Zipping the list with itself, moved on by one, pairs neighbours: wet days 3, 5 and 9
        // give the gaps 2 and 4. A gap of 5 at most means no more than four dry days in a row
        // between two wet ones.
        Assert.All(wet.Zip(wet.Skip(1)), static days => Assert.InRange(days.Second - days.First, 1, 5));
        Assert.True(wet.Select(static day => Weather.On(day)!.Value.From).Distinct().Count() > 4);
        Assert.All(wet, static day => Assert.True(Weather.On(day) is { From: > 5f, Until: < 24f } rain && rain.Until > rain.From + 1f));
    }

    [Fact]
    public void Rain_is_seen_and_heard_and_sends_people_home()
    {
        using var street = new LivingStreet();
        TimeManager clock = street.Find<TimeManager>()!;
        Weather weather = street.Find<Weather>()!;
        // The pattern wants exactly 14, so that 13.5 is surely before the rain and 14.01 just
        // within it. First throws if none of the 300 days begins then.
        int day = Enumerable.Range(1, 300).First(static day => Weather.On(day) is { From: 14f });
        clock.SetTimeAndDay(13.5f, day);
        street.Play(20 * 60);
        Assert.False(weather.IsRaining);
        Assert.Equal((0f, 0), (street.Host.Picture.Wetness, Umbrellas()));
        int before = street.Pool.Count;

        clock.SetTimeAndDay(14.01f, day);
        int most = 0;
        for (int second = 0; second < 50; second++)
        {
            street.Play(60);
            // The highest count is kept, since those who carry umbrellas may have gone home by the
            // end.
            most = Math.Max(most, Umbrellas());
        }

        Assert.Equal((1f, 1f), (weather.Rain, street.Host.Picture.Wetness));
        Assert.Contains(street.Host.Effects.Playing, static effect => effect.Recipe.Name == "Rain" && effect.IsEmitting);
        Assert.Contains(street.Find<StreetSounds>()!.Transform.Children.Select(static child => child.Object.Get<SoundSource>()!), static sound => sound.IsPlaying && sound.Clip!.Name == "Rain/1");
        Assert.True(street.Pool.Count < before * 0.8f, $"{street.Pool.Count} of {before} are still out.");
        Assert.InRange(most, 1, before);

        // Who speaks of the sun has it, and puddles stay for a while.
        QuestManager quests = street.Find<QuestManager>()!;
        quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(new QuestSO { questId = "sunny", questType = QuestType.Daily, staysDry = true }, street.Host.Texts));
        street.Play(20 * 60);
        Assert.Equal((0f, 0), (weather.Rain, Umbrellas()));
        // The rain is over at once, but the ground has dried only in part after this time.
        Assert.InRange(street.Host.Picture.Wetness, 0.7f, 0.99f);
        Assert.DoesNotContain(street.Host.Effects.Playing, static effect => effect.Recipe.Name == "Rain" && effect.IsEmitting);

        int Umbrellas()
        {
            var held = new List<HeldThing>();
            street.Host.World.FindAll(held);
            return held.Count(static thing => thing.Name.StartsWith("umbrella_", StringComparison.Ordinal));
        }
    }
}
