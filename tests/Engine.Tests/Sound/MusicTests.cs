using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Engine.Tests.Sound;

public sealed class MusicTests : IDisposable
{
    private const int Bar = 12000;
    private const int Bars = 8;

    private readonly TestGame _game = new();
    private readonly Ears _ears;

    public MusicTests()
    {
        _ears = new Ears(_game.Host.Sound.Mixer);

        // Each recording stands still at a level of its own, so that the sum tells who plays.
        for (int track = 1; track <= 3; track++)
        {
            short[] samples = new short[Bar * Bars * 2];
            Array.Fill(samples, (short)(1000 * track * track));
            SoundFile.Write(PathOf($"music/track{track}.sound"), SoundFormat.Rate, 2, samples);
        }

        string[] tracks = ["track1.sound", "track2.sound", "track3.sound"];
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

    private int LevelAt(int frame) => (int)MathF.Round(_ears.Left(frame) * 32768f);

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
            Assert.Equal((true, 0), (source.IsPlaying, LevelAt(_ears.Frames - 1)));

            File.Copy(made, file);
            _game.Frames(30);
            Assert.Equal(14000, LevelAt(_ears.Frames - 1), 60.0);

            // Whoever gave up waiting doesn't hear it later.
            source.Stop();
            _game.Frames(30);
            Assert.Equal((false, 0), (source.IsPlaying, LevelAt(_ears.Frames - 1)));
        }
        finally
        {
            ComingFiles.ExpectNoMore();
        }
    }

    [Fact]
    public void LayersJoinAndLeaveAtBarLines()
    {
        MusicClip clip = Play("music/fight");
        clip.Shown = 1;
        _game.Frames(80);
        Assert.Equal(1000 + 4000 + 9000, LevelAt(100), 60.0);
        clip.Shown = 2;
        _game.Frames(600);

        // What plays is read a little ahead, so the change comes with a bar line soon after it was asked for.
        // It begins gently: the first whole step is seen some samples later.
        int settled = _ears.Frames - 1;
        Assert.Equal(5000, LevelAt(settled), 30.0);
        int[] changing = [.. Enumerable.Range(1, settled - 1).Where(i => LevelAt(i) != LevelAt(i - 1))];
        Assert.InRange(changing[0] % Bar, 0, 600);
        Assert.True(_ears.LargestStep(0, settled) < 0.01f);
    }

    [Fact]
    public void VersionsReplaceEachOther()
    {
        MusicClip clip = Play("music/street");
        _game.Frames(30);
        Assert.Equal(1000, LevelAt(_ears.Frames - 1), 10.0);
        clip.Shown = 3;
        _game.Frames(300);
        Assert.Equal(9000, LevelAt(_ears.Frames - 1), 60.0);
    }

    [Fact]
    public void StreamsSayThatTheirSamplesCantBeRead()
    {
        SoundClip music = _game.Host.Assets.Get<SoundClip>("music/fight")!;
        float[] samples = new float[4];
        Assert.True(music.IsStreamed);
        Assert.False(music.GetSamples(samples));
        SoundFile.Write(PathOf("songs/drum.sound"), 44100, 2, [16384, -16384, 8192, 0]);
        SoundClip song = _game.Host.Assets.Get<SoundClip>("songs/drum")!;
        Assert.True(song.GetSamples(samples));
        Assert.Equal((false, 44100, 2, 2L, SampleState.Loaded), (song.IsStreamed, song.Rate, song.Channels, song.Frames, song.State));
        Assert.All(samples.Zip([0.5f, -0.5f, 0.25f, 0f]), pair => Assert.Equal(pair.Second, pair.First, 0.004f));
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

        Assert.Contains(key, Assert.Single(_game.Errors));
    }
}
