/*
 * Checks the sound mixer by what it puts out, without a sound device. Ears hooks into the mixer's
 * Recorder and collects the stereo samples, while game frames, or Mixer.Frame directly, move the
 * sound clock on. The tests then measure levels, positions, crossings or jumps in the recorded
 * samples. Levels are mostly taken from the end of the recording, once a change has had time to
 * settle.
 */
using System.Numerics;
using Corvane.Engine.Sound;

namespace Corvane.Engine.Tests.Sound;

public sealed class MixerTests : IDisposable
{
    private const int Rate = SoundFormat.Rate;
    /// <summary>
    /// Sixty default frames make one second, and so Rate recorded samples on each side.
    /// </summary>
    private const int FramesInARound = 60;

    private readonly TestGame _game = new();
    private readonly Ears _ears;

    /// <summary>
    /// The recorder is attached before any frame runs, so recorded frame 0 is also time 0 on the
    /// mixer's clock.
    /// </summary>
    public MixerTests() => _ears = new Ears(Mixer);

    private SoundMixer Mixer => _game.Host.Sound.Mixer;

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The sample is time times 48000, rounded down: 0.50042 gives 24020. In the late case one
    /// second has passed already, so the clip is entered 0.75 seconds in, at 36000.
    /// </summary>
    [Theory]
    [InlineData(1.0, 0, 48000, 0)]
    [InlineData(0.50042, 0, 24020, 0)]
    [InlineData(0.25, 60, 48000, 36000)] // asked for too late: it begins where it should be by then
    public void AStartOnTheClockFallsOnItsSample(double time, int framesBefore, int firstHeard, int firstPlace)
    {
        _game.Frames(framesBefore);
        SoundChannel channel = Mixer.MakeChannel();
        channel.Clip = Numbered(96000);
        channel.PlayAt(time);
        _game.Frames(90);

        // Each sample's value is its place in the clip, counted in fours, so it tells what is heard when.
        int first = _ears.FirstSound;
        // A start that lies ahead has to be exact; a late one may begin up to two blocks after the
        // request.
        Assert.InRange(first, firstHeard, firstHeard + (framesBefore == 0 ? 0 : 2 * SoundFormat.Block));
        // Undoes Numbered: place 36800 was stored as 9201, and (9201 - 1) * 4 is 36800 again. Four
        // neighbours share a value, hence the tolerance of 4.
        Assert.Equal(firstPlace + first - firstHeard + 800, (int)MathF.Round(_ears.Left(first + 800) * 32768f - 1f) * 4, 4.0);
    }

    [Fact]
    public void TheClockCountsWhatWasHeard()
    {
        // A single long frame of 0.08 seconds counts in full, and with 30 frames of a sixtieth
        // that makes 0.58.
        _game.Frames(1, 0.08);
        _game.Frames(30);
        Assert.Equal(0.58, Mixer.Time, 3);
        _game.Host.Suspend(true);
        _game.Host.Suspend(false);
        // Holding game time does not hold the mixer, whose clock gains another half second.
        _game.Host.Time.TakeHold("pause");
        _game.Frames(30);
        Assert.Equal(1.08, Mixer.Time, 3);
    }

    [Fact]
    public void BusesAreAsLoudAsTheirSliders()
    {
        (SoundBus Bus, float Gain)[] rounds = [(SoundBus.Music, 1f), (SoundBus.Music, 0.5f), (SoundBus.Music, 0f), (SoundBus.Sfx, 0f), (SoundBus.None, 1f)];
        foreach ((SoundBus bus, float gain) in rounds)
        {
            // Both sliders get the same gain, and the bus of the round decides which one matters.
            Mixer.SetGain(SoundBus.Music, gain);
            Mixer.SetGain(SoundBus.Sfx, gain);
            SoundChannel channel = Mixer.MakeChannel();
            channel.Bus = bus;
            channel.Clip = Ears.Tone(0.9f);
            channel.Play();
            _game.Frames(FramesInARound);
        }

        // Takes the middle half second of each round, clear of the tone's start and of its end at
        // 0.9 seconds.
        double[] levels = [.. rounds.Select((_, round) => _ears.Level(0, round * Rate + Rate / 4, Rate / 2))];
        // Half the gain is 20 * log10(0.5), or -6.02 decibels.
        Assert.Equal(-6.02, levels[1] - levels[0], 0.05);
        // Level adds 1e-15 before the logarithm, so complete silence reads -150 and anything below
        // -140 means no sound.
        Assert.True(levels[2] < -140 && levels[3] < -140, $"With both sliders at 0 there are {levels[2]} and {levels[3]} dB.");
        Assert.Equal(levels[0], levels[4], 0.05);
    }

    [Fact]
    public void EverythingElseGivesWayWhileSomebodyTalks()
    {
        double talk = 0.0, others = 0.0;
        // Talk and the rest arrive separately; each call overwrites the last, so the values
        // describe the latest piece of sound.
        Mixer.TalkRecorder = (said, rest) => (talk, others) = (Power(said), Power(rest));
        SoundChannel rain = Mixer.MakeChannel(), voice = Mixer.MakeChannel();
        (rain.Clip, rain.Loop, voice.Clip, voice.Bus) = (Ears.Tone(1f), true, Ears.Tone(1f, gain: 0.2f), SoundBus.Talk);
        rain.Play();
        Mixer.Frame(0.5);
        double alone = others;
        voice.Play();
        Mixer.Frame(0.7);
        // By their own gains, 0.2 against 0.25, the voice would be about 2 decibels below the
        // rain, so the rain must have been turned down.
        Assert.InRange(10.0 * Math.Log10(talk / others), 6.0, 13.0);
        // The voice ends after one second, and the rain then has time to come back to nearly its
        // old power.
        Mixer.Frame(4.0);
        Assert.InRange(others / alone, 0.8, 1.25);

        static double Power(ReadOnlySpan<float> stereo)
        {
            double sum = 0.0;
            foreach (float value in stereo)
            {
                sum += value * value;
            }

            return sum;
        }
    }

    [Fact]
    public void WhereItIsDecidesHowItIsHeard()
    {
        SoundListener ears = _game.World.Create("Head").Add<SoundListener>();
        // The listener stands away from the origin, so only the place relative to it can give the
        // right levels.
        ears.Transform.Position = new Vector3(5f, 1f, 2f);
        SoundSource source = _game.World.Create("Bell").Add<SoundSource>();
        source.IsPlaced = true;
        source.MinDistance = 0.5f;
        source.MaxDistance = 10f;
        source.Clip = Ears.Tone(3f);
        source.Loop = true;
        source.Play();

        (double Left, double Right) Hear(Vector3 from, float yaw = 0f)
        {
            source.Transform.Position = ears.Transform.Position + from;
            ears.Transform.Rotation = Maths.Turn(yaw);
            // Twelve frames are 0.2 seconds, of which the second half is measured.
            _game.Frames(12);
            return (_ears.Level(0, _ears.Frames - 4800, 4800), _ears.Level(1, _ears.Frames - 4800, 4800));
        }

        (double left, double right) = Hear(new Vector3(3f, 0f, 0f));
        Assert.Equal(10.0, right - left, 0.1);
        (double turnedLeft, double turnedRight) = Hear(new Vector3(3f, 0f, 0f), 180f);
        Assert.Equal(10.0, turnedLeft - turnedRight, 0.1);
        (double frontLeft, double frontRight) = Hear(new Vector3(0f, 0f, 5.25f));
        Assert.Equal(frontLeft, frontRight, 0.01);
        // Loudness falls in a straight line between the two distances: 5.25 is halfway from 0.5 to
        // 10 and gives half the gain, while 0.4 is inside the minimum and gives all of it.
        Assert.Equal(-6.02, frontLeft - Hear(new Vector3(0f, 0f, 0.4f)).Left, 0.1);
        Assert.True(Hear(new Vector3(0f, 0f, 10f)).Left < -140);

        // The ring brings its own ears; when they are gone, the old ones hear again.
        SoundListener ring = _game.World.Create("Ring").Add<SoundListener>();
        // The source was last put 10 in front of the old ears, and Hear puts it there again, so
        // the new ears are right at it.
        ring.Transform.Position = source.Transform.Position;
        Assert.True(Hear(new Vector3(0f, 0f, 10f)).Left > -20);
        ring.Object.Destroy();
        Assert.True(Hear(new Vector3(0f, 0f, 10f)).Left < -140);
    }

    [Theory]
    [InlineData(200f, -2.0, 0.0)]
    [InlineData(4000f, -30.0, -14.0)]
    public void WallsTakeTheHighNotes(float note, double least, double most)
    {
        SoundSource street = _game.World.Create("Street").Add<SoundSource>();
        street.Clip = Ears.Tone(3f, note);
        street.Play();
        _game.Frames(30);
        double outside = _ears.Level(0, _ears.Frames - 4800, 4800);
        // A low note of 200 has to pass almost unchanged, while 4000 lies far above this limit and
        // must lose at least 14 decibels.
        street.ClearUpTo = 700f;
        _game.Frames(30);
        Assert.InRange(_ears.Level(0, _ears.Frames - 4800, 4800) - outside, least, most);
    }

    [Fact]
    public void RoomsAnswerWhatIsInThem()
    {
        _game.World.Create("Head").Add<SoundListener>();
        (bool IsPlaced, Reverb? Room, float Share, bool HasEcho)[] rounds =
            [(true, null, 0f, false), (true, new Reverb(1.6f, 1.2f, 4500f), 0.18f, true), (false, new Reverb(1.6f, 1.2f, 4500f), 0.18f, false)];
        foreach ((bool isPlaced, Reverb? room, float share, bool hasEcho) in rounds)
        {
            Mixer.SetRoom(room, share);
            SoundSource step = _game.World.Create("Step").Add<SoundSource>();
            step.IsPlaced = isPlaced;
            step.Clip = Ears.Tone(0.05f);
            step.Play();
            _game.Frames(20);
            // The step lasts 0.05 seconds and the measured part starts about 0.23 seconds after it
            // began, so whatever is heard is the room's answer. Sounds without a place get none.
            Assert.Equal(hasEcho, _ears.Level(0, _ears.Frames - 4800, 4800) > -90);
            // Taking the room away and waiting keeps one round's echo out of the next.
            Mixer.SetRoom(null, 0f);
            _game.Frames(10);
        }
    }

    [Fact]
    public void WhoStandsInTheMiddleOfSomethingHearsItAroundHim()
    {
        _game.World.Create("Head").Add<SoundListener>();
        SoundSource sea = _game.World.Create("Sea").Add<SoundSource>();
        (sea.IsPlaced, sea.MinDistance, sea.MaxDistance, sea.Loop) = (true, 6f, 60f, true);
        // One second of stereo, left and right in turn. The loop fills only the even indices, so
        // the right side stays silent.
        short[] left = new short[Rate * 2];
        for (int i = 0; i < left.Length; i += 2)
        {
            left[i] = (short)(8000 * Math.Sin(i * 0.02));
        }

        sea.Clip = new MemoryClip("left", Rate, 2, left);
        sea.Play();
        double Difference(float distance)
        {
            sea.Transform.Position = new Vector3(0f, 0f, distance);
            _game.Frames(12);
            return _ears.Level(0, _ears.Frames - 4800, 4800) - _ears.Level(1, _ears.Frames - 4800, 4800);
        }

        // Within the minimum distance of 6 the clip keeps its two sides apart; far off it becomes
        // nearly a single point, heard almost equally by both ears.
        Assert.True(Difference(3f) > 40);
        Assert.InRange(Difference(50f), 0, 3);
    }

    [Fact]
    public void PlayingIsKnownAtOnceAndEndsWithTheClip()
    {
        SoundSource source = _game.World.Create("Source").Add<SoundSource>();
        source.Clip = Ears.Tone(0.5f);
        source.Play();
        Assert.True(source.IsPlaying);
        source.Stop();
        Assert.False(source.IsPlaying);
        // At double pitch the half second clip lasts 15 frames. Nine frames reach 0.3 seconds into
        // it, and the pause must hold that place.
        source.Pitch = 2f;
        source.Play();
        _game.Frames(9);
        source.Pause();
        Assert.False(source.IsPlaying);
        _game.Frames(60);
        source.Resume();
        Assert.True(source.IsPlaying);
        _game.Frames(4);
        // Thirteen frames played make 0.43 seconds of the clip; six more take it past its end.
        Assert.InRange(source.Frame, 0.4 * Rate, 0.5 * Rate);
        _game.Frames(6);
        Assert.False(source.IsPlaying);
        source.Loop = true;
        source.Play();
        _game.Frames(60);
        Assert.True(source.IsPlaying);
        source.Object.Destroy();
        _game.Frames(5);
        Assert.True(_ears.Level(0, _ears.Frames - 1600, 1600) < -140);
    }

    [Fact]
    public void ShortSoundsKeepTheirPitchAndEndWithTheRest()
    {
        SoundChannel channel = Mixer.MakeChannel();
        channel.PlayOneShot(Ears.Tone(3f, 1000f));
        _game.Frames(10);
        channel.Pitch = 0.5f;
        _game.Frames(50);
        // A tone crosses zero twice in a cycle, so 1000 a second gives 1000 crossings in half a
        // second. Had the channel's new pitch reached the short sound, there would be about 500.
        Assert.InRange(Crossings(_ears.Frames - Rate / 2, Rate / 2), 995, 1005);
        channel.Stop();
        _game.Frames(5);
        Assert.Equal(0, Crossings(_ears.Frames - 1600, 1600));

        int Crossings(int from, int count) => Enumerable.Range(from, count - 1).Count(i => _ears.Left(i) < 0f != _ears.Left(i + 1) < 0f);
    }

    [Fact]
    public void NothingClicksWhenItIsChangedOrStopped()
    {
        SoundChannel channel = Mixer.MakeChannel();
        channel.Clip = Ears.Tone(2f, 100f, 0.5f);
        channel.Loop = true;
        channel.Play();
        _game.Frames(10);
        // Counting begins after the tone has started, so only the changes below are judged.
        int start = _ears.Frames;
        // The order matters: a change is mostly undone by the next one so that the tone is audible
        // again, and Stop comes last.
        Action[] changes =
        [
            () => channel.Volume = 0.1f, () => channel.Volume = 1f, channel.Pause, channel.Resume, () => Mixer.SetGain(SoundBus.Sfx, 0.2f),
            () => Mixer.IsPaused = true, () => Mixer.IsPaused = false, () => channel.Frame = 24000, channel.Stop,
        ];
        foreach (Action change in changes)
        {
            change();
            _game.Frames(5);
        }

        // The tone itself moves by 0.0066 a sample; a bare cut would be a jump of up to 0.5.
        Assert.InRange(_ears.LargestStep(start, _ears.Frames - start), 0.001f, 0.012f);
    }

    [Fact]
    public void ACrowdOfLoudSoundsStaysBelowFullScale()
    {
        for (int i = 0; i < 40; i++)
        {
            Mixer.MakeChannel().PlayOneShot(Ears.Tone(0.5f, 200f + 31f * i, 0.9f));
        }

        _game.Frames(40);
        // Added up, 40 tones of 0.9 could reach 36. The lower bound makes sure that they are held
        // back and not just silenced.
        Assert.InRange(_ears.Peak, 0.8f, 0.96f);

        // More than it can mix: the oldest give way, and the queue takes any number of orders.
        for (int i = 0; i < 5000; i++)
        {
            Mixer.MakeChannel().PlayOneShot(Ears.Tone(0.01f));
        }

        // The clips last a hundredth of a second, so after ten frames nothing may be left sounding
        // or waiting.
        _game.Frames(10);
        Assert.True(_ears.Level(0, _ears.Frames - 1600, 1600) < -140);
    }

    /// <summary>
    /// Values start at 1, so the very first sample is already heard as sound, and 96000 frames end
    /// at 24000, which still fits a short.
    /// </summary>
    private static MemoryClip Numbered(int frames) => new("numbered", Rate, 1, [.. Enumerable.Range(0, frames).Select(i => (short)(i / 4 + 1))]);
}
