/*
 * Checks sound from the content files to what the mixer puts out: tracks that join or replace each
 * other, files that come late or are broken, streamed clips, the choice of steps and their pitch.
 * The constructor writes three recordings and two scores into the game's own folder. The music
 * tests then play a clip on a channel or source, run frames of the game and measure the output
 * through _ears. As the tracks differ in loudness, the measured level is compared with LevelOf for
 * those expected to sound.
 */
using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Engine.Tests.Sound;

/// <summary>
/// ComingFiles is static, and xUnit runs the classes of one collection one after another, so no
/// other class of this collection meets the file that is expected here.
/// </summary>
[Collection("Coming files")]
public sealed class MusicTests : IDisposable
{
    private const int Bar = 12000;
    private const int Bars = 8;
    /// <summary>
    /// Each tone makes 5 × track whole waves in this many frames, so the level of a window doesn't
    /// depend on where it starts, and the powers of the tones simply add up. A bar holds 25
    /// windows.
    /// </summary>
    private const int Window = 480;
    private const float Loud = 700f;
    private const double Silence = -100.0;

    private readonly TestGame _game = new();
    private readonly Ears _ears;

    public MusicTests()
    {
        _ears = new Ears(_game.Host.Sound.Mixer);

        // Each recording has a tone and a level of its own, so that the sum tells who plays.
        for (int track = 1; track <= 3; track++)
        {
            short[] samples = new short[Bar * Bars * 2];
            for (int i = 0; i < samples.Length; i++)
            {
                // i / 2 gives both channels the same value. The peaks are 700, 2800 and 6300,
                // together 9800, so the sum of the tracks stays within 16 bits.
                samples[i] = (short)(Loud * track * track * MathF.Sin(2f * MathF.PI * track * (i / 2) * 5f / Window));
            }

            SoundFile.Write(PathOf($"music/track{track}.sound"), SoundFormat.Rate, 2, samples);
        }

        string[] tracks = ["track1.sound", "track2.sound", "track3.sound"];
        // The first argument decides what Shown means: with true, Shown = 2 leaves tracks 1 and 2
        // sounding together; with false, Shown = 3 leaves track 3 alone.
        new MusicScore(true, Bar, 1f, 1f, 1f, tracks).Write(PathOf("music/fight.music"));
        new MusicScore(false, Bar, 1f, 1f, 1f, tracks).Write(PathOf("music/street.music"));
    }

    public void Dispose() => _game.Dispose();

    private string PathOf(string name) => Path.Combine(_game.Folder, "sound", name);

    private MusicClip Play(string key)
    {
        var clip = Assert.IsType<MusicClip>(_game.Host.Assets.Get<SoundClip>(key));
        SoundChannel channel = _game.Host.Sound.Mixer.MakeChannel();
        channel.Clip = clip;
        channel.Loop = true;
        channel.Play();
        return clip;
    }

    private double LevelAt(int frame) => _ears.Level(0, frame, Window);

    /// <summary>The level of these recordings together.</summary>
    private static double LevelOf(params int[] tracks) => 10.0 * Math.Log10(tracks.Sum(static track => Math.Pow(Loud * track * track / 32768.0, 2) / 2.0));

    [Fact]
    public void A_piece_that_is_still_being_made_is_silent_and_begins_as_soon_as_it_has_come()
    {
        string file = PathOf("music/later.music"), made = PathOf("music/fight.music");
        ComingFiles.Expect(file);
        try
        {
            SoundSource source = _game.Host.World.Create("Music").Add<SoundSource>();
            source.Clip = _game.Host.Assets.Get<SoundClip>("music/later");
            source.Loop = true;
            source.Play();
            _game.Frames(30);
            Assert.True(source.IsPlaying && LevelAt(_ears.Frames - Window) < Silence);

            File.Copy(made, file);
            _game.Frames(30);
            Assert.Equal(LevelOf(1, 2, 3), LevelAt(_ears.Frames - Window), 1.0);

            // Whoever gave up waiting doesn't hear it later.
            source.Stop();
            _game.Frames(30);
            Assert.True(!source.IsPlaying && LevelAt(_ears.Frames - Window) < Silence);
        }
        finally
        {
            // The expectation is static and would outlive this test, so it is withdrawn even when
            // an assertion fails.
            ComingFiles.ExpectNoMore();
        }
    }

    [Fact]
    public void LayersJoinAndLeaveAtBarLines()
    {
        MusicClip clip = Play("music/fight");
        clip.Shown = 1;
        _game.Frames(80);
        // Shown was set after Play, yet the first window still holds three layers, because a
        // change waits for a bar line. The allowed 1 dB tells the cases apart: three layers lie
        // near -16.5 dB, the first two near -24.1 dB.
        Assert.Equal(LevelOf(1, 2, 3), LevelAt(Window), 1.0);
        clip.Shown = 2;
        _game.Frames(600);

        // What plays is read a little ahead, so the change comes with a bar line soon after it was asked for.
        // It begins gently: the first difference is seen a little later.
        int settled = _ears.Frames - Window;
        Assert.Equal(LevelOf(1, 2), LevelAt(settled), 1.0);
        // Finds the first window that differs by more than 1 dB from the opening one. Were it
        // window 26, it would lie 26 × 480 % 12000 = 480 frames behind a bar line; up to half a
        // bar is accepted.
        int changed = Enumerable.Range(1, settled / Window).First(i => Math.Abs(LevelAt(i * Window) - LevelAt(Window)) > 1.0);
        Assert.InRange(changed * Window % Bar, 0, Bar / 2);
        // The three tones by themselves step by up to 0.05 of full scale between two frames (about
        // 1649 / 32768), so 0.06 leaves room for them but not for a click at the change.
        Assert.True(_ears.LargestStep(0, settled) < 0.06f);
    }

    [Fact]
    public void VersionsReplaceEachOther()
    {
        MusicClip clip = Play("music/street");
        _game.Frames(30);
        Assert.Equal(LevelOf(1), LevelAt(_ears.Frames - Window), 1.0);
        clip.Shown = 3;
        _game.Frames(300);
        Assert.Equal(LevelOf(3), LevelAt(_ears.Frames - Window), 1.0);
    }

    [Fact]
    public void StreamsSayThatTheirSamplesCantBeRead()
    {
        SoundClip music = _game.Host.Assets.Get<SoundClip>("music/fight")!;
        float[] samples = new float[4];
        Assert.True(music.IsStreamed);
        Assert.False(music.GetSamples(samples));
        // Four samples in two channels make two frames, and 16384 / 32768 is 0.5. The values are
        // compared within 0.1 because packing loses a little.
        SoundFile.Write(PathOf("songs/drum.sound"), 44100, 2, [16384, -16384, 8192, 0]);
        SoundClip song = _game.Host.Assets.Get<SoundClip>("songs/drum")!;
        Assert.True(song.GetSamples(samples));
        Assert.Equal((false, 44100, 2, 2L, SampleState.Loaded), (song.IsStreamed, song.Rate, song.Channels, song.Frames, song.State));
        Assert.All(samples.Zip([0.5f, -0.5f, 0.25f, 0f]), pair => Assert.Equal(pair.Second, pair.First, 0.1f));
    }

    [Theory]
    [InlineData("torn.sound", "CVS1....", "torn")]
    [InlineData("music/odd.music", "layers 12000 x 1 1\ntrack1.sound", "music/odd")]
    [InlineData("music/lost.music", "layers 12000 1 1 1\nnobody.sound", "music/lost")]
    public void ABrokenFileIsToldOnceAndSilent(string file, string text, string key)
    {
        File.WriteAllText(PathOf(file), text);
        for (int i = 0; i < 3; i++)
        {
            Assert.Null(_game.Host.Assets.Get<SoundClip>(key));
            _game.Frames(2);
        }

        // Three requests may leave one error only, and it names the key that was asked for, even
        // where the thing missing is a recording named by the score.
        Assert.Contains(key, Assert.Single(_game.Errors));
    }

    [Fact]
    public void DamagedRecordingsOfAStepAreLeftOut()
    {
        SoundFile.Write(PathOf("step/1.sound"), SoundFormat.Rate, 1, new short[48]);
        SoundFile.Write(PathOf("step/3.sound"), SoundFormat.Rate, 1, new short[48]);
        File.WriteAllText(PathOf("step/2.sound"), "torn");
        SoundClip?[] steps = [.. new[] { "step/1", "step/2", "step/3" }.Select(_game.Host.Assets.Get<SoundClip>)];
        Assert.Null(steps[1]);
        SoundClip?[] picked = [.. Enumerable.Range(0, 8).Select(_ => _game.Host.Sound.Pick(steps))];
        // The null is passed over, and as two usable steps remain, never taking the same one twice
        // running means that they alternate.
        Assert.All(picked.Zip(picked.Skip(1)), pair => Assert.True(pair.First != null && pair.First != pair.Second));
        Assert.Null(_game.Host.Sound.Pick([null]));
        Assert.Single(_game.Errors);

        // One that breaks later is told once too, however often it is played.
        File.WriteAllText(PathOf("step/1.sound"), "torn");
        SoundChannel channel = _game.Host.Sound.Mixer.MakeChannel();
        for (int i = 0; i < 3; i++)
        {
            // The clip was fetched while its file was whole, so the damage shows only when it is
            // played; three attempts add a single error to that of step/2.
            channel.PlayOneShot(steps[0], 1f, 1f);
            _game.Frames(5);
        }

        Assert.Equal(2, _game.Errors.Length);
    }

    [Fact]
    public void WhatIsHeardOftenChangesItsPitchEachTime()
    {
        float last = 1f;
        for (int i = 0; i < 200; i++)
        {
            float next = _game.Host.Sound.PitchAfter(last, 0.08f);
            Assert.InRange(next, 0.92f, 1.08f);
            // 0.0799 is the spread of 0.08 less some rounding. After 0.95 only 1.03 to 1.08 is
            // left, since 0.87 is out of range. The first round is exempt: from 1, only the two
            // ends lie that far away.
            Assert.True(i == 0 || MathF.Abs(next - last) >= 0.0799f, $"{last} and then {next}");
            last = next;
        }
    }
}
