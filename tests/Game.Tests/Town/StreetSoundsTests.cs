/*
 * Walks a player through a LivingStreet and checks which looping sounds play at a place and hour,
 * and which footstep clips the ground gives. Each test builds its own street, moves with GoTo,
 * lets frames run with Play and only then reads the state. Loops turns the sources found by
 * Playing into one string of clip names in child order, so a changed order fails as well as a
 * missing sound.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Save.Settings;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

public sealed class StreetSoundsTests
{
    /// <summary>
    /// 300 steps for Play. With a shorter wait, loops of the place just left could still be playing
    /// and would turn up in Loops.
    /// </summary>
    private const int Fade = 5 * 60;

    [Fact]
    public void Every_place_and_hour_has_its_own_sound()
    {
        using var street = new LivingStreet();
        TimeManager clock = street.Find<TimeManager>()!;
        StreetSounds sounds = street.Find<StreetSounds>()!;
        (string Place, Vector3 At, float Hour, string Loops)[] heard =
        [
            ("the bus stop at noon", new(-50f, 2f, 62f), 12f, ""),
            ("the beach", new(-46f, 1f, -168f), 12f, "Sea/1"),
            ("the old market", new(-180f, 2f, 60f), 12f, "Murmur/1"),
            ("the old market at night", new(-180f, 2f, 60f), 23.5f, ""),
            ("the old market at dawn", new(-180f, 2f, 60f), 6f, "Murmur/1 Morning/1"),
        ];
        foreach ((string place, Vector3 at, float hour, string loops) in heard)
        {
            clock.SetTime(hour);
            street.GoTo(at);
            street.Play(Fade);
            Assert.True(loops == Loops(sounds), $"{place}: {Loops(sounds)} instead of {loops}");
        }

        // Sound comes from where the thing is, and ends behind a door: there the room has its own.
        street.GoTo(new Vector3(-46f, 1f, -168f));
        street.Play(Fade);
        // First throws if the sea isn't playing, so the position below is read from a running
        // source.
        SoundSource sea = Playing(sounds).First(source => source.Clip!.Name == "Sea/1");
        // The listener stands at X -46, Z -168, so the source must lie near him along the shore
        // and more than two units farther out.
        Assert.True(sea.Transform.Position is { X: > -60f and < -30f, Z: < -170f }, $"The sea is heard at {sea.Transform.Position}.");
        SoundSource birds = street.Find<AmbienceController>()!.Get<SoundSource>()!;
        // Taken after the fade has settled; both the music switch and the house are measured
        // against it.
        float outdoors = birds.Volume;
        SettingManager settings = street.Find<SettingManager>()!;
        settings.IsMusicOn = false;
        // One frame must be enough: the setting cuts the volume to exactly zero and brings it back
        // without a fade.
        street.Play(1);
        Assert.Equal(0f, birds.Volume);
        settings.IsMusicOn = true;
        street.Play(1);
        Assert.Equal(outdoors, birds.Volume);
        GameManager game = street.Find<GameManager>()!;
        game.SwitchScene(street.Host.Assets.Get<SceneSO>("House")!, 0, true, false, null);
        // Loading takes frames of its own, so the fade is waited for only once the scene is there.
        street.Until(() => !game.IsLoading);
        street.Play(Fade);
        Assert.Equal("Fridge/1 Fan/1 Clock/1", Loops(sounds));
        Assert.InRange(birds.Volume, outdoors * 0.2f, outdoors * 0.4f);
        Assert.DoesNotContain(street.Host.Log.Lines, line => line.Text.Contains("[Sound]", StringComparison.Ordinal));
    }

    [Fact]
    public void Steps_sound_like_the_ground()
    {
        using var street = new LivingStreet();
        (Vector3 At, string Steps)[] heard =
        [
            (new(-80f, 2f, 55f), "Step_asphalt"), (new(64f, 2f, 40f), "Step_tile"), (new(200f, 2f, -130f), "Step_wood"), (new(-98f, 2f, -125f), "Step_grass"),
        ];
        foreach ((Vector3 at, string steps) in heard)
        {
            street.GoTo(at);
            street.Host.Devices.Set(Key.W, true);
            street.Play(30);
            street.Host.Devices.Set(Key.W, false);
            Assert.All(street.Player.Footsteps, clip => Assert.StartsWith(steps, clip.Name));
        }
    }

    /// <summary>
    /// Sounds that play once are left out, since they would make the string depend on the moment.
    /// </summary>
    private static string Loops(StreetSounds sounds) => string.Join(" ", Playing(sounds).Where(source => source.Loop).Select(source => source.Clip!.Name));

    private static IEnumerable<SoundSource> Playing(StreetSounds sounds) =>
        sounds.Transform.Children.Select(child => child.Object.Get<SoundSource>()!).Where(source => source.IsPlaying);
}
