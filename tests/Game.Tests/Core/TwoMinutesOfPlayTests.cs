/*
 * Plays two minutes of the real game without a player, records what the mixer puts out and
 * examines the samples for cut peaks, silent gaps, clicks and loudness. Play fills _left and
 * _right through the mixer's Recorder, so it has to run before Gaps, Clicks and Loud, which only
 * read the two lists. Fixed seeds for the host and for the choice of sounds make each run ask for
 * the same things.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Core;

/// <summary>Listens to the real game: menu, street, a fight, with music, steps and blows.</summary>
public sealed class TwoMinutesOfPlayTests : IDisposable
{
    private const int Rate = SoundFormat.Rate;
    private const double Frame = 1.0 / 60.0;
    /// <summary>
    /// In seconds, as is Seconds; Play multiplies by 60 to get frames.
    /// </summary>
    private const int FightStart = 60;
    private const int Seconds = 120;

    private readonly string _saves = Directory.CreateTempSubdirectory("corvane-listen-").FullName;
    private readonly List<float> _left = [];
    private readonly List<float> _right = [];

    public void Dispose() => Directory.Delete(_saves, true);

    private void Play()
    {
        using Host host = CorvaneGame.Create(_saves, isDeveloper: false, isDeterministic: true, seed: 7);
        // Set before the game starts, so that the recording begins with the menu. Samples come in
        // pairs, left then right.
        host.Sound.Mixer.Recorder = stereo =>
        {
            for (int i = 0; i < stereo.Length; i += 2)
            {
                _left.Add(stereo[i]);
                _right.Add(stereo[i + 1]);
            }
        };
        CorvaneGame.Start(host, tellsStory: false);
        AudioManager audio = host.Services.Resolve<AudioManager>()!;
        var chance = new Random(4);
        for (int frame = 0; frame < Seconds * 60; frame++)
        {
            if (frame == 20 * 60)
            {
                audio.PlayMusic(host.Assets.Get<SoundClip>("music/street"));
            }
            else if (frame == FightStart * 60)
            {
                audio.PlayMusic("CombatBGM_Heritage");
            }

            // Drawn in every frame, used or not. Moving it into a branch would change the sequence
            // of random numbers and with it the whole fight.
            Vector3 near = host.Sound.Listener!.Transform.Position + new Vector3(chance.NextSingle() * 4f - 2f, 0f, chance.NextSingle() * 4f - 2f);
            // Every 24 frames are 0.4 s between steps, with the two grounds taking turns.
            if (frame % 24 == 0)
            {
                audio.PlaySFXAtPosition(frame % 48 == 0 ? "Step_tile" : "Step_asphalt", near);
            }

            if (frame > FightStart * 60 && frame % 25 == 0)
            {
                audio.PlaySFXAtPosition(new[] { "PunchLight", "PunchMedium", "PunchStrong", "Block", "Hurt" }[chance.Next(5)], near);
            }

            // Every 400th frame takes 0.2 s, like a hitch in a real game, and the sound has to
            // bridge it.
            host.Frame(frame % 400 == 0 ? 0.2 : Frame);
        }

        // The limiter may help a little, but a gain of 0.7 or less means that the mix itself is
        // too loud.
        Assert.True(host.Sound.Mixer.LowestGain > 0.7f, $"The limiter had to turn down to {host.Sound.Mixer.LowestGain:0.00}.");
        Assert.DoesNotContain(host.Log.Lines, line => line.Text.Contains("[Sound]", StringComparison.Ordinal) || line.Text.Contains("sfx", StringComparison.Ordinal));
    }

    [Fact]
    public void NothingClicksBreaksOffOrIsCutFlat()
    {
        Play();
        Assert.True(_left.Concat(_right).Max(Math.Abs) < 0.97f, "Peaks are cut off.");
        Assert.Empty(Gaps());
        Assert.Empty(Clicks(_left).Concat(Clicks(_right)));
        // The windows run from 22 to 60 s and from 64 to 114 s. The long frames delay the music:
        // the fight is called after 3591 × 1/60 + 9 × 0.2, about 61.65 s, so neither window
        // touches the change.
        float street = Loud(22, 38);
        float fight = Loud(FightStart + 4, 50);
        Assert.True(street is > -29f and < -23f, $"The street has {street:0.0} LUFS.");
        Assert.True(fight is > -21f and < -15f, $"The fight has {fight:0.0} LUFS.");
    }

    private float Loud(int second, int seconds) =>
        Loudness.Whole(_left.Skip(second * Rate).Take(seconds * Rate).ToArray(), _right.Skip(second * Rate).Take(seconds * Rate).ToArray());

    /// <summary>Seconds at which everything is silent for 20 ms, once the music has begun.</summary>
    private IEnumerable<double> Gaps()
    {
        int silent = 0;
        for (int i = 2 * Rate; i < _left.Count; i++)
        {
            silent = Math.Abs(_left[i]) + Math.Abs(_right[i]) < 1e-5f ? silent + 1 : 0;
            // Equality reports a gap once, when it reaches 20 ms, however long it lasts; both
            // sides must be silent together.
            if (silent == Rate / 50)
            {
                yield return (double)i / Rate;
            }
        }
    }

    /// <summary>Seconds at which one step between two samples is far larger than all around it, as where something was cut.</summary>
    private static IEnumerable<double> Clicks(List<float> side)
    {
        const int around = 24;
        // Starts at 25 and stops 24 before the end, so that the 24 steps on either side, each of
        // which needs the sample before it, stay within the list.
        for (int i = around + 1; i < side.Count - around; i++)
        {
            float step = Math.Abs(side[i] - side[i - 1]);
            // Steps this small are skipped, or faint noise amid silence would count as a click.
            if (step < 0.02f)
            {
                continue;
            }

            float others = 0f;
            for (int j = i - around; j <= i + around; j++)
            {
                others = j == i ? others : Math.Max(others, Math.Abs(side[j] - side[j - 1]));
            }

            // A step of 0.1 among steps of up to 0.02 is a click, as 0.1 > 0.08; among steps of
            // 0.03 it is just loud sound.
            if (step > others * 4f)
            {
                yield return (double)i / Rate;
            }
        }
    }
}
